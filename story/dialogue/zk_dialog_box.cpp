/*
 * Plays the lines of a talk between animal portraits one at a time and leaves it to the caller
 * what follows. InitWithAnimals gives the portraits their animals. PlayEntry then finds the
 * speaker, types the text into the panel on its side and shows any task cards, and an accepted tap
 * raises ContinueEvent. The tap, typing and task code works on _curSpeaker and _panel, which
 * PlayEntry sets. Close sends portraits and cards away, raises ContinueEvent as well and pops the
 * menu once the fades have had their time.
 */
#include "story/dialogue/zk_dialog_box.h"
#include "app/config/animals/animal_config.h"
#include "core/constants/menus.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/base/clock.h"
#include "engine/render/text/label.h"
#include "engine/ui/tweens.h"
#include "services/analytics.h"
#include "services/device_manager.h"
#include "services/service_manager.h"
#include "story/dialogue/zk_dialog_box_speaker.h"
#include "story/dialogue/zk_dialog_task.h"
#include "ui/blink_object.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"
#include "ui/typing_text.h"

static const Register<ZkDialogBox> registered("ZkDialogBox");

void ZkDialogBox::Describe(Fields& fields) {
    ENGINE_FIELDS(MainCanvasGroup, Speakers, ScalePanelRT, TaskClone, ZoomInDistance, Shade);
    fields("MainTextL", Left.MainText);
    fields("TypingTextL", Left.TypingText);
    fields("TextCanvasGroupL", Left.TextCanvasGroup);
    fields("TextCanvasRTL", Left.TextCanvasRT);
    fields("ContinueArrowL", Left.ContinueArrow);
    fields("MainTextR", Right.MainText);
    fields("TypingTextR", Right.TypingText);
    fields("TextCanvasGroupR", Right.TextCanvasGroup);
    fields("TextCanvasRTR", Right.TextCanvasRT);
    fields("ContinueArrowR", Right.ContinueArrow);
    fields("ContinuePressed", &ZkDialogBox::OnTap);
}

Ref<ZkDialogBox> ZkDialogBox::Find() {
    auto menu = MenuManager->GetMenu(GameConst::Menu_ZkDialogBox);
    return menu ? menu->Find<ZkDialogBox>() : nullptr;
}

static Routine FadeIn(ZkDialogBox* box) {
    constexpr float seconds = 0.2f;
    co_await engine::UntilSeen(&box->MainCanvasGroup->Object());
    // The box may have begun to close during the wait, and a fade to 1 would then work against the
    // fade to 0 that Close has started.
    if (!box->IsClosing) engine::Fade(box->MainCanvasGroup, 1, seconds);
}

void ZkDialogBox::OnCreated() {
    for (auto* panel : {&Left, &Right})
        if (panel->TypingText) panel->TypingText->TypingComplete.Register(this, &ZkDialogBox::handleTypingComplete);
    if (!MainCanvasGroup) return;
    MainCanvasGroup->Alpha = 0;
    Start(&FadeIn, this);
}

// ---------------------------------------------------------------------- The cast

void ZkDialogBox::InitWithAnimals(const std::vector<std::string>& animals) {
    // Nobody is seen twice, and nobody else strolls through the picture.
    _animals.HideForTalk(animals);
    // The shorter list sets the limit: surplus names are ignored, and surplus places get no
    // animal.
    for (std::size_t i = 0; i < std::min(animals.size(), Speakers.size()); i++) {
        // Indexes 0, 1 and 5 are at the left, 2 to 4 at the right. A name without a config still
        // uses up its index, so in {"Lion", "None", "Zebra"} the zebra is at index 2 and stands at
        // the right.
        bool isLeft = i < 2 || i == 5;
        if (auto* data = AnimalConfig::Find(animals[i])) Speakers[i]->InitWithAnimalData(*data, isLeft);
    }
    for (auto& speaker : Speakers) speaker->HideIfInActive();
    ClearPanels();
    if (ScalePanelRT && DeviceManager::IsSquareScreenRatio())
        ScalePanelRT->SetSizeDelta(ScalePanelRT->SizeDelta() + Vector2{0, 30});
}

// Looks only among active portraits and gives an empty Ref if none has the name. PlayEntry then
// closes the box, while React does nothing without a listener.
Ref<ZkDialogBoxSpeaker> ZkDialogBox::getSpeakerByName(std::string_view name) const {
    for (auto& speaker : Speakers)
        if (speaker->Active() && speaker->GetAnimal() == name) return speaker;
    return {};
}
void ZkDialogBox::OutroSpeakers() {
    for (auto& speaker : Speakers)
        if (speaker->Active()) speaker->AnimateOut();
}

// The old speaker goes first: its bubble in the world is the same menu as that of the new one.
void ZkDialogBox::highlightSpeaker(const ZkDialogText& entry) {
    // The flag says whether the portrait shares the speaker's side. If so it also slides out,
    // while one on the other side stays in view as a listener. _curSpeaker must be set before
    // this, as PlayEntry does.
    for (auto& speaker : Speakers)
        if (speaker->Active() && speaker != _curSpeaker)
            speaker->DeEmphasize(speaker->IsLeftAligned() == _curSpeaker->IsLeftAligned());
    _curSpeaker->Emphasize(entry);
}

void ZkDialogBox::React(const DialogFromLocalization& line) {
    auto listener = getSpeakerByName(line.Listener), speaker = getSpeakerByName(line.Speaker);
    if (!listener) return;
    // A listener on the speaker's side is refused, because the loop below would send the speaker
    // itself off the screen.
    if (speaker && speaker != listener && speaker->IsLeftAligned() == listener->IsLeftAligned())
        return Log::Warning(this, "Attempt to have listener on same side of speaker" + line.Key);
    listener->React(line.ListenerState);
    for (auto& other : Speakers)
        if (other->Active() && other != listener && other->IsLeftAligned() == listener->IsLeftAligned())
            other->AnimateOut();
}

// ---------------------------------------------------------------------- A line

void ZkDialogBox::ClearPanels() {
    for (auto* panel : {&Left, &Right}) {
        CGUtil::SetText(panel->MainText, "");
        if (!panel->TextCanvasGroup) continue;
        // It may still come in.
        engine::CancelTweens(panel->TextCanvasGroup);
        panel->TextCanvasGroup->Alpha = 0;
    }
}

// The steps build on each other: the speaker decides who is highlighted, which panel is used and
// where the cards go. An unknown speaker closes the box, and the ContinueEvent of Close keeps the
// caller from waiting for a line that never comes.
void ZkDialogBox::PlayEntry(const ZkDialogText& entry) {
    auto& line = entry.Localization;
    _curSpeaker = getSpeakerByName(line.Speaker);
    if (!_curSpeaker) {
        Log::Error(this, "Dialog speaker not found: " + line.Speaker);
        return Close();
    }
    ServiceManager::Analytics().TutorialStep(line.Key, GameConst::GAME_TUTORIALSTEP_DIALOG);
    // Opens this line for a single continue. ContinuePressed takes the flag back, and OnTap
    // measures its delay from _lineStart.
    _canContinue = true;
    _lineStart = engine::Time->GameTime();
    ReleaseAnimal();
    highlightSpeaker(entry);
    // Both panels are emptied, so the last text also goes when the talk changes sides.
    ClearPanels();
    _panel = _curSpeaker->IsLeftAligned() ? &Left : &Right;
    if (_panel->TypingText) _panel->TypingText->Init(TextFixer::FixText(line.Value, _panel->MainText));
    moveCameraToAnimal(entry);

    constexpr float seconds = 0.2f;
    if (_panel->TextCanvasGroup) engine::Fade(_panel->TextCanvasGroup, 1, seconds);
    if (auto rect = _panel->TextCanvasRT) {
        auto open = [rect](float x) { rect->SetAnchors({x, rect->AnchorMin().y}, rect->AnchorMax()); };
        // The left anchor is put at 1 at once and then runs to 0 during the fade, so the text area
        // widens towards the left as it appears. Without this first call the full width could show
        // before the tween begins.
        open(1);
        engine::Schedule->Value(rect, 1.f, 0.f, seconds, open);
    }
    if (!line.TaskIds.empty()) showTasks(line.TaskIds);
}

void ZkDialogBox::handleTypingComplete() {
    if (_panel->ContinueArrow) _panel->ContinueArrow->StartBlink();
}

// A second tap right after the first would take a line away of which nobody has seen a letter.
void ZkDialogBox::OnTap() {
    constexpr double untilItIsSeen = 0.3;
    // A tap 0.2 seconds after the start of a line is dropped, one after 0.3 seconds goes through.
    // Callers that use ContinuePressed directly are not held back.
    if (engine::Time->GameTime() - _lineStart >= untilItIsSeen) ContinuePressed();
}
void ZkDialogBox::ContinuePressed() {
    // A line can be continued once, however often the player taps. Before the first PlayEntry the
    // flag is false, which also keeps the null _panel from being used below.
    if (!std::exchange(_canContinue, false)) return;
    if (_panel->TypingText) _panel->TypingText->StopAndClear();
    if (_panel->ContinueArrow) _panel->ContinueArrow->StopBlink();
    hideTasks();
    GlobalEvent->StoryNextCompleteEvent.Invoke();
    // Stays last, because a listener may play the next line from inside this call, and anything
    // done afterwards would hit that new line.
    ContinueEvent.Invoke();
}

void ZkDialogBox::EndEntry() {
    if (_curSpeaker) _curSpeaker->HideName();
    ClearPanels();
}

// ---------------------------------------------------------------------- Tasks

void ZkDialogBox::showTasks(const std::vector<std::string>& taskIds) {
    constexpr float fromEdge = 84, fromMiddle = 180, step = -150;
    _tasks.clear();
    if (!TaskClone) return;
    // Not on whoever speaks: some are so wide that they reach the edge.
    bool isAtRight = _curSpeaker->IsLeftAligned();
    for (std::size_t i = 0; i < taskIds.size(); i++) {
        if (!ZkDialogTask::Exists(taskIds[i])) {
            Log::Warning(this, "ZkDialogBox.showTasks: could not find task: " + taskIds[i]);
            continue;
        }
        auto card = engine::Copy(&TaskClone->Object(), TaskClone->Object().Parent())->Find<ZkDialogTask>();
        card->Init(taskIds[i]);
        auto rect = card->Object().Find<engine::UIRect>();
        rect->SetAnchors({isAtRight ? 1.f : 0.f, 0.5f}, {isAtRight ? 1.f : 0.f, 0.5f});
        // With the speaker at the left, the cards hang from the right edge at (-84, 180), (-84,
        // 30) and (-84, -120). An unknown task is skipped but its index still counts, so it leaves
        // a gap in the column and in the timing.
        rect->SetPosition({isAtRight ? -fromEdge : fromEdge, fromMiddle + step * float(i)});
        card->ShowIn(float(i) * ZkDialogTask::Pause);
        _tasks.push_back(card);
    }
}

void ZkDialogBox::hideTasks() {
    int number = 0;
    // The list keeps its entries after hiding, so cards that are gone by now are passed over. The
    // number rises only for those still there, which keeps their departures evenly spaced.
    for (auto& card : _tasks)
        if (card) card->HideIn(float(number++) * ZkDialogTask::Pause);
}

// ---------------------------------------------------------------------- The end

void ZkDialogBox::OnDestroyed() {
    LeaveCloseView();
    _animals.Hide(false);
}

void ZkDialogBox::Close() {
    constexpr float fadeSeconds = 0.2f, withTasks = 0.5f;
    // Set before any event is raised, so a listener that calls Close again from ContinueEvent
    // changes nothing and the menu is popped once.
    if (std::exchange(IsClosing, true)) return;
    // The menu goes after 0.2 seconds in the plain case, and after 0.5 if there are cards or the
    // camera is in a close view. Cards of an earlier line count too, as hideTasks does not empty
    // the list.
    float seconds = _tasks.empty() && _isUsingWorldCam ? fadeSeconds : withTasks;
    if (!_isUsingWorldCam) ReturnCameraToWorldPosition();
    OutroSpeakers();
    hideTasks();
    ContinueEvent.Invoke();
    // The paper goes with its text, and the world is as before. The cards leave in their own time.
    if (MainCanvasGroup) engine::Fade(MainCanvasGroup, 0, fadeSeconds);
    After(fadeSeconds, [this] { _animals.Hide(false); });
    After(seconds, [this] { MenuManager->PopMenu(&Object()); });
}
