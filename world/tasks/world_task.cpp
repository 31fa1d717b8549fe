/*
 * Runs one mendable place in the world from creation to completion. OnCreated subscribes the place
 * to the global events, and OnUpdate applies its look once the player state exists. A sequence
 * enters through Begins, which accepts only its own id while the task is INCOMPLETE, and ends
 * through CompleteTask. Looks change by event: Tell raises WorldTaskChangedEvent, and
 * ExecuteOnTaskCompletedActions picks the matching actions out of it. The shared _drawn handle
 * keeps pictures prepared by DrawAhead until the new look needs them no more.
 */
#include "world/world_task.h"
#include "app/game/world_touch.h"
#include "app/player/player_state.h"
#include "core/constants/layers.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/layers.h"
#include "engine/render/renderer.h"
#include "services/service_manager.h"
#include "world/task_state_manager.h"

void WorldTask::TaskCameraSettings::Describe(Fields& fields) {
    ENGINE_FIELDS(CameraMode, TransitionMode, ZoomDuration, EndDelay, AutoVerticalAngle, AutoHorizontalAngle,
                  AutoCameraOffset, CustomCamera);
}

void WorldTask::Describe(Fields& fields) {
    ENGINE_FIELDS(TaskId, TaskStartDelay, TaskEndDelay, OnTaskCompletedActions, OnTaskStartEvents,
                  OnTaskCompletedEvents, EffectTiming, EffectVisual, CustomEffect, EffectPosition,
                  CustomEffectTransform, EffectSizeBias);
    fields("OnTouchUp", &WorldTask::OnTouchUp);
}

// ---------------------------------------------------------------------- Coming and going

void WorldTask::OnCreated() {
    GlobalEvent->ReloadEvent.Register(this, &WorldTask::handleReload);
    TaskStateManager::SetTaskLoaded(this, true);
    GlobalEvent->PlayTaskVisualEvent.Register(this, &WorldTask::PlayTaskVisual);
    GlobalEvent->WorldTaskChangedEvent.Register(this, &WorldTask::ExecuteOnTaskCompletedActions);
    // The look depends on the player's state, which may not be there yet, so OnUpdate keeps trying
    // until it is and then clears the flag.
    _requestSetVisual = true;
}

void WorldTask::OnUpdate() {
    if (!_requestSetVisual || !PlayerState::HasState()) return;
    _requestSetVisual = false;
    SetTaskVisual();
}

void WorldTask::OnDestroyed() {
    // Tweens run on the target objects, not on this one, so they have to be cancelled one target
    // at a time.
    for (auto& action : OnTaskCompletedActions) engine::CancelTweens(action.TargetObj);
    TaskStateManager::SetTaskLoaded(this, false);
    GlobalEvent->ReloadEvent.UnRegister(this, &WorldTask::handleReload);
    GlobalEvent->PlayTaskVisualEvent.UnRegister(this, &WorldTask::PlayTaskVisual);
    GlobalEvent->WorldTaskChangedEvent.UnRegister(this, &WorldTask::ExecuteOnTaskCompletedActions);
}

std::vector<StreamLocator> WorldTask::GetLocators() const {
    auto locators = StreamObject::GetLocators();
    locators.push_back({TaskId, Pose()});
    return locators;
}

// ---------------------------------------------------------------------- Its look

void WorldTask::SetTaskVisual() { OnWorldTaskCompletedActions::SetVisual(OnTaskCompletedActions); }

// The event reaches the listeners of all tasks, so both the id and the timing must match before an
// action runs.
void WorldTask::ExecuteOnTaskCompletedActions(std::string taskId, WorldTaskTiming timing) {
    for (auto& action : OnTaskCompletedActions)
        if (action.TaskId == taskId && action.Timing == timing) action.Execute();
}

bool WorldTask::IsTarget(const Ref<SceneObject>& object) const {
    return std::ranges::any_of(OnTaskCompletedActions, [&](auto& action) { return action.TargetObj == object; });
}

void WorldTask::EnableObject(const Ref<SceneObject>& object, bool enable) {
    if (object) object->SetActive(enable);
}

void WorldTask::ReplaceDefaultWithWorld(const Ref<SceneObject>& object) {
    CGUtil::ReplaceLayerAll(object, engine::Layers->Object(GameConst::UL_DEFAULT),
                            engine::Layers->Object(GameConst::UL_WORLD));
}

void WorldTask::OnTouchUp() {
    if (TaskStateManager::GetState(TaskId) == TaskState::INCOMPLETE || !ServiceManager::WorldTouch().IsWorldIdle())
        return;
    // The present scale is taken as the one to return to. During a running tween that would be a
    // passing value, and the place would keep a wrong size. At rest, a scale of 2 drops to 1.95
    // and springs back to 2.
    if (engine::Schedule->IsBusy(&Object())) return;
    Vector3 size = Object().LocalScale();
    Object().SetLocalScale(size * 0.975f);
    engine::Scale(&Object(), size, 1).With(Ease::OutElastic);
}

// ---------------------------------------------------------------------- The steps of its sequence

bool WorldTask::Begins(const std::string& taskId) {
    // A foreign id is turned away silently, since another place answers for it. Only the place
    // that owns the id goes on to raise an event.
    if (taskId != TaskId) return false;
    auto state = TaskStateManager::GetState(taskId);
    if (state == TaskState::INCOMPLETE) {
        DrawAhead();
        return true;
    }
    Log::Debug(this, "Cannot complete task, current task state is {0}", std::string(engine::NameOf(state)));
    // The sequence will not run, yet TaskCameraViewComplete is raised just as at the end of
    // CompleteTask, so listeners hear of the end on both paths.
    GlobalEvent->TaskCameraViewComplete.Invoke(TaskId);
    return false;
}

void WorldTask::DrawAhead() {
    std::vector<std::shared_ptr<engine::Asset>> pictures;
    // Hidden objects are included because the parts of the new look may still be inactive at this
    // point.
    for (auto& sprite : Object().FindAllBelow<engine::Sprite>(Self::Include, Hidden::Include))
        pictures.push_back(sprite->Image());
    _drawn = engine::DrawAhead(pictures, {1, true});
}

// The handle is taken by value, so the routine itself keeps the pictures alive until its last wait
// is over.
static Routine ShowWhenDrawn(WorldTask* place, std::shared_ptr<const engine::Pending> drawn) {
    co_await engine::For(drawn);
    place->SetTaskVisual();
    // They are held until they have been seen.
    co_await engine::Frames(2);
}
void WorldTask::ShowNewLook() {
    DrawAhead();
    // The exchange hands the pictures to the routine and leaves _drawn empty, so a later DrawAhead
    // or Tell cannot release them while the routine still waits.
    Start(&ShowWhenDrawn, this, std::exchange(_drawn, nullptr));
}

void WorldTask::CompleteTask(TaskState state) {
    // The state is written before the events go out, so a listener that asks for it already gets
    // the new one.
    TaskStateManager::SetWorldTaskState(TaskId, state);
    Tell(WorldTaskTiming::OnComplete);
    GlobalEvent->TaskCameraViewComplete.Invoke(TaskId);
}

void WorldTask::Tell(WorldTaskTiming timing) {
    // With OnComplete the sequence is over, and the pictures held since Begins are let go. Other
    // timings keep them.
    if (timing == WorldTaskTiming::OnComplete) _drawn = nullptr;
    GlobalEvent->WorldTaskChangedEvent.Invoke(TaskId, timing);
}
void WorldTask::TriggerEvents(bool start) { engine::Raise(start ? OnTaskStartEvents : OnTaskCompletedEvents); }

// Starts both kinds of animation on each AnimBase found and returns the longest time reported, so
// that a caller can wait for all of them. Times of 0.8 and 1.2 give 1.2, and a null object gives
// 0.
float WorldTask::PlayObjectAnimation(const Ref<SceneObject>& object, float delay,
                                     AnimBase::AnimTimingState animTiming) {
    float longest = 0;
    if (!object) return longest;
    for (auto& anim : object->FindAllBelow<AnimBase>())
        longest = std::max({longest, anim->PlayAnimation(delay), anim->PlayCustomAnimation(delay, animTiming)});
    return longest;
}

void WorldTask::ShowLater(const Ref<SceneObject>& object, bool shown, float delay) {
    After(delay, [object, shown] { EnableObject(object, shown); });
}

void WorldTask::CreateTaskEffect(float delay) {
    if (EffectVisual == EffectVisualType::None) return;
    // The bounds and the position are read inside the callback, so the effect fits the place as it
    // stands after the delay, not as it stood when the effect was requested.
    After(delay, [this] {
        auto& effect = EffectVisual == EffectVisualType::Custom
                           ? CustomEffect
                           : EffectCatalogue::Get(EffectId::TaskAnimMagicSwirlEffect);
        auto bounds = AnimBase::GetAllMeshBounds(&Object());
        Vector3 place =
            AnimBase::GetEffectPosition(EffectPosition, bounds.center, Object().Position(), CustomEffectTransform);
        CreateMapEffect(effect, place, AnimBase::GetEffectSize(bounds) + EffectSizeBias);
    });
}
