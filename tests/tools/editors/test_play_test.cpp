/*
 * Plays levels from within the level editor and checks that nothing of it leaks out: player files,
 * edited level, time scale, client and object count must be as before. The fixture sets up a
 * player with saved files, then Play, Move and Return take a level from the editor to a playable
 * board, through single moves and back. Other tests give a play up, restart it or end it by an
 * event. The metrics tests at the end send a record to a local HTTP server and look at the form
 * that arrives.
 */
#include "app/config/local_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "backend/http_server.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/level/moves_model.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/powers/boosters/powerup_menu_object.h"
#include "board/rules/board_model.h"
#include "board/rules/hints/hints.h"
#include "board/screens/confirm_quit_game.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/out_of_moves_controller.h"
#include "core/constants/menus.h"
#include "engine/base/clock.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "services/service_manager.h"
#include "tests/services/client/local_client.h"
#include "tests/tools/editors/editor_test.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/playtest/metrics.h"
#include "tools/editors/playtest/test_board.h"
#include "ui/menu_manager.h"
#include <thread>

namespace {
class TestPlayTest : public EditorTest {
protected:
    // A player with a file of his own.
    void SetUp() override {
        // The client has to be registered and started before the player's state is built, and the
        // level reached is then sent and committed so that files come into being.
        auto client = ServiceFactory::AddPersistentComponent<LocalClient>("GSService");
        ServiceManager::SetQuboClient(client);
        client->InitService(engine::Nobody, [] {});
        engine::RunFrames(5);
        PlayerState::Init();
        PlayerState::SetMaxLevelCompleted(7);
        client->UpdateServer();
        client->Commit();
        engine::RunSeconds(2);
        // With no files at all, the later comparisons of Kept() would hold without proving
        // anything.
        ASSERT_NE(Kept(), "");
    }
    // Waits until the test board exists and takes moves, then remembers its manager in bench,
    // which the tests use afterwards. A failed ASSERT in here leaves this helper alone, not the
    // test that called it.
    void Play() {
        editor->TestLevel();
        ASSERT_TRUE(engine::RunUntil(
            [] {
                auto* board = BoardUtil::BoardModel();
                return engine::FindComponent<TestBoardManager>() && board &&
                       board->TopState() == BoardModel::TopBoardState::PLAYABLE;
            },
            30));
        bench = engine::FindComponent<TestBoardManager>();
    }
    void Return() {
        bench->ReturnToLevelEditor();
        engine::RunFrames(2);
        AwaitEditor();
    }
    // Makes the first move the hints offer, so it works on whatever board has fallen into place.
    // With no hint left, at(0) throws.
    static void Move() {
        auto& board = *BoardUtil::BoardModel();
        auto hint = board.Hints.FindAllActiveHints().at(0);
        ASSERT_TRUE(board.Swap(hint->SourceX, hint->SourceY, hint->DestinationX, hint->DestinationY));
        // The animal may use its power in between.
        ASSERT_TRUE(engine::RunUntil(
            [&] {
                bool isReady = board.IsAtRest() && board.TopState() == BoardModel::TopBoardState::PLAYABLE;
                // After the last move the board need not become playable again, so running out of
                // moves ends the wait too.
                return isReady || BoardUtil::InGameModel()->MyMovesModel->MovesLeft() == 0;
            },
            60));
    }
    // Joins names and contents of all kept files into one text, so that a new, lost or changed
    // file shows in a single comparison. A file that can't be read counts as empty.
    std::string Kept() const {
        std::string all;
        for (auto& name : engine::Files->ListBelow(folder + "/kept"))
            all += name + ":" + engine::Files->Read(folder + "/kept/" + name).value_or("") + "\n";
        return all;
    }
    Ref<TestBoardManager> bench;
};

TEST_F(TestPlayTest, LeavesThePlayerAndTheEditorAsTheyWere) {
    auto* client = &ServiceManager::QuboClient();
    Open();
    Editing->ImportLevelCompressed("mt_6");
    Press("Right/PageTabs/AnimalsPage");
    Editing->LevelDef->Moves = 4;
    // However lucky they are, the level isn't won.
    Editing->LevelDef->Goals[0].Value = 900;
    // Its moves begin at once.
    Editing->LevelDef->Tutorial.clear();
    // The level was changed directly, so the step is recorded by hand. CanUndo must still hold
    // after the play.
    Editing->Record();
    auto level = Editing->LevelDef->ToJson();
    // Whatever is still written within this second belongs to the picture taken before the play.
    engine::RunSeconds(1);
    auto kept = Kept();
    Play();
    auto& session = *BoardUtil::InGameModel();
    EXPECT_EQ(session.MyMovesModel->MovesLeft(), 4);
    bench->X2Mode();
    EXPECT_EQ(engine::Time->TimeScale(), 2);
    bench->ToggleGodMode();
    Move();
    // In god mode a move costs nothing, so all four are still there.
    EXPECT_EQ(session.MyMovesModel->MovesLeft(), 4);
    bench->ToggleGodMode();
    bench->Shuffle();
    auto shuffled = BoardUtil::BoardModel()->ActiveBoardText();
    bench->Shuffle();
    // The second call must leave the board alone. Two seconds later the first shuffle has ended
    // and the booster can be tried.
    EXPECT_EQ(BoardUtil::BoardModel()->ActiveBoardText(), shuffled) << "the first shuffle isn't over yet";
    engine::RunSeconds(2);
    auto boosters = BoosterController::instance();
    boosters->GetView(BoosterType::BOMB)->OnPressed();
    ASSERT_TRUE(boosters->CanUseBooster());
    auto* tile = BoardUtil::BoardModel()->GetTile(4, 4);
    // The pieces are compared by address further down, so the old one is held while another takes
    // its place.
    auto bombed = tile->KeepPiece();
    boosters->UseBoosterOnBlock(tile);
    engine::RunSeconds(3);
    ASSERT_TRUE(engine::RunUntil([] { return BoardUtil::BoardModel()->IsAtRest(); }, 60));
    EXPECT_NE(tile->SwappableBlock(), bombed.get());
    // Neither the move in god mode nor the booster counts. The four moves that follow do, and they
    // use up the whole allowance.
    EXPECT_EQ(bench->Moves(), 0);
    for (int i = 0; i < 4; i++) Move();
    EXPECT_EQ(bench->Moves(), 4);
    // Without a booster or a coin the player has both.
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<OutOfMovesController>()); }, 20));
    engine::RunSeconds(1);
    engine::FindComponent<OutOfMovesController>()->PlayOnPressed();
    // Playing on must hand out new moves in the same session.
    EXPECT_GT(session.MyMovesModel->MovesLeft(), 0);
    engine::RunSeconds(5);
    Return();
    EXPECT_EQ(Editing->LevelDef->ToJson(), level);
    EXPECT_TRUE(Editing->undoManager.CanUndo());
    auto pages = Part("Right");
    // The page chosen before the play has to be the last child again, so the editor comes back
    // with its view and not just its level.
    EXPECT_EQ(pages->Child(pages->ChildCount() - 1)->Name(), "AnimalsPage");
    EXPECT_EQ(engine::Time->TimeScale(), 1);
    // Compared by address: the very client from before the play must be in place again.
    EXPECT_EQ(&ServiceManager::QuboClient(), client);
    EXPECT_FALSE(GameManager->IsTestBoard);
    engine::RunSeconds(1);
    EXPECT_EQ(Kept(), kept);

    // A win counts no more than that.
    Editing->LevelDef->Goals[0].Value = 1;
    // One goal of 1 with 40 moves makes a win easy to reach. The loop below stops at the win or
    // after 40 moves, whichever comes first.
    Editing->LevelDef->Goals.resize(1);
    Editing->LevelDef->Moves = 40;
    Play();
    // The second play is looked at through a model fetched anew, not through the session of the
    // first.
    auto* won = BoardUtil::InGameModel();
    for (int i = 0; i < 40 && !won->AreAllGoalsComplete(); i++) Move();
    ASSERT_TRUE(won->AreAllGoalsComplete());
    // Gives all that follows a win time to run, since that is when progress would be written.
    engine::RunSeconds(30);
    Return();
    engine::RunSeconds(2);
    EXPECT_EQ(Kept(), kept);
}

// Otherwise only plays that were won would ever be recorded.
TEST_F(TestPlayTest, CanBeGivenUpAndIsRecordedAsLost) {
    Open();
    Editing->ImportLevelCompressed("mt_6");
    Editing->LevelDef->Moves = 1;
    Editing->LevelDef->Goals[0].Value = 900;
    Editing->LevelDef->Tutorial.clear();
    Editing->Record();
    // The result has to be among the tracked data before recording is switched on and the play
    // begins.
    MetricsSystemContext::TRACKABLE_DATA().insert(MetricsSystemContext::DATA_WON_GAME);
    MetricsSystemContext::Instance()->OnScoreCheckToggle(true);
    Play();
    Move();
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<OutOfMovesController>()); }, 20));
    engine::RunSeconds(1);
    auto menu = engine::FindComponent<OutOfMovesController>();
    EXPECT_TRUE(menu->NormalButtons->Active()) << "moves are offered as in the game";
    ASSERT_TRUE(menu->CloseButton->Object().ActiveInTree());
    // Closing the offer is how the player gives up. The menu must go and the record must show a
    // loss, while the board remains.
    menu->CloseButton->Press();
    EXPECT_TRUE(engine::RunUntil([] { return !engine::FindComponent<OutOfMovesController>(); }, 5));
    engine::RunSeconds(3);
    auto* record = MetricsSystemContext::Instance()->MetricsMgr().CurrentRecord();
    ASSERT_TRUE(record);
    EXPECT_FALSE(record->Get(MetricsSystemContext::DATA_WON_GAME, true));
    EXPECT_TRUE(BoardUtil::BoardModel()) << "its board stays in sight";
    EXPECT_FALSE(MenuManager->GetMenu(GameConst::Menu_LeavesTransitionMenu));
    // Returns whether a playable board came up, so that the test can expect it at several points.
    // Two frames pass first, so that the state looked at is that after the restart.
    auto restart = [this] {
        bench->RestartLevel();
        engine::RunFrames(2);
        return engine::RunUntil(
            [] {
                auto* board = BoardUtil::BoardModel();
                return board && board->TopState() == BoardModel::TopBoardState::PLAYABLE;
            },
            30);
    };
    EXPECT_TRUE(restart());
    // The next time somebody restarts while moves are offered.
    Move();
    // The level has a single move, so one Move() is enough to bring the offer back.
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<OutOfMovesController>()); }, 20));
    engine::RunSeconds(1);
    EXPECT_TRUE(restart());
    EXPECT_FALSE(engine::FindComponent<OutOfMovesController>()) << "it lies over the new board";
    // Or leaves it like any level.
    EXPECT_TRUE(InGameMenuController::instance()->PauseButton->Object().ActiveInTree());
    auto opened = MenuManager->PushMenu(GameConst::Menu_QuitMenu);
    // PushMenu may yield nothing, in which case question stays null and the ASSERT stops the test
    // before it is used.
    auto question = opened ? opened->Find<ConfirmQuitGame>() : nullptr;
    ASSERT_TRUE(question);
    question->QuitPressed();
    engine::RunSeconds(3);
    EXPECT_FALSE(MenuManager->GetMenu(GameConst::Menu_QuitMenu));
    EXPECT_FALSE(MenuManager->GetMenu(GameConst::Menu_LeavesTransitionMenu));
    // Quitting ends the game on the board but closes both menus, and from that state a restart
    // must still work.
    EXPECT_EQ(BoardUtil::BoardModel()->TopState(), BoardModel::TopBoardState::GAMEOVER);
    EXPECT_TRUE(restart());
    Return();
    // The metrics are reached through a static instance that outlives this test, so recording is
    // switched off for those that follow.
    MetricsSystemContext::Instance()->OnScoreCheckToggle(false);
}

TEST_F(TestPlayTest, APathWithoutEndStaysInSight) {
    LocalConfig::instance()->SkipFTUE = true;
    Open();
    Editing->ImportLevelCompressed("en_2");
    Play();
    auto place = BoardCameras::Board()->Object().Position();
    // The event is raised by hand, so no path has to be played to its end. The camera is then
    // compared exactly: even a small drift in three seconds would fail.
    BoardUtil::InGameModel()->InfinitePathGoalCompletedEvent.Invoke();
    engine::RunSeconds(3);
    EXPECT_EQ(BoardCameras::Board()->Object().Position(), place);
    EXPECT_EQ(BoardUtil::BoardModel()->TopState(), BoardModel::TopBoardState::GAMEOVER);
}

TEST_F(TestPlayTest, TenPlaysLeaveAsMuchAsOne) {
    Open();
    // Counts every component in the scene, hidden ones and those of the roots included, so
    // leftovers that can't be seen are found too.
    auto count = [] {
        std::size_t objects = 0;
        for (auto& root : engine::RootObjects())
            objects += root->FindAllBelow<Component>(Self::Include, Hidden::Include).size();
        return objects;
    };
    Play();
    Return();
    engine::RunSeconds(2);
    // The measure is taken after one whole play, because things made once and then kept are
    // allowed. Nine more plays must add nothing.
    auto first = count();
    for (int i = 0; i < 9; i++) {
        Play();
        Return();
        engine::RunSeconds(2);
    }
    EXPECT_EQ(count(), first);
}

// ---------------------------------------------------------------------- What is recorded

class MetricsTest : public FolderTest {
protected:
    // Writes a config file and loads it. The address is pasted into the JSON unescaped, so it must
    // hold no quotes, and keys must be a JSON array. Keys and the parameters of the address belong
    // together by position.
    DataTransferManager Manager(const std::string& url, const char* keys = R"(["User", "Level", "Win", "Goal 1"])") {
        std::string path = folder + "/config.json";
        engine::Files->Write(path, "{\"submission_url\": \"" + url + "\", \"params\": " + keys + "}");
        return DataTransferManager(path);
    }
    LogLines log;
};

TEST_F(MetricsTest, AServerGetsTheFormInItsOrder) {
    std::string body, target;
    std::atomic<bool> isDone = false;
    backend::HttpServer server(
        0, [] { return std::int64_t(0); },
        [&](const backend::HttpQuestion& request) {
            body = request.body;
            target = request.target;
            isDone = true;
            return backend::HttpAnswer{.body = "thanks"};
        });
    // The values in the address are samples and get replaced: User goes to entry.1, Level to
    // entry.2, Win to entry.3 and Goal 1 to last.
    auto manager = Manager("http://127.0.0.1:" + std::to_string(server.Port()) +
                           "/form/view?entry.1=Tom&entry.2=7&entry.3=Yes&last");
    DataRecord record;
    record.Add("User", std::string("Mia & Tom"));
    record.Add("Level", 22);
    record.Set("Win", true);
    // PostData waits for its answer, so the server has to be stepped on another thread. The count
    // of steps is bounded, so the thread ends even if no request comes, and ten more steps let the
    // answer go out.
    std::thread serving([&] {
        for (int i = 0; i < 500 && !isDone; i++) server.Step(10);
        for (int i = 0; i < 10; i++) server.Step(10);
    });
    EXPECT_TRUE(manager.PostData(record));
    // body and target are written on the serving thread and may be read once it has been joined.
    serving.join();
    // True becomes Yes, blanks and ampersands are escaped, and Goal 1, which the record lacks, is
    // sent empty.
    EXPECT_EQ(body, "entry.1=Mia%20%26%20Tom&entry.2=22&entry.3=Yes&last=&submit=Submit");
    // Newer versions of curl leave out a question mark that nothing follows.
    EXPECT_EQ(target.substr(0, target.find('?')), "/form/formResponse");
}

TEST_F(MetricsTest, FailuresAreToldAndLogged) {
    EXPECT_FALSE(Manager("http://127.0.0.1:1/view?a=1&b=2&c=3&d=4").PostData({}));
    auto lines = log.Take();
    EXPECT_TRUE(lines.back().starts_with("Exception during data recording: ")) << lines.back();
    EXPECT_TRUE(Manager("http://host/view").Table_Headers.Empty());
    // User is paired with a before b finds no key, so one header remains.
    EXPECT_EQ(Manager("http://host/view?a=1&b=2", R"(["User"])").Table_Headers.Count(), 1u) << "what came before stays";
}
}
