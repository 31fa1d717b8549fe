/*
 * Moves a piece step by step under gravity. FallTo turns the points of a path into steps, NextFall
 * gives each step its start, speed and duration, and OnUpdate places the piece by the time spent
 * in it, until no step is left and Land reports the end. A hop runs on the same clock but moves
 * only the child picture, while slides are left to tweens. StartMoving and StopMoving keep the
 * shared count of falling pieces in balance, so a fall has to end through StopMoving.
 */
#include "board/view/falling_block.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/tile_model.h"
#include "board/view/tile_view.h"
#include "core/log/log.h"
#include <cmath>

static const Register<FallingBlock> registered("FallingBlock");

// ---------------------------------------------------------------------- Beginnings and ends

void FallingBlock::PoolSpawnInit() {
    SpriteObject::PoolSpawnInit();
    _isMoving = _isHop = false;
    _moveTime = 0;
    _currentSquishAmount = 1;
    _knock = {};
    _nextTile = nullptr;
}

void FallingBlock::OnDisabled() {
    StopMoving();
    SpriteObject::OnDisabled();
}

void FallingBlock::DespawnBlock() {
    if (_despawned) return;
    // The tweens go first, so that none moves the object after it has been given back.
    engine::CancelTweens(&Object());
    engine::CancelTweens(_localTransform);
    engine::CancelTweens(_childTransform);
    StopMoving();
    SpriteObject::DespawnBlock();
}

void FallingBlock::EndMovement() {
    // A fall that is cut off jumps to its destination here, so a slide begun in mid-fall starts
    // from where that fall would have ended.
    StopMoving();
    _slide.Cancel();
    _squash.Cancel();
    ApplySquish(1);
}

Tween& FallingBlock::SlideTo(Vector3 destination, float seconds) {
    EndMovement();
    return _slide = engine::Move(&Object(), destination, seconds);
}

Tween& FallingBlock::MoveAlong(std::function<Vector3(float)> path, float seconds) {
    EndMovement();
    return _slide = engine::Schedule->Value(&Object(), 0.f, 1.f, seconds, [this, path = std::move(path)](float share) {
        Object().SetPosition(path(share));
    });
}

void FallingBlock::StartMoving() {
    if (_isMoving) return Log::Warning(this, "Piece attempted to move while already moving.");
    _isMoving = true;
    if (_isHop) return;
    // Remembers which count was raised, since SetFallCount may put another in _falls before this
    // fall is over.
    _countedIn = _falls;
    if (_countedIn) _countedIn->MovingBlockCount++;
}

void FallingBlock::StopMoving() {
    // The flag is cleared at once, so a second call does nothing and a fall is taken off the count
    // only once.
    if (!std::exchange(_isMoving, false)) return;
    _moveTime = 0;
    // It may have been fading in.
    SetAlpha(1);
    if (!_isHop) {
        if (_countedIn) _countedIn->MovingBlockCount = std::max(0, _countedIn->MovingBlockCount - 1);
        _countedIn = nullptr;
        SetPlace(_finalDest);
        TweenLocalToZero(1);
    }
    _velocity = {};
    if (_childTransform) _childTransform->SetLocalRotation({});
}

void FallingBlock::Land(float speed) {
    // Stops first, so that whoever hears of the landing finds the piece at rest and can start its
    // next movement.
    StopMoving();
    if (_notifyLanding) BlockLanded(speed);
    BlockLandedEvent.Invoke();
}

// A hop moves only the picture.
Vector3 FallingBlock::Place() const { return _isHop ? _childTransform->LocalPosition() : Object().Position(); }
void FallingBlock::SetPlace(Vector3 place) {
    if (_isHop)
        _childTransform->SetLocalPosition(place);
    else
        Object().SetPosition(place);
}

// ---------------------------------------------------------------------- The fall

void FallingBlock::FallTo(Vector3 destination, float gravity, float stepOffset, double initTime,
                          std::span<const Vector2> points, float delay) {
    EndMovement();
    _isHop = false;
    _startPos = points.empty() ? Object().Position() : Vector3(points[0].x, points[0].y, Object().Position().z);
    SetPlace(_startPos);
    _stepOffset = stepOffset;
    _initTime = initTime;
    _finalDest = destination;
    _moveDir = destination.y < _startPos.y ? -1 : 1;
    // Gravity gets the sign of the direction, as the heights of the steps do. Their quotient is
    // then positive for falls up and down alike.
    _gravity = {0, gravity * GravityConst * _moveDir, 0};
    AddSteps(points);
    // SetNextTile keeps the old cell when the path has no further one, so the cell of an earlier
    // fall must be cleared here. Entry 0 of the path is passed over.
    _nextTile = nullptr;
    _nextPathTile = 1;
    SetNextTile();
    bool hasStep = NextFall(false, delay);
    // Fewer than two points give no step, and a gravity of 0 gives an endless time. Both put the
    // piece on its place without reporting a landing.
    if (hasStep && _moveTime > 0 && std::isfinite(_moveTime)) return StartMoving();
    _moveTime = 0;
    SetPlace(_finalDest);
    SetAlpha(1);
}

// Straight cells make one step, each cell to the side makes its own.
void FallingBlock::AddSteps(std::span<const Vector2> points) {
    _steps.clear();
    _nextStep = 0;
    int straight = 0;
    auto addStraight = [&] {
        if (straight) _steps.push_back({float(std::exchange(straight, 0)) * _moveDir, 0});
    };
    // Down through (2, 5), (2, 4), (2, 3) and (3, 2) the steps are {-2, 0} and {-1, 1}. Heights
    // come from counting points, not from their y, so neighbouring points must lie one row apart.
    for (std::size_t i = 1; i < points.size(); i++) {
        float aside = points[i].x - points[i - 1].x;
        if (aside == 0) {
            straight++;
        } else {
            addStraight();
            _steps.push_back({_moveDir, aside});
        }
    }
    addStraight();
}

// The first step starts from rest. Each later one goes on with the speed of the one before when it follows a slide, and
// else begins with a small hop.
bool FallingBlock::NextFall(bool isLater, float delay) {
    // Both values are used up here: the offset delays the first step alone, and OnUpdate sets the
    // time anew before each later one.
    float offset = std::exchange(_stepOffset, 0.f);
    double since = std::exchange(_initTime, 0.);
    if (_nextStep == _steps.size()) return false;
    auto [height, aside] = _steps[_nextStep++];
    _moveStart = Place();
    _moveDest = _moveStart + Vector3(aside, height, 0);
    float speed = BoardUtil::GetGameBoardSpeed();
    if (isLater) {
        auto& config = BoardConfig::instance();
        // The hop rises by BounceAmount against the fall: with 0.05 and a gravity of 40 the root
        // is 0.05 s and the speed 2 cells per second.
        if (aside == 0 && _velocity.x != 0)
            _velocity.x = 0;
        else
            _velocity = _gravity * -std::sqrt(std::max(0.f, config.BounceAmount * _moveDir / (0.5f * _gravity.y)));
        if (aside != 0) _velocity.y += config.SideFallVelocity * _moveDir * speed;
        _moveTime = GetFallTime(_velocity.y, _gravity.y, height);
    } else {
        _velocity = {};
        _moveTime = std::sqrt(height / (0.5f * _gravity.y));
    }
    // The speed to the side is constant and chosen so that the piece arrives there just when it
    // has covered the height.
    if (aside != 0 && _moveTime != 0) _velocity.x = aside / _moveTime;
    _notifyLanding = true;
    // With an offset of 2, a speed of 1 and a delay of 0.1 s the clock starts at -0.5, and the
    // piece waits until it passes 0.
    _moveDelta = -0.2f * offset / speed - delay;
    if (since != 0) _moveDelta += float(engine::Time->GameTime() - since);
    return true;
}

void FallingBlock::OnUpdate() {
    if (!_isMoving) return;
    _moveDelta += engine::Time->FrameTime();
    if (_moveDelta >= _moveTime) {
        // What is over of this step counts for the next.
        _initTime = engine::Time->GameTime() - double(_moveDelta - _moveTime);
        // The speed at the end of the step, which a straight run after a slide carries on and Land
        // reports.
        _velocity.y += _moveTime * _gravity.y;
        _moveTime = 0;
        SetPlace(_moveDest);
        float speed = std::abs(_velocity.y);
        if (!NextFall(true, 0)) Land(speed);
    }
    // Asked again, because the landing above may have ended the movement.
    if (_isMoving) {
        if (_moveDelta > 0) SetPlace(_moveStart + _velocity * _moveDelta + _gravity * (0.5f * _moveDelta * _moveDelta));
        if (!_isHop) {
            // The faster it falls, the longer it gets.
            ApplySquish(1 + 0.055f - 0.008f * (_velocity.y + _gravity.y * _moveDelta));
            TweenLocalToZero(std::min(1.f, 5 * engine::Time->FrameTime()));
        }
    }
    if (!_isHop && _nextTile) FadeAlongPath();
}

float FallingBlock::GetFallTime(float velocity, float gravity, float distance) {
    if (gravity == 0) return 0;
    // Solves distance = velocity * t + gravity * t² / 2 for the later time. With 2, -40 and -1
    // that is sqrt(0.0025 + 0.05) + 0.05 = 0.279 s. A distance that is never reached gives 0.
    float square = velocity * velocity / (gravity * gravity) + 2 * distance / gravity;
    return square < 0 ? 0 : std::sqrt(square) - velocity / gravity;
}
float FallingBlock::GetFallSpeed(float accel, float distance) { return GetFallTime(0, accel, distance) * accel; }

float FallingBlock::BounceTo(float height, float accel) {
    if (!_childSprite || (_isMoving && !_isHop)) return 0;
    StopMoving();
    _isHop = true;
    _notifyLanding = false;
    // With no steps left, the end of the hop leads straight to Land.
    _steps.clear();
    _nextStep = 0;
    _moveStart = _childTransform->LocalPosition();
    _moveDest = _finalDest = {0, 0, _moveStart.z};
    // The top is reached after half the time: a height of 0.2 with a pull of 40 takes 0.1 s up and
    // 0.2 s in all.
    float pull = accel * GravityConst, half = std::sqrt(height / (0.5f * pull));
    _gravity = {0, -pull, 0};
    _velocity = {0, pull * half, 0};
    _moveDelta = 0;
    _moveTime = 2 * half;
    StartMoving();
    return _moveTime;
}

// ---------------------------------------------------------------------- How it looks on its way

void FallingBlock::SetAlpha(float alpha) {
    SpriteObject::SetAlpha(alpha);
    _curAlpha = alpha;
}

void FallingBlock::SetNextTile() {
    if (_nextPathTile < _pathTiles.size()) _nextTile = _pathTiles[_nextPathTile++];
    _alphaLastTile = _curAlpha;
    _positionLastTile = Object().Position().y;
}

// A new piece fades in over its first cell. What passes through a hole in the board fades out until the middle of it.
void FallingBlock::FadeAlongPath() {
    float y = Object().Position().y, tileY = _nextTile->Object().Position().y;
    // Multiplying by the direction makes this true once the middle of the cell is reached, whether
    // the piece goes up or down.
    if ((y - tileY) * _moveDir >= 0) SetNextTile();
    if (!_nextTile) return;
    tileY = _nextTile->Object().Position().y;
    auto* tile = _nextTile->MyTileModel();
    if (tile && tile->IsEmptyBlock() && _isMoving) {
        float way = tileY - _positionLastTile;
        // From 5 to a hole at 4, a piece at 4.6 has 0.4 of the way behind it and an alpha of 1 -
        // 0.4 = 0.6.
        SetAlpha(way == 0 ? 0 : std::max(0.f, _alphaLastTile - (y - _positionLastTile) / way));
    } else if (_curAlpha < 1) {
        float fallen = (y - _startPos.y) * _moveDir;
        if (fallen > 0) SetAlpha(std::min(1.f, fallen));
    }
}

void FallingBlock::ApplySquish(float height) {
    _currentSquishAmount = height;
    if (!_localTransform) return;
    // Width times height stays 1: a height of 0.8 gives a width of 1.25, and the shift of -0.1
    // keeps the lower edge at -0.5.
    _localTransform->SetLocalScale({height == 0 ? 1 : 1 / height, height, 1});
    _localTransform->SetLocalPosition(_knock + Vector3(0, -0.5f * (1 - height), 0));
}

void FallingBlock::SetKnock(Vector3 offset, float degrees) {
    _knock = offset;
    // Applies the present squash again, since knock and squash share one position.
    ApplySquish(_currentSquishAmount);
    if (_localTransform) _localTransform->SetLocalAngles({0, 0, degrees});
}

// Brings the picture nearer to the middle of its object by a share of the way.
void FallingBlock::TweenLocalToZero(float share) {
    if (!_childTransform) return;
    Vector3 place = _childTransform->LocalPosition();
    _childTransform->SetLocalPosition({place.x * (1 - share), place.y * (1 - share), place.z});
}
