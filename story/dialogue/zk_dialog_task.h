#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
class Image;
class Label;
}

// A card in the dialogue box that announces a task.
class ZkDialogTask : public Component {
public:
    // Between one card and the next.
    static constexpr float Pause = 0.075f;

    static bool Exists(std::string_view taskId);
    void Init(std::string_view taskId);
    void ShowIn(float seconds);

    // Only once.
    void HideIn(float seconds);

    void Describe(Fields& fields) override;
    Ref<engine::Label> Title;
    Ref<engine::Image> Icon;
    Ref<engine::Animator> Anim;

private:
    void Play(const char* state);
    bool _isHidden = false;
};
