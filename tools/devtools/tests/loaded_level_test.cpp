/*
 * Surrounds a test with what the game has about a level, loads one level there and polls the test
 * until it is over. Load takes the seed from the controller in the scene, builds the board root
 * and waits for BoardPlayable. OnBoardPlayable then fetches the model and runs the callback, and
 * only from there on may a test use Board(). In BaseLoadedLevelTest that callback runs setupTest
 * and opens the polling in OnUpdate.
 */
#include "tools/devtools/tests/loaded_level_test.h"
#include "app/flow/board_ports.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/model/board_game.h"
#include "board/view/board_scene.h"
#include "core/constants/object_names.h"
#include "core/events/global_event.h"
#include "core/log/assert.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "tools/devtools/cheat_console.h"
#include "tools/devtools/tests/test_board.h"
#include "ui/menu_manager.h"

static const Register<LoadedLevelTestController> registered("LoadedLevelTestController");

void LoadedLevelTestController::Describe(Fields& fields) {
    ENGINE_FIELDS(TestTimeScale, RandomSeed);
    fields("GameTemplates", _gameTemplates);
}
void LoadedLevelTestController::OnCreated() {
    CheatConsole::TimeScale(TestTimeScale ? engine::ToText(TestTimeScale) : "10");
    // The machines of the game come first. The scene of an earlier test may have left them.
    for (auto& part : _gameTemplates)
        if (part && !engine::FindObject(part->Name())) engine::Instantiate(part, {}, part->Name());
    MenuManager->Init();
    GameManager->Init();
    BoardPorts::Connect();
}
void LoadedLevelTestController::OnDestroyed() {
    CheatConsole::TimeScale("1");
    GameManager->Shutdown();
    // Boards that stand alone know no game.
    IBoardGame::Set(nullptr);
    IBoardFeedback::Set(nullptr);
}

// ---------------------------------------------------------------------- The level

void LoadedLevel::Load(std::string_view levelFile, std::function<void()> playable) {
    // Without a controller, or with a seed of 0, the generator goes on from where it stands. Its
    // state is logged, so that the chance of this run is on record.
    auto controller = engine::FindComponent<LoadedLevelTestController>();
    if (controller && controller->RandomSeed)
        engine::Random->Seed(std::uint64_t(controller->RandomSeed));
    else
        Log::Info("LoadedLevelTest", "Generating random seed: {0}", engine::Random->State());
    // The callback is also the mark of a loaded level. Unload does nothing while it is empty, so a
    // second call, from the destructor after OnDestroyed, is harmless.
    _playable = std::move(playable);
    InGameRoot::SetCurrentLevelSelection(std::make_shared<TestLevel>(levelFile));
    _boardRoot = engine::Instantiate(engine::Resources->Load<Template>("Board/BoardRoot"), {}, GameConst::UO_BOARDROOT);
    _inGameRoot = _boardRoot ? _boardRoot->Find<InGameRoot>() : nullptr;
    GameManager->SetState(GameState::BOARD);
    Assert::That(bool(_inGameRoot), "InGameRoot is null! Cannot run test");
    GlobalEvent->BoardPlayable.Register(this, &LoadedLevel::OnBoardPlayable);
}

void LoadedLevel::OnBoardPlayable() {
    // Without a view in the scene the model isn't asked for. `_board` is then null and the
    // callback never runs.
    _board = BoardScene::BoardView() ? BoardUtil::BoardModel() : nullptr;
    Assert::That(bool(_board), "No game board in the scene or has not loaded yet! Test cannot run!");
    if (!_board) return;
    _board->BalanceDoneEvent.Register(this, &LoadedLevel::PrintBoard);
    PrintBoard();
    _playable();
}

void LoadedLevel::PrintBoard() { Log::Debug("LoadedLevelTest", Board().ActiveBoardText()); }

void LoadedLevel::Unload() {
    if (!_playable) return;
    _playable = nullptr;
    GlobalEvent->BoardPlayable.UnRegister(this, &LoadedLevel::OnBoardPlayable);
    if (_boardRoot) engine::Destroy(_boardRoot);
}

bool LoadedLevel::ForceSwap(Vector2Int from, Vector2Int to) const {
    _board->AbandonTurn();
    return _board->Swap(from.x, from.y, to.x, to.y);
}

// ---------------------------------------------------------------------- The test

void BaseLoadedLevelTest::OnCreated() {
    Level.Load(_levelFile, [this] {
        setupTest();
        _initialized = true;
    });
}
void BaseLoadedLevelTest::OnUpdate() {
    // The order counts: before `_initialized` there may be no board for the check to read. A true
    // from the check means only that the test is over, and `_result` then decides which way.
    if (HasVerdict() || !_initialized || !checkIfTestPassed()) return;
    if (_result)
        Pass();
    else
        Fail("the board isn't as it should be:\n" + Level.Board().ActiveBoardText());
}
