/*
 * Leads a ball of foam from its first swelling until it is handed back to the controller. Enabling
 * the object runs Appear, which picks a random size and spin; ActivateWithPosition then fixes the
 * resting place around which it trembles. WashAway only changes the state and marks the bubble as
 * rinsed, while OnUpdate does the sliding and decides when it drops. FallOff and ShakeOff are the
 * two ways out: both refuse to start once either has begun, and both end in RemoveBubble.
 */
#include "animals/care/animal_scrubbing_bubble.h"
#include "animals/animal_base.h"
#include "animals/care/animal_interact_controller.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/screen.h"
#include "services/input_controller.h"

using AnimalInteractManager::Now;

static const Register<AnimalScrubbingBubble> registered("AnimalScrubbingBubble");

void AnimalScrubbingBubble::Describe(Fields& fields) {
    ENGINE_FIELDS(Bubble2Rotator, Bubble3Rotator);
    fields("AnimatePassive", _animatePassive);
}

// Never zero, so a speed multiplied by it changes direction but keeps its size.
static float RandomSign() { return engine::Chance->Share() < 0.5f ? -1.f : 1.f; }

// What flies off belongs to the bubble, and is there as long as its template says.
static void PlayOn(EffectId effect, SceneObject& bubble) {
    constexpr float above = 0.485f;
    auto played = ParticleManager::Play(effect, bubble.Position(), {}, -1, Ref<SceneObject>(&bubble));
    // Replaces the position given above with a fixed offset in the effect's local space.
    if (played) played->Object().SetLocalPosition({0, above, 0});
}

// ---------------------------------------------------------------------- It comes

void AnimalScrubbingBubble::Appear() {
    // The resting size lies between 0.2 and 0.3, so a share of 0.5 gives 0.25. The two speeds are
    // 10 to 20 degrees per second, either way round.
    constexpr float least = 0.2f, more = 0.1f, slowest = 10, fastest = 20;
    _currentState = BubbleState::active;
    // Bubbles are used again. One that kept this mark from its last life would drop as soon as it
    // hung low, without any shower.
    _isRinsed = false;
    Object().SetLocalScale(0);
    // Kept because each jiggle and nudge is measured from this size and returns to it.
    _startScale = engine::Chance->Share() * more + least;
    engine::Scale(&Object(), _startScale, 0.25f);
    CGUtil::SetActive(Bubble3Rotator, RandomSign() > 0);
    Object().SetLocalAngles({0, 0, engine::Chance->Range(0.f, 360.f)});
    _rotSpeed1 = engine::Chance->Range(slowest, fastest) * RandomSign();
    _rotSpeed2 = engine::Chance->Range(slowest, fastest) * RandomSign();
    PlayOn(EffectId::AnimalScrubbingBubblesEffect, Object());
}

void AnimalScrubbingBubble::ActivateWithPosition(Vector3 position) {
    Object().SetActive(true);
    Object().SetPosition(position);
    // The position comes in scene coordinates, but the resting place is kept relative to the
    // parent, so the trembling follows a bone that moves.
    _startPosition = Object().LocalPosition();
    // The random wait keeps bubbles that were made together from trembling in step.
    engine::After(&Object(), engine::Chance->Range(0.5f, 1.5f), [this] { PassiveJiggle(); });
}
void AnimalScrubbingBubble::Deactivate() {
    engine::CancelTweens(&Object());
    Object().SetActive(false);
}

// ---------------------------------------------------------------------- It lies there

float AnimalScrubbingBubble::BoneScale() const {
    auto bone = Object().Parent();
    // The lower limit keeps the division by this scale in OnUpdate from running into zero.
    return bone ? std::max(bone->WorldScale().y, 0.01f) : 1;
}
float AnimalScrubbingBubble::Height() const { return Object().LocalPosition().y * BoneScale(); }

static void TurnBy(const Ref<SceneObject>& rotator, float degrees) {
    if (rotator) rotator->SetLocalAngles(rotator->LocalAngles() + Vector3(0, 0, degrees));
}

void AnimalScrubbingBubble::OnUpdate() {
    constexpr float fallOffHeight = -0.45f, slide = 0.5f, washAwaySpeed = 0.8f;
    // Comes before the sliding below, so that no new slide starts in the frame in which the finger
    // is lifted.
    if (InputController::Now->TapUp && _currentState == BubbleState::washingaway) _currentState = BubbleState::active;
    if (_animatePassive) {
        // Multiplied by the frame time, the speeds stay degrees per second at any frame rate.
        TurnBy(Bubble2Rotator, _rotSpeed1 * engine::Time->FrameTime());
        TurnBy(Bubble3Rotator, _rotSpeed2 * engine::Time->FrameTime());
    }
    if (_currentState == BubbleState::washingaway) {
        // Stops the last slide and also the trembling, which would pull the bubble back up to its
        // resting place.
        engine::CancelTweens(&Object());
        // The aim is always half a scene unit below the present place, so the bubble keeps sliding
        // while this is repeated. Dividing by the bone's scale turns that into local units: at a
        // scale of 0.5 it is 1.
        engine::MoveLocalY(&Object(), Object().LocalPosition().y - slide / BoneScale(), washAwaySpeed)
            .With(Ease::OutQuad);
    }
    // Both conditions are needed, so foam rubbed on low down stays until the shower has touched
    // it. A local height of -1 on a bone scaled by 0.5 counts as -0.5 and drops.
    if (_isRinsed && Height() < fallOffHeight) FallOff();
}

void AnimalScrubbingBubble::PassiveJiggle() {
    if (!_animatePassive) return;
    Ref<SceneObject> self(Object());
    auto& chance = *engine::Chance;
    float side = RandomSign();
    // At most 0.02 on each axis, with the same sign on both, so it drifts up to the right or down
    // to the left.
    Vector3 aside(chance.Share() / 50 * side, chance.Share() / 50 * side, 0);
    engine::MoveLocal(self, _startPosition + aside, 0.5f).With(Ease::InOutSine).Then(this, [this, self] {
        engine::MoveLocal(self, _startPosition, 0.5f).With(Ease::InOutSine);
    });
    engine::ScaleX(self, _startScale + 0.005f, 0.4f).With(Ease::OutExpo).Then(this, [this, self] {
        engine::ScaleX(self, _startScale, 1).With(Ease::OutElastic);
    });
    // Only this chain starts the next round. It takes 0.4 and 0.65 seconds plus a wait of at least
    // 1, so the movement and the change of width, which last 1 and 1.4 seconds, are over by then.
    engine::ScaleY(self, _startScale - 0.008f, 0.4f).With(Ease::OutExpo).Then(this, [this, self] {
        engine::ScaleY(self, _startScale, 0.65f).With(Ease::OutElastic).Then(this, [this, self] {
            engine::After(self, engine::Chance->Range(1.f, 1.8f), [this] { PassiveJiggle(); });
        });
    });
}

void AnimalScrubbingBubble::AnimateJiggle() {
    // The finger is still there.
    if (!_animatePassive || _nudge.Alive()) return;
    Ref<SceneObject> self(Object());
    // Keeping this tween lets the check above turn away further calls while it runs. Width grows
    // as height shrinks: a size of 0.25 becomes 0.35 by 0.185 and then springs back.
    _nudge = engine::ScaleX(self, _startScale + 0.1f, 0.15f).With(Ease::OutExpo).Then(this, [this, self] {
        engine::ScaleX(self, _startScale, 1).With(Ease::OutElastic);
    });
    engine::ScaleY(self, _startScale - 0.065f, 0.15f).With(Ease::OutExpo).Then(this, [this, self] {
        engine::ScaleY(self, _startScale, 0.65f).With(Ease::OutElastic);
    });
}

// ---------------------------------------------------------------------- It goes

// Asked in each frame, a bubble slides in every other one, which is enough to keep it sliding.
void AnimalScrubbingBubble::WashAway(Vector2 pixel, bool force) {
    constexpr float washAwayRange = 10, screenHeight = 720;
    auto camera = AnimalInteractUtil::SceneCamera();
    if (_currentState == BubbleState::fallingoff || _currentState == BubbleState::shakingoff || !camera) return;
    // Only the horizontal distance counts, so the water reaches bubbles at any height below or
    // above the pixel.
    float distance = std::abs(camera->WorldToScreen(Object().Position()).x - pixel.x);
    // The range is given for a screen 720 pixels high and grows with it: at 1440 it is 20 pixels
    // to either side.
    bool isHit = distance < washAwayRange * float(engine::Screen->Height()) / screenHeight;
    // A bubble out of the water goes back to active here, which ends its sliding. With force,
    // neither the distance nor the present state matters, except that a bubble already on its way
    // out is left alone.
    if (!force && (_currentState != BubbleState::active || !isHit)) {
        _currentState = BubbleState::active;
        return;
    }
    _currentState = BubbleState::washingaway;
    _isRinsed = true;
    PlayOn(EffectId::AnimalScrubbingSplashEffect, Object());
}

void AnimalScrubbingBubble::FallOff() {
    if (_currentState == BubbleState::fallingoff || _currentState == BubbleState::shakingoff) return;
    constexpr float seconds = 0.3f;
    // Set before the tweens, because OnUpdate finds the bubble rinsed and low in the next frames
    // too and would start the fall again.
    _currentState = BubbleState::fallingoff;
    engine::CancelTweens(&Object());
    // This moves in scene coordinates, so the bone's scale is multiplied in and not divided out as
    // for the slide.
    engine::MoveY(&Object(), Object().Position().y - BoneScale(), seconds).With(Ease::InSine);
    engine::Scale(&Object(), 0, seconds).Then(this, [this] { RemoveBubble(); });
}

void AnimalScrubbingBubble::ShakeOff() {
    if (_currentState == BubbleState::fallingoff || _currentState == BubbleState::shakingoff) return;
    _currentState = BubbleState::shakingoff;
    engine::CancelTweens(&Object());
    Ref<SceneObject> self(Object());
    // Without an animal the bubble's own place stands in for it: it then flies to the right and
    // doesn't rise before it drops.
    Vector3 place = self->Position(), animal = Now->AnimalObject ? Now->AnimalObject->Object().Position() : place;
    engine::MoveX(self, place.x + (animal.x > place.x ? -1.f : 1.f), 0.5f).With(Ease::OutSine);
    // Rises by half its height over the animal's position, so from 2 above it goes up by 1, then
    // drops by 1. The two halves together last as long as the shrinking.
    engine::MoveY(self, place.y + (place.y - animal.y) * 0.5f, 0.25f).With(Ease::OutSine).Then(this, [self] {
        engine::MoveY(self, self->Position().y - 1, 0.25f).With(Ease::OutSine);
    });
    engine::Scale(self, 0, 0.5f).Then(this, [this] { RemoveBubble(); });
}

void AnimalScrubbingBubble::RemoveBubble() {
    // The controller is told before the state changes, so during that call State() still says that
    // the bubble falls or is shaken off.
    if (auto controller = AnimalInteractController::instance()) controller->RemoveBubble(this);
    _currentState = BubbleState::inactive;
}
