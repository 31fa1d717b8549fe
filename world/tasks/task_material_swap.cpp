/*
 * On creation, gives a renderer the material that fits the look stored for a task. Later changes
 * of the choice are not followed.
 */
#include "engine/render/renderer.h"
#include "world/task_state_manager.h"

namespace {

// Wears what fits the look that the player has chosen for a place.
class TaskMaterialSwap : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(TaskID, Mesh, Choice1Material, Choice2Material, Choice3Material);
    }
    void OnCreated() override {
        auto material = Chosen();
        if (Mesh && material) Mesh->SetSharedMaterial(material);
    }
    std::string TaskID;
    Ref<engine::Renderer> Mesh;
    std::shared_ptr<engine::Material> Choice1Material, Choice2Material, Choice3Material;

private:
    std::shared_ptr<engine::Material> Chosen() const {
        switch (TaskStateManager::GetState(TaskID)) {
        // A task done without a choice state wears the first material.
        case TaskState::COMPLETE:
        case TaskState::CHOICE0: return Choice1Material;
        case TaskState::CHOICE1: return Choice2Material;
        case TaskState::CHOICE2: return Choice3Material;
        // Nothing is chosen yet, and null makes OnCreated leave the renderer's own material in
        // place.
        default: return nullptr;
        }
    }
};
const Register<TaskMaterialSwap> registered("TaskMaterialSwap");
}
