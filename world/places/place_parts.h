#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
class Material;
}

// Small parts of places on the map.

// Shows the look that the player has picked for the balloon.
class BalloonSkinHandler : public Component {
public:
    // Used when there are three.
    std::vector<std::shared_ptr<engine::Material>> Materials;

    void Describe(Fields& fields) override;
    void OnCreated() override { RefreshMaterial(); }
    void RefreshMaterial();
    void RefreshMaterial(int index);

private:
    static constexpr auto TASK_ID = "FlockArea_ChooseBalloon";
};

// Three layers of clouds turn slowly around the sky.
class SkyClouds : public Component {
public:
    Ref<SceneObject> Clouds1, Clouds2, Clouds3;
    void Describe(Fields& fields) override;
    void OnUpdate() override;
    void SetCloudsScale(float scale) { Object().SetLocalScale(scale); }
};

// Lets others play what a part of a park can do.
class SafariSubObjectController : public Component {
public:
    void OnCreated() override;
    Ref<engine::Animator> GetAnimator() const { return _animator; }

private:
    Ref<engine::Animator> _animator;
};
