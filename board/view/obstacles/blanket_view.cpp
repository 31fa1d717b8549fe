/*
 * Lays a blanket out of copies of one piece, counts down its goal and plays its end.
 * InitFromBlanketModel has to come first, as the other steps read the model it keeps. From then on
 * the model's two events drive the view: one lowers the number on the sign, the other starts a
 * timed chain in which animateOut shakes the cloth, Roll slides the mask down and End destroys the
 * object.
 */
#include "board/view/obstacles/blanket_view.h"
#include "board/obstacles/blankets.h"
#include "board/view/block_view.h"
#include "board/view/effects/blanket_roll_effect.h"
#include "effects/particle_manager.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/text/label.h"
#include <cmath>

static const Register<BlanketView> registered("BlanketView");

void BlanketView::Describe(Fields& fields) {
    ENGINE_FIELDS(GoalIcon, GoalText, Sign, MainTransform, PieceClone, MaskTransform, TopLeft, TopRight, TopEdge,
                  BottomLeft, BottomRight, BottomEdge, RightEdge, LeftEdge, Center);
}

void BlanketView::InitFromBlanketModel(std::shared_ptr<BlanketModel> blanket) {
    _blanket = std::move(blanket);
    // Both events are registered with this view as the listener, so OnDestroyed has to take both
    // off again; the shared model can outlive the view.
    _blanket->RemoveBlanketEvent.Register(this, &BlanketView::handleRemovingBlanket);
    _blanket->CollectGoalEvent.Register(this, &BlanketView::handleCollectingGoal);
    setPositionAndScale();
    auto& goal = _blanket->Goal;
    // A blanket without a goal is laid all the same, but its sign is left as it was.
    if (!goal) return;
    if (GoalIcon) GoalIcon->SetImage(BlockView::GetSpriteFromBlockTypeAndColor(goal->BlockType, goal->Color));
    // Pieces collected before the view was made count too: a goal of 10 with 4 collected starts at
    // 6.
    _numLeft = goal->Value - _blanket->Collected();
    if (GoalText) GoalText->SetText(std::to_string(_numLeft));
}

void BlanketView::OnDestroyed() {
    // There is nothing to unregister if the view was never given a model.
    if (!_blanket) return;
    _blanket->RemoveBlanketEvent.UnRegister(this, &BlanketView::handleRemovingBlanket);
    _blanket->CollectGoalEvent.UnRegister(this, &BlanketView::handleCollectingGoal);
}

// ---------------------------------------------------------------------- Lying

const std::shared_ptr<engine::Picture>& BlanketView::PictureAt(int column, int row) const {
    // Row 0 is the lowest. The bottom is tested before the top and left before right, so a blanket
    // of one row uses only bottom pictures, and one of a single column only left ones. In a
    // blanket of 3 by 2, column 2 in row 1 gets TopRight.
    bool isLeft = column == 0, isRight = column == _blanket->Width - 1;
    bool isLowest = row == 0, isHighest = row == _blanket->Height - 1;
    if (isLowest) return isLeft ? BottomLeft : isRight ? BottomRight : BottomEdge;
    if (isHighest) return isLeft ? TopLeft : isRight ? TopRight : TopEdge;
    if (isLeft) return LeftEdge;
    return isRight ? RightEdge : Center;
}

void BlanketView::setPositionAndScale() {
    if (!MainTransform || !PieceClone) return;
    // They overlap, so that no gap is seen between them.
    constexpr float pixelOffset = 0.01f;
    for (int column = 0; column < _blanket->Width; column++)
        for (int row = 0; row < _blanket->Height; row++) {
            auto cell = engine::Copy(&PieceClone->Object(), MainTransform);
            cell->SetLocalPosition({float(column), float(row), 0});
            cell->SetLocalScale({1 + pixelOffset, 1 + pixelOffset, 1});
            cell->Find<engine::Sprite>()->SetImage(PictureAt(column, row));
        }
    // The pattern piece has served once the cells are copied from it, so the cloth can be laid
    // only once.
    engine::Destroy(&PieceClone->Object());
    Object().SetLocalPosition({float(_blanket->X), float(_blanket->Y), 0});
    // Cells are centred on whole numbers, so the middle of 4 columns, 0 to 3, is 1.5.
    Vector3 middle(float(_blanket->Width - 1) / 2, float(_blanket->Height - 1) / 2, 0);
    if (MaskTransform) {
        MaskTransform->SetLocalScale({float(_blanket->Width), float(_blanket->Height), 1});
        MaskTransform->SetLocalPosition(middle);
    }
    if (Sign) Sign->SetLocalPosition(middle);
}

// ---------------------------------------------------------------------- Collecting

void BlanketView::handleCollectingGoal(float delay) {
    engine::After(&Object(), delay, [this] { setProgress(); });
    // The number goes down for each event, but an icon that is still pulsing is left alone. The
    // pulse takes the present scale as its base, so a second one would start from a swollen icon.
    if (!GoalIcon || engine::Schedule->IsBusy(&GoalIcon->Object())) return;
    auto& icon = GoalIcon->Object();
    engine::Scale(&icon, icon.LocalScale() * 1.2f, 0.1f).Delay(delay).With(Ease::InOutSine).PingPong(2);
}

// The old number flies off.
void BlanketView::setProgress() {
    _numLeft--;
    if (!GoalText) return;
    // The copy has to be made before the text changes, as it carries the old number away.
    auto old = engine::Copy(&GoalText->Object(), GoalText->Object().Parent());
    // The count itself may fall below zero; the sign stops at 0.
    GoalText->SetText(std::to_string(std::max(_numLeft, 0)));
    Vector3 start = old->LocalPosition(), way(engine::Chance->Range(-0.5f, 0.5f), engine::Chance->Range(-0.6f, -0.3f));
    Vector3 scale = old->LocalScale() * 1.2f;
    float turn = float(engine::Chance->Range(60, 420));
    // Everything is captured by value, because the flight outlasts this call. Halfway the copy has
    // half of its 1.2-fold size, and at the end none, so its removal isn't seen.
    auto fly = [=](float share) {
        old->SetLocalPosition(start + way * share);
        old->SetLocalAngles({0, 0, turn * share});
        old->SetLocalScale(scale * (1 - share));
    };
    engine::Schedule->Value(old, 0.f, 1.f, 0.5f, fly).Then(old, [old] { engine::Destroy(old); });
}

// ---------------------------------------------------------------------- Rolling up

void BlanketView::handleRemovingBlanket(float delay) {
    engine::After(&Object(), delay, [this] { animateOut(); });
}

void BlanketView::animateOut() {
    if (!Sign || !MaskTransform || !MainTransform) return;
    engine::Scale(Sign, 0, 0.25f).With(Ease::InBack);
    for (int column = 0; column < _blanket->Width; column++)
        for (int row = 0; row < _blanket->Height; row++)
            ParticleManager::Play(EffectId::BlanketStartDustEffect,
                                  MainTransform->ToWorld({float(column), float(row), 0}));
    constexpr float shakeTime = 0.5f, swings = 4, reach = 0.01f;
    Vector3 start = Object().LocalPosition();
    // The sine makes four whole swings and is back at zero when share reaches 1, so the blanket
    // ends where it started. The first peak, at share 1/16, is 0.01 to the side.
    auto shake = [this, start](float share) {
        Object().SetLocalPosition(start + Vector3(std::sin(share * 2 * engine::Pi * swings) * reach, 0));
    };
    engine::Schedule->Value(&Object(), 0.f, 1.f, shakeTime, shake);
    // Taller blankets take a little longer: one row 0.5 seconds, five rows 0.62.
    float rollDuration = float(_blanket->Height - 1) * 0.03f + 0.5f;
    // Its roll is drawn until then.
    engine::After(&Object(), shakeTime,
                  [this, rollDuration, roll = engine::DrawAhead("Effects/BlanketRoll")] { Roll(rollDuration); });
}

void BlanketView::Roll(float rollDuration) {
    constexpr float left = 0.7f;
    float height = float(_blanket->Height);
    // The mask sinks by the height less 0.7, which is 2.3 for three rows. The rolls below go from
    // height - 0.5 to 0.2, the same distance with the same time and ease, so cloth and rolls keep
    // together. Change these numbers only as a set.
    engine::MoveLocalY(MaskTransform, MaskTransform->LocalPosition().y - height + left, rollDuration)
        .With(Ease::InSine)
        .Then(this, [this] { End(); });
    for (int column = 0; column < _blanket->Width; column++) {
        auto effect =
            ParticleManager::Play(EffectId::BlanketRollCenter, MainTransform->Position(), {}, -1, MainTransform);
        auto* roll = dynamic_cast<BlanketRollEffectController*>(effect.Get());
        // A column whose effect is absent or of another class goes without a roll; the mask still
        // moves, and its end leads to End.
        if (!roll) continue;
        using enum BlanketRollEffectController::RollType;
        // A single column counts as the left end, not as the last.
        bool isLast = column > 0 && column == _blanket->Width - 1;
        roll->Object().SetLocalPosition({float(column), height - 0.5f, -20});
        roll->RollDuration = rollDuration;
        roll->SetRollAlignment(column == 0 ? LEFT : isLast ? RIGHT : CENTER);
        roll->PlayEffect();
        engine::MoveLocalY(&roll->Object(), 0.2f, rollDuration).With(Ease::InSine);
    }
}

void BlanketView::End() {
    for (int column = 0; column < _blanket->Width; column++)
        ParticleManager::Play(EffectId::BlanketEndDustEffect, MainTransform->ToWorld({float(column), 0, 0}));
    engine::Destroy(&Object());
}
