/*
 * Turns a clip into steps on the game's action chain and, where the talk needs an answer, makes
 * the timeline wait at the clip's end. StartClipAction picks the steps by Type, and RecordEndTime
 * tells the manager the time at which to stop. OnPaused later asks the manager to pause, which in
 * turn asks IsOver whether the steps have finished already. The shared variant first picks its
 * line by an index kept in PlayerState.
 */
#include "story/dialogue_behaviour.h"
#include "app/player/player_state.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "engine/base/text.h"
#include "story/cutscene_manager.h"
#include "story/steps/chapter_steps.h"
#include "story/steps/conversation_steps.h"
#include "story/steps/presentation_steps.h"
#include "story/tutorials/tutorial_steps.h"
#include "ui/steps/menu_steps.h"
#include "world/story_util.h"

using Item = ForegroundManipulator::MoveableTutorialItem;
static const Register<DialogueBehaviour> dialogue("DialogueBehaviour");
static const Register<SharedDialogueBehaviour> sharedDialogue("SharedDialogueBehaviour");

void DialogueBehaviour::Describe(Fields& fields) { ENGINE_FIELDS(Type, Animals, LocalizationKey, PrefabName); }

template <class Step, class... Args> void DialogueBehaviour::Tell(Args&&... args) {
    auto step = std::make_shared<Step>(std::forward<Args>(args)...);
    // _steps just watches: it doesn't keep a step alive, and IsOver takes an expired entry as a
    // finished step.
    _steps.push_back(step);
    GameManager->ActionFSM->Chain(step);
}

void DialogueBehaviour::StartClipAction() {
    auto cutscene = Cutscene();
    if (!cutscene || !cutscene->CanPauseForDialogue() || !GameManager->ActionFSM) return;
    switch (Type) {
        using enum ConversationBehaviourType;
    case STANDALONE:
    case START:
    case ADD:
    case END: ChainConversation(); break;
    case CUSTOM: ChainMenu(); break;
    case TUTORIAL: ChainTutorial(); break;
    case HIGHLIGHT: ChainHighlight(); break;
    // No steps are told here, so IsOver stays false and the timeline waits until the player goes
    // on.
    case USE_JOURNAL: RecordEndTime(); break;
    case CHAPTER_BANNER: ChainBanner(); break;
    }
    GameManager->ActionFSM->PushChain();
}

// ---------------------------------------------------------------------- What it begins

void DialogueBehaviour::ChainConversation() {
    using enum ConversationBehaviourType;
    if (Type == STANDALONE && Animals.empty()) Animals = {DialogFromLocalization(LocalizationKey).Speaker};
    if (Type == STANDALONE || Type == START) {
        Tell<ActionLetterBox>(true);
        Tell<ActionStartConversation>(Animals);
    }
    // START, ADD and END spread one conversation over several clips: START opens it, each adds its
    // line, and END closes it. STANDALONE does all of this in one clip.
    ChainLine();
    if (Type == STANDALONE || Type == END) {
        Tell<ActionEndConversation>();
        Tell<ActionLetterBox>(false);
    }
}

void DialogueBehaviour::ChainLine() {
    // No key means no end time either, so OnPaused doesn't hold the timeline for this clip.
    if (LocalizationKey.empty()) return;
    RecordEndTime();
    Tell<ActionReactConversation>(LocalizationKey);
    Tell<ActionAddConversation>(LocalizationKey, false, "");
}

void DialogueBehaviour::ChainMenu() {
    if (PrefabName.empty()) return;
    RecordEndTime();
    Tell<ActionMenu>(PrefabName, GameStateGroup::FTUE);
}

void DialogueBehaviour::ChainTutorial() {
    if (PrefabName.empty()) return;
    RecordEndTime();
    if (PrefabName == "JournalFTUE-1") {
        Tell<ActionShowResourcesHUD>(true);
        Tell<ActionSetHUDState>(HUDState::ALL);
        Tell<ActionHighlightStatusMenu>(Item::AdventureGuide);
    }
    Tell<ActionPlayTutorial>(PrefabName, false);
}

// Sets no end time, so the timeline runs on during the highlight. A name that fits no item falls
// back to AdventureGuide.
void DialogueBehaviour::ChainHighlight() {
    if (PrefabName.empty()) return;
    Tell<ActionHighlightStatusMenu>(
        engine::EnumOf<Item>(PrefabName, engine::Case::Ignored).value_or(Item::AdventureGuide));
}

void DialogueBehaviour::ChainBanner() {
    // The chapter's number is written as text in PrefabName: "3" asks for chapter 3, and text that
    // is no number asks for 0.
    if (!PrefabName.empty())
        Tell<ActionChapterBannerMenu>(StoryUtil::GetChapterNode(int(engine::ToInteger(PrefabName).value_or(0))));
}

// ---------------------------------------------------------------------- Its end

void DialogueBehaviour::RecordEndTime() {
    _hasEndTime = true;
    // Relies on StartClipAction, which has already returned if there is no cutscene.
    Cutscene()->SetEndDialogueTime(ClipEndTime(), *this);
}

bool DialogueBehaviour::IsOver() const {
    // Having no steps counts as not over; all_of alone would be true for an empty list, and the
    // pause would be skipped.
    return !_steps.empty() && std::ranges::all_of(_steps, [](auto& step) { return step.expired(); });
}

void DialogueBehaviour::OnPaused(double time, double frame) {
    // The coming frame is counted in, so the stop happens before the clip is passed: with a length
    // of 2, time 1.98 and frame 0.03 give 2.01 and act now.
    if (time + frame < ClipLength() || !clipPlayed || Skipped) return;
    clipPlayed = false;
    auto cutscene = Cutscene();
    if (_hasEndTime && cutscene && cutscene->CanPauseForDialogue()) cutscene->PauseForDialogue();
}

// ---------------------------------------------------------------------- Shared lines

static std::string IndexKey(const std::string& sharedKey) { return sharedKey + "_shared"; }

void SharedDialogueBehaviour::Describe(Fields& fields) {
    DialogueBehaviour::Describe(fields);
    ENGINE_FIELDS(SharedKey, LocalizationKeys);
}

void SharedDialogueBehaviour::StartClipAction() {
    int index = PlayerState::GetInt(IndexKey(SharedKey));
    // An index outside the list leaves LocalizationKey as it was.
    if (index >= 0 && std::size_t(index) < LocalizationKeys.size())
        LocalizationKey = LocalizationKeys[std::size_t(index)];
    DialogueBehaviour::StartClipAction();
    GlobalEvent->StoryNextCompleteEvent.Register(this, &SharedDialogueBehaviour::saveNextIndex);
}

void SharedDialogueBehaviour::saveNextIndex() {
    GlobalEvent->StoryNextCompleteEvent.UnRegister(this, &SharedDialogueBehaviour::saveNextIndex);
    // With three lines the index goes from 0 to 1 to 2; the next would be 3, so the key is reset
    // instead.
    int next = PlayerState::GetInt(IndexKey(SharedKey)) + 1;
    if (next >= int(LocalizationKeys.size())) return ResetKey();
    PlayerState::SetValue(IndexKey(SharedKey), next);
}
void SharedDialogueBehaviour::OnDestroyed() {
    GlobalEvent->StoryNextCompleteEvent.UnRegister(this, &SharedDialogueBehaviour::saveNextIndex);
}

void SharedDialogueBehaviour::ResetKey(const std::string& sharedKey) {
    bool isThere = PlayerState::HasValue(IndexKey(sharedKey));
    if (isThere) PlayerState::Remove(IndexKey(sharedKey));
    Log::Info("SharedDialogueBehaviour",
              "Shared Key: " + sharedKey + (isThere ? " has been reset!" : " is already empty!"));
}
