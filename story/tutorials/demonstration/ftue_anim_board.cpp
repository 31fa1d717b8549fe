/*
 * Gathers the animated pieces below an object, plays them together and reports once when the last
 * has finished. Init comes first, as it fills the list that the other methods walk through;
 * ResetBoard has to come before each replay, because it also sets the count of finished pieces
 * back.
 */
#include "story/tutorials/ftue_anim_board.h"
#include "core/log/log.h"
#include "engine/ui/tweens.h"
#include "story/tutorials/demonstration/ftue_animation.h"

static const Register<FTUEAnimBoard> registered("FTUEAnimBoard");

void FTUEAnimBoard::Describe(Fields& fields) { ENGINE_FIELDS(Duration, ClipIntermission); }

void FTUEAnimBoard::OnCreated() {
    Duration = std::max(Duration, MIN_DURATION);
    if (ClipIntermission == 0) ClipIntermission = 0.1f;
}
void FTUEAnimBoard::OnDestroyed() {
    for (auto& piece : AnimTargets)
        if (piece) piece->AnimationFinishedEvent.UnRegister(this, &FTUEAnimBoard::OnAnimClipFinish);
}

void FTUEAnimBoard::Init(Ref<engine::RawImage> picture) {
    _renderTexture = picture;
    _numCompleteSequences = 0;
    AnimTargets.clear();
    for (auto& piece : Object().FindAllBelow<FTUEAnimation>(Self::Skip)) Add(piece);
    // The object itself is left out above and added here, last. If it were in the list twice, the
    // count of finished pieces would be wrong.
    if (auto itself = Object().Find<FTUEAnimation>()) Add(itself);
    if (AnimTargets.empty()) Log::Error(this, "No animation sequences exist for this FTUE object.");
    MakeBoardVisible(false);
}

void FTUEAnimBoard::Add(const Ref<FTUEAnimation>& piece) {
    // Only a piece without a time of its own takes that of the board.
    if (piece->MoveTime == 0) piece->MoveTime = Duration;
    piece->AnimationFinishedEvent.Register(this, &FTUEAnimBoard::OnAnimClipFinish);
    AnimTargets.push_back(piece);
}

void FTUEAnimBoard::MakeBoardVisible(bool visible) {
    // Without this, a board shown again shortly after being hidden would still be switched off by
    // the earlier timer.
    _hiding.Cancel();
    if (visible)
        Object().SetActive(true);
    else
        _hiding = After(FADE_SECONDS, [this] { Object().SetActive(false); });
    engine::Fade(Ref<engine::Renderer>(_renderTexture), visible ? 1 : 0, FADE_SECONDS);
    // Pieces with HideOnStart stay unseen when the board appears, but fade out with the rest.
    for (auto& piece : AnimTargets)
        if (piece && !(visible && piece->HideOnStart)) piece->Fade(visible ? 1 : 0, FADE_SECONDS, Ease::Linear);
}

void FTUEAnimBoard::AnimateBoard() {
    for (auto& piece : AnimTargets)
        if (piece) piece->Animate();
}

void FTUEAnimBoard::OnAnimClipFinish() {
    constexpr float rest = 0.5f;
    // With three pieces the third finish sends the event, half a second later. Further finishes
    // don't match until ResetBoard has run.
    if (++_numCompleteSequences == int(AnimTargets.size()))
        After(rest, [this] { BoardAnimationFinishedEvent.Invoke(); });
}

void FTUEAnimBoard::ResetBoard() {
    _numCompleteSequences = 0;
    for (auto& piece : AnimTargets)
        if (piece) piece->ResetToInitState();
}
