#pragma once
#include "core/engine.h"

class PettingDripController;
namespace engine {
class Canvas;
class UIRect;
}

// Shows for the first time that animals and mended places have presents. The camera flies to one, which then stands above
// the dark, and only a touch on it goes on. Until then the map and its buttons are locked; they never stay so when the
// panel doesn't come, when whoever it points at goes, or when something else opens. The component stands on the panels.
//     FTUEPettingDrips::PlayTutorial(drip);
class FTUEPettingDrips : public Component {
public:
    static void PlayTutorial(const Ref<PettingDripController>& controller);
    static bool CheckTutorialCompleted(const PettingDripController& controller);

    // The player has the present.
    static void EndTutorial();

    // From the camera's flight on.
    static bool IsRunning();

    // Drawn with who is pointed at, so above it. It goes with the tutorial.
    Ref<SceneObject> ForegroundCanvasObject;

    // A button in there, which stays over the coin, or over the animal.
    Ref<engine::UIRect> Target;

    // The way from an animal's feet to where it is petted.
    Vector3 Offset;

    void TargetPressed();

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroyed() override;

private:
    static void CenterCamera(Vector3 position, bool zoom);
    static void ElevateCamera();
    static void ShowPanel();
    static void MoveToForeground(const std::vector<Ref<SceneObject>>& objects);
    static void CreateForegroundCamera();
    static void ReturnToNormalLayer();
    void AlignForegroundCanvas();
};
