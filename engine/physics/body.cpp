#include "engine/physics/body.h"
#include "engine/base/clock.h"
#include "engine/scene/frame.h"
#include "engine/scene/world.h"

namespace engine {

namespace {

const Register<Body> body("Body");
const Register<Hinge> hinge("Hinge");
const Register<Spring> spring("Spring");

const FrameStep moveBodies(Phase::Start, 200, [] {
    float seconds = Time->FrameTime();
    if (seconds <= 0) return;
    ForAll<Body>([&](Body& body) {
        if (body.ActiveAndEnabled() && !body.Doomed()) body.Move(seconds);
    });
});

// A frame is reckoned in steps of about this length, so that frames of different lengths lead to the same place.
constexpr float stepLength = 1.f / 240;

int StepsIn(float seconds) { return std::clamp(RoundUp(seconds / stepLength - 0.01f), 1, 1000); }

// The enabled component of that class beside a body, or null.
template <class T> const T* Beside(const Body& body) {
    auto found = body.Object().Find<T>();
    return found && found->Enabled() ? found.Get() : nullptr;
}

}

void Body::Describe(Fields& fields) { ENGINE_FIELDS(Mass, Drag, UseGravity, Center, Velocity); }
void Hinge::Describe(Fields& fields) { ENGINE_FIELDS(Anchor, Axis); }
void Spring::Describe(Fields& fields) { ENGINE_FIELDS(From, Length, Strength, Damping); }

void Body::AddImpulse(Vector3 impulse) { Velocity += impulse / std::max(Mass, 1e-3f); }
void Body::AddForce(Vector3 force) {
    AddImpulse(force * (CurrentPhase() == Phase::FixedSteps ? Time->FixedStep() : Time->FrameTime()));
}

Vector3 Spring::ForceOn(const Body& body, Vector3 center) const {
    if (!From) return {};
    Vector3 away = center - From->Position();
    Vector3 direction = Normalized(away);
    // Stiffer than this, it would throw the body further with each step.
    float stiffest = std::max(body.Mass, 1e-3f) / stepLength;
    float strength = std::clamp(Strength, 0.f, stiffest / stepLength), damping = std::clamp(Damping, 0.f, stiffest);
    return direction *
           (strength * (Length - Distance(center, From->Position())) - damping * Dot(body.Velocity, direction));
}

Vector3 Body::Acceleration(Vector3 center, const Spring* spring) const {
    Vector3 sum = UseGravity ? Physics->Gravity : Vector3();
    if (spring) sum += spring->ForceOn(*this, center) / std::max(Mass, 1e-3f);
    return sum;
}

void Body::Move(float seconds) {
    auto* spring = Beside<Spring>(*this);
    if (auto* hinge = Beside<Hinge>(*this))
        Swing(*hinge, spring, seconds);
    else
        Fly(spring, seconds);
    if (Drag > 0) Velocity = Velocity * std::exp(-Drag * seconds);
}

// Half of the change in speed comes before each step and half after it: then a swing neither grows nor dies by itself.
void Body::Fly(const Spring* spring, float seconds) {
    Vector3 begin = Object().ToWorld(Center), center = begin;
    int steps = StepsIn(seconds);
    float step = seconds / float(steps);
    for (int i = 0; i < steps; i++) {
        Velocity += Acceleration(center, spring) * (step / 2);
        center += Velocity * step;
        Velocity += Acceleration(center, spring) * (step / 2);
    }
    Object().SetPosition(Object().Position() + center - begin);
}

void Body::Swing(const Hinge& hinge, const Spring* spring, float seconds) {
    SceneObject& object = Object();
    Vector3 pin = object.ToWorld(hinge.Anchor), center = object.ToWorld(Center);
    Vector3 axis = Normalized(object.Rotation() * hinge.Axis);
    // From the axis to the weight.
    Vector3 arm = center - pin;
    arm -= axis * Dot(axis, arm);
    float square = Dot(arm, arm);
    if (square < 1e-8f) {
        Velocity = {};
        return;
    }
    // In radians per second, and radians since the frame began.
    float speed = Dot(axis, Cross(arm, Velocity)) / square, turned = 0;
    auto push = [&] {
        Vector3 now = AngleAxis(turned * 180 / Pi, axis) * arm;
        Velocity = Cross(axis, now) * speed;
        return Dot(axis, Cross(now, Acceleration(center - arm + now, spring))) / square;
    };
    int steps = StepsIn(seconds);
    float step = seconds / float(steps);
    for (int i = 0; i < steps; i++) {
        speed += push() * step / 2;
        turned += speed * step;
        speed += push() * step / 2;
    }
    Quaternion turn = AngleAxis(turned * 180 / Pi, axis);
    Velocity = Cross(axis, turn * arm) * speed;
    Vector3 place = object.Position();
    object.SetRotation(turn * object.Rotation());
    object.SetPosition(pin + turn * (place - pin));
}
}
