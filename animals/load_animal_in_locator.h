#pragma once
#include "core/engine.h"
#include "core/events/event.h"

class AnimalBase;

// Brings an animal to its place on a screen. The template names it, or whoever opens the screen calls Init.
class LoadAnimalInLocator : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // The one from before goes. An unknown name brings none.
    void Init(std::string_view animalName, Vector3 rotation, float scale);
    void HideAnimal();

    std::string AnimalName;
    Vector3 Rotation;
    float Scale = 1;

    // What figures play that are no animals of the game.
    std::string AnimName;

    // None until it has come.
    Ref<AnimalBase> Animal;
    OzmEvent<> AnimalLoadedEvent;

private:
    Ref<SceneObject> _animalObj;
    std::uint32_t _loading = 0;
};
