#include "engine/navigation/walker.h"
#include "engine/base/clock.h"
#include "engine/scene/world.h"

namespace engine {

static const Register<Walker> walker("Walker");

static Vector2 OnMap(Vector3 place) { return {place.x, place.z}; }

void Walker::Describe(Fields& fields) {
    ENGINE_FIELDS(Speed, Acceleration, TurnSpeed, StoppingDistance, Radius, Reach);
    fields("Stop", &Walker::Stop);
}

bool Walker::GoTo(Vector3 place) {
    auto before = std::exchange(_asked, place);
    if (FindWay()) return true;
    _asked = before;
    return false;
}

// From a place beside the mesh it first walks to the mesh.
bool Walker::FindWay() {
    auto start = Navigation->Nearest(Object().Position(), Reach), end = Navigation->Nearest(_asked, Reach);
    if (!start || !end) return false;
    _mesh = Navigation->Mesh;
    _isComplete = _mesh->FindWay(OnMap(*start), OnMap(*end), _way);
    _target = {_way.back().x, 0, _way.back().y};
    _target.y = _mesh->HeightAt(_target);
    if (Distance(OnMap(*start), OnMap(Object().Position())) > 1e-3f) _way.insert(_way.begin(), OnMap(*start));
    return true;
}

void Walker::Stop() {
    _way.clear();
    _speed = 0;
    _velocity = {};
}

float Walker::DistanceLeft() const {
    float length = 0;
    Vector2 from = OnMap(Object().Position());
    for (Vector2 corner : _way) {
        length += Distance(from, corner);
        from = corner;
    }
    return length;
}

void Walker::OnUpdate() {
    if (IsWalking() && _mesh != Navigation->Mesh && !FindWay()) Stop();
    float seconds = Time->FrameTime();
    if (!IsWalking() || seconds <= 0) return;
    // It stops a little inside the stopping distance, so that whoever compares the two sees that it has arrived.
    float left = std::max(0.f, DistanceLeft() - StoppingDistance * 0.9f);
    _speed = std::min({_speed + Acceleration * seconds, Speed, std::sqrt(2 * Acceleration * left)});
    float step = _speed * seconds;
    Vector3 before = Object().Position();
    bool arrives = step >= left;
    Vector2 place = StepAlong(std::min(step, left));
    if (!arrives) place = PastOthers(place, step);
    Object().SetPosition({place.x, _mesh->HeightAt({place.x, 0, place.y}), place.y});
    Vector3 way = Object().Position() - before;
    _velocity = way / seconds;
    if (arrives) Stop();
    if (TurnSpeed <= 0 || (way.x == 0 && way.z == 0)) return;
    Vector3 angles = Object().Angles();
    float turn = DeltaAngle(angles.y, ToAngles(LookRotation({way.x, 0, way.z})).y);
    angles.y += std::clamp(turn, -TurnSpeed * seconds, TurnSpeed * seconds);
    Object().SetAngles(angles);
}

Vector2 Walker::StepAlong(float length) {
    Vector2 place = OnMap(Object().Position());
    std::size_t passed = 0;
    while (passed + 1 < _way.size() && Distance(place, _way[passed]) <= length) {
        length -= Distance(place, _way[passed]);
        place = _way[passed++];
    }
    _way.erase(_way.begin(), _way.begin() + std::ptrdiff_t(passed));
    return place + Normalized(_way[0] - place) * std::min(length, Distance(place, _way[0]));
}

// Steps aside where another one is, as long as the way ahead stays free, and never back: somebody in the way would hold it
// for ever. Close to a corner or its target it no longer gives way, or it would never arrive where somebody stands.
Vector2 Walker::PastOthers(Vector2 place, float step) const {
    Vector2 aside;
    ForAll<Walker>([&](Walker& other) {
        if (&other == this || !other.ActiveAndEnabled()) return;
        Vector2 apart = place - OnMap(other.Object().Position());
        float tooNear = Radius + other.Radius - Length(apart);
        if (tooNear <= 0) return;
        // Half away from it and half to the right, so that two who meet don't stop each other.
        Vector2 away = Normalized(apart);
        aside += (away + Vector2(away.y, -away.x)) * tooNear;
    });
    if (aside == Vector2()) return place;
    Vector2 ahead = Normalized(_way[0] - place);
    aside -= ahead * std::min(0.f, Dot(aside, ahead));
    float most = step * std::min(1.f, Distance(place, _way[0]) / (2 * Radius));
    Vector2 beside = place + Normalized(aside) * std::min(Length(aside), most);
    bool isOpen = _mesh->IsStraight(place, beside) && _mesh->IsStraight(beside, _way[0]);
    return isOpen && (!MayStray || MayStray(beside, _way[0])) ? beside : place;
}
}
