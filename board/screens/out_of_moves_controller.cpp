/*
 * Opens the menu for a player without moves and decides what it offers. ActionOutOfMovesMenu finds
 * the controller and calls InitPanel, which brings the animal over, picks an offer, shows one
 * group of buttons, lists the goals, and ends with either the price or the help. The steps share
 * _offer, _isFirstLevel and _gameUI, so their order matters.
 */
#include "board/screens/out_of_moves_controller.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/difficulty_aids.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "board/level/board_util.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/rules/areas/goals.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/hard_mode_assets.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/out_of_moves/oom_help.h"
#include "board/screens/out_of_moves/oom_items.h"
#include "board/screens/out_of_moves/oom_price.h"
#include "core/constants/layers.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/text/localize.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/tweens.h"
#include "services/assets/asset_loader.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/resources_hud.h"
#include "ui/text_fixer.h"

static const Register<OutOfMovesController> controller("OutOfMovesController");
static const Register<ActionOutOfMovesMenu> step("ActionOutOfMovesMenu");

void OutOfMovesController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainAnim, MyCanvas, Backer, AnimalLocator, InfinitePathObject, OOMItems, OOMPrice, OOMHelp,
                  CloseButton, ContinueButton, Titles, DescriptionText, YouTraveledText, BestScoreText, NormalButtons,
                  CloseButtons, RetryButtons, FirstLevelButtons, HardlevelUnstuckerButtons);
    _losses.Describe(fields);
    // The handlers are registered under these strings, so a method that is renamed still answers
    // to its string as long as that stays the same.
    fields("PlayOnPressed", &OutOfMovesController::PlayOnPressed);
    fields("PlayOnFirstLevelPressed", &OutOfMovesController::PlayOnFirstLevelPressed);
    fields("UnstuckerPressed", &OutOfMovesController::UnstuckerPressed);
    fields("ClosePressed", &OutOfMovesController::ClosePressed);
    fields("SureYesPressed", &OutOfMovesController::SureYesPressed);
    fields("SureNoPressed", &OutOfMovesController::SureNoPressed);
}

void OutOfMovesController::InitPanel(Ref<InGameView> gameView) {
    _gameView = gameView;
    // Whoever tries out a level has no progress there, but is no beginner.
    _isFirstLevel = PlayerState::MaxLevelCompleted() < 1 && !GameManager->IsTestBoard;
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    SoundManager::PlaySting(SFXNames::OUTOFMOVES_STG, false);
    SoundManager::PlaySFX(SFXNames::VO_OUTOFMOVES);
    // This comes before the animal does, as CallAnimal puts that on a layer of its own.
    CGUtil::SetLayerAll(&Object(), GameConst::UL_UI);
    if (MyCanvas) {
        MyCanvas->Viewer = CameraManager->GetUICamera();
        MyCanvas->Fit();
    }
    // BorrowAnimal reads _gameUI, so it has to be looked up first. It stays null without a view or
    // its UI, and then no animal comes.
    _gameUI = gameView && gameView->InGameUI ? gameView->InGameUI->Find<InGameMenuController>() : nullptr;
    BorrowAnimal();
    CGUtil::SetActive(CloseButton, !_isFirstLevel);
    ShowDescription();
    // What can be pressed depends on the price.
    ChooseOffer();
    ShowButtons();
    if (auto hard = Object().Find<HardModeAssets>()) hard->InitHardMode();
    ShowGoals();
    // Read after ShowButtons, which decides whether the retry group is on. The price appears when
    // there is neither help nor a retry; in the other cases OOMHelp->Show runs, even if it has no
    // tier.
    bool isRetry = RetryButtons && RetryButtons->Active();
    if (!HasHelp() && !isRetry)
        ShowPrice();
    else if (OOMHelp)
        OOMHelp->Show();
}

// ---------------------------------------------------------------------- What is offered

bool OutOfMovesController::HasHelp() const { return OOMHelp && OOMHelp->Tier(); }

// From here on _offer holds a value. ShowButtons and ShowPrice use it without a check, so this
// must run before them.
void OutOfMovesController::ChooseOffer() {
    auto& bundles = GameConfig::instance().OutOfMovesOffers;
    auto* bundle = bundles && bundles->CanShowOffer() ? bundles->SelectOffer() : nullptr;
    _offer.emplace(bundle);
    // A bundle beyond the player's means must not hide moves that can be paid.
    if (bundle && !_offer->CanPay()) _offer.emplace();
}

void OutOfMovesController::ShowButtons() {
    // If any of these four is missing, all groups stay as they were. FirstLevelButtons may be
    // missing; then the first level is treated like the others.
    if (!NormalButtons || !CloseButtons || !HardlevelUnstuckerButtons || !RetryButtons) return;
    // The first level comes before help, and help before the price. A later player who can't pay
    // but has a help tier gets the help buttons, not the retry.
    Ref<SceneObject> shown = _offer->CanPay() ? NormalButtons : RetryButtons;
    if (_isFirstLevel && FirstLevelButtons)
        shown = FirstLevelButtons;
    else if (HasHelp())
        shown = HardlevelUnstuckerButtons;
    // CloseButtons is never the chosen group here, so it is always switched off.
    for (auto& group : {NormalButtons, CloseButtons, HardlevelUnstuckerButtons, RetryButtons, FirstLevelButtons})
        CGUtil::SetActive(group, group == shown);
}

void OutOfMovesController::ShowPrice() {
    if (OOMPrice) OOMPrice->Show(*_offer);
    // The HUD shows the player's coins only for a price in coins, and not to a beginner.
    if (_offer->Resource() == ResourceType::Coins && !_isFirstLevel) ResourcesHUD::ShowTypes({ResourceType::Coins});
    // Counted here and not in ChooseOffer, so an offer that gave way to help or a retry doesn't
    // count as displayed.
    _offer->CountDisplay();
}

// ---------------------------------------------------------------------- What is missing

void OutOfMovesController::ShowDescription() {
    constexpr float nearlyDone = 16;
    auto* board = BoardUtil::BoardModel();
    // A race has no count of moves.
    if (board && board->Walkers.RivalExitReached)
        for (auto& title : Titles) title->SetTerm("hare_won");
    // 16 still counts as close, 17 doesn't. Without a board it is never close.
    bool isClose = board && board->Goals.GetPercentGoalRemaining() <= nearlyDone;
    auto description = isClose ? "lose_menu_desc_close" : "lose_menu_desc";
    // An endless path has its own text, whatever was chosen above.
    for (auto& text : DescriptionText)
        FixedText(text, Localizer::Key(BoardUtil::IsInfinitePath() ? "path_goal" : description));
}

void OutOfMovesController::ShowGoals() {
    auto level = _gameView ? _gameView->MyInGameModel : nullptr;
    if (!level) return;
    // An endless path has no goals to list, so the distance and the best score take the place of
    // the row.
    if (BoardUtil::IsInfinitePath()) {
        if (OOMItems) OOMItems->Show(false);
        int steps = level->MyInfinitePathTracker ? level->MyInfinitePathTracker->StepsTaken : 0;
        CGUtil::SetActive(InfinitePathObject, true);
        FixedText(YouTraveledText, Localizer::Key("you_traveled", {Localizer::Number(steps)}));
        int best = ServiceManager::SocialEventsManager().EndOfContentBestScore();
        // With a best of 120 and 80 steps, the text names the 120. Once the steps equal or pass
        // the best, it is the other line.
        FixedText(BestScoreText, best > steps ? Localizer::Key("path_encourage", {Localizer::Number(best)})
                                              : Localizer::Key("turtle_tracks_encourage"));
    } else if (OOMItems) {
        OOMItems->InitTopPanelItems(level->GoalTrackers, CurrentLevel::IsPathOrRace());
    }
    if (ContinueButton) CGUtil::SetActive(ContinueButton->Object().Parent(), true);
}

// It stays sad until there are moves again.
static void MakeSad(const Ref<SceneObject>& animal) {
    // The animal must not be null; both callers check before they call.
    auto figure = animal->Find<AnimalHiRes>();
    if (!figure || !figure->Anim()) return;
    figure->Anim()->SetBool("Defeat", true);
    figure->PlayAnim("GB_Defeat_Left_Intro_01", 0);
}

// In the first level nobody stands beside the board.
void OutOfMovesController::CallAnimal() {
    constexpr float size = 80;
    AssetLoader::SpawnCurrentAnimal<AssetLoader>(&Object(), false, [this](Ref<SceneObject> animal) {
        if (!animal) return;
        animal->SetParent(AnimalLocator, Keep::LocalValues);
        // The reset comes before the size and the turn, which it would otherwise undo.
        CGUtil::ResetTransformLocal(animal);
        animal->SetLocalScale(size);
        animal->SetLocalAngles({0, 180, 0});
        CGUtil::SetLayerAll(animal, GameConst::UL_ANIMAL_UI);
        MakeSad(animal);
    });
}

void OutOfMovesController::BorrowAnimal() {
    // Without a place in the menu or a game UI, the animal on the board is left alone.
    if (!AnimalLocator || !_gameUI) return;
    if (_gameUI->MyAnimalBoosterMeter) _gameUI->MyAnimalBoosterMeter->StopGlowEffect();
    _boardAnimal = _gameUI->GetBoardAnimal();
    // With no animal to borrow, the menu spawns one of its own, and no walk is started.
    if (!_boardAnimal) return CallAnimal();
    // These are local values under the old parent, so they must be read before WalkToPanel changes
    // it. The walk ends at the same numbers, now measured from AnimalLocator.
    _prevAnimalSize = _boardAnimal->LocalScale();
    _prevAnimalPos = _boardAnimal->LocalPosition();
    auto figure = _boardAnimal->Find<AnimalHiRes>();
    if (auto moves = figure ? figure->BoardAnimation() : nullptr) moves->ShowHeld(false);
    MakeSad(_boardAnimal);
    Start(&OutOfMovesController::WalkToPanel);
}

// What belongs to a canvas isn't seen before that shows.
Routine OutOfMovesController::WalkToPanel() {
    constexpr float seconds = 0.2f;
    while (MyCanvas && !MyCanvas->Shows()) co_await engine::NextFrame();
    // The wait can take many frames, so the animal may be gone by now.
    if (!_boardAnimal) co_return;
    _boardAnimal->SetParent(AnimalLocator);
    engine::MoveLocal(_boardAnimal, _prevAnimalPos, seconds);
    engine::Scale(_boardAnimal, _prevAnimalSize, seconds);
}

// ---------------------------------------------------------------------- The step that opens it

ActionOutOfMovesMenu::ActionOutOfMovesMenu(Ref<InGameView> inGameView)
    : ActionMenu(GameConst::Menu_OutOfMovesMenu, GameStateGroup::BOARD), _inGameView(inGameView) {}

void ActionOutOfMovesMenu::OnEnter() {
    // The base goes first, as _menuGO is read right after it.
    ActionMenu::OnEnter();
    auto controller = _menuGO ? _menuGO->Find<OutOfMovesController>() : nullptr;
    if (controller) return controller->InitPanel(_inGameView);
    // Without a controller there is nothing to press, so the step ends itself and then tells the
    // view that the menu is closed.
    ExitState();
    if (_inGameView) _inGameView->onCloseOutOfMoves();
}
