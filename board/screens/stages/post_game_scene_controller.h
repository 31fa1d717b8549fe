#pragma once
#include "animals/dialog_scene.h"

class PostgameAnimalAnimations;
namespace engine {
class Animator;
}

// The stage after a level, where the player's animal opens a box.
class PostGameSceneController : public BaseDialogSceneController {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Loads the stage and the animal, in any order.
    void InitScene();
    bool IsSceneLoaded() const { return EnvLoaded && AnimalLoaded; }

    void RevealScene();
    void AnimateIntro();
    void AnimateExit();
    void displayScene() override;

    Ref<SceneObject> PlayerAnimal;
    bool EnvLoaded = false, AnimalLoaded = false;

private:
    void LoadStage();
    void LoadAnimal();
    ParkLoadData _envData;
    Ref<engine::Animator> _cameraAnimator;
    Ref<PostgameAnimalAnimations> _animalAnims;
};
