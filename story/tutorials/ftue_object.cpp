/*
 * Carries one tutorial panel from its appearance to its end. It is created transparent, shows at
 * its start or once the board rests, and holds back its continue button for a moment. OnNext is
 * the common way out, also for a panel that can't be shown, and ContinueEvent then passes on the
 * name of the next one. In between, the panel announces changes of hint and orientation, and hides
 * while a menu covers it.
 */
#include "story/tutorials/ftue_object.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_tutorials.h"
#include "board/level/board_util.h"
#include "board/rules/board_model.h"
#include "board/rules/hints/hint.h"
#include "core/constants/sfx_names.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "engine/ui/control.h"
#include "engine/ui/tweens.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "story/steps/animal_menu_steps.h"
#include "story/steps/animal_steps.h"
#include "story/tutorials/ftue_coaching.h"
#include "story/tutorials/ftue_scrim.h"
#include "story/tutorials/ftue_talking_panel.h"
#include "story/tutorials/pack_tabs.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/transition_steps.h"
#include "ui/typing_text.h"
#include "world/steps/view_steps.h"

static const Register<FTUEObject> registered("FTUEObject");

void FTUEObject::Describe(Fields& fields) {
    ENGINE_FIELDS(NextTutorial, MyCanvas, PlaneDistance, KeepAnimal, FadeIn, FadeOut, FadeInSeconds, WaitsForBoard,
                  FollowsMove, ShowContinueDelay, BackerRT, VoiceOverName, AlignArrowWithScrim, TutorialArrow,
                  TutorialArrowOffset);
    fields("OnNext", &FTUEObject::OnNext);
    fields("EnableNextBtn", &FTUEObject::EnableNextBtn);
    fields("DisableNextBtn", &FTUEObject::DisableNextBtn);
    fields("PostAnalytics", &FTUEObject::PostAnalytics);
    fields("SetTutorialName", &FTUEObject::SetTutorialName);
    fields("EndChatTutorial", &FTUEObject::EndChatTutorial);
    fields("ShowNextPackTab", &FTUEObject::ShowNextPackTab);
}

// ---------------------------------------------------------------------- The panel comes

// Hand and dark take their places when all start, which can be after a first picture.
void FTUEObject::OnCreated() { Show(false); }
// Changes the opacity alone, so the object stays active and its start, update and timers run while
// it can't be seen.
void FTUEObject::Show(bool shows) {
    if (auto group = Object().Find<engine::CanvasGroup>()) group->Alpha = shows ? 1 : 0;
}

// Its text begins then, too.
Routine FTUEObject::ShowWhenTheBoardRests() {
    constexpr float seconds = 0.4f;
    auto text = Object().Child("Screen");
    CGUtil::SetActive(text, false);
    // Without a board nothing counts as moving, so there is no wait.
    auto isMoving = [] {
        auto* board = BoardUtil::BoardModel();
        return board && board->MyState() != BoardModel::BoardState::AWAITING_MOVE;
    };
    while (isMoving()) co_await engine::NextFrame();
    // A cascade may have carried away what the lesson wants to be moved.
    auto* board = BoardUtil::BoardModel();
    // A swap is tested only if both its cells are given; other panels go on to show.
    auto move = Object().Find<FTUEHintDisplay>();
    auto hint = move ? move->ToHint() : nullptr;
    if (board && hint && !board->IsValidSwap(hint->SourceX, hint->SourceY, hint->DestinationX, hint->DestinationY)) {
        OnNext();
        co_return;
    }
    CGUtil::SetActive(text, true);
    if (auto group = Object().Find<engine::CanvasGroup>()) engine::Fade(group, 1, seconds);
}

void FTUEObject::OnStart() {
    constexpr float skippableDelay = 0.5f, continueDelay = 1.5f;
    if (WaitsForBoard)
        Start(&FTUEObject::ShowWhenTheBoardRests);
    else
        Show(true);
    CGUtil::SetActive(DarkBefore, false);
    // OnNext still raises ContinueEvent, so a panel without a canvas doesn't hold up whoever waits
    // for it.
    if (!MyCanvas) {
        Log::Warning(this, "MyCanvas is not set for FTUEObject {0}", Object().Name());
        return OnNext();
    }
    auto find = [this](const char* name) { return CGUtil::FindChildRecursive(&MyCanvas->Object(), name); };
    _piecePanel = CGUtil::GetInterface<engine::UIRect>(find("PiecePanel"));
    _infoPanel = CGUtil::GetInterface<engine::UIRect>(find("BottomPanel"));
    _continueBtn = CGUtil::GetInterface<engine::Button>(find("ContinueButton"));
    if (BackerRT) BackerRT->SetPosition({0, 0});
    // Half a second is too short to turn pale for: it would flash.
    auto group = Object().Find<engine::CanvasGroup>();
    if (Skippable && group)
        group->Interactable = false;
    else
        DisableNextBtn();
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    // Distance and camera are set before Fit, so that the canvas is fitted with its final values.
    MyCanvas->PlaneDistance = PlaneDistance;
    MyCanvas->Viewer = ForegroundManipulator ? ForegroundManipulator->SeenBy() : CameraManager->GetUICamera();
    // The hand starts next, and counts on it for its place in the world.
    MyCanvas->Fit();
    // Replaces whatever value the description gave. A skippable panel answers after 0.5 seconds,
    // others after 1.5; the timer then frees group and button alike, whichever was blocked above.
    ShowContinueDelay = Skippable ? skippableDelay : continueDelay;
    After(ShowContinueDelay, [this, group] {
        if (group) group->Interactable = true;
        EnableNextBtn();
    });
    if (!VoiceOverName.empty()) {
        SoundManager::PlaySFX(VoiceOverName);
        SoundManager::PlaySting(SFXNames::STING_FTUE, false);
    }
    // Cameras and canvases take on the new size first.
    engine::Screen->SizeChanged.Register(this, [this] {
        After(0, [this] { OrientationChangedEvent.Invoke(engine::Screen->Height() > engine::Screen->Width()); });
    });
}

// What opens meanwhile would lie below the dark, and nobody could press it.
void FTUEObject::OnUpdate() {
    // Asked anew at each update, so the panel comes back by itself once nothing covers it.
    // Disabling the canvas rather than the object keeps these updates coming.
    bool isCovered = MenuManager->IsBelowModal(Object());
    if (MyCanvas) MyCanvas->SetEnabled(!isCovered);
    // The hand hangs on the button at which it points.
    if (TutorialArrow) CGUtil::SetActive(TutorialArrow->Object().Child("Hand"), !isCovered);
}

void FTUEObject::OnDestroyed() {
    if (auto tutorials = TutorialManager::instance()) tutorials->PanelIsGone(*this);
}

void FTUEObject::SetStoryMode(const std::string& animal, const std::string& locKey, DialogueAnimType animType,
                              const std::string& newTask) {
    // Set before the search, so OnNext takes the story's way out even on a panel without a talking
    // part. Below, an empty text or animal keeps what the panel has, while the task is passed on
    // even when empty.
    StoryMode = true;
    auto talk = Object().FindBelow<FTUETalkingPanel>();
    if (!talk) return;
    talk->AnimType = animType;
    talk->SetNewTask(newTask);
    if (!locKey.empty()) talk->SetText(Localizer::Key(locKey));
    if (!animal.empty()) talk->TutorialAnimalOverride = animal;
}

void FTUEObject::ChangeHint(std::shared_ptr<Hint> hint, float showDelay) {
    // Listeners run while HintContext still holds the old hint. Moving first would hand them an
    // empty one.
    HintChangedEvent.Invoke(hint, showDelay);
    HintContext = std::move(hint);
}

// ---------------------------------------------------------------------- And goes

void FTUEObject::OnNext() {
    // In story mode the name is dropped even if NextTutorial is set, so ContinueEvent carries an
    // empty one. Otherwise an empty NextTutorial marks the last panel, which has steps of its own
    // on leaving.
    std::string next = StoryMode ? "" : NextTutorial;
    if (StoryMode)
        GlobalEvent->StoryNextCompleteEvent.Invoke();
    else if (next.empty())
        LeaveTheLastPanel();
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    if (!VoiceOverName.empty()) SoundManager::StopSFX(VoiceOverName);
    // Comes last, because a listener may take the panel down; nothing here uses it afterwards.
    ContinueEvent.Invoke(next, Skippable);
}

void FTUEObject::LeaveTheLastPanel() {
    // Looks for a part of the object's name, so a name with something added before or after still
    // matches.
    auto has = [name = Object().Name()](std::string_view part) { return name.find(part) != name.npos; };
    if (!has(GameConst::TUTORIAL_GenericSafariDialog) && !has(GameConst::TUTORIAL_GameIntro_NameEnter))
        GlobalEvent->DialogSequenceEnded.Invoke();
    auto machine = GameManager->ActionFSM;
    if (!has(GameConst::TUTORIAL_CravingIntro_2) || !machine) return;
    // The lion wants to be washed now.
    SoundManager::PlaySFX(SFXNames::PRE_GAME_MENU_IN);
    // The steps are gathered in the order they are to run and handed over together by PushChain.
    Chain<ActionCameraLock>(false);
    Chain<ActionFollowAnimal>("");
    Chain<ActionTransitionIntro>(TransitionType::LEAVES);
    Chain<ActionAnimalInteract>(AnimalConfig::LION);
    machine->PushChain();
}

void FTUEObject::EndChatTutorial() {
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_ChatTutorial_1, true, true);
    PlayerState::TutorialFeatureUnlock(GameConst::TUT_FEATURE_CLAN_CHAT, true);
}

// A press that only completes the text, or comes before it begins, doesn't lead on.
void FTUEObject::ShowNextPackTab() {
    auto talk = Object().FindBelow<FTUETalkingPanel>();
    // A panel without typing text has nothing to complete, so the press leads on at once.
    if (talk && talk->TypingText && !talk->TypingText->IsDone) return;
    if (auto tabs = PackTabs::instance()) tabs->NextTab();
}

void FTUEObject::PostAnalytics() {
    ServiceManager::Analytics().TutorialStep(_analyticsOverride.empty() ? Object().Name() : _analyticsOverride,
                                             GameConst::GAME_TUTORIALSTEP_FTUE);
}

// ---------------------------------------------------------------------- The button that leads on

void FTUEObject::EnableNextBtn() {
    constexpr float below = -75, seconds = 0.5f;
    // Starts from 0 again at each call and slides to -75 in half a second; OutBack carries it a
    // little beyond before it settles. This happens even without a continue button.
    if (BackerRT) {
        BackerRT->SetPosition({0, 0});
        engine::MoveAnchored(BackerRT, {0, below}, seconds).With(Ease::OutBack);
    }
    if (!_continueBtn) return;
    _continueBtn->SetInteractable(true);
    changeNextBtnFontShadow({0, 0.31f, 0.11f, 1});
}
void FTUEObject::DisableNextBtn() {
    if (!_continueBtn) return;
    _continueBtn->SetInteractable(false);
    changeNextBtnFontShadow({0.21f, 0.21f, 0.21f, 1});
}
bool FTUEObject::IsNextBtnAsleep() const {
    // A missing or hidden button doesn't count as asleep.
    return _continueBtn && _continueBtn->Object().ActiveInTree() && !_continueBtn->Interactable();
}

// Texts without a shadow stay without.
void FTUEObject::changeNextBtnFontShadow(Color color) {
    if (!_continueBtn) return;
    for (auto& label : _continueBtn->Object().FindAllBelow<engine::Label>())
        if (label->ShadowColor.a > 0) label->ShadowColor = color;
}

// ---------------------------------------------------------------------- Its place on the screen

void FTUEObject::OrientationChanged(bool isPortrait) {
    // The shift is relative, so calls have to alternate: portrait adds the offset and landscape
    // takes it off again, while two calls the same way would add up.
    Vector2 way{0, isPortrait ? ORIENTATION_OFFSET : -ORIENTATION_OFFSET};
    for (auto& panel : {_piecePanel, _infoPanel})
        if (panel) panel->SetPosition(panel->Position() + way);
    OrientationChangedEvent.Invoke(isPortrait);
}

void FTUEObject::Display(Ref<SceneObject> gui) {
    Object().SetParent(gui);
    Object().SetPosition({float(engine::Screen->Width()) / 2, float(engine::Screen->Height()) / 2, 0});
}

void FTUEObject::AlignTutorialArrow(MoveableTutorialItem item) {
    auto tutorials = TutorialManager::instance();
    auto screen = tutorials ? tutorials->MyForegroundManipulator : nullptr;
    // All three conditions have to hold, else the arrow stays where it is. An item without a
    // rectangle gives an empty target as well.
    auto target = AlignArrowWithScrim && TutorialArrow && screen ? screen->GetGameObject(item) : nullptr;
    if (!target) return;
    auto& arrow = TutorialArrow->Object();
    arrow.SetParent(target->Object().Parent(), Keep::LocalValues);
    // The middle of the rectangle, not its pivot: at 100 by 40 with the pivot in the lower left
    // corner, it is (50, 20) away.
    Vector2 middle = target->LocalRect().Center();
    arrow.SetPosition(target->Object().ToWorld(Vector3(middle.x, middle.y, 0)));
    // Added after the placement in the world, which would otherwise overwrite it.
    TutorialArrow->SetPosition(TutorialArrow->Position() + TutorialArrowOffset);
}

FTUEObject::ScrimOptions FTUEObject::GetScrim() const {
    auto scrim = Object().FindBelow<FTUEScrim>();
    if (!scrim) return ScrimOptions::None;
    // An Invalid item means a scrim that lifts no part of the screen, reported as NoObject; None
    // means there is no scrim at all.
    bool liftsNothing = scrim->ForegroundItem == MoveableTutorialItem::Invalid;
    return liftsNothing ? ScrimOptions::NoObject : ScrimOptions::WithObject;
}
