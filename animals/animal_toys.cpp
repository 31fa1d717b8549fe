/*
 * Four small components that share no state, each registered under its own name at start-up. One
 * shows an animal's head and draws its string between spring and head, one feeds an offset to an
 * animator, one copies the place of another object, and one swings its object between two poses.
 * Init of the hanging head has to be called with an animal's name; the others run on their fields
 * and the engine's callbacks alone.
 */
#include "app/config/animals/animal_config.h"
#include "engine/animation/animator.h"
#include "engine/physics/body.h"
#include "engine/render/line.h"
#include "engine/render/renderer.h"

// Small touches for figures and what hangs about them. Only templates name them.
namespace {

// The head of an animal that hangs from a spring by a string.
class AnimalDangly : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(AnimalSpriteRenderer, SpringJointObj, LineRenderer, Impulse);
        fields("Init", &AnimalDangly::Init);
    }
    // An unknown animal or a missing sprite changes nothing. The push is a random one between
    // -Impulse and Impulse along the head's own x axis, turned into the world by its rotation.
    void Init(const std::string& animalName) {
        auto* animal = AnimalConfig::Find(animalName);
        if (!animal || !AnimalSpriteRenderer) return;
        AnimalSpriteRenderer->SetImage(animal->PregameSprite);
        auto& head = AnimalSpriteRenderer->Object();
        if (auto body = head.Find<engine::Body>())
            body->AddImpulse(head.Rotation() * Vector3(engine::Chance->Range(-Impulse, Impulse), 0, 0));
    }
    // Both ends are local positions, so they fit together only while spring and head share a
    // parent.
    void OnUpdate() override {
        if (LineRenderer && SpringJointObj && AnimalSpriteRenderer)
            LineRenderer->Points = {SpringJointObj->LocalPosition(), AnimalSpriteRenderer->Object().LocalPosition()};
    }
    Ref<engine::Sprite> AnimalSpriteRenderer;
    Ref<SceneObject> SpringJointObj;
    Ref<engine::LineView> LineRenderer;
    float Impulse = 1;
};
const Register<AnimalDangly> animalDangly("AnimalDangly");

// Lets figures that share a controller float out of step.
class FloatingOffset : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Offset); }
    void OnCreated() override { controller = Object().Find<engine::Animator>(); }
    void OnUpdate() override {
        if (controller) controller->SetFloat("FloatingOffset", Offset);
    }
    float Offset = 0;

private:
    Ref<engine::Animator> controller;
};
const Register<FloatingOffset> floatingOffset("FloatingOffset");

// Stays where another object is.
class FollowRoot : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Root); }
    // Copies position and rotation in world space, so the two may have different parents. The
    // scale stays its own.
    void OnLateUpdate() override {
        if (!Root) return;
        Object().SetPosition(Root->Position());
        Object().SetRotation(Root->Rotation());
    }
    Ref<SceneObject> Root;
};
const Register<FollowRoot> followRoot("FollowRoot");

// Bobs and rocks, each object a little differently.
class Bounce : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Amplitude, AmplitudeRot, Duration, JitterRange); }
    // One factor scales height, turn and time, so a larger swing also takes longer: with a
    // JitterRange of 0.2 it lies between 0.8 and 1.2, and a Duration of 0.5 becomes 0.4 to 0.6
    // seconds.
    void OnEnabled() override {
        _originalPos = Object().Position();
        _originalRot = Object().LocalAngles() - Half();
        float jitter = 1 + engine::Chance->Range(-JitterRange, JitterRange), seconds = Duration * jitter;
        Vector3 turn(AmplitudeRot * jitter, AmplitudeRot * jitter, AmplitudeRot * jitter);
        engine::MoveY(&Object(), _originalPos.y + Amplitude * jitter, seconds).With(Ease::InOutSine).PingPong(-1);
        engine::TurnLocal(&Object(), _originalRot + turn, seconds).With(Ease::InOutSine).PingPong(-1);
    }
    void OnDisabled() override {
        // The tweens have to end first, or they would go on moving the object after it was put
        // back.
        engine::CancelTweens(&Object());
        Object().SetPosition(_originalPos);
        Object().SetLocalAngles(_originalRot + Half());
    }
    float Amplitude = 1, AmplitudeRot = 1, Duration = 0.5f, JitterRange = 0.2f;

private:
    // Taken off in OnEnabled and added again in OnDisabled, so AmplitudeRot must not change in
    // between.
    Vector3 Half() const { return Vector3(AmplitudeRot, AmplitudeRot, AmplitudeRot) * 0.5f; }
    Vector3 _originalPos, _originalRot;
};
const Register<Bounce> bounce("Bounce");
}
