#pragma once
#include "core/engine.h"

namespace engine {
class ClipPlayer;
}

// A gift in a view of the animals. It stands closed, opens with a burst, and spins away.
class SafariGiftBoxController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void Init(const std::string& /*animalName*/) {}
    void AnimateIn() {}
    void OpenBox() { Play(1); }
    void Idle() { Play(0); }

    // At the frame of the clip where the lid comes off.
    void CreateOpenBoxEffect();

    void HideBox();
    Ref<engine::ClipPlayer> GiftBoxAnimatioon;

private:
    void Play(float speed);
};

// Stands on the box itself and hears its clips.
class SafariGiftBoxAnimEventHandler : public Component {
public:
    void Describe(Fields& fields) override;
    void CreateOpenBoxEffect();
    Ref<SafariGiftBoxController> Controller;
};
