/*
 * Adds what a break brings beyond the piece itself: a companion that ducks, coins, gems and other
 * bonuses that rise or shrink away, and the removal of a large obstacle's views. Both handlers
 * hear the board's events at once but show most things after the given delay. What is made hangs
 * under the board's object and is placed by cell coordinates, and the gem and the shrinking
 * bonuses destroy themselves when their last tween ends.
 */
#include "board/view/shows/break_extras.h"
#include "app/game/game_manager.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"
#include "services/sound_manager.h"

using BlockModifier = BlockModel::BlockModifier;

static bool IsBreaker(const BlockModel& piece) { return piece.TypeString().find("BREAKER") != std::string::npos; }

void BreakExtras::Listen() {
    Hear(_board->BlockBreakEvent, &BreakExtras::OnBlockBreak);
    Hear(_board->DestroyLargeBlockEvent, &BreakExtras::OnDestroyLargeBlock);
}

void BreakExtras::OnBlockBreak(TileModel* tm, BlockModel* bm, bool, float delay) {
    if (!tm || !bm) return;
    // Asked twice, now and after the delay, since the companion may reach its goal or the level
    // may end in between.
    auto isAfraid = [this] { return !_board->Walkers.CompanionPath.empty() && !_board->Walkers.CompanionGoalComplete; };
    if (isAfraid() && IsBreaker(*bm))
        engine::After(&Object(), delay, [this, isAfraid] {
            // The board is tested first because isAfraid reads from it.
            if (_board && isAfraid()) _board->Walkers.PlayCompanionAnimation("Duck");
        });

    if (bm->Has(BlockModifier::COIN)) {
        // What the fanfare hands out is paid already.
        if (_board->TopState() != BoardModel::TopBoardState::GAMEOVER) GameManager->CoinsEarnedInLevel++;
        // The count above goes up at once; the coin is seen after the delay.
        coinPlus(tm->BoardPos, delay);
    }
    // These tests don't exclude each other, so one piece can give several bonuses.
    if (bm->Has(BlockModifier::GEM)) gemPlus(tm->BoardPos, delay);
    if (bm->FeedsMeter()) meterPlus(tm->BoardPos, delay);
    if (bm->Has(BlockModifier::BAHBAH)) babaPlus(tm->BoardPos, delay);
}

// It flies and goes by itself.
void BreakExtras::coinPlus(Vector2Int cell, float delay) {
    // Loaded before the wait, so that the template is at hand when the coin is due.
    auto coin = engine::Resources->Load<Template>("Prefabs/pfBoardCoin");
    engine::After(&Object(), delay, [this, cell, coin] {
        auto made = engine::Instantiate(coin, &Object());
        if (!made) return;
        CGUtil::SetLayerAll(made, "Board");
        made->SetLocalPosition({float(cell.x), float(cell.y), -42});
    });
}

// It grows, turns once, rises, and shrinks away up there.
void BreakExtras::gemPlus(Vector2Int cell, float delay) {
    auto gem = engine::Resources->Load<Template>("Prefabs/PfGem");
    engine::After(&Object(), delay, [this, cell, gem] {
        auto made = engine::Instantiate(gem, &Object());
        if (!made) return;
        // The rise sets the pace: growing takes 0.4 seconds, the turn runs from 0.4 to 1.8, and
        // the rise ends at 1.8 too. Shrinking takes another 0.4, so the gem is gone after 2.2.
        constexpr float riseBy = 0.75f, riseTime = 1.8f;
        CGUtil::SetLayerAll(made, "Board");
        made->SetLocalPosition({float(cell.x), float(cell.y), -40});
        made->SetLocalScale(0.2f);
        // The effect gets the gem's parent, not the gem, so it rises by the same amount and time
        // but doesn't grow or turn with it.
        if (auto effect =
                ParticleManager::Play(EffectId::FanfareGemDisappearEffect, made->Position(), {}, -1, made->Parent()))
            engine::MoveLocalY(&effect->Object(), effect->Object().LocalPosition().y + riseBy, riseTime);
        engine::Scale(made, 1, 0.4f).With(Ease::OutBack);
        engine::TurnAroundLocal(made, {0, 1, 0}, 360, 1.4f).Delay(0.4f);
        // An absolute height: a gem from row 3 ends at 3.75.
        engine::MoveLocalY(made, float(cell.y) + riseBy, riseTime).Then(made, [made] {
            engine::Scale(made, 0.05f, 0.4f).With(Ease::InBack).Then(made, [made] { engine::Destroy(made); });
        });
    });
}

// The two differ in name and sorting order, which keeps their order fixed when a piece carries
// both.
void BreakExtras::meterPlus(Vector2Int cell, float delay) { ShrinkAway("meter", 12, cell, delay); }
void BreakExtras::babaPlus(Vector2Int cell, float delay) { ShrinkAway("bahbah", 13, cell, delay); }

// It doesn't go back to its pool: the next piece that carries one would have it on top of everything.
void BreakExtras::ShrinkAway(std::string_view bonus, int order, Vector2Int cell, float delay) {
    // The name is copied, because a view of the text might not outlast the wait.
    engine::After(&Object(), delay, [this, name = std::string(bonus), order, cell] {
        auto* manager = GameResourceManager::instance();
        auto made = manager ? manager->SpawnGameObject(name) : nullptr;
        if (!made) return;
        if (auto sprite = made->Find<engine::Sprite>()) {
            // Taken out of masking and put in its own sorting layer, so that a mask on the board
            // doesn't cut it off.
            sprite->Masking = engine::MaskMode::None;
            sprite->SetSortingLayer("Foreground");
            sprite->SetSortingOrder(order);
        }
        CGUtil::SetLayerAll(made, "UI");
        made->SetParent(&Object(), Keep::LocalValues);
        made->SetLocalScale(0.5f);
        made->SetLocalPosition({float(cell.x), float(cell.y), 0});
        // From half size to nothing in a quarter of a second.
        engine::Scale(made, 0, 0.25f).With(Ease::InBack).Then(made, [made] { engine::Destroy(made); });
    });
}

// Its view is on its way out by now, unless nothing has told it to go. Another obstacle may stand there by then.
void BreakExtras::OnDestroyLargeBlock(LargeObstacleModel* obstacle, float delay) {
    if (!obstacle) return;
    // Holds the model and a copy of its cells through the wait, so that the comparison below still
    // has something to compare with after the board has dropped the obstacle.
    engine::After(&Object(), delay, [this, keep = obstacle->Keep(), cells = obstacle->Locations] {
        SoundManager::PlaySFX(SFXNames::BREAK_STONE);
        for (auto cell : cells) {
            auto tile = GetTile(cell.x, cell.y, false);
            auto view = tile ? tile->GetBlockForLayer(TileModel::STATIONARY_LAYER) : nullptr;
            // Removes just the view that still shows this obstacle. A cell that is empty or has a
            // new one by then is left as it is.
            if (view && view->Model() == keep) tile->RemoveBlockFromLayer(TileModel::STATIONARY_LAYER);
        }
    });
}
