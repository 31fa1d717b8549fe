#pragma once
#include "animals/dialog_scene.h"
#include "core/events/event.h"

class AnimalBase;

// Sits on the stage where players choose an animal: its camera and its three spots. While it is there, the world is
// hidden.
class PregameSceneHandler : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDestroyed() override;
    Ref<engine::Camera> SceneCam;
    Ref<SceneObject> AnimalLocatorMain, AnimalLocatorS1, AnimalLocatorS2;
    float OrthoCamSize = 5;

private:
    bool _camScaled = false;
};

// Loads that stage with up to three animals, one in the middle and two at its sides, and lets them change places.
class PregameSceneController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDisabled() override;
    void OnDestroyed() override;

    // The first is the one in the middle. AnimalLoadedEvent comes when loadCount of them are there.
    void InitScene(std::vector<std::string> animals, int loadCount);

    // Opens the screen.
    void RevealScene();

    // The one in the middle goes to the second spot at the side, or to the first, and the one from there comes.
    void SwapAnimal(bool left);

    void TriggerMainOutro();

    // Answers whether the animal has to be loaded first. AnimalLoadedEvent then tells that it has come.
    bool SpawnNewAnimalMain(const std::string& name);

    OzmEvent<> AnimalLoadedEvent;
    Ref<engine::Camera> SceneCam() const { return _sceneHandler ? _sceneHandler->SceneCam : nullptr; }

    // The sky while the stage is shown.
    std::shared_ptr<engine::Material> SkyMaterial;

private:
    void OnStageLoaded(Ref<SceneObject> stage);
    void LoadAnimal(const std::string& name, Ref<SceneObject> spot, bool comesLater);
    void OnAnimationEnded(const std::string& animation);
    Ref<AnimalBase> GetAnimal(std::size_t index) const;

    ParkLoadData _envData;
    std::vector<std::string> _animalsToShow;
    std::vector<Ref<AnimalBase>> _animalObjects;
    int _animalLoadCount = 0, _targetLoadCount = 0;
    Ref<AnimalBase> _previousMain;
    Ref<PregameSceneHandler> _sceneHandler;
};
