#pragma once
#include "core/engine.h"
#include "engine/render/renderer.h"

// Lets a picture stand upright in the world: always parallel to the screen of the camera that draws it, so that nothing
// looks squashed, with a soft shadow on the ground.
class StandingPicture : public Component {
public:
    // The picture of the shadow. None for plants, and for figures that bring their own.
    std::shared_ptr<engine::Picture> Shadow;

    // As a share of the sprite's width.
    float ShadowWidth = 0.8f;

    // How high it hovers. The shadow stays on the ground.
    float Height = 0;

    // Turns the picture in itself. About y it narrows and widens like a card.
    engine::Quaternion Turn;

    // For figures, drawn as if they looked at the viewer or to the right. One whose parent looks to the left is mirrored,
    // and it leans to the side with its parent.
    bool HasSides = false;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    // Counts what has come below it among what it shows: a hat, for example.
    void TakeIn(const SceneObject& object);

    // Turns all standing pictures to their cameras, just before these draw.
    static void TurnAll();

private:
    friend void StandInFog(const SceneObject& object);
    void AddShadow();
    void TurnTo(engine::Quaternion view, bool isAnimal);
    engine::Quaternion SideSeenFrom(engine::Quaternion view) const;
    void LayShadow(engine::Quaternion view);

    // Tells all that it shows where it stands, since the fog there counts for all of it.
    void SetFoot(Vector3 foot);
    Vector3 _foot;

    // It has the light of the animals.
    bool _isAnimal = false;

    // How it stood when it was turned last, and what it was turned to.
    struct Pose {
        engine::Matrix4 place;
        engine::Quaternion view, turn;
        bool isAnimal = false;
        bool operator==(const Pose&) const = default;
    };
    Pose _turned;

    std::vector<Ref<engine::Renderer>> _drawn;
    Ref<engine::Sprite> _shadow;
    bool _isInFog = false;
};

// The fog of the world counts for all that the object shows, as for everything that stands there. What has a material of
// its own keeps it.
void StandInFog(const SceneObject& object);
