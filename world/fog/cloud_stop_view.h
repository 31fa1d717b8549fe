#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
class Camera;
class Label;
class Material;
class Sprite;
}

// The clouds where the world ends as far as it is told. Once the player has come there, they say that there is more to
// come; the text stays in the middle of the view, and is gone while a story is told.
class CloudStopView : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    void PlayIntro();
    void ReachedEndOfContent();
    void EnableComingSoon(bool enable);
    void ShowExtraClouds(bool show);
    void ShowComingSoonText(bool show);
    void SetCloudMaterialColors(engine::Color base, engine::Color highlight);

    // They clear away, and the object goes.
    void DismissClouds();

    Ref<SceneObject> ComingSoonRoot, ExtraClouds;
    Ref<engine::Label> ComingSoonText;
    float ComingSoonTextFadeDuration = 0.5f;
    std::vector<Ref<engine::Sprite>> CloudRenderers;
    std::shared_ptr<engine::Material> CloudStopMaterial;

private:
    void FindCamera();
    void AlignText();
    void HUDChanged();

    // All clouds share a copy, so that they change their colours together.
    std::shared_ptr<engine::Material> _cloudStopMaterial;
    Ref<engine::Camera> _worldCamera;
    Vector3 _currentCameraPosition;
    Ref<engine::Animator> _animator;
    bool _showsText = false;
};
