#pragma once
#include "board/view/creatures/sorted_model.h"
#include "core/events/event.h"

namespace engine {
class Animator;
}

// The figure of somebody who walks over the board. Its piece jumps from cell to cell with the board; the figure follows on
// foot, and shows what it feels. BoardFriend and BoardRival stand beside it and tell it what happens.
class BoardCharacterView : public SortedModel {
public:
    static constexpr std::string_view COMPANION_OBJECT_NAME = "creature", Flock = "Flock", Tortoise = "tortoise",
                                      Hare = "hare";

    void Describe(Fields& fields) override;
    void OnUpdate() override;

    // Whose figure it is, and the columns in which it starts and in which its flag stands.
    void Init(std::string_view animalName, int column, int trophyColumn);

    // Asks for Init, each time before the figure is loaded.
    OzmEvent<> SpawningEvent;

    // The figure is there, or there is none.
    OzmEvent<> SpawnedEvent;
    OzmEvent<> DespawnedEvent;

    // It has come to the end of a walk.
    OzmEvent<> AnimationCompletedEvent;

    // ------------------------------------------------------------------ Walking
    void PlayIntro();

    // It stands on this cell from now on.
    void PlayFocalShift(const Ref<class TileView>& cell);

    // Between two places of the world, after its piece has jumped there. Who is blocked only pushes.
    struct Step {
        Vector3 from, to;
        int stepsLeftInDirection = 0;
        float seconds = 0;
        bool isBlocked = false, isLast = true, isLeftOfTrophy = true;
    };
    void AnimateStep(const Step& step);
    void EndAnim(int column);
    void JumpOffBoard();

    // ------------------------------------------------------------------ Moods
    void FallAsleep();
    void WakeUp();
    void ResetSleepyTimer();
    void Poke(std::string_view sound);

    // Unless it is busy.
    void PlayInBetween(std::string_view state);
    void SetDetermined(bool isDetermined);
    void SetScaredToLose(bool isScared);
    void PositiveReact();
    void PlayShoeCollected();
    void PlayRivalAdvance(bool isScared);
    void PlayMovesPurchased();
    void PitfallIn();
    void PitfallOut();
    void Celebrate();
    void DeclareDefeat();

    // ------------------------------------------------------------------ Only the rival
    void Freeze();
    void Unfreeze();
    void SetNumSwapsUntilRivalMove(int count);
    void SetRivalReadyToWake();

    // Carries the figure. Mirrored it looks to the left.
    const Ref<SceneObject>& CreatureTransform() const { return _creature; }
    const Ref<SceneObject>& Figure() const { return _animalGo; }

private:
    // A pool hands the piece out, and takes it back.
    void OnSpawned();
    void OnDespawned();

    void Load();
    void Place(const Ref<SceneObject>& figure);
    void HidePicture();
    void Mirror(bool isMirrored);
    void SetWalk(const Step& step);
    void FlyIn();

    // These do nothing without a figure.
    void Set(std::string_view parameter, bool value);
    void Trigger(std::string_view parameter);

    // Moves the figure by such a way, in an arc.
    Tween Fly(Vector2 way, float seconds);

    Ref<engine::Animator> _thisAnimator;
    Ref<SceneObject> _creature, _animalGo;
    std::string _animalName;
    double _nextSleepyTime = 0;
    int _trophyX = 0;
    bool _initialized = false, _isStartingPositionLeftOfTrophy = true, _wasLastWalkVertical = false;

    // Keeps it from falling asleep again. A mood that lasts counts, too.
    bool _isSleeping = false;
};
