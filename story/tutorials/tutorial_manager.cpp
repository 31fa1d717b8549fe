/*
 * Runs chains of panels, one panel at a time, and holds the board still around them. PlayTutorial
 * pushes a panel's menu, and Wire makes its FTUEObject current, takes the board and listens to
 * events. The panel's ContinueEvent comes back to PlayNextTutorial, which ends this panel through
 * EndPanel and plays the next one by name. Swaps and boosters reach the panel through GoOn. An
 * ending has to stop listening and give items back while currentFTUE is still set, since both find
 * the panel through it.
 */
#include "story/tutorials/tutorial_manager.h"
#include "app/config/local_config.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_game.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/rules/areas/areas.h"
#include "board/rules/hints/hint.h"
#include "board/screens/in_game_view.h"
#include "board/view/board_startup_manager.h"
#include "core/constants/object_names.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/log/assert.h"
#include "core/util/objects.h"
#include "engine/base/text.h"
#include "engine/render/tweens.h"
#include "engine/ui/canvas.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/social/chat_service.h"
#include "story/tutorials/ftue_object.h"
#include "story/tutorials/ftue_scrim.h"
#include "ui/menu_manager.h"

static const Register<TutorialManager> registered("TutorialManager");

Ref<TutorialManager> TutorialManager::instance() { return dynamic_cast<TutorialManager*>(Tutorials::instance().Get()); }
void TutorialManager::Describe(Fields& fields) { ENGINE_FIELDS(BoardGooPlane, FTUEWorldLightRig); }

// ---------------------------------------------------------------------- Playing

void TutorialManager::AdvanceLevel() {
    if (MyBoardModel) BoardStartupManager::AdvanceState();
}

// Shows one panel, after ending any that still plays. If it can't be shown, lifted items go back
// and the level advances, so that it doesn't wait for a tutorial that never comes.
void TutorialManager::PlayTutorial(std::string_view name, bool isSkippable, bool fadesIn) {
    if (IsPlayingTutorial()) PlayNextTutorial({}, false);
    ServiceManager::Analytics().TutorialStep(name, GameConst::GAME_TUTORIALSTEP_FTUE);
    auto parent =
        ParentToManipulator && MyForegroundManipulator ? Ref<SceneObject>(&MyForegroundManipulator->Object()) : nullptr;
    auto menu = MenuManager->PushMenu(GameConst::FTUE_MENU_PATH + std::string(name), {}, {},
                                      fadesIn ? FADE_IN_SECONDS : 0, true, parent);
    auto panel = menu ? menu->Find<FTUEObject>() : nullptr;
    if (!panel) {
        Assert::That(!menu, "The currently playing FTUE is corrupted");
        MenuManager->PopMenu(menu);
        GiveItemsBack();
        return AdvanceLevel();
    }
    CurrentlyPlaying = menu;
    CGUtil::SetActive(BoardGooPlane, false);
    // A hint tutorial lets the level go on as it opens, and EndPanel therefore doesn't advance it
    // a second time.
    if (IsHintTutorial(name)) AdvanceLevel();
    GlobalEvent->TutorialPlayed.Invoke(std::string(name));
    // Whoever heard of it may have ended it, or play another.
    if (CurrentlyPlaying == menu && !menu->Doomed()) Wire(*panel, isSkippable);
}

// Makes the panel current and connects it. currentFTUE has to be set before Listen, which finds
// the panel's events through it.
void TutorialManager::Wire(FTUEObject& panel, bool isSkippable) {
    auto menu = CurrentlyPlaying;
    if (auto root = engine::FindObject(GameConst::UO_BOARDROOT)) menu->SetParent(root, engine::Keep::LocalValues);
    menu->SetActive(true);
    currentFTUE = &panel;
    auto config = LocalConfig::instance();
    bool isTried = IBoardGame::Get().IsLevelEditorActive() && config && config->TutorialsSkippableInEditor;
    panel.Skippable = isSkippable || isTried;
    if (!panel.FadeIn) panel.FadeInSeconds = 0;
    panel.ForegroundManipulator = MyForegroundManipulator;
    panel.DarkBefore = std::exchange(_darkBefore, nullptr);
    if (MyBoardModel) TakeBoard(panel);
    Listen(true);
}

static bool RestsAfterMove(const BoardModel& board) {
    auto* session = BoardUtil::InGameModel();
    return session && session->MyMovesModel->MovesMade() > 0 &&
           board.MyState() == BoardModel::BoardState::AWAITING_MOVE &&
           board.TopState() == BoardModel::TopBoardState::PLAYABLE && !Tutorials::IsPlayingTutorial() &&
           !MenuManager->HasDim() && !ServiceManager::ChatService().IsOverBoard();
}
// Name and board are copies, as the routine runs on after its caller has returned.
static Routine PlayAfterMove(std::string name, Ref<BoardModel> board) {
    auto tutorials = Tutorials::instance();
    auto isLeft = [=] { return !tutorials || !board || tutorials->MyBoardModel != board; };
    // isLeft is asked first, since the board may be gone by then and RestsAfterMove needs one.
    co_await engine::Until([=] { return isLeft() || RestsAfterMove(*board); });
    if (!isLeft()) tutorials->PlayTutorial(name, true, true);
}

// Ends the current panel and plays the named one. An empty name ends the chain, and so does a clan
// tutorial once CanJoinClan says no. On a board, a panel that follows a move is left to
// PlayAfterMove, and for now the chain counts as over.
void TutorialManager::PlayNextTutorial(const std::string& name, bool isSkippable) {
    bool mayGoOn = !IsPlayingClanTutorial || GameManager->CanJoinClan();
    std::string next = mayGoOn ? name : "";
    // The level begins without it.
    if (MyBoardModel && !next.empty() && FollowsMove(next))
        engine::Start(*this, &PlayAfterMove, std::exchange(next, ""), MyBoardModel);
    if (currentFTUE) EndPanel(!next.empty());
    if (next.empty()) return;
    PlayTutorial(next, isSkippable, false);
    // currentFTUE is empty if the panel couldn't be shown, or if a listener ended it. A panel that
    // keeps the dark shows at once, so that the screen doesn't grow lighter between the two.
    if (!currentFTUE || !KeepsDark(next)) return;
    currentFTUE->FadeInSeconds = 0;
    if (currentFTUE->MyCanvas) currentFTUE->MyCanvas->ShowAtOnce();
}

// There are three ways out. A hint has already advanced the level, so only the clan flag is
// cleared. A panel with a successor, unless it is a lightbox, or one with KeepAnimal leaves
// animal, flag and level alone. Otherwise the animal goes and the level advances.
void TutorialManager::EndPanel(bool hasNext) {
    // Read first, because EndCurrentTutorial clears currentFTUE.
    auto name = currentFTUE->Object().Name();
    bool isHint = IsHintTutorial(name);
    bool goesOn = (hasNext && !IsLightboxTutorial(name)) || currentFTUE->KeepAnimal;
    EndCurrentTutorial();
    if (!isHint && goesOn) return;
    IsPlayingClanTutorial = false;
    if (isHint) return;
    DespawnAnimal();
    AdvanceLevel();
}

// It hangs on the part of the screen at which it points.
static void FadeHand(const Ref<FTUEObject>& panel) {
    if (panel && panel->TutorialArrow)
        engine::Fade(&panel->TutorialArrow->Object(), 0, TutorialManager::FADE_OUT_SECONDS);
}

// The next panel is as dark from its first frame on. What this one says fades above that.
void TutorialManager::LeaveDark(const FTUEObject& panel) {
    if (auto scrim = panel.Object().FindBelow<FTUEScrim>()) _darkBefore = &scrim->Object();
    if (panel.MyCanvas) panel.MyCanvas->SortingOrder++;
}

void TutorialManager::EndCurrentTutorial(bool, bool despawnAnimal) {
    // This and ReleaseBoard need currentFTUE: one to leave the panel's events, the other to find
    // the items lifted for it.
    Listen(false);
    ReleaseBoard();
    if (despawnAnimal) DespawnAnimal();
    // Cleared before the menu is popped, so that PanelIsGone no longer takes this panel for the
    // current one.
    auto panel = std::exchange(currentFTUE, nullptr);
    auto menu = std::exchange(CurrentlyPlaying, nullptr);
    // Copied for the event at the end, when the panel may be gone.
    std::string name = panel ? panel->Object().Name() : "";
    if (panel) panel->TutorialEnded(0);
    FadeHand(panel);
    // The next panel may show the same animal.
    if (menu && FTUEAnimal && FTUEAnimal->IsBelow(menu)) HideFTUEAnimal();
    if (panel && (!panel->FadeOut || KeepsDark(panel->NextTutorial))) LeaveDark(*panel);
    MenuManager->PopMenu(menu, FADE_OUT_SECONDS);
    if (panel) GlobalEvent->TutorialDismissed.Invoke(name);
}

void TutorialManager::RemoveCurrentTutorial() {
    // Items go back even if no tutorial plays, as they can be lifted without one.
    GiveItemsBack();
    if (!IsPlayingTutorial()) return;
    Listen(false);
    IsPlayingClanTutorial = false;
    FadeHand(std::exchange(currentFTUE, nullptr));
    auto menu = std::exchange(CurrentlyPlaying, nullptr);
    // It still fades when the board is gone.
    menu->SetParent({}, engine::Keep::LocalValues);
    MenuManager->PopMenu(menu, FADE_OUT_SECONDS);
    AdvanceLevel();
}

void TutorialManager::LeaveBoard() {
    // Has to come while MyBoardModel is set, or SwapEvent would keep its handler. Once the model
    // is cleared, AdvanceLevel does nothing.
    Listen(false);
    MyBoardModel = nullptr;
    RemoveCurrentTutorial();
}

void TutorialManager::PanelIsGone(const FTUEObject& panel) {
    // Panels that the manager has ended itself are no longer current and need nothing more.
    if (currentFTUE != &panel) return;
    Listen(false);
    ReleaseBoard();
    IsPlayingClanTutorial = false;
    currentFTUE = nullptr;
    CurrentlyPlaying = nullptr;
}

void TutorialManager::ContinueClanTutorial(float delay) {
    if (!currentFTUE || !GameManager->CanJoinClan()) return;
    IsPlayingClanTutorial = true;
    ContinueSafariTutorial(delay, true);
}

void TutorialManager::ContinueSafariTutorial(float delay, bool resetForeground) {
    auto panel = currentFTUE;
    if (!panel) return;
    if (resetForeground) GiveItemsBack();
    // The panel is hidden, not popped, since OnNext is still to be called on it.
    if (panel->MyCanvas) panel->MyCanvas->Object().SetActive(false);
    if (delay <= 0) return panel->OnNext();
    // The panel may be destroyed during the delay, so it is checked again.
    engine::After(this, delay, [panel] {
        if (panel) panel->OnNext();
    });
}

std::vector<Vector2Int> TutorialManager::LightCellsOf(const std::string& tutorial) const {
    return LightCellsOfTutorial(tutorial);
}
void TutorialManager::ForceMoveItemToForeground(MoveableTutorialItem item) {
    if (MyForegroundManipulator && !MyForegroundManipulator->IsOnForegroundLayer(item))
        MyForegroundManipulator->MoveToForegroundCanvas(item);
}

void TutorialManager::GiveItemsBack() {
    // The next screen may have set its own parts already.
    auto panels = currentFTUE ? currentFTUE->ForegroundManipulator : nullptr;
    for (auto& screen : {panels, MyForegroundManipulator})
        if (screen) screen->RestoreAllItemsToOriginalHierarchy();
}

// ---------------------------------------------------------------------- The board meanwhile

void TutorialManager::TakeBoard(FTUEObject& panel) {
    constexpr auto coaching = "ForceTutSeq";
    auto name = panel.Object().Name();
    // Whoever has to be coached hasn't found the move that the board suggested, or has switched hints off meanwhile.
    if (!MyBoardModel->ActiveHint() || name == coaching) {
        MyBoardModel->EnableHintSystem();
        MyBoardModel->RollHint();
    }
    // A copy, taken before the hint system is switched off, so the panel keeps its move whatever
    // the board does with its own.
    if (auto* hint = MyBoardModel->ActiveHint()) panel.HintContext = std::make_shared<Hint>(*hint);
    MyBoardModel->DisableHintSystem();
    MyBoardModel->Areas.DisableInteractionOnBlocks(nullptr);
    auto boosters = BoosterController::instance();
    if (boosters && name.find(GameConst::TUTORIAL_FirstHint) == name.npos) boosters->SetAllBoardReady(false);
}

// Gives back what TakeBoard and PlayTutorial took: blocks, hints, boosters and the goo plane. The
// board is checked, as a tutorial can play without one.
void TutorialManager::ReleaseBoard() {
    if (auto* view = InGameView::instance()) CGUtil::SetActive(view->InGameUI, true);
    if (MyBoardModel) {
        MyBoardModel->Areas.EnableInteractionOnAllBlocks();
        MyBoardModel->EnableHintSystem();
    }
    if (auto boosters = BoosterController::instance()) boosters->SetAllBoardReady(true);
    CGUtil::SetActive(std::exchange(BoardGooPlane, nullptr), true);
    GiveItemsBack();
}

// Joins or leaves the events of the panel, the board and the boosters. Leaving has to happen while
// currentFTUE and MyBoardModel still point at those that were joined.
void TutorialManager::Listen(bool on) {
    auto with = [&](auto& event, auto handler) {
        // Leaving first keeps a second Listen(true) from registering a handler twice.
        event.UnRegister(this, handler);
        if (on) event.Register(this, handler);
    };
    if (auto panel = currentFTUE) {
        with(panel->ContinueEvent, &TutorialManager::PlayNextTutorial);
        with(panel->AllowBoardInputEvent, &TutorialManager::OnAllowBoardInput);
        with(panel->AllowBoosterInputEvent, &TutorialManager::OnAllowBoosterInput);
        with(panel->HintChangedEvent, &TutorialManager::OnHintOverwridden);
        with(panel->HintDisabledEvent, &TutorialManager::OnHintDisabled);
        with(panel->MoveItemToForegroundEvent, &TutorialManager::OnMoveItemToForeground);
    }
    // Joining stops here without a board. Leaving goes on, since the model may have been cleared
    // before the other events were left.
    if (on && !MyBoardModel) return;
    if (MyBoardModel) with(MyBoardModel->SwapEvent, &TutorialManager::OnValidSwap);
    with(GlobalEvent->AnimalBoosterUsed, &TutorialManager::animalBoosterUsed);
    if (auto boosters = BoosterController::instance()) {
        with(boosters->BoosterActivatedEvent, &TutorialManager::onBoosterActivated);
        with(boosters->BoosterSelectedEvent, &TutorialManager::onBoosterSelected);
    }
}

void TutorialManager::OnAllowBoardInput(const std::vector<Vector2Int>* cells) {
    if (!MyBoardModel) return;
    if (cells)
        MyBoardModel->Areas.DisableInteractionOnBlocks(cells);
    else
        MyBoardModel->Areas.EnableInteractionOnAllBlocks();
}

void TutorialManager::OnAllowBoosterInput(BoosterType type) {
    auto boosters = BoosterController::instance();
    if (!boosters) return;
    // All are shut first, then the one that the panel asks for is opened. If it has no view, all
    // stay shut.
    boosters->DisableBoosters();
    auto button = boosters->GetView(type);
    if (!button) return;
    button->SetInteractable(true);
    button->ShowAmountText(true);
    if (button->model()) button->model()->SetHasTutorialInventory(true);
}

void TutorialManager::OnHintOverwridden(std::shared_ptr<Hint> hint, float delay) {
    if (MyBoardModel) MyBoardModel->OverrideHintSystem(std::move(hint), delay);
}
void TutorialManager::OnHintDisabled() {
    if (MyBoardModel) MyBoardModel->DisableHintSystem();
}

void TutorialManager::onBoosterSelected(BoosterType type) {
    auto boosters = BoosterController::instance();
    if (auto button = boosters ? boosters->GetView(type) : nullptr) button->endTutorialHighlight();
    GoOn();
}

// Swaps and boosters end up here, and the current panel's OnNext takes it from there. Without a
// panel the event came too late and is only logged.
void TutorialManager::GoOn() {
    if (currentFTUE) return currentFTUE->OnNext();
    Log::Warning(this, "Tutorial lifecycle was disrupted, ftue reference was dropped before fully moving to the next "
                       "tutorial and unregistering for events");
}
