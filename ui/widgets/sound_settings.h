#pragma once
#include "core/engine.h"

namespace engine {
class Toggle;
}

// The switches for music and sounds, which several menus have.
class SoundSettings : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void SetMusic(bool on);
    void SetSound(bool on);
    Ref<engine::Toggle> Music, Sound;
};
