/*
 * Lets pets start their movement at different moments. All views share one table of how often each
 * of 60 starting frames is in use; a view takes a frame when it is set up and returns it when it
 * is despawned or destroyed. Each frame taken must be given back once, or the table drifts.
 */
#include "board/view/obstacles/drop_view.h"
#include "board/view/obstacles/ftue_drop_finished.h"
#include "engine/animation/clip_player.h"
#include "engine/render/renderer.h"
#include <algorithm>

static const Register<DropView> registered("DropView");

void DropView::Describe(Fields& fields) {
    BlockView::Describe(fields);
    ENGINE_FIELDS(anim);
}

namespace {
// How many pets begin near each frame of the movement.
class StartingFrames {
public:
    // One of those that are used least.
    int Take() {
        int least = *std::ranges::min_element(_uses);
        std::array<int, Count> free;
        int found = 0;
        for (int frame = 0; frame < Count; frame++)
            if (_uses[std::size_t(frame)] <= least) free[std::size_t(found++)] = frame;
        // At least one frame equals the minimum, so there is something to choose from.
        int taken = free[std::size_t(engine::Chance->Range(0, found))];
        ModifyWeight(taken, 1);
        return taken;
    }
    void GiveBack(int frame) { ModifyWeight(frame, -1); }

private:
    static constexpr int Count = 60;
    void ModifyWeight(int frame, int by) {
        // Near frames count too, so that the next pet avoids them. Frame 10 adds 1 to frames 8 to
        // 11 and 1 more to itself, which makes 2 there. Giving back runs the same loop with -1 and
        // so cancels it exactly.
        for (int near = std::max(frame - 2, 0); near < std::min(frame + 2, Count); near++)
            _uses[std::size_t(near)] += by;
        _uses[std::size_t(frame)] += by;
    }
    std::array<int, Count> _uses{};
};
constinit engine::Global<StartingFrames> startingFrames;
}

void DropView::InitFromBlockModel(BlockModel& model) {
    BlockView::InitFromBlockModel(model);
    // A view that already holds a frame doesn't take a second one, since the first could then no
    // longer be returned.
    if (!anim || currentStartingFrame >= 0) return;
    currentStartingFrame = startingFrames->Take();
    _childSprite->SetEnabled(false);
    anim->Object().SetActive(true);
    // Frame 30 waits for half a second.
    engine::After(&Object(), float(currentStartingFrame) / 60, [this] { anim->Play(); });
}

// Once for each use, also when its level is left.
void DropView::GiveFrameBack() {
    if (currentStartingFrame >= 0) startingFrames->GiveBack(std::exchange(currentStartingFrame, -1));
}
void DropView::OnDespawned() {
    GiveFrameBack();
    FTUEDropFinished::PlayIfReady();
    BlockView::OnDespawned();
}
void DropView::OnDestroyed() {
    GiveFrameBack();
    BlockView::OnDestroyed();
}
