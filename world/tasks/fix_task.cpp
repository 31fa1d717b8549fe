/*
 * Two kinds of mending: FixTask lets one object go and another appear, while AnimTask plays
 * animations on a single object. Both read the stored state to set the look at rest, and both play
 * the change by adding up a running time at which the later steps are scheduled. CompleteTask is
 * called only when that time and TaskEndDelay are over, so the look must not be taken for finished
 * before.
 */
#include "world/tasks/fix_task.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "services/sound_manager.h"
#include "world/task_state_manager.h"

static const Register<FixTask> fixTask("FixTask");
static const Register<AnimTask> animTask("AnimTask");

void FixTask::Describe(Fields& fields) {
    WorldTask::Describe(fields);
    ENGINE_FIELDS(BeforeObject, AfterObject, BeforeAnimationEndDelay, StartWithCamera, BeforeCameraSettings,
                  AfterCameraSettings);
}

void FixTask::OnCreated() {
    ReplaceDefaultWithWorld(BeforeObject);
    ReplaceDefaultWithWorld(AfterObject);
    WorldTask::OnCreated();
}

void FixTask::SetTaskVisual() {
    WorldTask::SetTaskVisual();
    auto state = TaskStateManager::GetState(TaskId);
    bool isMended = state == TaskState::COMPLETE;
    // The choice states have no meaning for this kind of task. They are logged, and both objects
    // are left as they are.
    if (!isMended && state != TaskState::INCOMPLETE) return Log::Debug(this, "Invalid Task State");
    auto &shown = isMended ? AfterObject : BeforeObject, &hidden = isMended ? BeforeObject : AfterObject;
    // An object that completion actions target is not switched on here, which leaves that to them.
    // Hiding the other one has no such condition.
    if (!IsTarget(shown)) EnableObject(shown, true);
    EnableObject(hidden, false);
}

void FixTask::PlayTaskVisual(std::string taskId) {
    if (!Begins(taskId)) return;
    Tell(WorldTaskTiming::OnStart);
    bool beginsBefore = StartWithCamera == StartingCameraType::Before;
    float time = TaskStartDelay;
    time += beginsBefore ? CameraZoomInBefore(time) : CameraZoomInAfter(time);
    if (EffectTiming == EffectTimingType::Start) CreateTaskEffect(time);
    if (BeforeObject) {
        SoundManager::PlaySFX(SFXNames::DISAPPEAR, time, &Object());
        BeforeObject->SetActive(true);
        time += PlayObjectAnimation(BeforeObject, time, AnimBase::AnimTimingState::Task) + BeforeAnimationEndDelay;
        ShowLater(BeforeObject, false, time);
    }
    // A camera that started on the old object moves to the new one once the old one has gone, and
    // the new one waits for it.
    if (beginsBefore) time += CameraZoomInAfter(time);
    if (EffectTiming == EffectTimingType::Mid) CreateTaskEffect(time);
    After(time, [this] { Tell(WorldTaskTiming::OnTrigger); });
    if (AfterObject) {
        // Scheduled before the animation's length is added to time, so the object is shown as its
        // animation begins and not after it.
        ShowLater(AfterObject, true, time);
        // It is still hidden, so what moves by itself is no part of this.
        time += PlayObjectAnimation(AfterObject, time, AnimBase::AnimTimingState::Task);
    }
    if (EffectTiming == EffectTimingType::End) CreateTaskEffect(time);
    After(time + TaskEndDelay, [this] { CompleteTask(TaskState::COMPLETE); });
}

float FixTask::ShowAgain() {
    bool ended = AfterCameraSettings.CameraMode != CameraMode::None;
    return CameraStep(ended ? AfterCameraSettings : BeforeCameraSettings, AfterObject, 0);
}

void AnimTask::Describe(Fields& fields) {
    WorldTask::Describe(fields);
    ENGINE_FIELDS(AnimObject, CameraSettings);
}

void AnimTask::OnCreated() {
    ReplaceDefaultWithWorld(AnimObject);
    WorldTask::OnCreated();
}

void AnimTask::SetTaskVisual() {
    WorldTask::SetTaskVisual();
    auto state = TaskStateManager::GetState(TaskId);
    if (state == TaskState::INCOMPLETE)
        PlayObjectAnimation(AnimObject, 0, AnimBase::AnimTimingState::Before);
    else if (state == TaskState::COMPLETE)
        PlayObjectAnimation(AnimObject, 0, AnimBase::AnimTimingState::After);
    else
        Log::Debug(this, "Invalid Task State");
}

void AnimTask::PlayTaskVisual(std::string taskId) {
    if (!Begins(taskId)) return;
    Tell(WorldTaskTiming::OnStart);
    float time = TaskStartDelay;
    time += CameraZoomIn(time);
    if (EffectTiming == EffectTimingType::Start) CreateTaskEffect(time);
    time += PlayObjectAnimation(AnimObject, time, AnimBase::AnimTimingState::Task);
    // By now time includes the task animation, so the one for the mended state follows on from it.
    PlayObjectAnimation(AnimObject, time, AnimBase::AnimTimingState::After);
    // With no second object to wait for, any timing but Start puts the effect at the animation's
    // end.
    if (EffectTiming != EffectTimingType::Start) CreateTaskEffect(time);
    Tell(WorldTaskTiming::OnTrigger);
    After(time + TaskEndDelay, [this] { CompleteTask(TaskState::COMPLETE); });
}
