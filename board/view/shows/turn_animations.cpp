/*
 * Animates a move of the player and the birth of a special piece. A good swap changes the owners
 * of the pieces at once and lets the pictures follow, while an invalid one only moves the pictures
 * there and back. Both stop the running hint first. A piece earned by a match is first put on its
 * tile from the model and then popped up.
 */
#include "board/view/shows/turn_animations.h"
#include "board/model/board_config.h"
#include "board/view/board_view.h"
#include "board/view/shows/hints_and_shuffles.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "effects/particle_manager.h"
#include "services/haptic_feedback.h"
#include "services/sound_manager.h"

// The time of one way. An invalid swap takes two of them, 0.26, and the swap effects live for
// three, 0.39.
static constexpr float SwapTime = 0.13f;

// It is gone soon after the pieces have arrived.
static ParticleManager::Effect CreateEffect(EffectId id, const TileView& tile) {
    return ParticleManager::Play(id, tile.Object().Position(), {}, 3 * SwapTime);
}

void TurnAnimations::Listen() {
    Hear(_board->SwapEvent, &TurnAnimations::OnSwap);
    Hear(_board->InvalidSwapEvent, &TurnAnimations::OnInvalidSwap);
    Hear(_board->SpawnBlockFromMatchEvent, &TurnAnimations::OnSpawnBlockFromMatch);
}

void TurnAnimations::SwapViews(TileView& first, TileView& second) {
    auto a = first.GetSwappableBlock(), b = second.GetSwappableBlock();
    auto slide = [](const Ref<BlockView>& piece, TileView& to) {
        to.SetSwappableBlock(piece);
        if (piece) piece->SlideTo(to.Object().Position(), SwapTime).With(Ease::OutExpo);
    };
    // Both cells let go before either takes a new piece, so no piece belongs to two cells at once.
    // An empty cell simply passes its emptiness on.
    first.SetSwappableBlock(nullptr);
    second.SetSwappableBlock(nullptr);
    slide(a, second);
    slide(b, first);
    SoundManager::PlaySFX(SFXNames::SWAP);
}

void TurnAnimations::OnSwap(int x1, int y1, int x2, int y2) {
    // The hint stops even if one of the cells turns out to have no view.
    View.HintShow.StopHintAnimation();
    auto first = GetTile(x1, y1, false), second = GetTile(x2, y2, false);
    if (!first || !second) return;
    // A double tap sets off a piece where it stands.
    if (first == second) return SoundManager::PlaySFX(SFXNames::SWAP);
    SwapViews(*first, *second);
    if (auto effect = CreateEffect(EffectId::SwapEffect, *first))
        engine::Move(&effect->Object(), second->Object().Position(), SwapTime);
}

void TurnAnimations::OnInvalidSwap(int x1, int y1, int x2, int y2) {
    View.HintShow.StopHintAnimation();
    auto first = GetTile(x1, y1, false), second = GetTile(x2, y2, false);
    if (!first || !second) return;
    auto a = first->GetSwappableBlock(), b = second->GetSwappableBlock();
    // It may still be on its way to its own cell.
    auto thereAndBack = [](const Ref<BlockView>& piece, const TileView& home, const TileView& to) {
        if (!piece) return;
        Vector3 from = piece->Object().Position(), there = to.Object().Position(), back = home.Object().Position();
        // The first half leads to the other cell and the second half home: a share of 0.25 is
        // halfway there, 0.75 halfway back. Both halves meet at the other cell at 0.5, so there is
        // no jump.
        auto way = [=](float share) {
            return share < 0.5f ? Lerp(from, there, 2 * share) : Lerp(there, back, 2 * share - 1);
        };
        piece->MoveAlong(way, 2 * SwapTime);
    };
    thereAndBack(a, *first, *second);
    thereAndBack(b, *second, *first);
    SoundManager::PlaySFX(SFXNames::INVALID_SWAP);
    if (auto effect = CreateEffect(EffectId::InvalidSwapEffect, *first))
        engine::Move(&effect->Object(), second->Object().Position(), SwapTime).PingPong(2);
    // Decided by the first piece alone and used for both. Without that piece, or without its
    // localPos child, the swap counts as not vertical.
    bool vertical = y1 != y2 && a && a->Object().Child("localPos");
    if (a) a->PlaySwappingAnimation(vertical);
    if (b) b->PlaySwappingAnimation(vertical);
    HapticFeedback::RequestHapticFeedback(HapticFeedbackLevel::Light);
}

// It pops up out of the pieces that fly together.
static void PlayMergeCreationAnimation(const TileView& tile, float scaleMultiplier) {
    auto piece = tile.GetSwappableBlock();
    if (!piece) return;
    ParticleManager::Play(EffectId::PowerupCreationChangeEffect, piece->Object().Position(), {}, -1, &piece->Object());
    // Shrunk before the jiggle starts, so that the piece does not show at full size first.
    piece->SetChildScale({});
    piece->Jiggle(scaleMultiplier, 0.4f, 1.4f, 0.4f * BoardConfig::instance().PowerupCreationMoveTime);
}

void TurnAnimations::OnSpawnBlockFromMatch(BlockModel* block) {
    auto tile = GetTile(block->X(), block->Y(), false);
    if (!tile) return;
    // Must come before the animation, which takes the piece from the tile.
    tile->UpdateTileWithSwappableBlock();
    GlobalEvent->CreatePiece.Invoke(block->Type(), block->Color);
    PlayMergeCreationAnimation(*tile, 2);
}
