#pragma once
#include "animals/animal_emotion_icons.h"
#include "animals/base_animal_animations.h"
#include "core/util/pose.h"
#include "engine/navigation/walker.h"

namespace engine {
class Renderer;
}
enum class GameState : int;

// An animal lives in the world: it strolls over the land without fog, rests, and turns to the player when it is tapped.
// Stories send it to places, where it stays; the player's state remembers them.
//     world->Animals.GetWorldAnimal("Zebra")->GoToAndStay({place, rotation}, true);
class WorldAnimalAnimations : public BaseAnimalAnimations {
public:
    ENGINE_INNER_ENUM(AnimalWorldState, IDLE, WANDER, GO_AND_STAY, BUSY)

    void Init();
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroyed() override;

    // Rests for a moment, and goes on strolling.
    void Idle();

    // Stands until it is told otherwise.
    void Stop();

    // Rests at its own place as it did before, or goes on strolling.
    void ResumeLast();

    // Is somewhere else at once. Players who see it watch it fade, and come into sight there.
    void PutTo(const PRTransform& pose);

    // Is there at once, too. An empty animation is the usual one. Written down, the place is the animal's own from now on.
    void StayAtLocation(const PRTransform& pose, std::string_view idleAnim, bool writeToPlayerState);

    // At a place by name; it can also sit on it. None is where it is.
    void StayAtLocation(const Ref<SceneObject>& locator, std::string_view idleAnim, bool parentToLocator,
                        bool writeToPlayerState);

    // Walks or runs there, or to its own place. Without one it strolls.
    void GoToAndStay(const PRTransform& pose, bool run);
    void GoToAndStay(bool run);

    // Gives its own place up.
    void ResumeWander();

    // Strolls only around a named place, also later.
    void WanderOnZone(std::string_view zoneName, float zoneRadius, bool teleport);
    void ReleaseFromZone();

    // Shows a mood, and keeps it where it stays.
    void PlayAnimForState(DialogueAnimType mood);

    // How much of it is seen. It goes on with what it does.
    void FadeTo(float alpha, float seconds);

    // A gift for the player keeps it busy until that is taken.
    void TapInteract(bool pettingDrips);

    AnimalWorldState State() const { return _state; }
    bool IsIdle() const { return _state == AnimalWorldState::IDLE; }
    bool IsBusy() const { return _state == AnimalWorldState::BUSY; }
    bool IsStaying();

    // Whether it wanders about by itself. Whom a story has sent somewhere doesn't, also when that place isn't kept.
    bool IsStrolling() const { return _isStrolling; }

private:
    void nextAction();
    void wander();
    void stay();
    void handleGameStateChanged();

    // Ends its movements, and sets out. False when no way leads anywhere.
    void Halt();
    bool WalkTo(Vector3 destination, float speed);

    // Sets out for any place where it may stroll. False when none was found.
    bool SetOut();

    void TurnTo(engine::Quaternion rotation, float seconds, engine::Callback<void()> then);
    void Rest(std::string_view idleAnim, float fadeSeconds);
    std::string_view LookFrom(engine::Quaternion rotation);
    void SavePlace(std::string_view idleAnim);

    std::optional<Vector3> getNewPosition();
    std::optional<Vector3> getPositionInZone(bool teleport = false);
    std::string Name();

    Ref<engine::Walker> _navAgent;
    AnimalWorldState _state = AnimalWorldState::IDLE;
    PRTransform _goToLoc;
    bool _isStrolling = false;

    // While it fades: its parts, and how much of each is seen in the end.
    std::vector<std::pair<Ref<engine::Renderer>, float>> _parts;
    float _alpha = 1, _wantedAlpha = 1;
    void ShowParts();
    void ForgetParts();
    Tween _fading;

    // The same while it is put elsewhere.
    float _presence = 1;
    Tween _moving;

    // What stops a walk leaves the fading alone.
    engine::Owner _fader;

    // Empty when it may go anywhere.
    std::string _currentZone;
    float _zoneRadius = 0;
};
