/*
 * Runs a level inside a bench: it swaps the service client for a fake while the component lives,
 * and counts broken match blocks and moves for the cascade labels. OnUpdate looks for a board
 * until there is one and then listens to it; setBoardNull lets go of it and zeroes the counts,
 * after which OnUpdate looks again. Both the restart and the way back to the editor call
 * setBoardNull before they destroy the board's root. OnDestroyed puts back the client, the time
 * scale and the IsTestBoard flag, which are shared with the rest of the program.
 */
#include "tools/editors/playtest/test_board.h"
#include "app/config/levels_resource_manager.h"
#include "app/flow/board_ports.h"
#include "app/game/game_manager.h"
#include "app/player/player_settings.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/level/moves_model.h"
#include "board/obstacles/conveyors.h"
#include "board/rules/board_model.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/in_game_root.h"
#include "board/screens/in_game_view.h"
#include "core/constants/menus.h"
#include "core/constants/object_names.h"
#include "core/util/board_cameras.h"
#include "engine/base/text.h"
#include "engine/platform/app.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/render/text/label.h"
#include "engine/scene/scenes.h"
#include "engine/ui/ui_rect.h"
#include "services/client/fake_gs_client.h"
#include "services/service_factory.h"
#include "tools/editors/level/editor_camera.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/playtest/metrics.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"

static const Register<TestBoardManager> registered("TestBoardManager");

void TestBoardManager::Describe(Fields& fields) {
    ENGINE_FIELDS(DefaultBG, ScoreCheckBG, Background, GodModeButtonText, LevelNameLabel, CascadeLastNum,
                  CascadeAvgNum);
    fields("ReturnToLevelEditor", &TestBoardManager::ReturnToLevelEditor);
    fields("RestartLevel", &TestBoardManager::RestartLevel);
    fields("NextLevel", &TestBoardManager::NextLevel);
    fields("PreviousLevel", &TestBoardManager::PreviousLevel);
    fields("ToggleGodMode", &TestBoardManager::ToggleGodMode);
    fields("Shuffle", &TestBoardManager::Shuffle);
    fields("Convey", &TestBoardManager::Convey);
    fields("X2Mode", &TestBoardManager::X2Mode);
}

bool TestBoardManager::Active() { return GameManager->IsTestBoard; }

// The labels are optional, so a bench without one of them still counts and works.
static void Show(const Ref<engine::Label>& label, std::string text) {
    if (label) label->SetText(std::move(text));
}

// ---------------------------------------------------------------------- Start and end

void TestBoardManager::OnCreated() {
    GameManager->IsTestBoard = true;
    engine::App->Closing.Register(this, &TestBoardManager::OnClosing);
    BoardPorts::Connect();
    MenuManager->Init();
    // X2Mode changes the time scale of the whole engine, so the one found here is kept for
    // OnDestroyed.
    _ownSpeed = engine::Time->TimeScale();
    auto& own = ServiceManager::QuboClient();
    // A Ref needs the life of a component. For a client that is no component _ownClient stays
    // empty, and OnDestroyed then sets a null client.
    if (auto* component = dynamic_cast<Component*>(&own))
        _ownClient = Ref<QuboClientInterface>(&own, component->GetLife());
    auto fake = ServiceFactory::AddPersistentComponent<FakeGSClient>("TestClient");
    if (!fake) return;
    _fakeClient = &fake->Object();
    // The fake has to be set first, because InitService is called on whichever client the manager
    // holds.
    ServiceManager::SetQuboClient(fake);
    ServiceManager::QuboClient().InitService();
}

void TestBoardManager::OnStart() {
    ShowName();
    // The event only tells of later turns of the switch, so the present state is applied by hand
    // before registering.
    toggleBackground(MetricsSystemContext::InScoreCheckingSession());
    if (auto metrics = MetricsSystemContext::Instance())
        metrics->ScoreCheckSwitchEvent.Register(this, &TestBoardManager::toggleBackground);
    IPlayTestMetrics::BrokenInCascade().Register(this, &TestBoardManager::handleBlockBreak);
    // The bench leaves less room for praise.
    After(1, [] {
        auto* menu = InGameMenuController::instance();
        auto rect = menu && menu->ComplimentaryObject ? menu->ComplimentaryObject->Find<engine::UIRect>() : nullptr;
        if (!rect) return;
        rect->SetOffsetMin({500, 150});
        rect->SetOffsetMax({-500, -150});
    });
}

void TestBoardManager::OnDestroyed() {
    // Comes first, while the handlers can still be taken off the board and its moves model.
    setBoardNull();
    GameManager->ClearActions();
    GameManager->IsTestBoard = false;
    engine::Time->SetTimeScale(_ownSpeed);
    IPlayTestMetrics::BrokenInCascade().UnRegister(this, &TestBoardManager::handleBlockBreak);
    if (auto metrics = MetricsSystemContext::Instance())
        metrics->ScoreCheckSwitchEvent.UnRegister(this, &TestBoardManager::toggleBackground);
    // The manager gets its former client back before the fake one is destroyed below, so it isn't
    // left holding a client that is gone.
    if (_ownClient)
        ServiceManager::SetQuboClient(_ownClient);
    else
        ServiceManager::SetQuboClient(nullptr);
    // Its pause may have switched off the sound.
    PlayerState::RefreshSettings();
    if (_fakeClient) engine::Destroy(_fakeClient);
}

// Runs once from OnStart and then at each turn of the session switch. During a session the picture
// is tinted black, otherwise white leaves its colours as they are.
void TestBoardManager::toggleBackground(const bool& on) {
    if (!Background) return;
    Background->SetImage(on ? ScoreCheckBG : DefaultBG);
    Background->SetTint(on ? Color(0, 0, 0, 1) : Color(1, 1, 1, 1));
    Background->Object().SetLocalScale({200, 200, 1});
}

// ---------------------------------------------------------------------- What a move sets going

// The game keeps below the bar with the tools, while that shows.
static void MakeRoom(bool hasBar) {
    // The viewport is a share of the screen, so the bar's 36 is divided by the height. With a
    // height of 720 the bar takes 0.05, and the cameras keep the lower 0.95.
    float bar = hasBar ? 36 / LevelEditorCamera::HeightOfScreen() : 0;
    for (auto* camera : {BoardCameras::Board(), BoardCameras::UI(), BoardCameras::Back()})
        if (camera) camera->Viewport = {0, 0, 1, 1 - bar};
}

// The room is set anew in each frame, as the label can be shown or hidden at any time; without a
// label the bar counts as showing. The search for the board stops once _boardFound is set, which
// also keeps the handlers from being registered again in every frame.
void TestBoardManager::OnUpdate() {
    MakeRoom(!LevelNameLabel || LevelNameLabel->Object().ActiveInTree());
    auto* level = _boardFound ? nullptr : BoardUtil::InGameModel();
    if (!level) return;
    _boardFound = true;
    _board = *level->MyBoardModel;
    _board->BalanceDoneEvent.Register(this, &TestBoardManager::handleBalanceDone);
    level->MyMovesModel->MovesLeftChangedEvent.Register(this, &TestBoardManager::movesLeftChanged);
}

// Can be called with no board held: it then only resets the counts and labels. Clearing
// _boardFound makes the next OnUpdate take up whatever board is there.
void TestBoardManager::setBoardNull() {
    if (_board) _board->BalanceDoneEvent.UnRegister(this, &TestBoardManager::handleBalanceDone);
    auto* level = BoardUtil::InGameModel();
    // The moves model is reached through the current level, so the handler is taken off only if
    // that level still has the board held here. Otherwise the model would be that of another
    // board.
    if (_board && level && level->MyBoardModel.get() == _board.Get())
        level->MyMovesModel->MovesLeftChangedEvent.UnRegister(this, &TestBoardManager::movesLeftChanged);
    _board = nullptr;
    _boardFound = false;
    _lastCascadeBreak = _totalCascadeBreaks = _moves = 0;
    Show(CascadeLastNum, "0");
    Show(CascadeAvgNum, "0");
}

// Counts only match blocks, and only while a board is held. The last number belongs to the current
// move, the total to all moves since the last reset.
void TestBoardManager::handleBlockBreak(const BlockModel& block) {
    if (!_board || block.Type() != BlockTypes::MATCH) return;
    _lastCascadeBreak++;
    _totalCascadeBreaks++;
    Show(CascadeLastNum, std::to_string(_lastCascadeBreak));
    ShowAverage();
}
// Each call counts as one move, whatever the numbers passed. The average isn't redrawn here but at
// the next counted break or when the board has come to balance.
void TestBoardManager::movesLeftChanged(int, int, float) {
    _moves++;
    _lastCascadeBreak = 0;
    Show(CascadeLastNum, "0");
}
void TestBoardManager::ShowAverage() {
    // Before the first move there is nothing to divide by, so 0 is shown. The cast keeps the
    // fraction: 10 breaks in 4 moves make 2.5, not 2.
    Show(CascadeAvgNum, _moves < 1 ? "0" : engine::Fixed(double(_totalCascadeBreaks) / _moves, 2));
}

// ---------------------------------------------------------------------- The buttons

void TestBoardManager::ShowName() { Show(LevelNameLabel, Editing->TestedLevel); }

// They speak of the board that goes.
static void CloseMenus() {
    for (auto menu :
         {GameConst::Menu_OutOfMovesMenu, GameConst::Menu_SettingsInGameMenu, GameConst::Menu_QuitMenu,
          GameConst::Menu_WarnEventInProgressPopup, GameConst::Menu_WarningPopup, GameConst::Menu_WarningPopupNM})
        MenuManager->PopNow(menu);
    ResourcesHUD::ShowAll(false);
}

// Destroys the board's root and builds a new one half a second later. Without a root nothing is
// built, but the counts are still reset after the delay and the labels at once.
void TestBoardManager::RestartLevel() {
    if (auto root = engine::FindObject(GameConst::UO_BOARDROOT)) {
        CloseMenus();
        setBoardNull();
        engine::Destroy(root);
        After(0.5f, [] {
            engine::Instantiate(engine::Resources->Load<Template>("Board/BoardRoot"), {}, GameConst::UO_BOARDROOT);
        });
    }
    // By then the new one is there.
    After(1.5f, [this] { setBoardNull(); });
    ShowName();
    Show(GodModeButtonText, "GOD MODE: OFF");
}

// Only the sign of the step matters: above zero leads to the next level, anything else to the
// previous one. An empty name, of the tested level or of its neighbour, leaves everything as it
// is.
void TestBoardManager::GoTo(int step) {
    if (Editing->TestedLevel.empty()) return;
    auto name = step > 0 ? LevelsResourceManager::GetNextLevelName(Editing->TestedLevel)
                         : LevelsResourceManager::GetPreviousLevelName(Editing->TestedLevel);
    if (name.empty()) return;
    // The selection and the tested name change before the restart, since RestartLevel shows the
    // name from TestedLevel.
    InGameRoot::SetCurrentLevelSelection(std::make_shared<ResourceLevel>(name, true));
    Editing->TestedLevel = name;
    RestartLevel();
}

void TestBoardManager::ToggleGodMode() {
    auto* board = InGameView::instance() ? BoardUtil::BoardModel() : nullptr;
    if (!board) return;
    board->GodModeCheat = !board->GodModeCheat;
    Show(GodModeButtonText, board->GodModeCheat ? "GOD MODE: ON" : "GOD MODE: OFF");
}
void TestBoardManager::Shuffle() {
    auto* board = InGameView::instance() ? BoardUtil::BoardModel() : nullptr;
    // A shuffle is refused while the board is still moving; the press is dropped, not kept for
    // later.
    if (board && board->IsAtRest()) board->Shuffle();
}
void TestBoardManager::Convey() {
    if (auto* board = InGameView::instance() ? BoardUtil::BoardModel() : nullptr) board->Conveyors.conveyorShift();
}
void TestBoardManager::X2Mode() {
    auto& time = *engine::Time;
    // Any speed other than 1 goes back to 1, so repeated presses switch between 1 and 2.
    time.SetTimeScale(time.TimeScale() == 1 ? 2 : 1);
}

// With work to lose, closing is held back and the editor is opened instead, with IsClosing telling
// it why. If another listener has already kept the program open, nothing happens here.
void TestBoardManager::OnClosing(bool& isKept) {
    if (isKept || !Editing->HasWorkToLose()) return;
    isKept = true;
    Editing->IsClosing = true;
    ReturnToLevelEditor();
}

void TestBoardManager::ReturnToLevelEditor() {
    setBoardNull();
    if (auto root = engine::FindObject(GameConst::UO_BOARDROOT)) engine::Destroy(root);
    engine::LoadScene("LevelEditor");
    // Leaving counts as quitting only within a session.
    if (MetricsSystemContext::InScoreCheckingSession()) MetricsSystemContext::QuitLevel();
}
