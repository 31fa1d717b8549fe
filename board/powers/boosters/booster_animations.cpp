/*
 * Turns the board's booster events into what players see, hear and feel. Listen ties each event to
 * a handler; five of them go through StartSequence, which makes the show from the template at the
 * booster's button and hands it the tile's view. The swap has no such show and trades the two
 * views directly, and an illegal choice gets just a sound, a pulse and a light. If no show can be
 * made, StartSequence raises BoardAnimalReturned itself after the usual time.
 */
#include "board/powers/boosters/booster_animations.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/powers/boosters/booster_cross_sequence.h"
#include "board/powers/boosters/booster_rainbow_sequence.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/shows/hints_and_shuffles.h"
#include "board/view/shows/turn_animations.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "effects/particle_manager.h"

static const BoardShowFrom<BoosterAnimations> joins;

void BoosterAnimations::Listen() {
    Hear(_board->SingleBoosterAppliedEvent, &BoosterAnimations::OnBoosterSingleBlockApplied);
    Hear(_board->BombBoosterAppliedEvent, &BoosterAnimations::OnBoosterBombBlockApplied);
    Hear(_board->CrossBoosterAppliedEvent, &BoosterAnimations::OnBoosterCrossApplied);
    Hear(_board->RainbowBoosterAppliedEvent, &BoosterAnimations::OnBoosterRainbowApplied);
    Hear(_board->DoubleRainbowBoosterAppliedEvent, &BoosterAnimations::OnBoosterDoubleRainbowApplied);
    Hear(_board->IllegalBoosterAppliedEvent, &BoosterAnimations::OnIllegalBoosterApplied);
    Hear(_board->SwapPieceBoosterEvent, &BoosterAnimations::OnSwapPieceBoosterUsed);
}

static void CreateEffect(EffectId id, Vector3 place, std::string_view layer, float duration = -1) {
    // place is a copy, so the shift to the depth of the layer touches nothing but the effect.
    place.z += BoardScene::GetSpriteLayerOffset(layer);
    ParticleManager::Play(id, place, {}, duration);
}

static void CreateBoosterSelectionEffect(BoosterType booster, Vector3 position, float duration) {
    IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Medium);
    // The default serves ROCKET; a kind without a branch of its own, BOMB among them, gets it too
    // but leaves a warning.
    auto effect = EffectId::BoosterSingleSelectionHighlightEffect;
    if (booster == BoosterType::RAINBOW)
        effect = EffectId::BoosterRainbowSelectionHighlightEffect;
    else if (booster == BoosterType::CROSS)
        effect = EffectId::BoosterCrossSelectionHighlightEffect;
    else if (booster != BoosterType::ROCKET)
        Log::Warning(typeid(BoardView),
                     "Highlight effect for unknown booster not found. Using Single selection effect instead.");
    CreateEffect(effect, position, "Booster", duration);
}

// The template of the show stands at the booster's button. One that can't start would keep all buttons locked.
template <class Sequence, class... Args>
void BoosterAnimations::StartSequence(BoosterType booster, TileModel* target, bool isStronger, const Args&... args) {
    auto& config = BoardConfig::instance();
    // The light on the cell lasts for all three phases: 0.2, 0.3 and 0.5 would give 1 second. The
    // same time passes before the buttons are released when no show starts.
    float arrival = config.BoosterSequenceStartEffectDuration + config.BoosterSequenceAnticipationDuration +
                    config.BoosterSequenceJumpDuration;
    auto tile = TileOf(target);
    if (tile) CreateBoosterSelectionEffect(booster, tile->Object().Position(), arrival);

    auto controller = BoosterController::instance();
    auto button = controller ? controller->GetView(booster) : nullptr;
    // A missing controller, button, template or tile leaves made empty, and a template without the
    // wanted Sequence leaves sequence empty; both lead to the lines at the end.
    auto from = !button ? nullptr : isStronger ? button->AlternativeSequence : button->Sequence;
    auto made = from && tile ? engine::Instantiate(from, BoardUtil::BoardRoot()) : nullptr;
    if (auto sequence = made ? made->template Find<Sequence>() : nullptr) {
        // Shows know their places in the world. The short ones don't end themselves.
        constexpr float longest = 7;
        made->SetPosition({});
        // Holds for BoosterSingleSequence itself and whatever derives from it; other shows get no
        // time limit here.
        if (std::is_base_of_v<BoosterSingleSequence, Sequence>) engine::DestroyAfter(made, longest);
        // Returning here keeps the fallback below from destroying the show and raising the event
        // as well.
        return sequence->Init(tile, args...);
    }
    if (made) engine::Destroy(made);
    After(arrival, [] { GlobalEvent->BoardAnimalReturned.Invoke(); });
}

void BoosterAnimations::OnBoosterSingleBlockApplied(TileModel* tm) {
    StartSequence<BoosterSingleSequence>(BoosterType::ROCKET, tm, false);
}
void BoosterAnimations::OnBoosterBombBlockApplied(TileModel* tm) {
    StartSequence<BoosterBombSequence>(BoosterType::BOMB, tm, false);
}
void BoosterAnimations::OnBoosterCrossApplied(TileModel* tm, const BoardModel::Tiles&) {
    // The affected tiles aren't passed on: the show gets the two corners of the active board
    // instead.
    StartSequence<BoosterCrossSequence>(BoosterType::CROSS, tm, false,
                                        Vector2Int(_board->ActiveMinX, _board->ActiveMinY),
                                        Vector2Int(_board->ActiveMaxX, _board->ActiveMaxY));
}
void BoosterAnimations::OnBoosterRainbowApplied(TileModel* tm,
                                                const std::vector<BoardEvents::BoosterRainbowJumpData>& jumpDataList) {
    StartSequence<BoosterRainbowSequence>(BoosterType::RAINBOW, tm, false, jumpDataList);
}
void BoosterAnimations::OnBoosterDoubleRainbowApplied(TileModel* tm) {
    // The true picks AlternativeSequence of the RAINBOW button.
    StartSequence<BoosterDoubleRainbowSequence>(BoosterType::RAINBOW, tm, true);
}

void BoosterAnimations::OnSwapPieceBoosterUsed(TileModel* t1, TileModel* t2) {
    auto first = TileOf(t1), second = TileOf(t2);
    if (!first || !second) return;
    View.HintShow.StopHintAnimation();
    View.TurnAnimations.SwapViews(*first, *second);
    float turn = 0;
    // Unturned, the effect serves a t2 with the larger Y. A t2 at smaller X turns it by 90, at
    // larger X by -90, at smaller Y by 180. X is looked at first, so Y counts only within one
    // column.
    if (t2->X() != t1->X())
        turn = t2->X() < t1->X() ? 90 : -90;
    else if (t2->Y() < t1->Y())
        turn = 180;
    ParticleManager::Play(EffectId::BoosterSwapEffect, first->Object().Position(), engine::FromAngles({0, 0, turn}));
}

void BoosterAnimations::OnIllegalBoosterApplied(TileModel* tm) {
    // On a phone the finger hides what lights up.
    IBoardFeedback::Get().PlaySound(SFXNames::INVALID_SWAP);
    IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Light);
    // Sound and pulse come even when the cell has no view; only the light needs one.
    if (auto tile = TileOf(tm))
        CreateEffect(EffectId::BoosterIllegalSelectionHighlightEffect, tile->Object().Position(), "Foreground");
}
