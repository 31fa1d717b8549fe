// What no flow of the game shows: icons of animals, merged scenery, the animal of tutorials, and the cover of a board.
// For the scene "Components".
#include "animals/animal_icon.h"
#include "board/view/board_reveal_effect.h"
#include "story/tutorials/tutorial_manager.h"
#include "world/scenery_mesh_combiner.h"

namespace {
struct IconSample {
    std::string Animal;
    bool IsGreyedOut = false, IsSilhouette = false;
    void Describe(Fields& fields) { ENGINE_FIELDS(Animal, IsGreyedOut, IsSilhouette); }
};

class ComponentShow : public Component {
public:
    std::shared_ptr<Template> Icon;
    Ref<SceneObject> IconRow;
    std::vector<IconSample> Icons;
    Ref<SceneryMeshCombiner> Merged;
    Ref<SceneObject> TutorialAnimal;
    void Describe(Fields& fields) override { ENGINE_FIELDS(Icon, IconRow, Icons, Merged, TutorialAnimal); }
    void OnStart() override { Start(&ComponentShow::Play); }

private:
    engine::Routine Play() {
        for (auto& sample : Icons)
            engine::Instantiate(Icon, IconRow)
                ->Find<AnimalIcon>()
                ->Init(sample.Animal, sample.IsSilhouette, sample.IsGreyedOut);
        TutorialManager::instance()->SpawnFTUEAnimal(TutorialAnimal, "Zebra");
        co_await engine::Seconds(0.6f);
        Merged->ShowAnimatedMesh(false);
        BoardRevealEffect::DoReveal();
    }
};
const Register<ComponentShow> registered("ComponentShow");
}
