#pragma once
#include "animals/animal_emotion_icons.h"
#include "core/events/event.h"

namespace engine {
class Image;
class Sprite;
}

// The face of an animal that talks, on images of the interface: with the hat, the mask or the scarf that the animal wears,
// and muddy if it is. Each image has a mood of its own, so that one face can fade into the next.
//     face->Dress(animal, AnimalBase::AccessoryOf(&animal));
//     face->Show(image, DialogueAnimType::HAPPY);
// Faces and clothes may come some frames later. Until then it is the everyday portrait.
// In a template, "Animal" shows that animal on the image beside it.
class DressedFace : public Component {
public:
    std::string Animal;
    DialogueAnimType Mood = DialogueAnimType::DEFAULT;
    void Describe(Fields& fields) override;
    void OnStart() override;

    // The accessory is a template, or empty. Called again, the animal changes clothes.
    void Dress(const AnimalData& animal, const std::string& accessory);
    void Show(const Ref<engine::Image>& image, DialogueAnimType mood);

    // None until they have come, which the event tells.
    const Ref<AnimalEmotionIcons>& Faces() const { return _faces; }
    OzmEvent<> FacesLoadedEvent;

    // How much of the figure's units there is above the feet. Who wears something higher stands lower.
    float Headroom = 100;

    // What is worn goes where the head goes, and is as bright as the face.
    void OnLateUpdate() override;

private:
    struct Portrait {
        Ref<engine::Image> Image;
        DialogueAnimType Mood = DialogueAnimType::DEFAULT;

        // Carries what is worn, and lies on the head in the picture.
        Ref<SceneObject> Head{};
        std::vector<Ref<engine::Sprite>> Worn{};
        float Lowered = 0;
    };
    void Draw(const Portrait& portrait) const;
    void LoadAccessory(const Ref<engine::Image>& image);
    void PutOn(Portrait& portrait, const Ref<SceneObject>& accessory);
    void Place(const Portrait& portrait) const;
    static void Lower(Portrait& portrait, float units);
    void Undress();

    const AnimalData* _animal = nullptr;
    std::string _facesName, _accessory;
    Ref<AnimalEmotionIcons> _faces;
    std::vector<Portrait> _portraits;
    std::vector<std::uint32_t> _loads;
};
