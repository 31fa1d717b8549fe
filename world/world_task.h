#pragma once
#include "engine/scene/binding.h"
#include "world/stream_loader.h"
#include "world/tasks/anim_base.h"
#include "world/tasks/task_actions.h"

enum class TaskState : int;

// A place in the world that the player mends. The task node of the story with the same id is what it costs, and what is
// told of it. It looks as the player's state says. When a story asks for it, the camera flies there, it is mended before
// the player's eyes, and only then that is stored. Each kind stands in a file of its own beside this one.
class WorldTask : public StreamObject {
public:
    ENGINE_INNER_ENUM(EffectTimingType, Start, Mid, End)
    ENGINE_INNER_ENUM(EffectVisualType, None, Swirl, Custom)
    ENGINE_INNER_ENUM(CameraMode, None, Auto, Custom)
    ENGINE_INNER_ENUM(TransitionMode, Move, FadeToBlack, Cut)

    // How the camera looks at a thing. Auto finds the place by itself, from angles in degrees and an offset; the further
    // away the larger the thing. The sequence waits for the zoom and the delay, however the camera gets there.
    struct TaskCameraSettings {
        WorldTask::CameraMode CameraMode = WorldTask::CameraMode::None;
        WorldTask::TransitionMode TransitionMode = WorldTask::TransitionMode::Move;
        float ZoomDuration = 1, EndDelay = 0;
        float AutoVerticalAngle = 30, AutoHorizontalAngle = 0;
        Vector3 AutoCameraOffset{0, 0, -20};
        Ref<SceneObject> CustomCamera;
        void Describe(Fields& fields);
    };

    std::string TaskId;

    // Seconds before the first step, and after the last one.
    float TaskStartDelay = 0, TaskEndDelay = 0.5f;

    std::vector<OnWorldTaskCompletedActions> OnTaskCompletedActions;
    std::vector<engine::Binding> OnTaskStartEvents, OnTaskCompletedEvents;

    // What surrounds the place meanwhile.
    EffectTimingType EffectTiming = EffectTimingType::Start;
    EffectVisualType EffectVisual = EffectVisualType::None;
    EffectData CustomEffect;
    AnimBase::EffectPositionType EffectPosition = AnimBase::EffectPositionType::BoundsCenter;
    Ref<SceneObject> CustomEffectTransform;
    Vector3 EffectSizeBias;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    // The place is also known by the id of the task.
    std::vector<StreamLocator> GetLocators() const override;

    // Every task hears of every request; the one with that id answers.
    virtual void PlayTaskVisual(std::string taskId) { (void)taskId; }

    // The camera looks at it as it did when it was mended. Answers how long that takes.
    virtual float ShowAgain() { return 0; }
    virtual void ExecuteOnTaskCompletedActions(std::string taskId, WorldTaskTiming timing);

    // Shows what the player's state says.
    virtual void SetTaskVisual();

    // The same, as soon as that is drawn.
    void ShowNewLook();

    // A mended thing wobbles when it is tapped.
    void OnTouchUp();

protected:
    // True when the request is for this task and it is still to be done. One that is done answers at once, so that the
    // story goes on.
    bool Begins(const std::string& taskId);

    // Has all looks of the place drawn, so that each is whole when it shows.
    void DrawAhead();
    std::shared_ptr<engine::Pending> _drawn;

    // Stores the state and tells everyone, the story last.
    void CompleteTask(TaskState state);

    void Tell(WorldTaskTiming timing);
    void TriggerEvents(bool start);

    // These begin after a delay and answer how long the sequence waits for them.
    float PlayObjectAnimation(const Ref<SceneObject>& object, float delay, AnimBase::AnimTimingState animTiming);
    float CameraStep(const TaskCameraSettings& settings, const Ref<SceneObject>& framed, float delay);
    void CameraFrame(const engine::Bounds& bounds, const TaskCameraSettings& settings, float delay);
    float CameraAutoZoomIn(Vector3 targetPos, TransitionMode mode, float verticalAngle, float horizontalAngle,
                           Vector3 cameraOffset, float duration, float delay);
    float CameraCustomZoomIn(const Ref<SceneObject>& locator, TransitionMode mode, float duration, float delay);
    float CameraDoZoom(TransitionMode mode, Vector3 position, engine::Quaternion rotation, float duration, float delay);

    void CreateTaskEffect(float delay);
    void ShowLater(const Ref<SceneObject>& object, bool shown, float delay);

    // Whether a completion action decides if the object is seen.
    bool IsTarget(const Ref<SceneObject>& object) const;

    static void EnableObject(const Ref<SceneObject>& object, bool enable);
    static void ReplaceDefaultWithWorld(const Ref<SceneObject>& object);

private:
    void handleReload() { _requestSetVisual = true; }
    bool _requestSetVisual = false;
};
