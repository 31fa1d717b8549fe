/*
 * Moves the counter bubble through its states and plays the clip that belongs to each change.
 * SetSwap stores the count and the frozen flag, so it has to come before ShowBubble or
 * UpdateBubbleText, which make them visible. A bubble leaves Popped by being shown or frozen,
 * becomes ReadyToPop when one move is left, and returns to Popped through PopBubble.
 */
#include "board/screens/race/rival_sleep_bubble.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"

static const Register<RivalSleepBubble> registered("RivalSleepBubble");

constexpr auto RIVAL_BUBBLE_ANIM_SHOW = "RivalSleepCounter_Show";
constexpr auto RIVAL_BUBBLE_ANIM_PULSE = "RivalSleepCounter_Pulse";
constexpr auto RIVAL_BUBBLE_ANIM_PULSESHOW = "RivalSleepCounter_PulseShow";
constexpr auto RIVAL_BUBBLE_ANIM_UPDATE = "RivalSleepCounter_Update";
constexpr auto RIVAL_BUBBLE_ANIM_POP = "RivalSleepCounter_Pop";
constexpr auto RIVAL_BUBBLE_ANIM_FREEZE = "RivalSleepCounter_Freeze";
constexpr auto RIVAL_BUBBLE_ANIM_FREEZE_UPDATE = "RivalSleepCounter_FreezeUpdate";

void RivalSleepBubble::Describe(Fields& fields) { ENGINE_FIELDS(BubbleRoot, SwapCount); }

void RivalSleepBubble::OnCreated() {
    _animator = Object().Find<engine::Animator>();
    // The animator begins with a popped bubble, too.
    if (BubbleRoot && !_animator) BubbleRoot->SetLocalScale({0, 0, 0});
}

void RivalSleepBubble::Play(const char* animation) {
    // The callers change _state even when no clip can be played here, so the states don't depend
    // on an animator.
    if (_animator && Object().ActiveInTree() && _animator->HasState(animation)) _animator->Play(animation, 0, 0);
}
void RivalSleepBubble::WriteCount() { CGUtil::SetText(SwapCount, std::to_string(_swapLeft)); }

void RivalSleepBubble::SetSwap(int count, bool isFrozen) {
    _swapLeft = count;
    _isFrozen = isFrozen;
}

void RivalSleepBubble::ShowBubble(Vector3 position) {
    if (_state != RivalBubbleState::Popped) return;
    Object().SetPosition(position);
    WriteCount();
    // A count of 0 is written, but the bubble stays popped, so a later call can still show it.
    if (_swapLeft <= 0) return;
    // One move left wins over frozen: a count of 3 gives Shown or Freeze, a count of 1 goes
    // straight to ReadyToPop.
    if (_swapLeft == 1) {
        Play(RIVAL_BUBBLE_ANIM_PULSESHOW);
        _state = RivalBubbleState::ReadyToPop;
    } else {
        Play(_isFrozen ? RIVAL_BUBBLE_ANIM_FREEZE_UPDATE : RIVAL_BUBBLE_ANIM_SHOW);
        _state = _isFrozen ? RivalBubbleState::Freeze : RivalBubbleState::Shown;
    }
}

void RivalSleepBubble::UpdateBubbleText() {
    if (_state == RivalBubbleState::Popped) return WriteCount();
    // An open bubble keeps its last number when the count reaches 0. From 2 to 1 it writes 1 and
    // pulses, and may then pop without force.
    if (_swapLeft < 1) return;
    WriteCount();
    if (_swapLeft == 1)
        PulseBubble();
    else
        Play(_isFrozen ? RIVAL_BUBBLE_ANIM_FREEZE_UPDATE : RIVAL_BUBBLE_ANIM_UPDATE);
}

void RivalSleepBubble::PulseBubble() {
    if (_state == RivalBubbleState::Popped) return;
    Play(RIVAL_BUBBLE_ANIM_PULSE);
    _state = RivalBubbleState::ReadyToPop;
}
void RivalSleepBubble::FreezeBubble() {
    Play(RIVAL_BUBBLE_ANIM_FREEZE);
    _state = RivalBubbleState::Freeze;
}

void RivalSleepBubble::PopBubble(bool force) {
    if (_state == RivalBubbleState::Popped || (_state != RivalBubbleState::ReadyToPop && !force)) return;
    Play(RIVAL_BUBBLE_ANIM_POP);
    _state = RivalBubbleState::Popped;
}
