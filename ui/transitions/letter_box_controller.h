#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
class Canvas;
}

// Two dark bars, above and below what the story shows. They go with the story, and never stay when nothing runs.
class LetterBoxController : public Component {
public:
    void Remove();

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    Ref<engine::Animator> MainAnim;
    Ref<engine::Canvas> MainCanvas;

private:
    bool _removed = false;
};
