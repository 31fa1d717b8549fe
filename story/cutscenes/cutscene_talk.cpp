#include "core/events/global_event.h"
#include "engine/animation/timeline_player.h"
#include "story/cutscene_manager.h"
#include "story/cutscenes/cutscene_object.h"
#include "story/dialogue_behaviour.h"
#include "ui/menu_manager.h"

// How a cutscene waits for a talk. The timeline stops at the end of the talk's clip, and its figures go on with what they
// were doing. When the player goes on, so does the timeline, from there or, if the talk was shorter, with a leap to there.

void CutsceneManager::SetEndDialogueTime(double endTime, DialogueBehaviour& dialogue) {
    _resumePauseTime = endTime;
    _dialogueAsset = &dialogue;
    GlobalEvent->StoryNextCompleteEvent.UnRegister(this, &CutsceneManager::resume);
    // A menu of its own says by its end that the player goes on.
    if (dialogue.Type != DialogueBehaviour::ConversationBehaviourType::CUSTOM)
        GlobalEvent->StoryNextCompleteEvent.Register(this, &CutsceneManager::resume);
}

void CutsceneManager::PauseForDialogue() {
    if (!_director || !_dialogueAsset || _dialogueAsset->Skipped) return;
    // It has ended by itself. Who goes on later means something else.
    if (_dialogueAsset->IsOver()) {
        _dialogueAsset->Skipped = true;
        return GlobalEvent->StoryNextCompleteEvent.UnRegister(this, &CutsceneManager::resume);
    }
    _state = TimelineState::PAUSED;
    for (auto& object : _cutsceneObjects)
        if (object) object->PauseAnim(_resumePauseTime);
    _director->Stop();
    for (auto& object : _cutsceneObjects)
        if (object) object->PlayPauseAnim();
}

void CutsceneManager::GoOnWithoutPlayer() {
    if (_state == TimelineState::PAUSED && _dialogueAsset && _dialogueAsset->IsOver()) resume();
}

void CutsceneManager::menuPopped(const std::string& name) {
    if (_dialogueAsset && _dialogueAsset->PrefabName == name) resume();
}

void CutsceneManager::resume() {
    if (!_director || _resumePauseTime <= 0 || !_dialogueAsset || _skipped) return;
    GlobalEvent->StoryNextCompleteEvent.UnRegister(this, &CutsceneManager::resume);
    // Its menu may close after the player has gone on, and the timeline with them.
    if (std::exchange(_dialogueAsset->Skipped, true)) return;
    _director->SetTime(_resumePauseTime);
    if (_state == TimelineState::PAUSED)
        for (auto& object : _cutsceneObjects)
            if (object) object->ResumeAnim(_resumePauseTime);
    _director->Play();
    _state = TimelineState::PLAYING;
}

void CutsceneManager::StopListening() {
    GlobalEvent->StoryNextCompleteEvent.UnRegister(this, &CutsceneManager::resume);
    MenuManager->MenuPoppedEvent.UnRegister(this, &CutsceneManager::menuPopped);
}
