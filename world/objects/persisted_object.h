#pragma once
#include "app/player/player_world.h"
#include "world/objects/world_object_loader.h"

// The root of a thing that a story has left in the world for good. The player's state holds its record, which decides each
// time the thing is loaded whether it is still there and how it looks.
class PersistedObject : public WorldObjectLoader {
public:
    // Of the thing, as SpawnList names its template.
    std::string Id;

    // None before it is loaded.
    const std::optional<PersistedObjectModel>& Model() const { return _model; }

    // For good: the next start doesn't bring it back.
    void DestroyFromWorld();

    // Animals that sit on the thing stay in the world when it goes.
    void PutDownAnimals();

protected:
    void OnLoad(const Ref<SceneObject>& copy, const std::string& templateName) override;
    void OnUnload() override { PutDownAnimals(); }

private:
    void SetLayer();
    void playAnim();
    std::optional<PersistedObjectModel> _model;
};
