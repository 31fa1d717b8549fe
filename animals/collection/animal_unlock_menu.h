#pragma once
#include "core/engine.h"

class AnimalBase;
namespace engine {
class Label;
}

// The menu "AnimalUnlockMenu" presents an animal that was saved. From then on it is in the album.
class AnimalUnlockMenu : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const std::string& animalName);
    void Close();

    Ref<engine::Label> AnimalName, BiomeGradient;

    // Where the animal stands, and how large it gets.
    Ref<SceneObject> SpawnPoint;
    float AnimalScale = 100;

private:
    void ShowAnimal(const Ref<AnimalBase>& animal);
    const struct AnimalData* _animalData = nullptr;
    bool _closing = false;
};
