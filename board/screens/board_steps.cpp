/*
 * Leads from the world into a level and back, as steps that run on the game's state machines. On
 * the way in, ActionStartLatestLevel pushes StateBoard directly or goes through the pregame menu,
 * and StateBoard then pushes ActionLoadBoardLevel. On the way out, ActionExitBoardMode asks the
 * running state to exit and waits for the world. The steps share GameManager->CurrentLevel, which
 * has to be set before StateBoard enters. A step gives way to the next by calling ExitState.
 */
#include "board/screens/board_steps.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/level_flow.h"
#include "app/player/player_manager.h"
#include "app/player/player_state.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/level_select_controller.h"
#include "board/screens/postgame_menu_controller.h"
#include "board/screens/pregame_menu_controller.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "core/constants/menus.h"
#include "core/constants/object_names.h"
#include "effects/particle_manager.h"
#include "engine/render/draw_ahead.h"
#include "engine/ui/canvas.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "ui/camera_manager.h"
#include "ui/resources_hud.h"
#include "ui/steps/common_steps.h"

static const engine::Register<StateBoard> stateBoard("StateBoard");
static const engine::Register<ActionStartLatestLevel> startLatestLevel("ActionStartLatestLevel");
static const engine::Register<ActionPreGame> preGame("ActionPreGame");
static const engine::Register<ActionPreGameMenu> preGameMenu("ActionPreGameMenu");
static const engine::Register<ActionLoadBoardLevel> loadBoardLevel("ActionLoadBoardLevel");
static const engine::Register<ActionExitBoardMode> exitBoardMode("ActionExitBoardMode");
static const engine::Register<ActionHideBoardForPostGame> hideBoard("ActionHideBoardForPostGame");
static const engine::Register<ActionPostGameMenu> postGameMenu("ActionPostGameMenu");
static const engine::Register<ActionRetryPregameMenu> retryPregameMenu("ActionRetryPregameMenu");
static const engine::Register<ActionNotify> notify("ActionNotify");
static const engine::Register<StateSafari> stateSafari("StateSafari");
static const engine::Register<ActionIntroExitSafari> introExitSafari("ActionIntroExitSafari");
static const engine::Register<ActionPostTutorialCheck> postTutorialCheck("ActionPostTutorialCheck");
static const engine::Register<ActionAnimalThink> animalThink("ActionAnimalThink");

static std::shared_ptr<CurrentLevel> MainLevel(int number) {
    return std::make_shared<CurrentLevel>("", number, LevelLocation::MAIN);
}
static std::shared_ptr<CurrentLevel> NextLevel() {
    // With 12 as the highest completed level this asks for 13, and ClampLevel then limits the
    // number.
    return MainLevel(GameConfig::ClampLevel(PlayerState::MaxLevelCompleted() + 1));
}

// ---------------------------------------------------------------------- Into the level

void ActionStartLatestLevel::OnEnter() {
    GameManager->SetHUDState(HUDState::NONE);
    auto next = NextLevel();
    auto chosen = LevelSelectController::TakeChosen();
    // Choosing the level that comes next anyway counts as no choice, so it still gets its pregame
    // menu.
    bool isOther = chosen && chosen->Name() != next->Name();
    if (isOther) next = chosen;
    // Another level skips the menu, because ActionPreGame receives just a number and builds a main
    // level from it. The name and place of the chosen one would be lost.
    if (_skipPregamePopup || isOther) {
        GameManager->CurrentLevel = next;
        if (GameManager->WorldFSM) GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
    } else if (GameManager->ActionFSM) {
        Chain<ActionPreGame>(next->Num);
        GameManager->ActionFSM->PushChainNext();
    }
    ExitState();
}

void ActionPreGame::OnEnter() {
    // Numbers below 1 end the step without opening anything.
    if (_levelToPlay >= 1 && GameManager->ActionFSM) {
        // The level is set before the steps are chained, because the menu step takes it as an
        // argument.
        GameManager->CurrentLevel = MainLevel(_levelToPlay);
        Chain<ActionSetHUDState>(HUDState::NONE);
        Chain<ActionPreGameMenu>(GameManager->CurrentLevel);
        GameManager->ActionFSM->PushChainLast();
    }
    ExitState();
}

ActionPreGameMenu::ActionPreGameMenu(std::shared_ptr<CurrentLevel> level)
    : ActionMenu(GameConst::Menu_PregameMenu, GameStateGroup::WORLD), _level(std::move(level)) {}

void ActionPreGameMenu::OnEnter() {
    ActionMenu::OnEnter();
    // The controller is used only if this step opened the menu itself. Otherwise it stays null,
    // and OnExit leaves the screen to its owner.
    _controller = HasOpened() ? _menuGO->Find<PregameMenuController>() : nullptr;
    if (!_controller) return;
    GameManager->SetState(GameState::PREGAME_SELECT);
    GameManager->SetHUDState(HUDState::NONE);
    ResourcesHUD::ShowAll(false);
    _controller->Init(_level, false);
    _controller->PlayPressedEvent.Register(this, &ActionPreGameMenu::playPressed);
}

void ActionPreGameMenu::OnExit() {
    ActionMenu::OnExit();
    // Whoever has opened the screen before knows what comes after it.
    bool isOfSomebodyElse = _menuGO && !HasOpened();
    if (isOfSomebodyElse) return;
    if (_controller) _controller->PlayPressedEvent.UnRegister(this, &ActionPreGameMenu::playPressed);
    // After play was pressed CurrentLevel stays set, since StateBoard waits for it, and the
    // remaining actions are dropped.
    if (_playPressed) {
        ResourcesHUD::ShowAll(false);
        GameManager->SetHUDState(HUDState::NONE);
        return GameManager->ClearActions();
    }
    // Closed without playing: the level is taken back, and the chained steps restore the buttons,
    // the world state and the resources in this order.
    GameManager->CurrentLevel = nullptr;
    Chain<ActionSetHUDState>(HUDState::ALL);
    Chain<ActionSetGameState>(GameState::WORLD);
    Chain<ActionShowResourcesHUD>(true);
    if (GameManager->ActionFSM) GameManager->ActionFSM->PushChainLast();
}

StateBoard::StateBoard() { GameManager->IsReplay = false; }

void StateBoard::OnUpdate() {
    // Asked on each update until a level is set. The flag then makes sure that the entry happens
    // once.
    if (!_waitingToEnter || !GameManager->CurrentLevel) return;
    _waitingToEnter = false;
    if (auto effects = ParticleManager::instance()) effects->ResetWarpEffect();
    PlayerState::UseSlowUpdateFrequency(true);
    GameManager->SetState(GameState::BOARD);
    GameManager->SetHUDState(HUDState::NONE);
    ResourcesHUD::ShowAll(false);
    CameraEffects->ShowWorld(false);
    CameraEffects->ShowBlur(true);
    ServiceManager::Analytics().AppItemLoadStart(GameManager->CurrentLevel->Name());
    // The timer belongs to nobody, so it isn't tied to this state. The level is read when the
    // timer fires, not when it is set.
    engine::After(engine::Nobody, 0.1f,
                  [] { GameManager->PushState(std::make_shared<ActionLoadBoardLevel>(GameManager->CurrentLevel)); });
}

// The board is shut down before the world returns. Blur may have been switched on more than once,
// so the loop takes it off until none is left.
void StateBoard::RequestExit() {
    ServiceManager::LevelFlow().ShutdownBoard(false);
    while (CameraEffects->HasBlur()) CameraEffects->ShowBlur(false);
    PlayerManager::ShowPlayers(true);
    ExitState();
}

void StateBoard::OnExit() {
    // The world was hidden on entering, so a state that never got that far has nothing to show
    // again.
    if (!_waitingToEnter) CameraEffects->ShowWorld(true);
    PlayerState::UseSlowUpdateFrequency(false);
    GameManager->IsReplay = false;
    CameraManager->CancelMoveCallback();
}

ActionLoadBoardLevel::ActionLoadBoardLevel() : ActionLoadBoardLevel(GameManager->CurrentLevel) {}
// The offset is just stored here and applied in OnUpdate, to the level that was current when the
// step was made.
ActionLoadBoardLevel::ActionLoadBoardLevel(int levelOffset) : ActionLoadBoardLevel() { _levelOffset = levelOffset; }

void ActionLoadBoardLevel::OnUpdate() {
    // Leaves without ExitState, so neither is the offset applied nor a level loaded.
    if (!ServiceManager::LevelFlow().CanEnterBoardMode()) return ServiceManager::LevelFlow().ShutdownBoard(false);
    // An offset of 1 turns level 7 into main level 8. An offset of 0 keeps the level as it is,
    // including its location.
    if (_levelOffset && _currentLevel) {
        _currentLevel = MainLevel(_currentLevel->Num + _levelOffset);
        GameManager->CurrentLevel = _currentLevel;
    }
    if (_currentLevel) ServiceManager::LevelFlow().LoadBoardLevel(_currentLevel);
    ExitState();
}

// ---------------------------------------------------------------------- And back

void ActionExitBoardMode::OnEnter() {
    // Inside a level the exit is only requested here, and the step lasts until OnUpdate sees the
    // world. Elsewhere there is nothing to wait for.
    bool isInLevel = GameManager->GetWorldStateName() == "StateBoard";
    GameManager->CurrentLevel = nullptr;
    // In the world they have another place, and come with the buttons.
    ResourcesHUD::ShowAll(false);
    if (isInLevel)
        GameManager->WorldFSM->GetState()->RequestExit();
    else
        ExitState();
}
void ActionExitBoardMode::OnUpdate() {
    if (GameManager->GetWorldStateName() == "StateWorld") ExitState();
}

// The camera looks away from the board, whose surroundings get dark. The animal stays for the next screen.
static void HideBoard() {
    constexpr float farAway = 220, darkest = 0.4f;
    auto* board = BoardScene::BoardView();
    auto* menu = InGameMenuController::instance();
    auto pivot = engine::FindObject(GameConst::UO_BoardCameraMove);
    // All three are needed; without one of them the board stays as it is, and the step still goes
    // on after its wait.
    if (!board || !menu || !pivot) return;
    engine::Ref<engine::SceneObject> view = &board->Object();
    // Delay and movement take 0.9 together, longer than the 0.5 after which the step exits. The
    // board thus still moves, and is switched off, while the next step already runs.
    engine::MoveLocalY(pivot, farAway, 0.7f).Delay(0.2f).With(Ease::InCubic).Then(view, [view] {
        view->SetActive(false);
    });
    menu->AnimateMainView(false);
    // The light falls from 1 to 0.4. The menu may be gone before that ends, so it is held as a
    // reference and checked on each change.
    engine::Schedule->Value(view, 1.f, darkest, 1, [menu = engine::Ref<InGameMenuController>(menu)](float light) {
        if (menu) menu->BackgroundTintCallback(light);
    });
    if (auto animal = menu->GetBoardAnimal(); animal && menu->MainCanvas)
        animal->SetParent(&menu->MainCanvas->Object());
}

void ActionHideBoardForPostGame::OnEnter() {
    HideBoard();
    Invoke(&FSMBase::ExitState, 0.5f);
}

// The level is remembered when the step is made, because CurrentLevel may be cleared before the
// menu opens. Drawing ahead also begins here, not in OnEnter.
ActionPostGameMenu::ActionPostGameMenu()
    : ActionMenu(GameConst::Menu_PostgameMenu, GameStateGroup::BOARD), _curLevel(GameManager->CurrentLevel),
      _drawn(engine::DrawAhead("Menus/PostgameMenu")) {}
void ActionPostGameMenu::OnEnter() {
    auto& info = GameManager->PostGameInfo;
    // Checked before the base class opens the menu, so a lost level or an unwanted summary shows
    // nothing at all.
    if (!info.showPost || !info.wonGame) return ExitState();
    ActionMenu::OnEnter();
    if (!_menuGO) return Log::Warning(this, "Post game menu not found.");
    // A menu that was already open keeps its contents and isn't initialised again.
    if (!HasOpened()) return;
    ResourcesHUD::ShowTypes({ResourceType::Leaves});
    if (auto controller = _menuGO->Find<PostgameMenuController>()) controller->Init(_curLevel);
}

ActionRetryPregameMenu::ActionRetryPregameMenu() : ActionMenu(GameConst::Menu_PregameMenu, GameStateGroup::BOARD) {}
void ActionRetryPregameMenu::OnEnter() {
    ActionMenu::OnEnter();
    auto controller = HasOpened() ? _menuGO->Find<PregameMenuController>() : nullptr;
    if (!controller) return ExitState();
    // The level follows from the highest completed one, not from the one just played: with 7
    // completed it is 8, whatever CurrentLevel held.
    GameManager->CurrentLevel = NextLevel();
    controller->Init(GameManager->CurrentLevel, true);
}

// Passes on the change of state and ends at once, so it can stand anywhere in a chain without
// holding it up.
void ActionNotify::OnEnter() {
    NotifyWorldStateChanged();
    ExitState();
}
