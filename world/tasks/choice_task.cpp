/*
 * Runs a place where the player picks one of up to three looks. PlayTaskVisual puts the camera
 * moves, the old object's farewell and the widget on one running time; ChoiceSelected tries a look
 * out, and SaveChoice or SaveNoChoice ends the trial. What is shown follows from the state in
 * TaskStateManager, so a selection is stored before SetTaskVisual is called. _isRechoosing selects
 * the shorter path for choosing anew.
 */
#include "world/choice_task.h"
#include "app/config/world/procedural_anim_config.h"
#include "app/game/game_manager.h"
#include "core/constants/sfx_names.h"
#include "core/constants/story_words.h"
#include "core/events/global_event.h"
#include "core/util/display.h"
#include "core/util/lists.h"
#include "engine/render/picture.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "world/choices/customization_widget.h"
#include "world/steps/camera_steps.h"
#include "world/task_state_manager.h"

static const Register<ChoiceTask> registered("ChoiceTask");

void ChoiceTask::ChoiceStruct::Describe(Fields& fields) {
    ENGINE_FIELDS(ChoiceObject, ChoiceSprite, ChoiceScreenSprite);
}

void ChoiceTask::Describe(Fields& fields) {
    WorldTask::Describe(fields);
    ENGINE_FIELDS(ChoiceAnim, BounceAnimPivots, BeforeObject, BeforeAnimationEndDelay, DisableBuildMode,
                  BuildModeOffset, StartWithCamera, BeforeCameraSettings, ChoiceCameraSettings, BuildingCameraSettings,
                  Choices, SharedObject);
}

void ChoiceTask::OnCreated() {
    ReplaceDefaultWithWorld(BeforeObject);
    for (auto& choice : Choices) ReplaceDefaultWithWorld(choice.ChoiceObject);
    ReplaceDefaultWithWorld(SharedObject);
    WorldTask::OnCreated();
}

// Who comes back to the place is asked again.
void ChoiceTask::OnDestroyed() {
    // A selection still on trial when the place goes is dropped. SaveChoice clears the flag first,
    // so a confirmed one stays.
    if (_isTriedOut) TaskStateManager::ForgetSelection(TaskId);
    WorldTask::OnDestroyed();
}

// ---------------------------------------------------------------------- Its look

int ChoiceTask::GetChoiceIndex() const {
    // COMPLETE counts as the first look. An unexpected state is logged and treated as no choice.
    switch (TaskStateManager::GetState(TaskId)) {
    case TaskState::INCOMPLETE: return -1;
    case TaskState::COMPLETE:
    case TaskState::CHOICE0: return 0;
    case TaskState::CHOICE1: return 1;
    case TaskState::CHOICE2: return 2;
    }
    Log::Debug(this, "Invalid Task State");
    return -1;
}

void ChoiceTask::SetTaskVisual() {
    WorldTask::SetTaskVisual();
    enableByIndex(GetChoiceIndex());
}

// What was picked since the place was loaded is always seen. Otherwise completion actions may hide it.
bool ChoiceTask::Shows(const Ref<SceneObject>& object) const { return _currentIndex != -1 || !IsTarget(object); }

// Before a pick, objects that completion actions target are not switched on here; switching off
// does not ask about them.
void ChoiceTask::enableByIndex(int index) {
    if (index == -1) {
        if (!IsTarget(BeforeObject)) EnableObject(BeforeObject, true);
        EnableObject(SharedObject, false);
    } else {
        EnableObject(BeforeObject, false);
        if (Shows(SharedObject)) EnableObject(SharedObject, true);
    }
    for (int i = 0; i < int(Choices.size()); i++) {
        auto& object = Choices[std::size_t(i)].ChoiceObject;
        if (i != index)
            EnableObject(object, false);
        else if (Shows(object))
            EnableObject(object, true);
    }
}

// ---------------------------------------------------------------------- The camera

// Hidden looks count as well. One that draws nothing still has its place.
static engine::Bounds BoundsOf(const Ref<SceneObject>& object) {
    auto drawn = CGUtil::GetDrawnBounds(object);
    return drawn.size == Vector3() ? CGUtil::GetObjectBounds(object) : drawn;
}
// The smallest box around two boxes, found per axis from centre and full size. Centres 0 and 10
// with sizes 2 and 4 span -1 to 12, which gives centre 5.5 and size 13.
static engine::Bounds Both(const engine::Bounds& a, const engine::Bounds& b) {
    Vector3 min, max;
    for (auto axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
        min.*axis = std::min(a.center.*axis - a.size.*axis / 2, b.center.*axis - b.size.*axis / 2);
        max.*axis = std::max(a.center.*axis + a.size.*axis / 2, b.center.*axis + b.size.*axis / 2);
    }
    return {(min + max) / 2, max - min};
}

// Answers how long the step takes, for the caller's running time. Choosing anew frames all looks
// whatever the mode says; otherwise a mode that is neither Auto nor Custom moves nothing and costs
// EndDelay only.
float ChoiceTask::CameraZoomInForChoice(float delay) {
    auto& settings = ChoiceCameraSettings;
    if (settings.CameraMode != CameraMode::Auto && !_isRechoosing)
        return settings.CameraMode == CameraMode::Custom ? CameraStep(settings, {}, delay) : settings.EndDelay;
    if (Choices.empty() || !Choices[0].ChoiceObject) return settings.EndDelay;
    // The first look seeds the box and so must exist. An empty box would pull the world's origin
    // into the frame.
    engine::Bounds all = BoundsOf(Choices[0].ChoiceObject);
    if (SharedObject) all = Both(all, BoundsOf(SharedObject));
    for (auto& choice : Choices)
        if (choice.ChoiceObject) all = Both(all, BoundsOf(choice.ChoiceObject));
    CameraFrame(all, settings, delay);
    return settings.ZoomDuration + settings.EndDelay;
}

float ChoiceTask::CameraZoomInBuilding(const Ref<SceneObject>& object, float delay) {
    auto& settings = BuildingCameraSettings;
    CameraStep(settings, object, delay);
    return settings.CameraMode == CameraMode::None ? settings.EndDelay : settings.ZoomDuration + settings.EndDelay;
}

// Falls back to the first camera's settings, aimed at the chosen look, when the choice has no
// camera.
float ChoiceTask::ShowAgain() {
    auto choice = CGUtil::SafeGet(Choices, GetChoiceIndex()).ChoiceObject;
    bool ended = ChoiceCameraSettings.CameraMode != CameraMode::None;
    return ended ? CameraZoomInForChoice(0) : CameraStep(BeforeCameraSettings, choice, 0);
}

// ---------------------------------------------------------------------- The first choice

void ChoiceTask::PlayTaskVisual(std::string taskId) {
    if (!Begins(taskId)) return;
    Tell(WorldTaskTiming::OnStart);
    bool beginsBefore = StartWithCamera == StartingCameraType::Before;
    // Camera moves and animations begin at this time and then add their length. Starting on the
    // choices, a delay of 1, a camera step of 2, an animation of 0.5 and a pause of 0.25 bring
    // SetTaskVisual at 3.75.
    float time = TaskStartDelay;
    time += beginsBefore ? CameraStep(BeforeCameraSettings, BeforeObject, time) : CameraZoomInForChoice(time);
    if (EffectTiming == EffectTimingType::Start) CreateTaskEffect(time);
    if (BeforeObject) {
        SoundManager::PlaySFX(SFXNames::DISAPPEAR, time, &Object());
        time += PlayObjectAnimation(BeforeObject, time, AnimBase::AnimTimingState::Task) + BeforeAnimationEndDelay;
    }
    if (EffectTiming == EffectTimingType::Mid) CreateTaskEffect(time);
    // Otherwise the camera has been on the looks since the beginning, and its time is already
    // counted.
    if (beginsBefore) time += CameraZoomInForChoice(time);
    After(time, [this] { SetTaskVisual(); });
    auto& machine = GameManager->StoryFSM;
    machine->Chain(std::make_shared<ActionDelay>(time));
    machine->Chain(std::make_shared<ActionCustomizationWidget>(this, true));
    machine->PushChain();
}

void ChoiceTask::PlayRecordForState(TaskState state) {
    int choice = ChoiceOf(state);
    SoundManager::PlayMusic(choice < 0 ? "" : "BahBah_Song_" + std::to_string(choice + 1), 0, false, false);
}

void ChoiceTask::ChoiceSelected(int index) {
    // Only three states exist for looks. They must stay consecutive, since the index is added to
    // CHOICE0: 2 gives CHOICE2.
    if (!CGUtil::CheckIndex(Choices, index) || index > 2) return;
    ServiceManager::Analytics().ChoiceSelected(TaskId, index, !_isRechoosing);
    auto state = TaskState(int(TaskState::CHOICE0) + index);
    // Listeners are told before the state is stored, so they must go by the index they are handed
    // and not ask TaskStateManager.
    GlobalEvent->ChoiceSelectedEvent.Invoke(TaskId, index);
    TaskStateManager::SetSelection(TaskId, state);
    _isTriedOut = true;
    if (PlaysRecords()) PlayRecordForState(state);
    // Has to be set before SetTaskVisual, since Shows reads it. Picking the same look again leaves
    // isNew false and skips the bounce.
    bool isNew = std::exchange(_currentIndex, index) != index;
    SetTaskVisual();
    auto object = Choices[std::size_t(index)].ChoiceObject;
    if (!isNew || !object || ChoiceAnim == ChoiceAnimType::None) return;
    // What all looks share carries some of them, and is at rest first.
    DoBounce(SharedObject, ChoiceAnim == ChoiceAnimType::Bounce);
    DoBounce(object, ChoiceAnim == ChoiceAnimType::Bounce);
}

void ChoiceTask::DoBounce(const Ref<SceneObject>& object, bool move) {
    if (!object) return;
    if (BounceAnimPivots) {
        for (auto& anim : object->FindAllBelow<AnimBase>()) anim->PlayBounceAnimation(move);
        return;
    }
    AnimBase::Bounce(object, move);
}

// Choosing anew saves and ends at once. The first time, the camera and the building animation come
// first, and the selection is saved when they and TaskEndDelay are over.
void ChoiceTask::SaveChoice() {
    _isTriedOut = false;
    ServiceManager::Analytics().ChoiceSaved(TaskId, GetChoiceIndex(), !_isRechoosing);
    if (_isRechoosing) {
        TaskStateManager::SaveSelection(TaskId);
        return EndRechoosing();
    }
    float time = TaskStartDelay, longest = 0;
    int index = GetChoiceIndex();
    if (auto choice = CGUtil::SafeGet(Choices, index).ChoiceObject) {
        time += CameraZoomInBuilding(choice, time);
        longest = PlayObjectAnimation(choice, time, AnimBase::AnimTimingState::Task);
    }
    // The look and what all looks share start together, so time grows by the longer one: 2 seconds
    // against 1.5 adds 2.
    time += std::max(longest, PlayObjectAnimation(SharedObject, time, AnimBase::AnimTimingState::Task));
    if (EffectTiming == EffectTimingType::End) CreateTaskEffect(time);
    Tell(WorldTaskTiming::OnTrigger);
    GlobalEvent->ChoiceMadeEvent.Invoke(TaskId, index);
    TriggerEvents(true);
    After(time + TaskEndDelay, [this] {
        TaskStateManager::SaveSelection(TaskId);
        Tell(WorldTaskTiming::OnComplete);
        GlobalEvent->TaskCameraViewComplete.Invoke(TaskId);
        TriggerEvents(false);
    });
}

// If nothing was picked since loading, _currentIndex stays -1, and completion actions keep their
// say over what is shown.
void ChoiceTask::SaveNoChoice() {
    TaskStateManager::ForgetSelection(TaskId);
    // A look that is there already counts again. Another device may have chosen it meanwhile.
    if (TaskStateManager::GetWorldTaskState(TaskId) == TaskState::INCOMPLETE)
        TaskStateManager::SetWorldTaskState(TaskId, TaskState::CHOICE0);
    // What was given up is new again.
    if (_currentIndex != -1) _currentIndex = GetChoiceIndex();
    // Sent after the selection is dropped, so listeners receive the look that stands again and can
    // go back to it.
    GlobalEvent->ChoiceSelectedEvent.Invoke(TaskId, GetChoiceIndex());
    SetTaskVisual();
    if (_isRechoosing)
        EndRechoosing();
    else
        GlobalEvent->TaskCameraViewComplete.Invoke(TaskId);
}

// ---------------------------------------------------------------------- Another choice

// Each look of that place is a record, and the player hears what is tried out.
bool ChoiceTask::PlaysRecords() const { return _isRechoosing && TaskId == GameConst::CH7_CHOOSE_RECORDS_TASK; }

void ChoiceTask::EndRechoosing() {
    // PlaysRecords looks at _isRechoosing, so the music is put back before the flag is cleared.
    if (PlaysRecords()) SoundManager::PlayWorldMusic();
    _isRechoosing = false;
    _drawn = nullptr;
    GlobalEvent->FinishRechoosingTaskEvent.Invoke();
}

// A centre of (2, 3, 10) makes the camera aim at (2, 0, 7), with its zoom kept. The move is
// chained ahead of the widget.
void ChoiceTask::RedoTaskVisual() {
    _isRechoosing = true;
    DrawAhead();
    // Its middle above the widget: the taller it is, the farther behind its foot the camera aims.
    Vector3 middle = CGUtil::GetObjectBounds(&Object()).center, place(middle.x, 0, middle.z - middle.y);
    auto& machine = GameManager->ActionFSM;
    machine->Chain(std::make_shared<ActionMoveCameraTo>(place, 0.75f, false, CameraManager->GetCurrentZoomLevel()));
    machine->Chain(std::make_shared<ActionCustomizationWidget>(this, false));
    machine->PushChain();
}

// Does nothing while there is no look to change. Adding 1 or 2 and wrapping at three avoids the
// present look: from 2 it leads to 0 or 1. Setting _isRechoosing first makes SaveChoice save
// without camera or animation.
void ChoiceTask::RandomizeChoice() {
    int present = GetChoiceIndex();
    if (present == -1) return;
    _isRechoosing = true;
    // One of the two others.
    ChoiceSelected((present + engine::Chance->Range(1, 3)) % 3);
    SaveChoice();
}
