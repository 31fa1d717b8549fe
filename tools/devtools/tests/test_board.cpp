/*
 * Puts a level on the view in the scene, and runs tests on boards from one update to the next. A
 * chosen level and the built-in one of SetupLevel2 both end in ShowLevel, which replaces the
 * shared board and game model together. BoardTestBase instead takes the board that the scene's
 * view already has, and asks its test on each update whether it has passed. RichIntegrationTest
 * starts one test at a time and waits for FinishTest or Increment before the next.
 */
#include "tools/devtools/tests/test_board.h"
#include "board/level/in_game_model.h"
#include "board/powers/boosters/swap_controller.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/turn/match_finder.h"
#include "board/screens/in_game_root.h"
#include "board/screens/in_game_view.h"
#include "board/view/board_view.h"
#include "core/log/assert.h"
#include "engine/platform/files.h"
#include "engine/scene/added_scene.h"
#include "engine/scene/scenes.h"

static const Register<TestBoard> testBoard("TestBoard");
static const Register<BoardTestManager> boardTestManager("BoardTestManager");

TestLevel::TestLevel(std::string_view levelName)
    : FileLevel(engine::Files->Project() + "/" + TEST_CONTENT_PATH + std::string(levelName)) {}

// ---------------------------------------------------------------------- A level without a start

void TestBoard::Describe(Fields& fields) {
    fields("SetupLevel2", &TestBoard::SetupLevel2);
    fields("GoToLevelSelect", &TestBoard::GoToLevelSelect);
}
void TestBoard::OnStart() {
    engine::Schedule->Reserve(10000);
    BuildLevel();
}

void TestBoard::BuildLevel() {
    // The selection is dereferenced unchecked, so a level must have been chosen before this runs.
    LoadAndSetupLevel(*InGameRoot::CurrentLevelSelection());
    SwapController::SetCanSwap(true);
}
void TestBoard::LoadAndSetupLevel(const ILevelSelection& levelSelection) {
    ShowLevel(LevelDefinition::FromJson(levelSelection.GetJson().value_or(""), true, levelSelection.Name()));
}
void TestBoard::ShowLevel(std::shared_ptr<LevelDefinition> level) {
    b = level->BoardModel;
    igm = std::make_shared<InGameModel>();
    igm->InitFromBoardModel(b, level);
    // The view is optional. Without one the models are still set up and can be used.
    if (auto view = engine::FindComponent<InGameView>()) view->InitFromInGameModel(*igm);
}

void TestBoard::SetupLevel2() {
    b = std::make_shared<BoardModel>(11, 11);
    b->Spawners.CreateDefaultSpawners();
    PopulateBoard();
    auto level = std::make_shared<LevelDefinition>();
    level->BoardModel = b;
    level->Goals = {{.Color = BlockColors::RED, .Value = 40}, {.Color = BlockColors::BLUE, .Value = 50}};
    level->Moves = 20;
    ShowLevel(level);
}
void TestBoard::PopulateBoard() {
    // Neighbours in a row or column always differ in colour, so the board starts without a match.
    // The cell (0, 0) is red and (1, 0) blue. It fills the board in b, which must be set before.
    b->ForAllActiveTiles([this](TileModel& tile) {
        auto color = (tile.X() + tile.Y()) % 2 ? BlockColors::BLUE : BlockColors::RED;
        b->AddBlockAt(tile.X(), tile.Y(), std::make_shared<BlockModel>(color, BlockTypes::MATCH));
    });
}

void TestBoard::GoToLevelSelect() { engine::LoadScene("LevelSelect"); }
Routine TestBoard::WaitToLoadLevelSelect(float delay) {
    co_await engine::Seconds(delay);
    GoToLevelSelect();
}

// ---------------------------------------------------------------------- Bases of tests

void BoardTestBase::OnCreated() {
    *MatchFinder::ChecksCopies = true;
    auto object = engine::FindObject("Board");
    auto view = object ? object->Find<BoardView>() : nullptr;
    _board = view ? view->MyBoardModel() : nullptr;
    if (_board) setupTest();
    Assert::That(bool(_board), "No game board in the scene! Test cannot run!");
}
// A check that isn't met only means waiting for the next update; nothing here fails the test.
void BoardTestBase::OnUpdate() {
    if (HasVerdict() || !_board || !checkIfTestPassed()) return;
    TearDown();
    Pass();
}

void BoardTestManager::OnCreated() { engine::AddScene("GameBoardScene"); }

void RichIntegrationTest::OnUpdate() {
    if (HasVerdict() || _isInProgress) return;
    if (_currentTestIndex < _tests.size()) {
        SetUp();
        // Set before the test runs, because a test may call FinishTest at once. Set afterwards,
        // the flag would stay true and no further test would start.
        _isInProgress = true;
        return _tests[_currentTestIndex].Test();
    }
    auto failed = std::ranges::count(_tests, true, &FixedIntegrationTest::HasFailed);
    if (failed)
        Fail(std::to_string(failed) + " of " + std::to_string(_tests.size()) + " tests failed");
    else
        Pass();
}
void RichIntegrationTest::FinishTest() {
    // What a test waits for can come twice. The next one hasn't begun by then.
    if (!_isInProgress) return;
    TearDown();
    Increment();
}
// Clearing the flag and counting on go together, so a second call for the same test can't skip the
// next one.
void RichIntegrationTest::Increment() {
    if (std::exchange(_isInProgress, false)) _currentTestIndex++;
}
// The failure goes to the test at the present index, so call this before FinishTest or Increment.
// It doesn't leave the test: the caller goes on and still has to finish.
void RichIntegrationTest::Assert(bool condition, std::string_view failMessage) {
    if (condition) return;
    if (_currentTestIndex < _tests.size()) _tests[_currentTestIndex].HasFailed = true;
    Log::Error(this, failMessage);
}
