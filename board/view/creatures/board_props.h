#pragma once
#include "core/engine.h"
#include "core/events/event.h"

namespace engine {
class Picture;
class Sprite;
}

// What stands around a board. Their scenes call them.

// A barrel that is fuller on each tier.
class WaffleBarrel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override { HideAllTiers(); }

    // The nearest one that there is, from 0.
    void SetTier(int tier);
    void HideAllTiers();

private:
    std::vector<Ref<SceneObject>> _waffleTiers;
};

// Brings an animal to each of some places and sends them off later, one after the other.
class AnimalLocationSpawner : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void TriggerToDestinations();

    OzmEvent<Ref<SceneObject>> AnimalLoaded;

    // The animal, where it is to go, and after how many seconds. There may be no destination.
    OzmEvent<Ref<SceneObject>, Ref<SceneObject>, float> AnimalTriggered;

private:
    void OnAnimalLoaded(const Ref<SceneObject>& animal);
    Ref<SceneObject> NextDestination();
    std::vector<Ref<SceneObject>> _spawns, _destinations, _animals;
    std::string _animalPrefabName;
    float _cascadeDelay = 0;
    int _currentDestinationIndex = 0;
};

// Gives a sprite one of several pictures.
class SpriteRandomizer : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;

private:
    Ref<engine::Sprite> _renderer;
    std::vector<std::shared_ptr<engine::Picture>> _sprites;
};
