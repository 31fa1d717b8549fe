/*
 * Takes apart the shared state of a visit, names the templates of toys, and finds what a finger
 * touches. A touch becomes a ray, either from CameraManager or from its interface camera, and one
 * common test tries it on a collider. Scene camera and canvas are reached through the controller's
 * instance, so both are none while there is no controller.
 */
#include "animals/care/animal_interact_manager.h"
#include "animals/care/animal_fetch_ball_cursor.h"
#include "animals/care/animal_interact_controller.h"
#include "animals/care/animal_scrubbing_bubble.h"
#include "animals/care/interact_animal_animations.h"
#include "animals/care/interact_animal_particles.h"
#include "animals/care/toy_animations.h"
#include "animals/care/washing_tools.h"
#include "board/powers/animals/animal_hi_res.h"
#include "engine/ui/ui_rect.h"
#include "services/input_controller.h"
#include "ui/camera_manager.h"
#include "ui/transition_manager.h"

namespace AnimalInteractManager {

// Destroys the whole object on which the component sits, not just the component.
template <class T> static void Drop(Ref<T>& component) {
    if (component) engine::Destroy(&component->Object());
    component = nullptr;
}

// Foam hangs on the animal's head, so it goes before the animal. Each list is emptied before its
// bubbles are destroyed, so a change to the shared lists meanwhile can't disturb the loop.
void Visit::ClearRefs() {
    for (auto* object : {&BasicCursor, &WashingSponge, &RinseCloudObject})
        if (auto gone = std::exchange(*object, nullptr)) engine::Destroy(gone);
    for (auto* bubbles : {&BubblesOnAnimal, &InactiveBubbles})
        for (auto& bubble : std::exchange(*bubbles, {})) Drop(bubble);
    Drop(FetchBallCursor);
    Drop(BubbleAnim);
    Drop(SkateboardAnim);
    Drop(BallAnim);
    Drop(AnimalObject);
    // The component went with RinseCloudObject, so only the reference is left to clear. The same
    // holds for InteractView and InteractParticles, which sit on the animal.
    RinseCloud = nullptr;
    ScrubbingBubblesPrefab = nullptr;
    MainAnimalData = nullptr;
    InteractView = nullptr;
    InteractParticles = nullptr;
}
}

std::string AnimalInteractUtil::GetToyPrefabName(AnimalInteractManager::ToyType toy) {
    using enum AnimalInteractManager::ToyType;
    switch (toy) {
    case Bubbles: return "PfBubbles.prefab";
    case Skateboard: return "PfSkateboard.prefab";
    case BallCursor: return "PfBallCursor.prefab";
    case BallToy: return "PfBallToy.prefab";
    case Sponge: return "AnimalScrubbingBrush.prefab";
    case RinseCloud: return "AnimalRinsingCloud.prefab";
    // Has no extension, because LoadScrubbingBubbles puts a folder before it and loads it through
    // Resources instead of AssetLoader.
    case ScrubBubble: return "AnimalScrubbingBubble";
    case DressUp: return "OutfitButton";
    case Drink: return "PfEnergyDrink.prefab";
    default: return "InteractCursor.prefab";
    }
}

Ref<engine::Camera> AnimalInteractUtil::SceneCamera() {
    auto controller = AnimalInteractController::instance();
    return controller && controller->InteractSceneLoader ? controller->InteractSceneLoader->SceneCam() : nullptr;
}

// ---------------------------------------------------------------------- Fingers

static bool IsHit(const engine::Ray& ray, const Ref<engine::Collider>& target, Vector3& point) {
    constexpr float reach = 100;
    engine::RayHit hit{.distance = reach};
    if (!target || !target->ActiveAndEnabled() || !target->IsHit(ray, hit)) return false;
    // Written only on a hit. From origin (0, 0, 0) along (0, 0, 1) with distance 7 it becomes (0,
    // 0, 7).
    point = ray.origin + ray.direction * hit.distance;
    return true;
}

bool AnimalInteractUtil::IsTapped() { return InputController::Now->TapDown && !TransitionManager::HasTransition(); }

bool AnimalInteractUtil::IsUserTouchingObject(const Ref<engine::Collider>& target, Vector3& point) {
    point = {};
    auto input = InputController::instance();
    // The room moves while leaves still cover it.
    if (!input || !InputController::Now->TouchCount || TransitionManager::HasTransition()) return false;
    return IsHit(CameraManager->ScreenToRay(input->GetTouchPosition(true)), target, point);
}

// Unlike the test for the scene, this one also answers during a transition, and the place of the
// hit is dropped.
bool AnimalInteractUtil::IsUserTouchingUIObject(const Ref<engine::Collider>& target) {
    auto input = InputController::instance();
    auto camera = CameraManager->GetUICamera();
    Vector3 point;
    return input && camera && InputController::Now->TouchCount &&
           IsHit(camera->ScreenToRay(input->GetTouchPosition(false)), target, point);
}

std::optional<Vector3> AnimalInteractUtil::CanvasPlaceOf(Vector2 pixel, Vector2 offset) {
    auto controller = AnimalInteractController::instance();
    auto rect = controller ? controller->CanvasRect : nullptr;
    auto place = rect ? rect->PointAt(pixel, CameraManager->GetUICamera()) : std::nullopt;
    if (!place) return {};
    // The offset is added in units of the canvas, before the change to world space, so it scales
    // with the canvas. A finger at (100, 50) with offset (0, 20) gives the local point (100, 70,
    // 0).
    return rect->Object().ToWorld(Vector3(place->x + offset.x, place->y + offset.y, 0));
}
