#pragma once
#include "core/engine.h"

struct HatData;
namespace engine {
class Animator;
class Image;
class Label;
}

// A hat in a list of hats.
class HatUIItemController : public Component {
public:
    void Init(const std::string& hatPrefab);
};

// Tells that the player has a new hat.
class HatUnlockMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const HatData* data);
    void Pressed();
    Ref<engine::Animator> MainAnim;
    Ref<engine::Label> TitleLabel;
    Ref<engine::Image> HatIcon;
};
