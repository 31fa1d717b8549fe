/*
 * Grows a column by scaling Root in y and z from 0 to 1 over RollDuration, with a picture for the
 * left end, the right end or the middle of the roll.
 */
#include "board/view/effects/blanket_roll_effect.h"
#include "engine/render/renderer.h"

static const Register<BlanketRollEffectController> registered("BlanketRollEffectController");

void BlanketRollEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    ENGINE_FIELDS(RollDuration, Root, Roll, RollLeftPicture, RollRightPicture, RollCenterPicture);
}

void BlanketRollEffectController::OnCreated() {
    // Flat from the start, so that PlayEffect has something to grow; x keeps its width.
    if (Root) Root->SetLocalScale({Root->LocalScale().x, 0, 0});
    EffectController::OnCreated();
}

void BlanketRollEffectController::SetRollAlignment(RollType type) {
    // Kept even without a Roll, so that RollAlignment still answers it.
    _rollAlignment = type;
    if (!Roll) return;
    switch (type) {
    case RollType::LEFT: return Roll->SetImage(RollLeftPicture);
    case RollType::RIGHT: return Roll->SetImage(RollRightPicture);
    case RollType::CENTER: return Roll->SetImage(RollCenterPicture);
    }
}

void BlanketRollEffectController::PlayEffect() {
    if (RollDuration > 0 && Root) engine::Scale(Root, {Root->LocalScale().x, 1, 1}, RollDuration);
    EffectController::PlayEffect();
}
