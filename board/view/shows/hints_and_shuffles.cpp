/*
 * Shows a possible move, and shows the pieces changing places when the board is shuffled. HintShow
 * keeps the pieces and effects of the present hint, so that StopHintAnimation can undo them before
 * the next hint or a shuffle. ShuffleShow sends both kinds of shuffle through shuffleBoard, which
 * gives each view its new tile at once and lets it fly there on a spiral. When the board hands
 * over no tiles, the pieces shake instead and OutOfShufflesEvent follows.
 */
#include "board/view/shows/hints_and_shuffles.h"
#include "app/config/roarburst_visual_config.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/rules/hints/hint.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "effects/particle_manager.h"
#include "services/sound_manager.h"
#include <numbers>

// ---------------------------------------------------------------------- Hints

void HintShow::Listen() {
    // The setting is read once, here: turning hints on later has no effect until the show listens
    // again.
    if (BoardConfig::instance().HintOn) Hear(_board->HintSwapEvent, &HintShow::OnHintSwap);
}

void HintShow::OnHintSwap(Hint* hint) {
    // Comes before the null check, so a null hint simply clears the one that shows.
    StopHintAnimation();
    if (!hint) return;
    auto from = GetTile(hint->SourceX, hint->SourceY, false),
         to = GetTile(hint->DestinationX, hint->DestinationY, false);
    if (!from || !to) return;
    auto first = from->GetSwappableBlock(), second = to->GetSwappableBlock();
    if (!first || !second) return;
    _hintPieces = {first, second};

    auto& config = BoardConfig::instance();
    for (auto& cell : hint->HighlightCoordinates) {
        // The destination is left out: the piece that stands there now is the one that has to make
        // way.
        auto tile = cell == Vector2Int(to->X(), to->Y()) ? nullptr : GetTile(cell.x, cell.y, false);
        if (!tile) continue;
        if (auto piece = tile->GetSwappableBlock()) {
            piece->Shake(3, config.HintShakeAmount, config.HintShakeCurve, 0, true, 1.1f);
            _hintPieces.push_back(piece);
        }
        _hintHighlights.push_back(ParticleManager::Play(EffectId::HintHighlightEffect, tile->Object().Position(), {},
                                                        -1, BoardUtil::BoardRoot()));
    }

    using enum BlockView::StrainDirection;
    // The same column means a move up or down. From (3,4) to (3,5) the first piece strains UP;
    // from (3,4) to (2,4) it strains LEFT, and in a combination the second one strains RIGHT to
    // meet it.
    bool isUpright = from->X() == to->X();
    bool isForwards = isUpright ? to->Y() > from->Y() : to->X() >= from->X();
    auto ahead = isUpright ? UP : RIGHT, back = isUpright ? DOWN : LEFT;
    first->Strain(isForwards ? ahead : back);
    // Two special pieces want to come together.
    if (hint->Priority == Hint::POWERUP_COMBINE) second->Strain(isForwards ? back : ahead);
}

void HintShow::StopHintAnimation() {
    // The lists are emptied before the loops run, so a second call finds nothing left to stop.
    for (auto& piece : std::exchange(_hintPieces, {}))
        if (piece) piece->CancelStrain();
    for (auto& effect : std::exchange(_hintHighlights, {}))
        if (effect) engine::Destroy(&effect->Object());
}

// ---------------------------------------------------------------------- Shuffles

// From one place to another through a centre, with one turn more than the way needs.
static std::function<Vector3(float)> Spiral(Vector3 from, Vector3 to, Vector3 centre, bool ccw) {
    Vector3 start = from - centre, end = to - centre;
    auto turns = [](Vector3 offset) {
        float angle = std::atan2(offset.y, offset.x) / (2 * std::numbers::pi_v<float>);
        return angle < 0 ? angle + 1 : angle;
    };
    // Angles are counted in turns from 0 to 1, so their difference lies between -1 and 1, and the
    // added turn fixes the direction. From 0 to 0.25 the way is 1.25 turns counterclockwise, or
    // -0.75 clockwise.
    float startAngle = turns(start), way = turns(end) - startAngle + (ccw ? 1.f : -1.f);
    float startRadius = std::hypot(start.x, start.y), endRadius = std::hypot(end.x, end.y);
    return [=](float share) {
        float angle = 2 * std::numbers::pi_v<float> * (startAngle + way * share);
        // Shrinks to zero and grows again to the end radius. From 3 to 1 the radius is 1 at half
        // the way, 0 at three quarters and 1 at the end. Without abs it would end at -1, on the
        // far side of the centre.
        float radius = std::abs(startRadius - (startRadius + endRadius) * share);
        return Vector3(radius * std::cos(angle) + centre.x, radius * std::sin(angle) + centre.y, from.z);
    };
}

// It leans back before it takes off, and rocks when it has landed.
static void LeanIntoFlight(const Ref<BlockView>& piece, float delay, float anticipation, float flight, float side) {
    auto& picture = piece->GetChildTransform();
    if (!picture) return;
    auto& config = BoardConfig::instance();
    constexpr float lean = 10, rock = 0.35f, rockTime = 0.35f;
    // A lean left over from an earlier shuffle would otherwise add to this one.
    picture->SetLocalRotation({});
    engine::TurnLocalZ(picture, side * lean, anticipation).Delay(delay).With(config.ShuffleAnticipationAnimationCurve);
    // Starts just as the flight of shuffleBoard ends; both add up the same delay, anticipation and
    // flight, and have to change together.
    engine::TurnLocalZ(picture, side * rock, rockTime)
        .Delay(delay + anticipation + flight)
        .With(config.ShuffleRecoveryAnimationCurve)
        .Then(picture, [picture] { picture->SetLocalRotation({}); });
}

void ShuffleShow::OnShuffle(const BoardModel::Tiles* tiles) {
    // The pieces of a hint are about to change cells, so its strain and lights no longer fit.
    View.HintShow.StopHintAnimation();
    auto& config = BoardConfig::instance();
    SoundManager::PlaySFX(SFXNames::NO_MATCHES_IN,
                          config.ShuffleAnimationSequenceDelay + config.ShuffleAnticipationDuration, &Object());
    shuffleBoard(tiles, config.ShuffleAnimationDuration, config.ShuffleAnimationSequenceDelay,
                 config.ShuffleCascadeDuration, config.ShuffleAnticipationDuration, true);
}

float ShuffleShow::ElephantRoarburstShuffleBoard(const BoardModel::Tiles& tiles) {
    auto config = RoarburstVisualConfig::instance();
    if (!config) return 0;
    float flight = config->ElephantRoarburstShuffleDuration, delay = config->ElephantRoarburstShuffleDelay,
          cascade = config->ElephantRoarburstShuffleCascadeDuration,
          anticipation = config->ElephantRoarburstShuffleAnticipateDuration, landing = 0.35f;
    shuffleBoard(&tiles, flight, delay, cascade, anticipation, false);
    // The landing is the rocking time of LeanIntoFlight. The sum is slightly more than needed, as
    // even the last piece waits for only 15/16 of the cascade.
    return flight + delay + cascade + anticipation + landing;
}

// The pieces belong to their new cells at once. Only their pictures fly, so that the next move finds them in place.
void ShuffleShow::shuffleBoard(const BoardModel::Tiles* tilesToShuffle, float shuffleTime, float baseDelay,
                               float totalCascadeDelay, float anticipationDuration, bool ccw) {
    if (!tilesToShuffle) return ShowOutOfShuffles(anticipationDuration + shuffleTime, baseDelay);
    std::vector<Ref<BlockView>> pieces;
    // All views are lifted off before any is set down. In a single loop, two pieces that change
    // places would go wrong: the first would overwrite the second in its tile.
    for (auto* cell : *tilesToShuffle) {
        auto tile = View.GetTile(cell);
        auto piece = tile ? tile->GetSwappableBlock() : nullptr;
        if (!piece) continue;
        pieces.push_back(piece);
        tile->SetSwappableBlock(nullptr);
    }
    // The last column is ActiveMaxX - 1, so columns 0 to 7 have their centre at 3.5, between two
    // cells.
    Vector3 corners(float(_board->ActiveMinX + _board->ActiveMaxX - 1),
                    float(_board->ActiveMinY + _board->ActiveMaxY - 1));
    Vector3 centre = Object().ToWorld(corners * 0.5f);
    float count = float(pieces.size()), index = 0;
    for (auto& piece : pieces) {
        index++;
        // The view already answers with its new cell, while its picture still stands at the old
        // one. That position is read next, as the start of the flight.
        auto tile = GetTile(piece->X(), piece->Y(), false);
        if (!tile) continue;
        Vector3 from = piece->Object().Position();
        tile->SetSwappableBlock(piece);
        piece->SetSpriteSortingLayer("Foreground");
        // The first ones start soonest, the others ever closer together.
        float delay = baseDelay + (1 - std::exp2(-4 * index / count)) * totalCascadeDelay;
        piece->MoveAlong(Spiral(from, tile->Object().Position(), centre, ccw), shuffleTime)
            .Delay(anticipationDuration + delay)
            .With(Ease::InOutCirc);
        LeanIntoFlight(piece, delay, anticipationDuration, shuffleTime, ccw ? 1 : -1);
        // Back to its own layer at the moment when the flight ends, counted with the same three
        // times as the move above.
        engine::After(&piece->Object(), anticipationDuration + delay + shuffleTime,
                      [piece] { piece->ResetSpriteSortingLayer(); });
    }
}

// No order of the pieces leaves a move. Whoever shows the level tells the player, and ends it.
void ShuffleShow::ShowOutOfShuffles(float shakeTime, float delay) {
    auto& config = BoardConfig::instance();
    constexpr float shakeAmount = 30;
    View.ForAllTiles(
        [&](TileView& tile) {
            auto piece = tile.GetSwappableBlock();
            if (!piece) return;
            piece->Shake(shakeTime, shakeAmount, config.BlockHighlightAnimationCurve, delay, false, 1.1f);
            piece->Pulse(config.BlockHighlightPulseDuration, config.BlockHighlightPulseScale, delay, 2);
        },
        false);
    // One timer for the whole board, not one for each piece, so the event comes once, and even if
    // no tile holds a piece.
    engine::After(&Object(), delay + shakeTime + config.BlockHighlightPulseDuration,
                  [this] { OutOfShufflesEvent.Invoke(); });
}
