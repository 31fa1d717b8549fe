#pragma once
#include "core/engine.h"
#include <array>

namespace engine {
class Picture;
}
struct AnimalData;

// What a line of a story makes an animal feel.
ENGINE_ENUM(DialogueAnimType, DEFAULT, HAPPY, SAD, ANGRY, SURPRISED)

// The faces of an animal in dialogues: a list for each mood, with the clean animal first and the dirty one second. A dirty
// face that is missing is the clean one.
class AnimalEmotionIcons : public Component {
public:
    ENGINE_INNER_ENUM(EmotionalState, Default, Dirty)

    void Describe(Fields& fields) override;

    // Has all faces drawn, so that no change of mood leaves a gap.
    void OnCreated() override { DrawAll(); }

    // None where there is no such face.
    std::shared_ptr<engine::Picture> GetSprite(DialogueAnimType emotion, EmotionalState state) const;

    using Faces = std::vector<std::shared_ptr<engine::Picture>>;
    // Takes a part out of all faces: "UnderHat" and "UnderScarf" are the ids of what makes room for such a thing.
    void LeaveOut(std::string_view part);

    std::string Animal;
    Faces DialogueSpriteDefault, DialogueSpriteHappy, DialogueSpriteSad, DialogueSpriteAngry, DialogueSpriteSurprised;

    // Of the tag with its name.
    Color TagColor{0.541f, 0.29f, 0.071f, 1};

    // The bone for hats, as the figure has it on its head. A mirrored face looks to the other side than the figure.
    float HatHeight = 1.3f, HatSize = 1;
    bool IsMirrored = false;

private:
    void DrawAll();
    std::array<Faces*, 5> AllFaces();
    const Faces* FacesFor(DialogueAnimType emotion) const;
    std::shared_ptr<engine::Pending> _drawn;
};

// The template with an animal's faces, by what it wears now.
const std::string& FacesTemplate(const AnimalData& animal);
