#pragma once
#include "animals/care/animal_interact_manager.h"
#include "animals/care/animal_interact_scene_handler.h"
#include "animals/dialog_scene.h"

namespace engine {
class Material;
}

// Builds the scene of a visit: the room, the animal and its toys, and all the foam that a wash can need. It owns them,
// and stands on the menu. In the album animals are exchanged, and each stays for when it is chosen again.
class AnimalInteractSceneLoader : public Component {
public:
    using OpenType = AnimalInteractManager::OpenType;
    using ToyType = AnimalInteractManager::ToyType;

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    void InitScene(const std::string& animalName, OpenType type);

    // Without a name it is the player's favourite.
    void LoadSceneAnimal(std::string animalName);

    // Opens the screen as soon as everything is drawn.
    void RevealScene();

    // Toys that fail count as loaded, and so does an animal. Without a room there is no visit.
    OzmEvent<> AnimalLoadedEvent, ToysLoadedEvent, LoadFailedEvent;

    Ref<SceneObject> EnvironmentObject() const { return _envData.Model; }
    Ref<engine::Camera> SceneCam() const { return _sceneHandler ? _sceneHandler->SceneCam : nullptr; }
    Ref<AnimalInteractSceneHandler> SceneHandler() const { return _sceneHandler; }
    Ref<SceneObject> Animal() const { return _animal; }

    // The sky behind the room, where it has one.
    std::shared_ptr<engine::Material> SkyMaterial;

private:
    void OnEnvironmentLoaded(const Ref<SceneObject>& environment);
    void LoadSceneObjects();

    void SpawnSceneAnimal(const std::string& templateName);
    void RespawnAnimal(const std::string& prefabName);
    void ShowWantedAnimal();
    void SetCurrentAnimal(const Ref<AnimalBase>& animal);

    void LoadToys(const std::vector<ToyType>& toys);
    void PlaceToy(ToyType type, const Ref<SceneObject>& toy);
    void LoadScrubbingBubbles();
    void CountToy();
    Routine RevealWhenDrawn();

    std::string _animalToShow;
    OpenType _interactionType = OpenType::Washing;
    ParkLoadData _envData;
    Ref<AnimalInteractSceneHandler> _sceneHandler;

    // Those that stand in the scene, hidden or not, and the names of all that were asked for.
    std::vector<Ref<AnimalBase>> _loadedAnimals;
    std::vector<std::string> _pendingAnimals;

    // The template of the animal that was chosen last. Others that come later are kept out of sight.
    std::string _wantedAnimal;

    // The load of its hat, which comes first: it would stand there without for a moment.
    std::uint32_t _hat = 0;

    Ref<SceneObject> _animal;
    std::size_t _toysLoaded = 0;
    std::vector<ToyType> _toysToLoad, _toysToLoadAfterAnimal;
};
