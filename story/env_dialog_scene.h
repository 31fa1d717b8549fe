#pragma once
#include "animals/dialog_scene.h"
#include <array>
#include <optional>

namespace engine {
class ClipPlayer;
}

// Something that a layout puts on a stage. Its name says what it is, and after "_AN_" which animation it plays.
struct DialogSceneObj {
    std::string name;
    PRSTransform trans;
    void Describe(Fields& fields);
};

// A layout, by the name that the stage asks for.
struct DialogScene {
    std::string name;
    std::vector<DialogSceneObj> objects;
    void Describe(Fields& fields);
};

// The layouts in content/DialogueInfo.json.
struct DialogueData {
    std::string PrefabName, FolderName;
    std::vector<DialogScene> DialogScenes;
    void Describe(Fields& fields);
};
struct DialogueDataWrapper {
    std::vector<DialogueData> Dialogues;
    void Describe(Fields& fields);
};

// A stage for what a level is about: its animals in their part of the land, before the level or after it. A menu or an
// animation calls InitScene with the type of the level, RevealScene when the leaves before it shall open, and after a win
// PlayWinLeafAnimation.
// Whoever stands there is a hundred times as large as in the world, since the camera sees the units of the menu.
class EnvDialogSceneController : public BaseDialogSceneController {
public:
    static constexpr float FigureScale = 100;

    void Describe(Fields& fields) override;
    void OnEnabled() override {}
    void OnDestroyed() override;

    void InitScene(const std::string& levelType);
    void RevealScene();
    void PlayWinLeafAnimation();
    void displayScene() override;

    // Raised for each animal that has its place; for those of the level before that, with their number in the layout.
    OzmEvent<> AnimalLoadedEvent;
    OzmEvent<Ref<SceneObject>, int> LevelTypeAnimalLoadedEvent;

    // Two curtains of leaves.
    Ref<SceneObject> LeavesL, LeavesR;

    // The player's picture, in scenes before a level.
    Ref<class MeshTextureUpdater> TextureUpdater;

    // For the three moments of a level: before it, won and lost.
    using Moments = std::array<std::shared_ptr<Template>, 3>;
    Moments frogLightRigs, pandaLightRigs, parakeetLightRigs, penguinLightRigs, pathLightRigs, raceLightRigs,
        raceEffects, pathEffects;

private:
    struct SceneData {
        std::string EnvName, LocatorsName;
        Ref<SceneObject> LightRig, Effects;
    };
    std::optional<SceneData> getSceneDataForLevelType(const std::string& levelType);
    Ref<SceneObject> spawnEffectsPF(const std::shared_ptr<Template>& from);
    static std::vector<DialogScene> getDialogScenes(const std::string& layout);
    void Clear();
    void loadPark();
    void PlaceObject(const DialogSceneObj& object, int& animals);
    void PlaceCamera(const DialogSceneObj& camera);
    void loadAvatar();
    void LoadPlayerAnimal(const PRSTransform& trans);
    void HandToEffects(const Ref<SceneObject>& animal) const;
    void LoadLevelTypeAnimal(const std::string& name, const std::string& animation, const PRSTransform& trans,
                             int index);
    void LoadProp(const std::string& prefab, const std::string& animation, const PRSTransform& trans);
    void LoadMagicLeaf(const PRSTransform& trans);
    void modifyAnimal(const Ref<SceneObject>& animal, const std::string& name, int index);

    // Makes it a part of the stage. False when one of the two is gone.
    bool Place(const Ref<SceneObject>& object, const PRSTransform& trans, Vector3 scale);

    // Drawn things take on the colour of a light by their tint.
    void LightUp(const Ref<SceneObject>& object, Color ambient) const;

    std::optional<SceneData> _sceneData;
    std::string _levelType;
    std::vector<DialogScene> _sceneObjData;
    ParkLoadData _envData;
    PRSTransform _camEnd;
    std::vector<Ref<SceneObject>> _animObjects;
    Ref<engine::ClipPlayer> _animLeafObject;
};
