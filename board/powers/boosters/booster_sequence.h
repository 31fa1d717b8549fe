#pragma once
#include "core/constants/item_kinds.h"
#include "core/engine.h"
#include "core/flow/action_sequence.h"
#include "effects/effect_names.h"
#include "engine/render/renderer.h"

class EffectController;
class LevelMenu;
class TileView;
namespace engine {
class Animator;
}

// What players see of a booster: their animal leaves its place, leaps onto the cell, does the job and comes home. The
// board breaks its cells by itself, at the times that follow from the same configuration.
// A show is a chain of steps, each of which calls the next when it is over. Kinds of shows choose their steps in start().
class BoosterSequence : public Component {
public:
    void Describe(Fields& fields) override;
    void OnLateUpdate() override;

    // A show that is cut short gives back all that it has borrowed.
    void OnDestroyed() override;

    // Carries the animal, and moves it. While it does, it stands beside the show, so that the animal doesn't go with it.
    Ref<SceneObject> AnimalRoot;

    // What the animal brings. It lies on the cell until it works.
    Ref<engine::Sprite> BoosterSprite;

    // A ring around it, over all that it will take. Not every booster has one.
    Ref<SceneObject> Reach;

    Vector3 AnimalRotationOffset{0, -32, 0};

    // ------------------------------------------------------------------ The steps
    void beforeJump();
    virtual void anticipateJump();
    virtual void jumpTo();
    virtual void followThrough();
    virtual void celebrate();
    virtual void main() { _nextSequence(); }
    virtual void jumpAway();
    virtual void end();

protected:
    using Effect = Ref<EffectController>;
    using Step = void (BoosterSequence::*)();

    // Borrows the animal and starts. Without an animal the booster works all the same.
    void Begin(const Ref<TileView>& target);
    virtual void start() = 0;
    void Play(BoosterType type, std::initializer_list<Step> steps);

    // The same for shows that no button begins.
    void Play(std::initializer_list<Step> steps);
    void _nextSequence() { _actionSequence.Next(); }
    void NextAfter(float seconds) {
        After(seconds, [this] { _nextSequence(); });
    }

    void CelebrateFor(float seconds);
    void playAnimation(std::string_view name, float duration);
    float getAnimDuration(std::string_view name) const;

    // How long it crouches before and after a hop of that duration. Without a clip it doesn't.
    float Anticipation(float duration) const;
    void CreateLandingImpactEffect(EffectId landing, Vector3 place, float intensityFactor, float durationFactor,
                                   bool cameraShake);

    // An effect may be none. Those that a show keeps don't come from a pool, and are its own to destroy.
    static void Destroy(Effect& effect);

    // What the animal draws behind it lies behind its figure, and stays on the board when it has gone on.
    static Effect SpawnBehind(EffectId id, const Ref<SceneObject>& figure);
    static void LeaveBehind(const Effect& effect, const Ref<SceneObject>& to, int order);

    // The booster lies down on its cell.
    void ShowBooster();
    void HideBooster();
    static void HideBacker();

    // Figures stand on their feet, at the lower edge of a cell. Near the top of the screen they stand lower, so that they
    // are seen: in the highest row what they bring lies on their head.
    static Vector3 Standing(Vector3 cell);

    // As high as its feet may be while its head is still on the screen.
    static float Highest();

    // In front of all that stands on the board.
    static float BoosterDepth();

    // Off the board, to the side where the animal lives.
    static constexpr Vector2 WayHome{-14, 205};

    // Up and down again on the spot.
    void Hop(float height, float seconds, float delay);

    Ref<SceneObject> _animal;

    // Of the animal.
    Ref<SceneObject> _shadow;
    Ref<engine::Animator> _thisAnimation;
    Ref<TileView> _targetTile;
    Vector3 _targetPosition;

    // How far the carrier is above the ground, where the shadow stays.
    float _height = 0;

    // Glows on the cell until the booster works.
    Effect _chargeEffect;

    // The booster may burst under the animal as it leaps.
    void LeapAway(float seconds);

    // On that leap, from 0 to 1. It leaves at the side, in one piece.
    virtual void FlyAway(Vector3 from, float time);
    void BurstAndLeapAway(float seconds);

private:
    void TakeAnimal();
    void ReturnAnimal();
    void FetchBooster();
    void SetTrailPlaying(bool isPlaying);

    Ref<LevelMenu> _inGameMenu;
    ActionSequence _actionSequence;

    // On the button of the booster.
    Ref<SceneObject> _boosterIcon;

    Effect _boosterTrail;
    Vector3 _boosterSize{1, 1, 1};

    bool _hasReturned = false;
};

// Breaks one piece.
class BoosterSingleSequence : public BoosterSequence {
public:
    void Init(const Ref<TileView>& targetTile) { Begin(targetTile); }
    void main() override;
    void jumpAway() override;
    void end() override;

protected:
    void start() override;
};

// Breaks what lies around the cell, too.
class BoosterBombSequence : public BoosterSingleSequence {
protected:
    void start() override;
};
