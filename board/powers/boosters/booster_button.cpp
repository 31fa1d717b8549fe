/*
 * Lets a press choose a booster or give it back, but only while the button is interactable, which
 * follows the board's readiness with a short delay.
 */
#include "board/powers/boosters/booster_button.h"
#include "board/powers/boosters/booster_controller.h"

static const Register<BoosterButton> registered("BoosterButton");

void BoosterButton::Describe(Fields& fields) {
    fields("Sequence", Sequence);
    fields("AlternativeSequence", AlternativeSequence);
    fields("Press", &BoosterButton::Press);
}

BoosterType BoosterButton::Type() const { return _model ? _model->Type() : BoosterType::NONE; }

void BoosterButton::Press() {
    auto controller = BoosterController::instance();
    if (_isInteractable && _model && _model->Amount() > 0 && controller && controller->CanSelectBooster())
        SetSelected(!_isSelected);
}

void BoosterButton::SetSelected(bool isSelected) {
    _isSelected = isSelected;
    (isSelected ? BoosterSelectedEvent : BoosterDeselectedEvent).Invoke(_model);
}

void BoosterButton::SetInteractable(bool isInteractable) {
    // An Enable that is still waiting would otherwise undo a lock set just now.
    CancelCalls(&BoosterButton::Enable);
    _isInteractable = isInteractable;
}

void BoosterButton::SetBoardReady(bool isReady) {
    constexpr float untilEnabled = 0.5f;
    // A repeated ready changes nothing, so the wait isn't restarted; a repeated not ready still
    // locks.
    if (std::exchange(_isBoardReady, isReady) && isReady) return;
    SetInteractable(false);
    // Has to follow SetInteractable, which would cancel this call.
    if (isReady) CallIn(untilEnabled, &BoosterButton::Enable);
}

void BoosterButton::DisableFromUse() {
    SetInteractable(false);
    // With the ready state forgotten, the next SetBoardReady(true) isn't taken for a repeat and
    // enables the button again.
    _isBoardReady = false;
}
