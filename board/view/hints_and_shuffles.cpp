// What shows the player a move, and what happens when there is none.
#include "board/model/board_config.h"
#include "board/powers/effects/particle_manager.h"
#include "board/rules/hints/hint.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "services/sound_manager.h"
#include <numbers>

// ---------------------------------------------------------------------- Hints

void BoardView::OnHintSwap(Hint* hint) {
    // The former hint goes first, so a null hint, or one with a missing tile or piece, leaves no
    // old animation running.
    StopHintAnimation();
    if (!hint) return;
    auto from = GetTile(hint->SourceX, hint->SourceY, false),
         to = GetTile(hint->DestinationX, hint->DestinationY, false);
    if (!from || !to) return;
    _hintPieces = {from->GetSwappableBlock(), to->GetSwappableBlock()};
    if (!_hintPieces[0] || !_hintPieces[1]) return;

    auto& config = BoardConfig::instance();
    for (auto& cell : hint->HighlightCoordinates) {
        // The piece at the destination does not shake with the others. It moves only in a
        // combination, where it strains below.
        auto tile = cell == Vector2Int(to->X(), to->Y()) ? nullptr : GetTile(cell.x, cell.y, false);
        if (!tile) continue;
        if (auto piece = tile->GetSwappableBlock())
            piece->Shake(3, config.HintShakeAmount, config.HintShakeCurve, 0, true, 1.1f);
        if (auto effects = ParticleManager::instance())
            _hintHighlights.push_back(effects->CreateEffect(EffectId::HintHighlightEffect, tile->Object().Position()));
    }

    using enum BlockView::StrainDirection;
    bool isUpright = from->X() == to->X();
    // A hint from (3, 2) to (3, 1) is upright and not forwards: the first piece strains DOWN, and
    // in a combination the second strains UP to meet it.
    bool isForwards = isUpright ? to->Y() > from->Y() : to->X() >= from->X();
    auto ahead = isUpright ? UP : RIGHT, back = isUpright ? DOWN : LEFT;
    _hintPieces[0]->Strain(isForwards ? ahead : back);
    // Two special pieces want to come together.
    if (hint->Priority == Hint::POWERUP_COMBINE) _hintPieces[1]->Strain(isForwards ? back : ahead);
}

void BoardView::StopHintAnimation() {
    // OnHintSwap can leave after finding only one of the two pieces, and then neither has been
    // strained.
    if (_hintPieces[0] && _hintPieces[1])
        for (auto& piece : _hintPieces) piece->CancelStrain();
    _hintPieces = {};
    for (auto& effect : std::exchange(_hintHighlights, {}))
        if (effect) engine::Destroy(&effect->Object());
}

// ---------------------------------------------------------------------- Shuffles

// From one place to another in one turn around a centre, through which it goes half-way.
static std::function<Vector3(float)> Spiral(Vector3 from, Vector3 to, Vector3 centre) {
    Vector3 start = from - centre, end = to - centre;
    // The direction as a share of a full turn, from 0 up to 1. atan2 answers from minus to plus
    // half a turn, so negative shares are moved up by one.
    auto turns = [](Vector3 offset) {
        float angle = std::atan2(offset.y, offset.x) / (2 * std::numbers::pi_v<float>);
        return angle < 0 ? angle + 1 : angle;
    };
    // The extra turn keeps the way positive, so all pieces circle against the clock. From 0.25 to
    // 0.75 it is 1.5 turns, from 0.75 to 0.25 half a turn, and both end at the target's direction.
    float startAngle = turns(start), way = turns(end) + 1 - startAngle;
    float startRadius = std::hypot(start.x, start.y), endRadius = std::hypot(end.x, end.y);
    return [=](float share) {
        float angle = 2 * std::numbers::pi_v<float> * (startAngle + way * share);
        // The radius shrinks to 0 and grows again to endRadius. From 2 to 3 it passes the centre
        // at share 0.4. Without abs it would turn negative there, and the piece would end opposite
        // its target.
        float radius = std::abs(startRadius - (startRadius + endRadius) * share);
        return Vector3(radius * std::cos(angle) + centre.x, radius * std::sin(angle) + centre.y, from.z);
    };
}

// The pieces belong to their new cells at once. Only their pictures fly, so that the next move finds them in place.
void BoardView::OnShuffle(const BoardModel::Tiles* tiles) {
    StopHintAnimation();
    if (!tiles) return;
    std::vector<Ref<BlockView>> pieces;
    // All pieces leave their tiles before any is put on a new one. In a single pass a tile could
    // lose a piece that had just arrived.
    for (auto& cell : *tiles) {
        auto tile = GetTile(cell->X(), cell->Y(), true);
        auto piece = tile ? tile->GetSwappableBlock() : nullptr;
        if (!piece) continue;
        pieces.push_back(piece);
        tile->SetSwappableBlock(nullptr);
    }
    auto& config = BoardConfig::instance();
    Vector3 corners =
        Vector3(float(_board->ActiveMinX + _board->ActiveMaxX - 1), float(_board->ActiveMinY + _board->ActiveMaxY - 1));
    // The upper bounds are exclusive: with ActiveMinX 0 and ActiveMaxX 9 the centre is at x = 4,
    // the middle of cells 0 to 8.
    Vector3 centre = Object().ToWorld(corners * 0.5f);
    // The index counts from 1 for the delays below. With four pieces, 1 - 2^(-4 * index / count)
    // gives 0.5, 0.75, 0.875 and 0.9375 of ShuffleCascadeDuration. Without pieces the loop does
    // not run, so nothing is divided by 0.
    float count = float(pieces.size()), index = 0;
    for (auto& piece : pieces) {
        index++;
        auto tile = GetTile(piece->X(), piece->Y(), true);
        if (!tile) continue;
        // Read before the tile takes the piece, so that the flight starts at the old place even if
        // the tile moves it.
        Vector3 from = piece->Object().Position();
        tile->SetSwappableBlock(piece);
        // The first ones start soonest, the others ever closer together.
        float delay = config.ShuffleAnimationSequenceDelay + config.ShuffleAnticipationDuration +
                      (1 - std::exp2(-4 * index / count)) * config.ShuffleCascadeDuration;
        piece->MoveAlong(Spiral(from, tile->Object().Position(), centre), config.ShuffleAnimationDuration)
            .Delay(delay)
            .With(Ease::InOutCirc);
        piece->SetSpriteSortingLayer("Foreground");
        // The piece stays in front until its own flight is over, hence the same delay plus the
        // duration.
        engine::After(&piece->Object(), delay + config.ShuffleAnimationDuration,
                      [piece] { piece->ResetSpriteSortingLayer(); });
    }
    SyncToModel();
    SoundManager::PlaySFX(SFXNames::NO_MATCHES_IN);
}
