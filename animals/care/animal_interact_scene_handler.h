#pragma once
#include "animals/care/animal_interact_manager.h"

// Stands on the room of a visit. It has the camera that looks into it, and knows where the animal and its toys stand.
class AnimalInteractSceneHandler : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    Ref<engine::Camera> SceneCam;
    Ref<SceneObject> CameraLocator, AnimalLocator, ToyLocator;

    // What only a wash has, the tub, what shows while the animal plays or eats, the walls, and the lawn that stands in their
    // place behind the album.
    std::vector<Ref<SceneObject>> WashingParts, PlayParts, RoomParts, AlbumParts;

    // Of an animal in the album, where it stands in a window. Elsewhere it is that of its locator.
    float AlbumScale = 0.36f;

    // Balls of foam lie a tenth of a unit apart, wherever that is. In a larger room, seen from farther away, more of them
    // find a place on the animal, and the player has covered it sooner.
    float WashingScale = 1;

private:
    void OnSceneRevealed(AnimalInteractManager::InteractStateType type);
    void ShowWholeBook();
    void EnlargeRoom();
};
