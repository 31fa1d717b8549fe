/*
 * Joins the board to the rest of the game through three interfaces, so that the board needs to
 * know none of the managers behind them. Connect installs one object for each: the first answers
 * the board's questions and carries out its requests, the second spreads what happened to
 * statistics, analytics and events, the third passes on sounds and haptics. The objects keep
 * nothing themselves and look things up when called. The one value held here is the editor flag,
 * set from outside and read by the first object.
 */
#include "app/flow/board_ports.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/config/roarburst_visual_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/game/play_test_metrics.h"
#include "app/player/player_animals.h"
#include "app/player/player_settings.h"
#include "app/player/player_state.h"
#include "app/store/player_rewards.h"
#include "board/level/board_util.h"
#include "board/model/block_model.h"
#include "board/model/board_game.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/in_game_root.h"
#include "board/screens/in_game_view.h"
#include "board/screens/level_items.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "events/catwalk_event.h"
#include "events/end_of_content_event.h"
#include "events/mine_event.h"
#include "services/achievement_service.h"
#include "services/analytics.h"
#include "services/haptic_feedback.h"
#include "services/service_manager.h"
#include "services/social/chat_service.h"
#include "services/social/social_events_manager.h"
#include "services/sound_manager.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/menu_manager.h"

// Initialised at compile time, so it can be set before Connect has run. It lives outside the ports
// and outlasts them.
static constinit engine::Global<bool> isLevelEditorActive;

namespace {

// Its overrides are private and are reached through IBoardGame. Where a manager, menu or event is
// absent, the answers fall back to something neutral, such as 0, NONE, false or the interface's
// own default, so the board can go on without it.
class GameOfTheBoard : public IBoardGame {
    bool FastGameplay() const override { return GameManager->FastGameplay(); }
    bool NeverEnd() const override { return GameManager->NeverEnd; }
    bool HintsWanted() const override { return PlayerState::UseHints(); }
    bool IsCovered() const override {
        return MenuManager->GetMenu(GameConst::Menu_SettingsInGameMenu) || ServiceManager::ChatService().IsOverBoard();
    }
    bool IsLevelEditorActive() const override { return *isLevelEditorActive; }
    // Whoever makes a level sees the moves that its file has.
    int AdditionalMovesOffset() const override {
        // With an offset of 2 a player's level gets 2, while the editor and test boards get 0.
        bool isMade = *isLevelEditorActive || GameManager->IsTestBoard;
        return isMade ? 0 : GameConfig::instance().AbTests->AdditionalMovesOffset;
    }
    std::string CurrentAnimal() const override { return PlayerState::GetCurrentAnimal(); }
    CoachingRules Coaching() const override {
        auto& config = GameConfig::instance();
        // Filled by position, so the order must match the fields of CoachingRules.
        return {config.BasicCoachingMaxLevel, config.ButterflyCoachingLevel,
                config.BasicCoachingNumInvalidSwapsBeforeDisplay,
                config.NumBasicCoachingDisplaysBeforeForceCoachingDisplay};
    }
    bool HasTutorials() const override { return bool(TutorialManager::instance()); }
    int MainLevel() const override {
        // 0 stands for any board off the main path. The level is followed only after its location
        // has been confirmed.
        return CurrentLevel::IsLocation(LevelLocation::MAIN) ? GameManager->CurrentLevel->Num : 0;
    }
    engine::Vector3 GoalImagePosition(BlockTypes goal) const override {
        auto* menu = InGameMenuController::instance();
        return menu ? menu->GetGoalImageScreenPosition(goal) : engine::Vector3();
    }
    void InfinitePathBoardStarted() override {
        auto boosters = BoosterController::instance();
        if (!boosters) return;
        // The controller lets go while it still points at the old board. Only then is Board
        // replaced and the controller registered again, so its handlers belong to the new one.
        boosters->UnRegister();
        boosters->Board = BoardUtil::BoardModel();
        boosters->RegisterForEvents();
        boosters->SetAllBoardReady(true);
    }
    float PregameCascadeDelay() const override {
        auto visuals = RoarburstVisualConfig::instance();
        // Naming the base class calls its own version. A plain call would come back here without
        // end.
        return visuals ? visuals->RoarburstPassivePregameCascadeDelay : IBoardGame::PregameCascadeDelay();
    }
    void AddMoreMoves(int moves) override {
        auto root = InGameRoot::instance();
        // Without a root or a view the moves are dropped without notice.
        if (auto view = root ? root->GetInGameView() : nullptr) view->AddMoreMoves(moves);
    }
    bool FirePowerMeter() override {
        auto* meter = AnimalBoosterMeter::instance();
        // False tells the board that nothing was fired, so it doesn't wait for an effect.
        if (!meter || !meter->IsFull()) return false;
        meter->SpawnPowerUps(AnimalBoosterMeter::MeterOnly, AnimalBoosterMeter::MeterOnly);
        return true;
    }
    void GrantMovesItem(int moves) override {
        PlayerState::AddGameBonus(std::make_shared<MovesItem>(moves), engine::NameOf(PregameItemType::PregameMoves),
                                  false);
    }
    void PlayTutorial(std::string_view name) override {
        if (auto tutorials = TutorialManager::instance()) tutorials->PlayTutorial(name, true, true);
    }
    void EndCurrentTutorial() override { TutorialManager::EndCurrentTutorial(); }
    // Hands out the address of GameManager's own list, not a copy. Changes made by the board are
    // seen there, and the pointer is good only while GameManager lives.
    std::vector<BlockTypes>* NiceBlocksSpawns() override { return &GameManager->NiceBlocksSpawns; }

    BlockColors CollectionEventColor() const override {
        auto mine = MineEvent::instance();
        return mine ? mine->GetActiveColorForEvent() : BlockColors::NONE;
    }
    bool TakeBahBahPiece() override {
        auto catwalk = CatwalkEvent::instance();
        if (!catwalk || !catwalk->CanSpawnBahBahPiece()) return false;
        // Asking takes the piece: a true answer has already added it to OnBoard, and a refusal
        // leaves the count alone. The board should ask only when it is ready to place one.
        catwalk->OnBoard++;
        return true;
    }
    StartingPieces StartingBahBahPieces() const override {
        auto catwalk = CatwalkEvent::instance();
        if (!catwalk || !catwalk->IsCollecting()) return {};
        // The limit comes first and the rate second, as StartingPieces is filled by position.
        // Without a collecting event both keep their defaults.
        return {catwalk->GetMaxOnBoardStarting(), catwalk->GetSpawnRateStarting()};
    }

    int EndOfContentMoves() const override {
        auto path = EndOfContentEvent::Get();
        return path ? path->Config().Moves : 0;
    }

    void SetPostGameInfo(const PostGame& left) override {
        // Copies field by field, so that what the flow keeps in the same place, such as level and
        // score, stays as it was.
        auto& info = GameManager->PostGameInfo;
        info.MovesRemaining = left.MovesRemaining;
        info.ButterflyBreakersLeft = left.ButterflyBreakersLeft;
        info.RainbowBreakersLeft = left.RainbowBreakersLeft;
        info.BombBreakersLeft = left.BombBreakersLeft;
        info.CrossBreakersLeft = left.CrossBreakersLeft;
        info.LineBreakersLeft = left.LineBreakersLeft;
    }
};

// Everybody who counts what happens on the board hears of it here.
class ReportsOfTheBoard : public IBoardReports {
    static AchievementStats& Stats() { return ServiceManager::Achievement().Stats; }
    static IAnalytics& Analytics() { return ServiceManager::Analytics(); }
    // Live events collect only in levels that players enter.
    static void Collect(std::string_view name) {
        // Holds back the live events alone. Statistics and analytics still count on a test board.
        if (!GameManager->IsTestBoard) ServiceManager::SocialEventsManager().Collect(name);
    }
    void BlockBroken(const BlockModel& block, bool fromCascade) override {
        // The break count of analytics takes matching blocks only, while the statistics and events
        // below hear of the other types too. Breaks from a cascade also go to the play test
        // metrics, but just on a test board.
        if (block.Type() == BlockTypes::MATCH) Analytics().IncrementBreakCount(fromCascade);
        if (fromCascade && GameManager->IsTestBoard) IPlayTestMetrics::BrokenInCascade().Invoke(block);
        Stats().IncrementBrokenPieceStat(engine::NameOf(block.Type()), engine::NameOf(block.Color), 1);
        Collect(block.ToString());
    }
    void BreakerMade(BlockTypes type) override { Stats().IncrementMadeBreakerStat(engine::NameOf(type), 1); }
    void GoalCollected(const BlockModel& block, Vector2Int cell) override {
        // Types without a case are ignored. A popsicle also feeds the live events, under the name
        // parakeet; the others here don't.
        switch (block.Type()) {
        case BlockTypes::WAFFLE:
            Stats().IncrementIntStat(GameConst::STATS_COLLECTED_BAMBOO, 1);
            return Analytics().WaffleCollected(cell);
        case BlockTypes::POPSICLE:
            Stats().IncrementIntStat(GameConst::STATS_COLLECTED_PARAKEETS, 1);
            Collect("parakeet");
            return Analytics().PopsicleCollected(cell);
        case BlockTypes::METAL_ROCK: return Analytics().MetalRockCollected(cell);
        case BlockTypes::CAGE: return Analytics().CageCollected(cell);
        default: return;
        }
    }
    void GoldCollected(Vector2Int cell) override {
        Stats().IncrementIntStat(GameConst::STATS_COLLECTED_PENGUINS, 1);
        Analytics().GoldCollected(cell);
    }
    void HippoSpawned(Vector2Int cell) override { Analytics().HippoSpawned(cell); }
    void HippoDespawned(Vector2Int cell) override { Analytics().HippoDespawned(cell); }
    void ComboMatch(const MatchCombo& combo) override { Analytics().ComboMatch(combo); }
    void PowerupCombine() override { Analytics().PowerupCombine(); }
    void BreakerActivated(bool bySwipe) override { Analytics().BreakerActivated(bySwipe); }
    void Cascades(int passes) override {
        Analytics().IncrementCascades(passes);
        // The total leaves out the first pass: 3 passes add 3 above and 2 here, a single pass adds
        // 1 and 0.
        Analytics().IncrementTotalCascades(passes - 1);
    }
    void Shuffle() override {
        // Told to both, since the play test metrics keep their own count of shuffles.
        Analytics().Shuffle();
        IPlayTestMetrics::Get().BoardShuffled();
    }
    void HippoHit() override { Stats().IncrementIntStat(GameConst::STATS_COLLECTED_FROGS, 1); }
    void Collected(std::string_view what) override { Collect(what); }
    // Called once the board has come to rest, so the events can show together what they collected
    // during the turn.
    void TurnSettled() override { ServiceManager::SocialEventsManager().CollectFeedback(); }
};

// Passes requests straight on and decides nothing, so whether a sound or pulse is really given is
// up to the services.
class FeedbackOfTheBoard : public IBoardFeedback {
    void Pulse(HapticFeedbackLevel level) override { HapticFeedback::RequestHapticFeedback(level); }
    void PlaySound(std::string_view name) override { SoundManager::PlaySFX(name); }
};
}

void BoardPorts::SetLevelEditorActive(bool active) { *isLevelEditorActive = active; }

// Until this has run the board doesn't reach the game's managers through these ports. Since the
// ports have no fields, connecting anew loses nothing.
void BoardPorts::Connect() {
    IBoardGame::Set(std::make_shared<GameOfTheBoard>());
    IBoardReports::Set(std::make_shared<ReportsOfTheBoard>());
    IBoardFeedback::Set(std::make_shared<FeedbackOfTheBoard>());
}
