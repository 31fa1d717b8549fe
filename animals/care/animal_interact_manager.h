#pragma once
#include "animals/animal_visit.h"
#include "core/events/event.h"
#include "engine/render/camera.h"
#include <optional>

class AnimalBase;
class AnimalFetchBallCursor;
class AnimalRinsingCloud;
class AnimalScrubbingBubble;
class BallToyAnimations;
class BubbleToyAnimation;
class InteractAnimalAnimations;
class InteractAnimalParticles;
class SkateboardToyAnimation;
struct AnimalData;
struct OutfitData;
namespace engine {
class Collider;
}

// What the parts of a visit to an animal share: the animal, the toys, and the events by which they speak.
//     AnimalInteractManager::Now->InteractView->Scrub();
namespace AnimalInteractManager {

// The steps of a visit, each a state on GameManager->AnimalInteractFSM.
ENGINE_ENUM(InteractStateType, Scrubbing, Rinsing, Closing, QuickClose, WashingEnd, Bubbles, Skateboard, Ball, Feeding,
            DressUp, Drinking, Collections)
ENGINE_ENUM(InteractActionType, Close, UpdateCursor)
ENGINE_ENUM(ToyType, Bubbles, Skateboard, BallCursor, BallToy, Sponge, BasicCursor, RinseCloud, ScrubBubble, DressUp,
            Drink)

// With so many bubbles the animal is covered, with so few it is rinsed. There are no more than BUBBLES_TO_SPAWN.
constexpr std::size_t MIN_COVERAGE_FOR_COMPLETION = 45, MIN_COVERAGE_FOR_RINSING = 15;
constexpr int BUBBLES_TO_SPAWN = 80;

// Seconds for which the animal must be touched before anything happens. Shorter ones are taps.
constexpr float CURSOR_DELAY = 0.25f;

struct Visit {
    using Object = Ref<SceneObject>;

    // ------------------------------------------------------------------ The animal
    const AnimalData* MainAnimalData = nullptr;
    Ref<AnimalBase> AnimalObject;
    Ref<InteractAnimalAnimations> InteractView;
    Ref<InteractAnimalParticles> InteractParticles;

    // ------------------------------------------------------------------ Toys. Each visit has its own, and none of the others
    Object BasicCursor, WashingSponge, RinseCloudObject;
    Ref<AnimalRinsingCloud> RinseCloud;
    Ref<AnimalFetchBallCursor> FetchBallCursor;
    Ref<BubbleToyAnimation> BubbleAnim;
    Ref<BallToyAnimations> BallAnim;
    Ref<SkateboardToyAnimation> SkateboardAnim;

    // Foam: what lies on the animal, and what waits to be used, the next one last.
    std::shared_ptr<Template> ScrubbingBubblesPrefab;
    std::vector<Ref<AnimalScrubbingBubble>> BubblesOnAnimal, InactiveBubbles;

    // How much of the drink has been poured, from 0 to 1.
    float Poured = 0;

    // ------------------------------------------------------------------ Events
    OzmEvent<InteractStateType> EnteredInteractionStateEvent, ExitedInteractionStateEvent;

    // Everything is there, and the screen opens.
    OzmEvent<InteractStateType> SceneRevealedEvent;

    OzmEvent<const OutfitData*> AnimalOutfitSelectedEvent;

    // Another figure is wanted, by its template, and it stands there.
    OzmEvent<std::string> ReloadAnimalEvent;
    OzmEvent<> AnimalReloadedEvent;

    OzmEvent<> SkipInteractionEvent, SkateboardActivatedEvent, DrinkPourStartedEvent, DrinkPourEndedEvent,
        FinishedDrinkEvent;

    // Destroys the animal and all toys. The events stay.
    void ClearRefs();
};
inline constinit engine::Global<Visit> Now;
}

// How fingers reach what stands in the scene of a visit.
namespace AnimalInteractUtil {

// The template of a toy.
std::string GetToyPrefabName(AnimalInteractManager::ToyType toy);

// None while there is no such scene.
Ref<engine::Camera> SceneCamera();

// Whether a finger has just come down on what the player sees, and not on the leaves before it.
bool IsTapped();

// Whether the present touch is on a collider of the scene, and where.
bool IsUserTouchingObject(const Ref<engine::Collider>& target, Vector3& point);

// The same for what the camera of the interface sees.
bool IsUserTouchingUIObject(const Ref<engine::Collider>& target);

// The place of the finger on the canvas of the visit, which is where things that follow it stand. None without one.
std::optional<Vector3> CanvasPlaceOf(Vector2 pixel, Vector2 offset = {});
}
