// What the view of the board does while a level begins.
#include "app/config/local_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_levels.h"
#include "app/player/player_tutorials.h"
#include "board/level/board_util.h"
#include "board/level/level_definition.h"
#include "board/powers/effects/particle_manager.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/in_game_view.h"
#include "board/view/board_startup_manager.h"
#include "board/view/board_view.h"
#include "board/view/plain_marker.h"
#include "board/view/tile_view.h"
#include "core/constants/object_names.h"
#include "services/sound_manager.h"
#include "story/tutorial_manager.h"

// ---------------------------------------------------------------------- The tutorial

bool BoardView::MayShowTutorials() const {
    // A missing board counts as one that is over. A true answer also vouches for the level
    // definition and the TutorialManager, which is why HasTutorial and StartTutorial use them
    // without a check.
    auto config = LocalConfig::instance();
    bool isOver = !_board || _board->TopState() == BoardModel::TopBoardState::GAMEOVER;
    return !*InGameView::PlaysItself && !(config && config->SkipFTUE) && BoardUtil::GetLevelDef() && !isOver &&
           TutorialManager::instance();
}

bool BoardView::HasTutorial() const {
    if (!MayShowTutorials()) return false;
    auto& tutorial = BoardUtil::GetLevelDef()->Tutorial;
    // A hint tutorial doesn't count here, though StartTutorial hands any tutorial that the level
    // names to the manager.
    return !tutorial.empty() && !TutorialManager::IsHintTutorial(tutorial);
}

void BoardView::StartTutorial() {
    // Without a tutorial the startup moves on at once. Where one is played, this method doesn't
    // call AdvanceState.
    if (!MayShowTutorials() || !CurrentLevel::IsLocation(LevelLocation::MAIN))
        return BoardStartupManager::AdvanceState();
    auto* level = BoardUtil::GetLevelDef();
    auto tutorials = TutorialManager::instance();
    // A level with an endless path gets this sequence whatever tutorial it names, and PlayFtue
    // isn't told.
    if (level->InfinitePath) return tutorials->PlayTutorial("TrackSeq", true, true);
    if (level->Tutorial.empty()) return BoardStartupManager::AdvanceState();
    PlayerState::PlayFtue(GameManager->GetCurrentLevelNumber(), true);
    tutorials->PlayTutorial(level->Tutorial, true, true);
}

// In the first level, when the second move has come to rest.
void BoardView::ExplainMoves(int) {
    auto* level = BoardUtil::InGameModel();
    auto tutorials = TutorialManager::instance();
    if (!level || !tutorials || !CurrentLevel::IsNumAndLocation(1, LevelLocation::MAIN)) return;
    // The count must be exactly 2. A call after one move or after three does nothing.
    if (level->MyMovesModel->MovesMade() != 2 || PlayerState::IsTutorialCompleted(GameConst::LEVEL_1_MOVES_FTUE))
        return;
    tutorials->PlayTutorial(GameConst::LEVEL_1_MOVES_FTUE, false, false);
}

// ---------------------------------------------------------------------- Clouds

void BoardView::HideActiveClouds() {
    _hiddenClouds.clear();
    ForAllTiles(
        [this](TileView& tile) {
            // The cloud keeps its layer and is merely scaled to nothing, so the rest of the view
            // still finds it on its tile.
            auto cloud = tile.GetBlockForLayer(TileModel::OBSTACLE_BUILDER_LAYER);
            if (!cloud) return;
            cloud->SetChildScale({});
            _hiddenClouds.push_back(cloud);
        },
        true);
}

float BoardView::HighlightClouds(bool isPregame) {
    constexpr float duration = 0.4f;
    std::vector<engine::SpawnRef<BlockView>> shown;
    // Sorts and cleans up in one pass. Clouds that went back to their pool are dropped, those on
    // active cells move over to shown, and the others stay hidden and listed for a later call.
    std::erase_if(_hiddenClouds, [&](auto& cloud) {
        if (!cloud) return true;
        bool isPlayed = IsActiveTile(cloud->X(), cloud->Y());
        if (isPlayed) shown.push_back(cloud);
        return isPlayed;
    });
    // A 0 tells the caller that there is nothing to wait for. No AdvanceState follows then, not
    // even with isPregame.
    if (shown.empty()) return 0;
    // OutBack runs a little past 1 before it settles, so a cloud swells beyond its size for a
    // moment.
    for (auto& cloud : shown)
        engine::Schedule
            ->Value(cloud.Get(), 0.f, 1.f, duration,
                    [cloud](float share) {
                        // The cloud may have gone back to its pool while the animation still runs.
                        if (cloud) cloud->SetChildScale({share, share, 1});
                    })
            .With(Ease::OutBack);
    if (isPregame) After(duration, [] { BoardStartupManager::AdvanceState(); });
    return duration;
}

// ---------------------------------------------------------------------- The companion's way

void BoardView::DoShoeAndPathHighlights() {
    constexpr float step = 0.2f, first = 0.75f, repeat = 20;
    auto level = GameManager->CurrentLevel;
    if (!_board || !level) return BoardStartupManager::AdvanceState();
    // Without a companion, or in a level played before, the shoes aren't highlighted and the
    // startup doesn't wait. The path runs on its own timers.
    if (!_board->Walkers.CompanionModeActive || PlayerState::HasPlayedLevel(level->Name())) {
        HighlightPath(step, first, repeat);
        return BoardStartupManager::AdvanceState();
    }
    // The startup goes on 0.25 + 1 = 1.25 seconds from now. The path lights up first at 0.25 +
    // 0.75 = 1 second, so its beginning is seen before that.
    After(0.25f, [this] {
        SoundManager::PlaySFX("highlight_tokens");
        HighlightBlocks(BlockTypes::SHOE);
        HighlightPath(step, first, repeat);
        After(1, [] { BoardStartupManager::AdvanceState(); });
    });
}

void BoardView::HighlightBlocks(BlockTypes type) {
    ForAllTiles(
        [type](TileView& tile) {
            auto piece = tile.GetSwappableBlock();
            if (piece && piece->Model() && piece->Model()->Type() == type) piece->Highlight(0, false);
        },
        false);
}

void BoardView::HighlightPath(float incrementDelay, float initialDelay, float repeatDelay) {
    // An empty path also ends the repetition, since no new timer is set.
    if (!_board || _board->Walkers.CompanionPath.empty()) return;
    float delay = initialDelay;
    for (auto cell : _board->Walkers.CompanionPath) {
        auto tile = GetTile(cell.x, cell.y, true);
        // The marker may be gone by the time its turn comes, so it is checked again inside.
        if (tile && tile->CompanionTile)
            After(delay, [path = tile->CompanionTile] {
                auto effects = ParticleManager::instance();
                if (effects && path) effects->CreateEffect(EffectId::PathHighlightEffect, path->Object().Position());
            });
        // Grows for cells without a marker too, which keeps the rhythm along the path: 0.75, 0.95,
        // 1.15 and so on with the values above.
        delay += incrementDelay;
    }
    // Counted from the start of this round, not from its last cell. The path is read anew each
    // time, so a changed one is followed. Every call from outside starts a chain of its own, which
    // would run beside one already going.
    After(repeatDelay, [=, this] { HighlightPath(incrementDelay, initialDelay, repeatDelay); });
}
