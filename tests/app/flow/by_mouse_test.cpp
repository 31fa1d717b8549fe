/*
 * Drives the game through simulated mouse input and checks what the player has reached. Clicks and
 * drags made through the fixture are noted with their frame, counted from the launch, and then
 * played, so one run can be repeated against a fresh start and its progress compared. Menus are
 * waited for before they are clicked, and levels are played swap by swap until a closing menu
 * opens. The other tests check the timing of a double tap on special pieces and the order in which
 * the first lessons open.
 */
#include "app/game/current_level.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "app/store/player_currency.h"
#include "board/level/in_game_model.h"
#include "board/model/game_resource_manager.h"
#include "board/screens/board_steps.h"
#include "core/constants/state_keys.h"
#include "tests/support/mouse_test.h"
#include "ui/tutorials.h"

namespace {

// A person plays with the mouse alone: from the title through won and lost levels and back home.
class ByMouseTest : public MouseTest {
protected:
    // The frame counts from the launch and not from the start of the process, so that it means the
    // same in a second run.
    struct Step {
        std::int64_t frame;
        std::string line;
    };
    void Start() {
        // With this one the second level is lost by whoever wants to lose it.
        engine::Random->Seed(4);
        Launch();
        // Taken after the launch, as both Do and Replay measure from here. Without a new value a
        // second run would wait by the clock of the first.
        _start = engine::Time->Frame();
    }
    void Do(const std::string& line) {
        steps.push_back({engine::Time->Frame() - _start, line});
        engine::Input->Play(line);
    }
    // Plays the lines directly and not through Do, so a replay adds nothing to steps.
    void Replay(const std::vector<Step>& recorded) {
        for (auto& [frame, line] : recorded) {
            // Waits only for what is left: a step noted at frame 300, reached when 240 frames have
            // passed, runs 60 more.
            engine::RunFrames(int(frame - (engine::Time->Frame() - _start)));
            engine::Input->Play(line);
        }
        // The last click still needs time to take effect before the caller looks at the result.
        engine::RunSeconds(5);
    }

    // A failed assertion here leaves only this method; the calling test goes on with its next
    // line. The first button of that name decides: if it can't be pressed, the click fails and no
    // other is tried.
    void Click(std::string_view menu, std::string_view name) {
        ASSERT_TRUE(engine::RunUntil([&] { return IsOpen(menu); }, 30)) << menu;
        engine::RunSeconds(1);
        for (auto& button : MenuManager->GetMenu(menu)->FindAllBelow<engine::Button>()) {
            if (button->Object().Name() != name) continue;
            ASSERT_TRUE(button->Interactable()) << menu << " " << name;
            Do("click " + Text(PlaceOf(*button)));
            return engine::RunSeconds(0.3f);
        }
        FAIL() << menu << " has no button " << name;
    }

    // What nobody needs, high up, where few pieces fall.
    static Swap WorstSwap() {
        auto& board = *BoardUtil::BoardModel();
        // Reads the block of the tile without a check, so it is asked only after IsValidSwap has
        // accepted the pair.
        auto isWanted = [&](int x, int y) {
            auto color = board.GetTile({x, y})->SwappableBlock()->Color;
            return std::ranges::any_of(GameManager->CurrentLevel->Goals,
                                       [=](auto& goal) { return goal.Color == color; });
        };
        // Each pair is met once, from its left or upper tile: (3, 5) is tried with (4, 5) and (3,
        // 4). The upper bounds are exclusive.
        for (int y = board.ActiveMaxY - 1; y >= board.ActiveMinY; y--)
            for (int x = board.ActiveMinX; x < board.ActiveMaxX; x++)
                for (auto [toX, toY] : {std::pair(x + 1, y), std::pair(x, y - 1)})
                    if (toX < board.ActiveMaxX && toY >= board.ActiveMinY && board.IsValidSwap(x, y, toX, toY) &&
                        !isWanted(x, y) && !isWanted(toX, toY))
                        return {{x, y}, {toX, toY}};
        // With no useless swap on the board a useful one is made, since the level has to go on
        // using up moves.
        return BestSwap();
    }
    // Taps on whatever animals say.
    bool ReadUntil(bool (*condition)()) {
        // Sixty waits of 1.5 seconds give about 90 seconds in all. The condition is tested before
        // each tap, so nothing is clicked if it already holds.
        constexpr float toRead = 1.5f;
        for (int lines = 0; lines < 60; lines++) {
            if (engine::RunUntil(condition, toRead)) return true;
            Do("click 640 90");
        }
        return false;
    }
    static bool HasWorld() {
        return ServiceManager::WorldTouch().IsWorldIdle() && GameManager->HUDState() == HUDState::ALL;
    }

    // Plays until the level has ended. Who wants to lose swaps what nobody needs.
    void PlayLevel(bool wantsToWin) {
        auto hasEnded = [] { return IsOpen(GameConst::Menu_PostgameMenu) || IsOpen(GameConst::Menu_OutOfMovesMenu); };
        ASSERT_TRUE(engine::RunUntil([] { return IsAwaitingMove(); }, 30));
        for (int move = 0; move < 60; move++) {
            ASSERT_TRUE(engine::RunUntil([&] { return IsAwaitingMove() || hasEnded(); }, 60));
            engine::RunSeconds(0.3f);
            // The wait above ends for either reason, and the state may change again in the pause,
            // so both are asked anew before a swap.
            if (hasEnded()) return;
            if (!IsAwaitingMove()) continue;
            Do(DragOf(wantsToWin ? BestSwap() : WorstSwap()));
            engine::RunSeconds(0.4f);
        }
    }

    // What the player has reached.
    static std::string Progress() {
        std::string text = std::to_string(PlayerState::MaxLevelCompleted()) + " levels, " +
                           std::to_string(PlayerState::GetCoinCurrency()) + " coins, " +
                           std::to_string(PlayerState::GetLeavesBalance()) + " leaves";
        for (int level : {1, 2}) {
            auto record = PlayerState::GetLevelRecord(level);
            if (record) text += ", " + std::to_string(record->Score) + " in " + std::to_string(record->Attempts);
        }
        return text;
    }

    // Filled by Do alone; input played directly is missing from a replay.
    std::vector<Step> steps;

private:
    std::int64_t _start = 0;
};

TEST_F(ByMouseTest, FromTheTitleThroughWonAndLostLevelsAndBackHome) {
    LogLines log;
    Start();
    Click(GameConst::Menu_MainMenu, "Play");
    // The film and the first story lead into the first level.
    ASSERT_TRUE(ReadUntil(IsAwaitingMove));
    int wins = 0, losses = 0;
    // Usually three rounds: win, lose on purpose, win again. Losses met while trying to win count
    // too, and the limit of 12 keeps bad luck from going on forever.
    while (!wins || !losses || !IsOpen(GameConst::Menu_PostgameMenu)) {
        ASSERT_LT(wins + losses, 12);
        // Read before the level, because a loss must raise both counters by exactly one, whatever
        // they were.
        int lossesInARow = PlayerState::GetInt(GameConst::CONSECUTIVE_LOSSES);
        int realLosses = PlayerState::GetInt(GameConst::CONSECUTIVE_REAL_LOSSES);
        PlayLevel(!wins || losses);
        if (IsOpen(GameConst::Menu_PostgameMenu)) {
            wins++;
            EXPECT_EQ(PlayerState::GetInt(GameConst::CONSECUTIVE_LOSSES), 0);
            engine::RunSeconds(2);
            if (losses) break;
            Click(GameConst::Menu_PostgameMenu, "Continue");
            ASSERT_TRUE(ReadUntil([] { return bool(ZkDialogBox::Find()); }));
            ASSERT_TRUE(ReadUntil(HasWorld));
            Click(GameConst::Menu_StatusBanner, "Play");
            Click(GameConst::Menu_PregameMenu, "Play");
            continue;
        }
        losses++;
        EXPECT_EQ(PlayerState::GetInt(GameConst::CONSECUTIVE_LOSSES), lossesInARow + 1);
        EXPECT_EQ(PlayerState::GetInt(GameConst::CONSECUTIVE_REAL_LOSSES), realLosses + 1);
        Click(GameConst::Menu_OutOfMovesMenu, "Close");
        Click(GameConst::Menu_PregameMenu, "Play");
        EXPECT_FALSE(GameManager->PostGameInfo.wonGame);
        ASSERT_TRUE(engine::RunUntil([] { return IsAwaitingMove(); }, 20));
        // Trying again must replace the lost board, not put a second one on top of it.
        EXPECT_EQ(GameManager->WorldFSM->ListStackStates(), (std::vector<std::string>{"StateBoard", "StateWorld"}));
    }
    Click(GameConst::Menu_PostgameMenu, "Continue");
    ASSERT_TRUE(Reach(GameState::WORLD, 10));
    EXPECT_TRUE(ReadUntil(HasWorld)) << GameManager->TopActionName();
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), wins);
    for (auto& line : log.Take()) EXPECT_FALSE(line.ends_with("called while transition active"));

    // The same clicks lead to the same place.
    std::string progress = Progress();
    // Start counts frames anew but leaves steps as they are, so the recording is passed on as a
    // list of its own.
    auto recorded = steps;
    engine::App->Run({.Headless = true, .Frames = 0});
    BeginAnew();
    std::filesystem::remove_all(folder + "/kept");
    Start();
    Replay(recorded);
    EXPECT_EQ(GameManager->State(), GameState::WORLD);
    EXPECT_EQ(Progress(), progress);
}

// Two that come late are two single ones.
TEST_F(ByMouseTest, ADoubleTapFiresASpecialPiece) {
    ReachWorld();
    GameManager->PushState(std::make_shared<ActionStartLatestLevel>(true));
    // The flag also sets the pace: from one press to the next it is 0.1 + 0.1 + 0.05 = 0.25
    // seconds when the piece should fire, and 0.4 when it should not.
    for (auto& [name, fires] :
         {std::pair("any_bomb_breaker", true), {"any_rocket", false}, {"any_rocket", true}, {"rainbow", true}}) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(engine::RunUntil([] { return IsAwaitingMove(); }, 60));
        engine::RunSeconds(0.5f);
        auto& tile = *BoardUtil::BoardModel()->GetTile(4, 4);
        tile.ReplaceBlock(TileModel::SWAP_LAYER, NewBlock(name), 0);
        engine::RunSeconds(0.5f);
        // Counted after the piece is placed, so that only the taps can raise it.
        int moves = BoardUtil::InGameModel()->MyMovesModel->MovesMade();
        Vector2 place = PlaceOf(Vector2Int{4, 4});
        for (int tap = 0; tap < 2; tap++) {
            engine::Input->Play("press " + Text(place));
            engine::RunSeconds(0.1f);
            engine::Input->Play("release");
            engine::RunSeconds(0.1f);
            auto piece = engine::FindComponent<BoardView>()->GetTile(4, 4, true)->GetSwappableBlock();
            // Only the first tap is checked for the grown piece, as the second may already have
            // fired it.
            EXPECT_TRUE(tap || piece->GetChildTransform()->LocalScale().x > 1.05f) << "it answers the first one";
            engine::RunSeconds(fires ? 0.05f : 0.2f);
        }
        auto hasMoved = [moves] { return BoardUtil::InGameModel()->MyMovesModel->MovesMade() > moves; };
        // Where nothing should fire, this waits the full five seconds to see that no move is made.
        EXPECT_EQ(engine::RunUntil(hasMoved, 5), fires);
    }
}

TEST_F(ByMouseTest, ANewPlayerIsLedByTheHand) {
    Start();
    LocalConfig::instance()->SkipFTUE = false;
    Click(GameConst::Menu_MainMenu, "Play");
    ASSERT_TRUE(ReadUntil([] { return IsOpen("first_lightbox_1"); }));
    engine::RunSeconds(1);
    // This swap is refused while the first lesson is open. The same drag is made again below, once
    // the lessons with lit pieces are over, and then leads on to the next one.
    Do(DragOf({{6, 1}, {6, 2}}));
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(IsOpen("first_lightbox_1")) << "only the lit pieces move";
    Do(DragOf({{4, 4}, {4, 5}}));
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("first_lightbox_2"); }, 2));
    ASSERT_TRUE(engine::RunUntil([] { return IsAwaitingMove(); }, 10));
    Do(DragOf({{6, 1}, {6, 2}}));
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("basic_match_moves"); }, 10));
    engine::RunSeconds(1);
    Click("basic_match_moves", "ContinueButton");
    PlayLevel(true);
    engine::RunSeconds(2);
    Click(GameConst::Menu_PostgameMenu, "Continue");

    // The parakeet knocks. The first leaf mends the bridge, and then there is none left.
    ASSERT_TRUE(ReadUntil([] { return bool(ZkDialogBox::Find()); }));
    ASSERT_TRUE(ReadUntil(HasWorld));
    Click(GameConst::Menu_StatusBanner, "Journal");
    engine::RunSeconds(2);
    Click("JournalFTUE-2", "ContinueButton");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("InteractIntro-2"); }, 2));
    // Expects the wait to run out: the journal has to stay open for the whole second, or there
    // would be no Begin to click.
    EXPECT_FALSE(engine::RunUntil([] { return !IsOpen(GameConst::Menu_AdventureMenu); }, 1));
    Click(GameConst::Menu_AdventureMenu, "Begin");
    ASSERT_TRUE(ReadUntil([] { return IsOpen("PlayButton-1"); }));
    engine::RunSeconds(2);
    Click("PlayButton-1", "ContinueButton");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("PlayButton-2"); }, 2));
    Click(GameConst::Menu_StatusBanner, "Play");
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    EXPECT_FALSE(Tutorials::HasTutorials());
}
}
