/*
 * These steps play cutscenes from prefabs and turn a player's earlier choice into the right one.
 * ActionCutscene loads the prefab, places it and stays entered until the scene's CutsceneManager
 * reports its end. The choice steps play nothing themselves: they read a task's state, push an
 * ActionCutscene as the next step of their own machine and end. ActionPlayRecord only starts the
 * music.
 */
#include "story/steps/cutscene_steps.h"
#include "app/config/local_config.h"
#include "core/constants/story_words.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "services/analytics.h"
#include "services/assets/asset_loader.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "story/cutscene_manager.h"
#include "ui/resources_hud.h"
#include "ui/steps/story_command.h"
#include "world/choice_task.h"
#include "world/stream_loader.h"
#include "world/task_state_manager.h"

static const Register<ActionCutscene> cutscene("ActionCutscene");
static const Register<ActionChoiceCutscene> choiceCutscene("ActionChoiceCutscene");
static const Register<ActionFountainRitual> fountainRitual("ActionFountainRitual");
static const Register<ActionPlayRecord> playRecord("ActionPlayRecord");

static const StoryCommand play("cutscene", "Play a cutscene", {"Prefab Name,String", "Locator,GameObject"},
                               [](const StoryLine& line) { Tell<ActionCutscene>(line.Text(1), line.Text(2)); });
static const StoryCommand
    playChoice("choice_cutscene", "Play custom cutscene based on choice task",
               {"TaskId, String", "Cutscene1, String", "Cutscene2, String", "Cutscene3, String"},
               [](const StoryLine& line) {
                   Tell<ActionChoiceCutscene>(line.Text(1), std::array{line.Text(2), line.Text(3), line.Text(4)});
               });
static const StoryCommand ritual("fountain_ritual", "Fountain ritual", {},
                                 [](const StoryLine&) { Tell<ActionFountainRitual>(); });
static const StoryCommand record("play_record", "Play music for record player chapter 7", {},
                                 [](const StoryLine&) { Tell<ActionPlayRecord>(); });

// ---------------------------------------------------------------------- A cutscene

void ActionCutscene::OnEnter() {
    // The old limit is noted before the first way out, because OnExit puts it back on every path.
    // With the limit of 0.05 a frame that took 0.2 seconds moves the scene by 0.05 only.
    _prevMaxDelta = engine::Time->MaxFrameTime();
    engine::Time->SetMaxFrameTime(_maxDelta);
    auto settings = LocalConfig::instance();
    // An empty name is how ActionChoiceCutscene says that there is no choice. CutsceneLoaded is
    // raised here too, so that its listeners don't wait for a scene that won't come.
    if (_cutSceneName.empty() || (settings && settings->SkipCutScenes)) {
        GlobalEvent->CutsceneLoaded.Invoke();
        return ExitState();
    }
    // OnExit restores the frame time, but not these bars.
    GameManager->SetHUDState(HUDState::NONE);
    ResourcesHUD::ShowAll(false);
    Log::Info(this, "CutScene: " + _cutSceneName);
    ServiceManager::Analytics().TutorialStep(_cutSceneName, GameConst::GAME_TUTORIALSTEP_CUTSCENE);
    _cutSceneLoader = SceneObject::Make("CutsceneLoader");
    AssetLoader::Spawn<AssetLoader>(_cutSceneLoader, _cutSceneName + ".prefab",
                                    [step = Ref<ActionCutscene>(this)](auto scene) {
                                        // The load may finish after the step has gone, hence the
                                        // check.
                                        if (step) step->OnLoaded(scene);
                                    });
}

// CutsceneLoaded comes before the result is looked at, so a prefab that can't be found raises it
// as well.
void ActionCutscene::OnLoaded(const Ref<SceneObject>& cutscene) {
    GlobalEvent->CutsceneLoaded.Invoke();
    if (!cutscene) {
        Log::Error(this, "Could not find cutscene: " + _cutSceneName);
        return ExitState();
    }
    // Without a known locator the scene stays where it was spawned.
    if (StreamLoader::HasLocator(_locator, true)) {
        auto place = StreamLoader::GetLocator(_locator, true);
        cutscene->SetPosition(place.pos);
        cutscene->SetRotation(place.rot);
    }
    cutscene->SetName(_cutSceneName);
    // Only the manager can report the end. A scene without one would hold up the story for good,
    // so the step gives up on it below.
    if (auto manager = cutscene->Find<CutsceneManager>()) {
        manager->CompletedEvent.Register(this, &ActionCutscene::ExitState);
        return;
    }
    Log::Error(this, "Cutscene (" + _cutSceneName + ") does not have manager script");
    ExitState();
}

void ActionCutscene::OnExit() {
    engine::Time->SetMaxFrameTime(_prevMaxDelta);
    engine::Destroy(_cutSceneLoader);
}

// ---------------------------------------------------------------------- Choices

void ActionChoiceCutscene::OnEnter() {
    int choice = ChoiceOf(TaskStateManager::GetState(_choiceTask));
    // Choices count from 0: choice 1 plays the second of the three names. A negative one passes an
    // empty name, which ActionCutscene ends at once. The push comes before ExitState so that the
    // scene is next in line.
    _myFSM->PushNext(std::make_shared<ActionCutscene>(choice < 0 ? "" : _cutSceneNames[std::size_t(choice)]));
    ExitState();
}

void ActionFountainRitual::OnEnter() {
    int choice = ChoiceOf(TaskStateManager::GetState(GameConst::CH9_FOUNTAIN_RITUAL_TASK));
    std::string name = "C09_FountainRitual_";
    // Choices count from 0 but the prefabs from 1, so choice 0 plays "C09_FountainRitual_1".
    if (choice >= 0) name += std::to_string(choice + 1);
    _myFSM->PushNext(std::make_shared<ActionCutscene>(name));
    ExitState();
}

void ActionPlayRecord::OnEnter() {
    // The state is handed on as it is, and the step doesn't wait for the music.
    ChoiceTask::PlayRecordForState(TaskStateManager::GetState(GameConst::CH7_CHOOSE_RECORDS_TASK));
    ExitState();
}
