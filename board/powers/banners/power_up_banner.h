#pragma once
#include "core/engine.h"
#include "effects/effect_names.h"

struct AnimalData;
class EffectController;
class PurchaseMenuGamePieceController;
class StandingPicture;
namespace engine {
class Animator;
class Image;
}

// Shows in the window that sells a booster what it does: the player's animal uses it on a small board, again and again.
// It begins by itself when it becomes active. What it starts ends with it.
class PowerUpBannerController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override { Init(); }

    // Carries the animal, and its size.
    Ref<SceneObject> AnimalRoot;

    // Comes when nobody knows the player's own animal.
    std::string DefaultAnimalName;

    // Takes on another colour while the show runs.
    Ref<engine::Image> Background;
    Color BackgroundTint;

protected:
    // Begins when the animal has come.
    virtual void PlayAnimation();

    // One show. Answers after how many seconds its pieces are back.
    virtual float PlaySequence() { return 0; }

    // Blends the background from one colour to the other.
    void TintBackground(Color color1, Color color2, float delay);
    Color BackgroundNow() const;

    // What the animal draws behind it lies behind its figure, at a place measured from its feet.
    Ref<EffectController> SpawnBehindAnimal(EffectId id, Vector3 place) const;

    Ref<SceneObject> _animal;
    Ref<engine::Animator> _thisAnimation;

    // Turns the drawn animal around itself.
    Ref<StandingPicture> _figure;

private:
    void Init();
    void AnimalLoaded(const Ref<SceneObject>& animal, const AnimalData* data);
};

// The animal itself is the booster, and stands ready.
class MeterPowerUpBannerController : public PowerUpBannerController {
    void PlayAnimation() override { _animal->SetActive(true); }
};

// One leap of the animal: how long it takes and how high it is, how large the animal is before and after it, and how wide
// the band becomes that it draws.
struct SinglePowerupBannerJumpData {
    float jumpDuration = 0, jumpHeight = 0, startScale = 1, endScale = 1, trailWidth = 0;
    void Describe(Fields& fields);
};

// A banner in which the animal leaps from place to place.
class JumpingPowerUpBanner : public PowerUpBannerController {
protected:
    // To a place in the world. On the ground before and after it, it gathers itself.
    void JumpAnimal(Vector3 destPos, float duration, float height, float delay, bool renderTrail, float trailEndWidth);

    // The share of a leap for which it stands on the ground at either end.
    float ShareOnTheGround() const;

    void DestroyTrailEffects();
    virtual EffectId TrailEffect() const { return EffectId::BoosterSingleTrailEffect; }

private:
    void CreateTrailEffect(float delay, float duration, float trailEndWidth);

    // Those of the show that runs.
    std::vector<Ref<EffectController>> _trailEffects;
};

// The animal leaps onto a piece, turns around on it for joy, and leaves it to break.
class SinglePowerUpBannerController : public JumpingPowerUpBanner {
public:
    void Describe(Fields& fields) override;

    // How the animal stands.
    Vector3 LeftRotation;

    // Where it comes from and goes to, both beside the board, and where the piece is.
    Ref<SceneObject> StartLocator, EndLocator, GamePieceLocator;

    SinglePowerupBannerJumpData JumpToData, JumpOffData;
    float CelebrationDuration = 0.5f, CelebrationJumpHeight = 0.75f;
    Ref<PurchaseMenuGamePieceController> GamePiece;

protected:
    using Pieces = std::vector<Ref<PurchaseMenuGamePieceController>>;
    float PlaySequence() override;

    // What breaks.
    virtual Pieces FindPieces() const;
    virtual bool HasTarget() const { return GamePieceLocator && GamePiece; }
    virtual void Burst(float /*delay*/) {}

private:
    // Each answers how long it takes.
    float jumpToPiece();
    float celebrateOnPiece(float length, float delay);
    float jumpOffScreen(float delay);
};

// The same with all that lies around the cell, and a burst.
class BombPowerUpBannerController : public SinglePowerUpBannerController {
public:
    void Describe(Fields& fields) override;

    // All pieces below it break.
    Ref<SceneObject> GamePieces;
    Ref<EffectController> BombEffect;

protected:
    Pieces FindPieces() const override;
    bool HasTarget() const override { return bool(GamePieceLocator); }
    void Burst(float delay) override;
};
