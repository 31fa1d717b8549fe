#pragma once
#include "board/view/sprite_object.h"
#include <span>

class TileView;

// How many pieces of a board are in the air. The board waits until there are none.
class FallCount : public engine::Owner {
public:
    int MovingBlockCount = 0;
};

// What falls. The board has moved the piece already and names the cells that it went through; this shows it on its way:
// straight runs grow faster, each step to the side begins anew, and at the end it lands with the speed that it has.
// Units are cells. One movement at a time: a new one ends the one before, with the squash of its landing.
class FallingBlock : public SpriteObject {
public:
    // Between the gravity of the configuration and cells per second².
    static constexpr float GravityConst = 20;

    void PoolSpawnInit() override;
    void OnUpdate() override;
    void OnDisabled() override;
    void DespawnBlock() override;
    void SetAlpha(float alpha) override;

    // Whose fall this is, and the cells on its way, where it fades in and out. An empty entry ends the fading.
    void SetFallCount(Ref<FallCount> falls) { _falls = falls; }
    void SetTileQueue(std::span<const Ref<TileView>> tiles) { _pathTiles.assign(tiles.begin(), tiles.end()); }

    // Along points of the world, of which the first is where it starts. It waits for the delay and 0.2 s for each step of
    // the offset, less the time since initTime. A fall that would never end puts the piece on its place at once.
    void FallTo(Vector3 destination, float gravity, float stepOffset, double initTime, std::span<const Vector2> points,
                float delay);

    // A hop on the spot, which nothing waits for. Answers how long it lasts: 0 while the piece falls.
    float BounceTo(float height, float accel);

    // Slides to a place in the world.
    Tween& SlideTo(Vector3 destination, float seconds);

    // Goes where a path leads, from 0 to 1.
    Tween& MoveAlong(std::function<Vector3(float)> path, float seconds);

    void EndMovement();

    bool IsMoving() const { return _isMoving; }

    // Came to the end of a fall or a hop.
    OzmEvent<> BlockLandedEvent;

    // How long it takes to cover a distance, and how fast one is after falling so far.
    static float GetFallTime(float velocity, float gravity, float distance);
    static float GetFallSpeed(float accel, float distance);

protected:
    // It hit the ground with this speed.
    virtual void BlockLanded(float speed) { (void)speed; }

    // Higher and narrower, or flat and wide. Its feet stay where they are.
    void ApplySquish(float height);

    // Out of its place for a moment, on top of all that moves it.
    void SetKnock(Vector3 offset, float degrees);

    float _currentSquishAmount = 1;
    Tween _squash;

private:
    struct FallMove {
        float height, xoff;
    };

    Vector3 Place() const;
    void SetPlace(Vector3 place);
    void AddSteps(std::span<const Vector2> points);
    bool NextFall(bool isLater, float delay);
    void StartMoving();
    void StopMoving();
    void Land(float speed);
    void SetNextTile();
    void FadeAlongPath();
    void TweenLocalToZero(float share);

    Ref<FallCount> _falls, _countedIn;
    Tween _slide;
    Vector3 _knock;

    std::vector<FallMove> _steps;
    std::size_t _nextStep = 0;
    std::vector<Ref<TileView>> _pathTiles;
    std::size_t _nextPathTile = 0;
    Ref<TileView> _nextTile;

    // The present step: where it goes, how fast it began, how long it takes, and how much of that is over. Before its
    // start that is below 0.
    Vector3 _velocity, _gravity, _moveStart, _moveDest;
    float _moveTime = 0, _moveDelta = 0;

    // The whole fall. It goes up with 1 and down with -1.
    Vector3 _startPos, _finalDest;
    float _moveDir = -1, _stepOffset = 0;
    double _initTime = 0;

    float _curAlpha = 1, _alphaLastTile = 1, _positionLastTile = 0;
    bool _isMoving = false, _isHop = false, _notifyLanding = false;
};
