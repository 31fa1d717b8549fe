/*
 * Runs the menu around the board: it hands the models to the panels, sets up the canvases and the
 * background, and decides when chat and pause can be used. InitPanel registers for the game-wide
 * events and calls Register, which follows the current board. Board states set the flag that
 * PausePressed checks, while menus and tutorials lead to MakeRoom. The background may arrive later
 * through the loader's callback, so the board's mask is made from there, once the background is in
 * place.
 */
#include "board/screens/in_game_menu_controller.h"
#include "app/config/biome_config.h"
#include "app/config/soak_test.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/powers/animals/basic_roarburst_ability.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/screens/hud/goal_tracker_view.h"
#include "board/screens/hud/goals_panel.h"
#include "board/screens/hud/moves_view.h"
#include "board/screens/hud/phase_controller.h"
#include "board/screens/hud/resource_panel.h"
#include "board/screens/hud/score_view.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/util/board_cameras.h"
#include "core/util/objects.h"
#include "core/util/text.h"
#include "engine/animation/animator.h"
#include "engine/render/picture_parts.h"
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/tweens.h"
#include "services/assets/asset_loader.h"
#include "services/device_manager.h"
#include "services/service_manager.h"
#include "services/social/chat_service.h"
#include "services/social/clan_service.h"
#include "ui/menu_manager.h"
#include "ui/steps/menu_steps.h"
#include "ui/transition_manager.h"
#include "ui/tutorials.h"

static const Register<InGameMenuController> registered("InGameMenuController");

InGameMenuController* InGameMenuController::instance() {
    // Searched for anew on each call, also among hidden objects. The result can be null, so
    // callers have to check it, as MovesView does.
    return engine::FindComponent<InGameMenuController>(Hidden::Include).Get();
}

void InGameMenuController::Describe(Fields& fields) {
    BaseMenuController::Describe(fields);
    ENGINE_FIELDS(ScorePanelLandscape, MovesPanelLandscape, PhasePanelLandscape, ResourcePanelLandscape,
                  GoalPanelLandscape, MyAnimalBoosterMeter, PowerupPanelLandscape, MainCanvas, PowerupBackerCanvas,
                  PowerupBackerFade, LevelLabelLandscape, ScoreLabelLandscape, PauseButton, ChatButton,
                  ChatItemSendButton, AnimalLocator, TapAnimalArrow, SkipButton, TurtleTracksUILandscape,
                  ChatNoticeBadge, PathTrack, EndlessBackground, YouPassedCanvas, FriendOnPathText, FriendOnPathName,
                  ComplimentaryObject, ComplimentaryText, ChatRequestBox, ChatRequestLabel, ChatItemIcon);
    fields("PausePressed", &InGameMenuController::PausePressed);
    fields("AnimalPressed", &InGameMenuController::AnimalPressed);
    fields("SkipBonusCascade", &InGameMenuController::SkipBonusCascade);
    fields("ChatButtonPressed", &InGameMenuController::ChatButtonPressed);
    fields("SendClanItemPressed", &InGameMenuController::SendClanItemPressed);
}

// ---------------------------------------------------------------------- Its panels

void InGameMenuController::InitScore(ScoreModel* score) {
    if (!ScorePanelLandscape) return;
    // On an endless path the steps take the place of the score, and the given model isn't looked
    // at, even if it is null.
    auto* level = BoardUtil::InGameModel();
    if (level && level->MyInfinitePathTracker)
        ScorePanelLandscape->InitFromInfinitePathTracker(*level->MyInfinitePathTracker);
    else
        ScorePanelLandscape->InitFromScoreModel(score);
}
void InGameMenuController::InitMoves(MovesModel& moves) {
    if (MovesPanelLandscape) MovesPanelLandscape->InitFromMovesModel(moves);
}
void InGameMenuController::InitPhases(int phases) {
    if (PhasePanelLandscape) PhasePanelLandscape->InitPhase(phases);
}
void InGameMenuController::InitResources(const std::vector<std::shared_ptr<ResourceTrackerModel>>& trackers) {
    if (ResourcePanelLandscape) ResourcePanelLandscape->InitFromResourceTrackers(trackers);
}
void InGameMenuController::InitGoals(const std::vector<std::shared_ptr<GoalTrackerModel>>& trackers) {
    // An endless path has no goals to fill the panel with. The panel itself is switched off in
    // ShowLevelNumber.
    if (BoardUtil::IsInfinitePath()) return CGUtil::SetActive(TurtleTracksUILandscape, false);
    if (GoalPanelLandscape) GoalPanelLandscape->InitFromGoalTrackers(trackers);
}

// ---------------------------------------------------------------------- Set-up

static bool HasChat() { return GameManager->CanJoinClan() && ServiceManager::ClanService().MyClan(); }
static bool IsFirstLevel() { return CurrentLevel::IsNumAndLocation(1, LevelLocation::MAIN); }

void InGameMenuController::InitPanel() {
    // This flag shuts both the chat button and the pause, so each set-up has to clear it.
    _youWinFlag = false;
    // Until a first level is completed there is no pause button, except on a test board.
    CGUtil::SetActive(PauseButton, PlayerState::MaxLevelCompleted() > 0 || GameManager->IsTestBoard);
    GlobalEvent->LevelIntroReady.Register(this, &InGameMenuController::IntroDone);
    GlobalEvent->ClansDisabled.Register(this, &InGameMenuController::onClansDisabled);
    ServiceManager::ClanService().MyClanUpdatedEvent.Register(this, &InGameMenuController::OnClanUpdate);
    // Pushed, popped and tutorial events share one handler, which works out the whole state afresh
    // each time.
    MenuManager->MenuPushedEvent.Register(this, &InGameMenuController::MakeRoom);
    MenuManager->MenuPoppedEvent.Register(this, &InGameMenuController::MakeRoom);
    GlobalEvent->TutorialPlayed.Register(this, &InGameMenuController::MakeRoom);
    // Goes by the clan alone. MakeRoom later asks about the win and about tutorials too.
    CGUtil::SetActive(ChatButton, HasChat());
    if (HasChat()) ServiceManager::ChatService().ShowInGameChat(false);

    auto look = [](const Ref<engine::Canvas>& canvas, engine::Camera* camera) {
        if (!canvas) return;
        canvas->Viewer = camera;
        canvas->Fit();
    };
    // The main canvas belongs to the UI camera. The backer of the power-ups belongs to the board's
    // camera, as the background does in PlaceBackground.
    look(MainCanvas, BoardCameras::UI());
    look(PowerupBackerCanvas, BoardCameras::Board());
    loadGameboardBackgroundForBiome();
    CGUtil::SetActive(PowerupPanelLandscape, true);
    if (LandscapePanel)
        AnimateMainView(true);
    else
        Log::Error(this, "Portrait or Landscape main InGameMenu could not be found");
    ShowLevelNumber();
    Register();
    // On level 1 of the main location no animal is loaded here.
    if (!IsFirstLevel()) LoadBoardAnimal({}, false);
    constexpr float untilTheMeter = 1.5f;
    if (MyAnimalBoosterMeter && AnimalBoosterMeter::IsActive()) MyAnimalBoosterMeter->Init(untilTheMeter);
    CGUtil::SetActive(ComplimentaryObject, false);
    PopulateCompText();
}

void InGameMenuController::AnimateMainView(bool inToView) {
    if (MainAnimator) MainAnimator->Play(inToView ? GameConst::Menu_InGameUI : GameConst::Menu_InGameUIExit);
}

void InGameMenuController::ShowLevelNumber() {
    bool isInfinite = BoardUtil::IsInfinitePath();
    CGUtil::SetActive(LevelLabelLandscape, !isInfinite);
    CGUtil::SetActive(ScoreLabelLandscape, isInfinite);
    CGUtil::SetActive(PathTrack, isInfinite);
    // There is nothing to collect.
    if (GoalPanelLandscape) CGUtil::SetActive(GoalPanelLandscape, !isInfinite);
    auto number = std::to_string(GameManager->GetCurrentLevelNumber());
    // Pads to two digits: 7 shows as 07, while 12 and 123 stay as they are.
    CGUtil::SetText(LevelLabelLandscape, number.size() < 2 ? "0" + number : number);
}

void InGameMenuController::Register() {
    // Has to come before _followed is replaced, as it is the only hold on the old board's events.
    // It also keeps a second call from registering twice with the same board.
    UnRegister();
    _followed = BoardUtil::BoardModel();
    if (!_followed) return;
    _followed->BoardStateChangeEvent.RegisterOnce(this, &InGameMenuController::OnBoardChanged);
    _followed->AnimalBoosterMovesCounterEvent.Register(this, &InGameMenuController::OnAnimalBoosterMovesCounter);
    // The meter, the animal's animations and the roarburst power follow the board as well. Whoever
    // changes the board reaches all of them by calling Register again.
    if (MyAnimalBoosterMeter) MyAnimalBoosterMeter->ReregisterForEvents();
    if (_boardAnimalAnimations) _boardAnimalAnimations->FollowBoard();
    if (auto power = engine::FindComponent<BasicRoarburstAbility>()) power->Reregister();
}

void InGameMenuController::UnRegister() {
    // _followed tells which board the handlers hang on. It is null after the first call, so a
    // second one, such as that from OnDestroyed, does nothing.
    if (!_followed) return;
    _followed->BoardStateChangeEvent.UnRegister(this, &InGameMenuController::OnBoardChanged);
    _followed->AnimalBoosterMovesCounterEvent.UnRegister(this, &InGameMenuController::OnAnimalBoosterMovesCounter);
    if (MyAnimalBoosterMeter) MyAnimalBoosterMeter->UnregisterForEvents();
    _followed = nullptr;
}

void InGameMenuController::OnDestroyed() {
    BaseMenuController::OnDestroyed();
    UnRegister();
    // The counterpart of the registrations in InitPanel. These events belong to services outside
    // the menu, so one that is added there needs its line here.
    GlobalEvent->LevelIntroReady.UnRegister(this, &InGameMenuController::IntroDone);
    GlobalEvent->ClansDisabled.UnRegister(this, &InGameMenuController::onClansDisabled);
    ServiceManager::ClanService().MyClanUpdatedEvent.UnRegister(this, &InGameMenuController::OnClanUpdate);
    MenuManager->MenuPushedEvent.UnRegister(this, &InGameMenuController::MakeRoom);
    MenuManager->MenuPoppedEvent.UnRegister(this, &InGameMenuController::MakeRoom);
    GlobalEvent->TutorialPlayed.UnRegister(this, &InGameMenuController::MakeRoom);
}

// Who buys something sees the coins where the score is. Lessons lie over half of the chat's button, and nobody chats once
// the level is won.
void InGameMenuController::MakeRoom(const std::string&) {
    // The name that comes with the event isn't read. Asking for the menus themselves gives the
    // right answer whether one was just pushed, popped or left open below another.
    auto isOpen = [](const char* menu) { return bool(MenuManager->GetMenu(menu)); };
    bool hasRoom = !isOpen(GameConst::Menu_OutOfMovesMenu) && !isOpen(GameConst::Menu_PowerupPurchaseMenu);
    if (auto group = ScorePanelLandscape ? ScorePanelLandscape->Object().Find<engine::CanvasGroup>() : nullptr) {
        // A menu may close before the fade of 0.1 seconds has ended. Without the cancelling, the
        // old fade would still pull at the group.
        engine::CancelTweens(group);
        engine::Fade(group, hasRoom ? 1.f : 0.f, 0.1f);
    }
    CGUtil::SetActive(ChatButton, HasChat() && !_youWinFlag && !Tutorials::IsPlayingTutorial());
}

void InGameMenuController::OnBoardChanged(BoardModel::BoardState state) {
    // The flag goes up with USING_BOOSTER and comes down here only with AWAITING_MOVE. States in
    // between leave it alone, so the pause stays shut until the booster's effects have run out.
    if (state == BoardModel::BoardState::USING_BOOSTER) _usingBooster = true;
    if (state != BoardModel::BoardState::AWAITING_MOVE) return;
    _usingBooster = false;
    // Reached only when the board waits for a move, so a chat request isn't taken up in the middle
    // of a cascade.
    HandleChatRequest();
}

// ---------------------------------------------------------------------- The background

void InGameMenuController::loadGameboardBackgroundForBiome() {
    // An endless path with a background of its own needs neither the level's nor the biome's, and
    // is made at once without the loader.
    if (EndlessBackground && BoardUtil::IsInfinitePath()) return ShowBackground(engine::Instantiate(EndlessBackground));
    auto* own = BiomeConfig::GetLevelBackground();
    auto config = BiomeConfig::instance();
    // The level's own background comes before the biome's default. With neither of them the name
    // is empty.
    std::string name = own ? own->GetPrefabName() : config ? config->DefaultBackground : "";
    // Goes through ShowBackground all the same, since that also makes the mask.
    if (name.empty()) return ShowBackground({});
    AssetLoader::Spawn<AssetLoader>(&Object(), CGUtil::AddPrefabExtension(name),
                                    [this](Ref<SceneObject> background) { ShowBackground(background); });
}

Ref<engine::Image> InGameMenuController::GetBackgroundImage() const {
    // Null until a background has been placed, and also when it holds no image, so callers have to
    // check.
    return _backgroundObj ? _backgroundObj->FindBelow<engine::Image>() : nullptr;
}

void InGameMenuController::ShowBackground(Ref<SceneObject> background) {
    PlaceBackground(background);
    // Without a background its pieces must be seen, too.
    MaskBoard();
    // The mask is made again when the screen changes its size. MaskBoard puts the tint back each
    // time, so nobody else has to.
    engine::Screen->SizeChanged.Register(this, &InGameMenuController::MaskBoard);
}
void InGameMenuController::MaskBoard() {
    if (auto* board = BoardScene::BoardView()) board->CreateBoardMask(0);
    // The new one is as dark as the background.
    After(0, [this] { BackgroundTintCallback(_backgroundTint); });
}

void InGameMenuController::PlaceBackground(Ref<SceneObject> background) {
    // An empty background leaves _backgroundObj as it was.
    if (!background) return;
    _backgroundObj = background;
    // Keeps the local values, so that the position and scale set in the background itself hold
    // below the menu.
    background->SetParent(&Object(), Keep::LocalValues);
    background->SetSiblingIndex(0);
    // Whoever plays along doesn't hide behind the board as well: in the picture a group has the animal's name.
    if (auto image = GetBackgroundImage())
        image->SetPicture(engine::WithoutPart(image->GetPicture(), PlayerState::GetCurrentAnimal()));
    if (auto canvas = background->Find<engine::Canvas>()) {
        canvas->Viewer = BoardCameras::Board();
        canvas->Fit();
    }
}

// ---------------------------------------------------------------------- Pause

void InGameMenuController::SetPauseButtonInteractable(bool interactable) {
    if (PauseButton) PauseButton->SetInteractable(interactable);
}
void InGameMenuController::PausePressed() {
    auto* board = BoardUtil::BoardModel();
    // A tutorial blocks the pause, unless it is a hint tutorial. A soak test blocks it throughout.
    bool isPlayed = board && board->TopState() == BoardModel::TopBoardState::PLAYABLE && !SoakTest::Active() &&
                    (!Tutorials::IsPlayingTutorial() || Tutorials::IsPlayingHintTutorial());
    // The device's back key presses the button also while that is off.
    bool isOff = PauseButton && !PauseButton->Interactable();
    // Leaves may close over the board. Nobody would find the pause below them.
    bool isQuiet = _introDoneFlag && !_youWinFlag && !_usingBooster && !isOff && !TransitionManager::HasTransition();
    auto isOpen = [](const char* menu) { return bool(MenuManager->GetMenu(menu)); };
    // The settings menu is among those asked for, so that a second press doesn't push it on top of
    // itself.
    if (!isPlayed || !isQuiet || isOpen(GameConst::Menu_SettingsInGameMenu) || isOpen(GameConst::Menu_OutOfMovesMenu) ||
        isOpen(GameConst::Menu_PowerupPurchaseMenu))
        return;
    // Switched off before the menu is pushed. As isOff is checked above, further presses of the
    // button or the back key return early until SetPauseButtonInteractable or the like turns it on
    // again.
    if (PauseButton) PauseButton->SetInteractable(false);
    MenuManager->PushMenuState(GameConst::Menu_SettingsInGameMenu, GameStateGroup::BOARD);
}
