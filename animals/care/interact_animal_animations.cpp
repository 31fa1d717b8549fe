/*
 * Turns the wishes of a visit into clips for the animal. Several of them are let through or
 * dropped by CurrentAnimationState, which follows the reports of a global event, so it can lag
 * behind a clip just asked for. Washing takes its own way through Wash, which remembers the clip
 * last asked for, so that steady strokes don't restart it. For the eyes, LookAt writes a switch
 * and two numbers into the animator, and FollowingEyes reads them in its late update and moves the
 * eyes itself.
 */
#include "animals/care/interact_animal_animations.h"
#include "animals/stage_animations.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/animal_sfx.h"
#include "app/player/player_animals.h"
#include "core/constants/analytics_words.h"
#include "core/constants/animations.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "services/analytics.h"
#include "services/service_manager.h"

using namespace GameConst;
using AnimalInteractManager::Now;

static const Register<InteractAnimalAnimations> animations("InteractAnimalAnimations");
static const Register<FollowingEyes> eyes("FollowingEyes");

// ---------------------------------------------------------------------- It comes

void InteractAnimalAnimations::OnStart() {
    auto* animal = Now->MainAnimalData;
    // Without a main animal it counts as clean. A dirty one begins with its dirty idle, whatever
    // EnterAnimation says.
    bool isClean = !animal || PlayerState::GetAnimalClean(animal->Name);
    PlayAnim(isClean ? EnterAnimation : INT_Dirty_Idle_01, 0);
    registerForEvents();
}
void InteractAnimalAnimations::registerForEvents() {
    Now->SkipInteractionEvent.Register(this, &InteractAnimalAnimations::OnSkipped);
    Now->SkateboardActivatedEvent.Register(this, &InteractAnimalAnimations::OnSkateboardActivated);
    GlobalEvent->AnimalAnimationStateChangedEvent.Register(this, &InteractAnimalAnimations::StateChanged);
}
void InteractAnimalAnimations::unregisterForEvents() {
    Now->SkipInteractionEvent.UnRegister(this, &InteractAnimalAnimations::OnSkipped);
    Now->SkateboardActivatedEvent.UnRegister(this, &InteractAnimalAnimations::OnSkateboardActivated);
    GlobalEvent->AnimalAnimationStateChangedEvent.UnRegister(this, &InteractAnimalAnimations::StateChanged);
}
void InteractAnimalAnimations::OnEnabled() {
    GlobalEvent->AnimalAnimationStateChangedEvent.Register(this, &InteractAnimalAnimations::StateChanged);
    // Reports may have been missed while it was disabled, and a leftover "Petting" would turn away
    // each poke and rub.
    CurrentAnimationState = STATE_IDLE;
}
void InteractAnimalAnimations::OnDisabled() {
    GlobalEvent->AnimalAnimationStateChangedEvent.UnRegister(this, &InteractAnimalAnimations::StateChanged);
}

// ---------------------------------------------------------------------- Fingers

void InteractAnimalAnimations::PlayIdle() { PlayAnim(INT_Idle_Loop, 0); }

void InteractAnimalAnimations::Poke(const std::string& soundEffect) {
    auto animal = Animal();
    // A poke at a busy animal is dropped, not kept for later.
    if (!animal || CurrentAnimationState != STATE_IDLE) return;
    if (animal->Anim() && animal->Data())
        for (auto& hook : animal->Anim()->Hooks<OnInteractPoke>()) {
            // The hooks get sound and name before the clip starts, so that they don't work with
            // those of an earlier poke.
            hook->SoundEffectName = soundEffect;
            hook->AnimalName = animal->Data()->Name;
        }
    PlayAnim(INT_Poke_01, 0);
    // It answers once the sound of the poke is over.
    if (animal->SFX()) animal->SFX()->PlayTap(0.4f);
}

bool InteractAnimalAnimations::Rub() {
    // The answer depends on the state alone: true means it was idle and the stroke was asked for,
    // and callers should take false as no stroke.
    if (CurrentAnimationState != STATE_IDLE) return false;
    PlayAnim(INT_Pet_Loop_01, 0.15f);
    if (Animal() && Animal()->Data())
        ServiceManager::Analytics().AppPopupClicked(CLICK_INTERACT_ANIMAL_PET + Animal()->Data()->Name, "ok");
    return true;
}
void InteractAnimalAnimations::EndRub() {
    // Without this test, lifting the finger would cut off whatever the animal has gone on to do
    // since.
    if (CurrentAnimationState == STATE_PETTING) PlayAnim(INT_Pet_End_01, 0.1f);
}

// ---------------------------------------------------------------------- Washing

void InteractAnimalAnimations::Scrub() { Wash(INT_Wash_Intro_01, 0.05f); }
void InteractAnimalAnimations::Rinse() { Wash(INT_Rinse_01, 0.1f); }
void InteractAnimalAnimations::EndRinse() {
    // The visit ends with this.
    CancelCalls(&InteractAnimalAnimations::WaitForFoam);
    PlayAnim(INT_Clean_01, 0.1f);
}

void InteractAnimalAnimations::Wash(std::string_view animation, float fadeSeconds) {
    // Also done when the clip stays the same: each stroke puts off the pause that PlayMidWashIdle
    // has planned.
    CancelCalls(&InteractAnimalAnimations::WaitForFoam);
    // The exchange stores the new clip and compares the old one. Scrub, Scrub, Rinse plays the
    // intro once and then the rinse. Only a view of the name is kept, so it has to be a constant
    // that outlives the call.
    if (std::exchange(_washing, animation) != animation) PlayAnim(animation, fadeSeconds);
}

// Between quick strokes it would open and close its eyes each time.
void InteractAnimalAnimations::PlayMidWashIdle() { CallIn(0.4f, &InteractAnimalAnimations::WaitForFoam); }
void InteractAnimalAnimations::WaitForFoam() {
    // By now the animal may be doing something else, which this must not interrupt. Going through
    // Wash also makes the next Scrub differ from the stored clip, so its intro plays again.
    if (CurrentAnimationState == STATE_WASHING) Wash(INT_MidWash_Idle_01, 0.1f);
}

// ---------------------------------------------------------------------- Food, toys and clothes

void InteractAnimalAnimations::OpenMouthForFood() { PlayAnim(INT_Chew_Good_Open_01, 0.1f); }
void InteractAnimalAnimations::Eat() { PlayAnim(INT_Chew_Good_01, 0.1f); }

void InteractAnimalAnimations::PlayWithToy(ToyType toy) {
    switch (toy) {
    case ToyType::Bubbles: PlayAnim(INT_Bubbles_01, 0.15f); return;
    case ToyType::Skateboard: PlayAnim(INT_Skateboard_01, 0.15f); return;
    case ToyType::BallToy: PlayAnim(INT_Fetch_Intro_01, 0.1f); return;
    default: Log::Debug(this, "Toy does not have a corresponding animal animation: {0}", engine::NameOf(toy));
    }
}
void InteractAnimalAnimations::OnSkateboardActivated() {
    // The skateboard may break into a greeting, but any other state goes first and the event is
    // then dropped.
    if (CurrentAnimationState == STATE_IDLE || CurrentAnimationState == STATE_GREETING)
        PlayWithToy(ToyType::Skateboard);
}
void InteractAnimalAnimations::DoneWithBall() { PlayAnim(INT_Fetch_End_01, 0.15f); }
void InteractAnimalAnimations::BallFinale() { PlayAnim(INT_Fetch_Finale_02, 0.1f); }

void InteractAnimalAnimations::ReactGood(bool onEntry) {
    PlayAnim(INT_React_Good_01, 0);
    // If the figure hasn't started yet, OnStart would replace the clip with the greeting. Storing
    // it here makes OnStart play it again instead.
    if (onEntry) EnterAnimation = INT_React_Good_01;
}
bool InteractAnimalAnimations::ReactNewOutfit() {
    // Who has only just come begins with it.
    EnterAnimation = INT_Clothes_01;
    return PlayAnim(INT_Clothes_01, 0);
}

bool InteractAnimalAnimations::WaveGoodbye() {
    if (Animal() && Animal()->SFX()) Animal()->SFX()->PlayTap(0);
    // As with a new outfit, a figure that starts after this call waves instead of greeting.
    EnterAnimation = INT_Goodbye_01;
    return PlayAnim(INT_Goodbye_01, 0.05f);
}

// ---------------------------------------------------------------------- Eyes

void InteractAnimalAnimations::LookAt(Vector2 place) {
    // Nothing touches the screen.
    if (Dot(place, place) < 1e-10f) return;
    SetBool(PARAM_LOOKAT, true);
    // Shares from 0 to 1 become -1 to 1 with the middle at 0: a place at 0.75 gives 0.5.
    SetFloat(BLEND_EYES_X, (place.x - 0.5f) * 2);
    SetFloat(BLEND_EYES_Y, (place.y - 0.5f) * 2);
}
// The two numbers stay as they were. FollowingEyes ignores them while the switch is off.
void InteractAnimalAnimations::StopLooking() { SetBool(PARAM_LOOKAT, false); }

void FollowingEyes::OnCreated() {
    // A figure without "Eyes" is left alone by OnLateUpdate.
    _eyes = CGUtil::FindChildRecursive(&Object(), "Eyes");
    if (_eyes) _rest = _eyes->LocalPosition();
}

// After the clips, which may close them.
void FollowingEyes::OnLateUpdate() {
    // How far they go to each side, in units of the figure.
    constexpr float across = 0.06f, up = 0.05f, quickness = 12;
    auto animator = Object().Find<engine::Animator>();
    if (!animator || !_eyes) return;
    Vector2 wanted;
    // With the switch off the goal stays at the middle, so the eyes glide back to rest instead of
    // jumping.
    if (animator->GetBool(InteractAnimalAnimations::PARAM_LOOKAT))
        wanted = {animator->GetFloat(InteractAnimalAnimations::BLEND_EYES_X),
                  animator->GetFloat(InteractAnimalAnimations::BLEND_EYES_Y)};
    // Goes a share of the remaining way: at 60 frames a second that is 12 / 60 = 0.2. The limit of
    // 1 keeps a frame longer than a twelfth of a second from carrying them past the goal.
    _look = _look + (wanted - _look) * std::min(1.f, engine::Time->FrameTime() * quickness);
    // A mirrored figure has its right on the left.
    float side = (Object().Rotation() * Vector3(1, 0, 0)).x < 0 ? -1.f : 1.f;
    // Counted from the rest position and not from the current one, or the shifts would add up from
    // frame to frame. Looking fully right moves them by 0.06, on a mirrored figure by -0.06.
    _eyes->SetLocalPosition(_rest + Vector3(_look.x * across * side, _look.y * up, 0));
}
