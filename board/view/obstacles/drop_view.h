#pragma once
#include "board/view/block_view.h"

namespace engine {
class ClipPlayer;
}

// A pet that wants down. Many of them never move in step: each begins its movement at a moment of its own.
class DropView : public BlockView {
public:
    void Describe(Fields& fields) override;
    void InitFromBlockModel(BlockModel& model) override;
    void OnDespawned() override;
    void OnDestroyed() override;

    // A part of the view that moves. A copy that flies to the counter shows the still picture instead.
    Ref<engine::ClipPlayer> anim;

private:
    void GiveFrameBack();
    int currentStartingFrame = -1;
};
