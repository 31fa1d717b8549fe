#pragma once
#include "core/engine.h"

namespace engine {
class Renderer;
class Sprite;
}

// A soft shadow on the ground below a figure. The higher the figure rises, the smaller it gets.
class BlobShadow : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnLateUpdate() override;
    void EnableBlobShadow(bool enable);

    // Whose shadow it is.
    Ref<SceneObject> Attachment;

    // The shadow is as wide as this. Without one it keeps the size of its template.
    Ref<engine::Renderer> Mesh;

    // From this height on there is no shadow.
    float MaxHeight = 3;

    // The ground lies at that height, not at that of this object.
    bool UseWorldHeight = false;
    float WorldHeight = 0;

    Vector3 ScaleMultiplier{1, 1, 1};

private:
    Ref<SceneObject> _shadowRoot, _shadowObject, _shadowChildObject;
    Vector3 _startScale{1, 1, 1};
};

// Moves a shadow that stands in the scene with what casts it, in some direction of the light.
class BlobShadowController : public Component {
public:
    ENGINE_INNER_ENUM(Direction, None, X, Y, Z)
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;
    void SetInitial();

    Ref<SceneObject> BlobShadow, ShadowCaster;

    // Hidden while the caster is.
    Ref<engine::Sprite> ShadowSprite;

    // The shadow stays where it lies to the caster, and isn't moved below it.
    bool MaintainOffset = false;

    // Heights are measured along the light. The shadow follows on the other axes.
    Direction LightDirection = Direction::None;

    // How much smaller it gets for each unit above the height at which it has its full size.
    float ScaleFactor = 1, StandardHeight = 0;

    // Shorter ways don't count, until they have added up.
    float UpdateBias = 0.01f;

    bool UseWorldHeight = false;
    float WorldHeight = 0;

private:
    // In the world, or around this object.
    Vector3 CasterPlace() const;
    void Follow();

    Vector3 _startingOffset, _offsetMultiplier, _startScale, _currentCasterPosition;
};
