// Things beside a place that fit the look which the player has chosen for it.
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/render/particles.h"
#include "world/task_state_manager.h"
#include "world/tasks/anim_custom.h"

namespace {

// One of three things is there. It changes already while the player looks at the choices, and moves when he has chosen.
class TaskBasedEnableObject : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(TaskID, Choice1Object, Choice2Object, Choice3Object, AnimDelay);
    }
    void OnCreated() override {
        auto state = TaskStateManager::GetState(TaskID);
        if (state != TaskState::COMPLETE) {
            GlobalEvent->ChoiceSelectedEvent.Register(this, &TaskBasedEnableObject::OnSelected);
            GlobalEvent->ChoiceMadeEvent.Register(this, &TaskBasedEnableObject::OnMade);
        }
        Show(state);
    }
    void OnDestroyed() override {
        GlobalEvent->ChoiceSelectedEvent.UnRegister(this, &TaskBasedEnableObject::OnSelected);
        GlobalEvent->ChoiceMadeEvent.UnRegister(this, &TaskBasedEnableObject::OnMade);
    }

    std::string TaskID;
    Ref<SceneObject> Choice1Object, Choice2Object, Choice3Object;

    // Until it moves, in seconds.
    float AnimDelay = 0;

private:
    static TaskState StateOf(int choice) { return TaskState(int(TaskState::CHOICE0) + choice); }
    Ref<SceneObject> Show(TaskState state) {
        if (!Choice1Object || !Choice2Object || !Choice3Object) return {};
        // A place with one look only counts as the first choice.
        int chosen = state == TaskState::COMPLETE ? 0 : ChoiceOf(state);
        Ref<SceneObject> things[] = {Choice1Object, Choice2Object, Choice3Object};
        for (int i = 0; i < 3; i++) things[i]->SetActive(i == chosen);
        return chosen < 0 ? nullptr : things[chosen];
    }
    void OnSelected(std::string task, int choice) {
        if (task == TaskID) Show(StateOf(choice));
    }
    void OnMade(std::string task, int choice) {
        auto shown = task == TaskID ? Show(StateOf(choice)) : nullptr;
        if (!shown) return;
        for (auto& anim : shown->FindAllBelow<AnimBase>()) {
            anim->PlayAnimation(AnimDelay);
            if (auto* custom = dynamic_cast<AnimCustom*>(anim.Get()))
                custom->PlayCustomAnimation(AnimDelay, AnimBase::AnimTimingState::After);
        }
    }
};
const Register<TaskBasedEnableObject> enableObject("TaskBasedEnableObject");

// The particles beside it wear one of three materials.
class TaskBasedEffectSettings : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(TaskID, ParticleMaterials); }
    void OnCreated() override {
        auto state = TaskStateManager::GetState(TaskID);
        auto chosen = std::size_t(state == TaskState::COMPLETE ? 0 : ChoiceOf(state));
        auto emitter = Object().Find<engine::Emitter>();
        if (emitter && chosen < ParticleMaterials.size()) emitter->SetSharedMaterial(ParticleMaterials[chosen]);
    }
    std::string TaskID;
    std::vector<std::shared_ptr<engine::Material>> ParticleMaterials;
};
const Register<TaskBasedEffectSettings> effectSettings("TaskBasedEffectSettings");
}
