#pragma once
#include "core/engine.h"

class WorldAnimalAnimations;
namespace engine {
class Label;
class UIRect;
}

// The menu "FeedBabyMenu": the baby dinosaur in the world gets some fish. The story goes on when it sleeps.
class FeedBabyController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void Init();
    void OnFeedPressed();

    int FishToEat = 10;

    // How long its "z"s show.
    float SecondsAsleep = 9;

    // How the camera sees the baby.
    Ref<SceneObject> WorldCamLocator;

    Ref<SceneObject> FeedButton;
    Ref<engine::Label> FishRemaining;

    // The panel of the button. It comes from below.
    Ref<engine::UIRect> Background;

private:
    void ShowButton();
    void DropFish();
    void FinishFeeding();
    void MoveBackground(float way);

    Ref<WorldAnimalAnimations> _babyDinoAnimal;
    int _fishEaten = 0;
    std::vector<Ref<SceneObject>> _fishesSpawned;
    Vector3 _cameraStartPos;
    engine::Quaternion _cameraStartRot;
};
