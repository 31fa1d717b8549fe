/*
 * Plays a booster whose animal leaps from cell to cell across the board. Init brings the target
 * cells forward and leaves the first jump to Begin. The steps then run in the order given in
 * start: jumpIntro darkens the board and leaps, main plays the remaining hops and the leap away,
 * and end clears up. OnDestroyed returns the lifted obstacles to their places.
 */
#include "board/powers/boosters/roarburst_booster_sequence.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "services/sound_manager.h"

static const Register<RoarburstBoosterSequence> registered("RoarburstBoosterSequence");

void RoarburstBoosterSequence::Init(const std::vector<Jump>& jumpDataList) {
    auto* board = BoardScene::BoardView();
    auto first = board && !jumpDataList.empty() ? board->GetTile(jumpDataList.front().destinationTile) : nullptr;
    // A missing board, an empty list or a first cell without a tile ends it here, before anything
    // is lifted.
    if (!first) return;
    for (auto& jump : jumpDataList) Lift(board->GetTile(jump.destinationTile));
    // Its leap from beside the board is the first jump.
    _jumpDataList.assign(jumpDataList.begin() + 1, jumpDataList.end());
    Begin(first);
}

void RoarburstBoosterSequence::Lift(const Ref<TileView>& tile) {
    constexpr float depth = -27.5f;
    SetTileSortingLayer(tile);
    if (!tile) return;
    for (auto& block : tile->Object().FindAllBelow<BlockView>()) {
        if (!block->Model() || !block->Model()->IsLarge()) continue;
        // The place is noted before the move, since OnDestroyed restores exactly this value. A
        // block at depth 0 goes to -27.5.
        Vector3 place = block->Object().LocalPosition();
        _liftedObstacles.emplace_back(block, place);
        block->Object().SetLocalPosition(place + Vector3(0, 0, depth));
    }
}

void RoarburstBoosterSequence::start() {
    using Show = BoosterSequence;
    Play({static_cast<Step>(&RoarburstBoosterSequence::jumpIntro), &Show::main, &Show::end});
}

void RoarburstBoosterSequence::jumpIntro() {
    FadeBlackOverlay(0, _blackOverlayAlpha, 0);
    jumpTo();
}

void RoarburstBoosterSequence::main() {
    SoundManager::PlaySFX(SFXNames::PARAKEET_LAND);
    SoundManager::PlaySFX(SFXNames::RAINBOW_BOOSTER_LAND1);
    CreateLandingImpactEffect(EffectId::BoosterSingleLandEffect, _targetPosition, 0.5f, 1, false);
    // Land picks its sound by this count, so it has to be zero before PlayJumping.
    _jumpCount = 0;
    StandOnBoard();
    float hops = _jumpDataList.empty() ? 0 : PlayJumping();
    FadeBlackOverlay(_blackOverlayAlpha, 0, hops);
    // The leap away begins when the hops are over, and the next step waits for both. If the hops
    // take 1.2 and the leap 0.8, end follows after 2.
    NextAfter(hops + PlayOffscreenJump(hops));
}

void RoarburstBoosterSequence::Land(const Leap& leap) {
    if (!leap.isLast) PlayCascadeSound();
    _jumpCount++;
    CreateLandingImpactEffect(leap.landing, leap.to, 0.5f, 1, false);
}

void RoarburstBoosterSequence::PlayCascadeSound() {
    constexpr const char* sounds[] = {SFXNames::WIN_STREAK_CASCADE_1, SFXNames::WIN_STREAK_CASCADE_2,
                                      SFXNames::WIN_STREAK_CASCADE_3, SFXNames::WIN_STREAK_CASCADE_4,
                                      SFXNames::WIN_STREAK_CASCADE_5};
    // The index stops at the last sound: a count of 0 plays the first, 4 the fifth, and 7 still
    // the fifth.
    SoundManager::PlaySFX(sounds[std::min(std::size_t(_jumpCount), std::size(sounds) - 1)]);
}

void RoarburstBoosterSequence::end() {
    constexpr float untilItsBandsAreGone = 1;
    BoosterSequence::end();
    HideBacker();
    engine::DestroyAfter(&Object(), untilItsBandsAreGone);
}

void RoarburstBoosterSequence::OnDestroyed() {
    // The list is emptied as it is taken, so no obstacle is put back twice. Those destroyed
    // meanwhile are skipped.
    for (auto& [obstacle, place] : std::exchange(_liftedObstacles, {}))
        if (obstacle) obstacle->Object().SetLocalPosition(place);
    BoosterRainbowSequence::OnDestroyed();
}
