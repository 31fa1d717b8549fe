#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
}

// What the controllers of many screens have in common. The game is held sideways, so only the landscape panel shows.
class BaseMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;
    virtual void SetOrientation(bool isPortrait);

    Ref<SceneObject> PortraitPanel, LandscapePanel;
    Ref<engine::Animator> MainAnimator;
};
