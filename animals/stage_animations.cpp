/*
 * Plays the goodbye of the animal after a level, and turns animator states into game-wide events,
 * sounds and analytics. The animator calls the hooks as it enters, updates and leaves a state, and
 * they pass their configured names on to the listeners.
 */
#include "animals/stage_animations.h"
#include "core/events/global_event.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"

static const Register<PregameAnimalAnimations> pregame("PregameAnimalAnimations");
static const Register<PostgameAnimalAnimations> postgame("PostgameAnimalAnimations");
static const Register<OnAnimationEnterEvent> enterEvent("OnAnimationEnterEvent");
static const Register<OnAnimationExitEvent> exitEvent("OnAnimationExitEvent");
static const Register<ChangeAnimationState> changeState("ChangeAnimationState");
static const Register<OnInteractPoke> interactPoke("OnInteractPoke");

void PostgameAnimalAnimations::Describe(Fields& fields) {
    fields("PlayIdle", &PostgameAnimalAnimations::PlayIdle);
    fields("WaveGoodbye", &PostgameAnimalAnimations::WaveGoodbye);
}

void PostgameAnimalAnimations::WaveGoodbye() {
    constexpr float aside = 1.5f;
    PlayAnim("INT_Goodbye_01");
    if (!Animal()) return;
    Ref<SceneObject> parent(Animal()->Object());
    // An earlier movement would pull against the new one.
    engine::CancelTweens(parent);
    // The slide starts 1.42 seconds into the wave and ends at 1.42 + 0.58 = 2 seconds.
    engine::MoveLocalX(parent, aside, 0.58f).Delay(1.42f);
}

void OnAnimationEnterEvent::OnEntered(engine::Animator&, int) {
    GlobalEvent->AnimalAnimationStartedEvent.Invoke(AnimName);
}
void ChangeAnimationState::OnEntered(engine::Animator&, int) {
    GlobalEvent->AnimalAnimationStateChangedEvent.Invoke(StateName);
}
void OnInteractPoke::OnEntered(engine::Animator&, int) {
    if (!SoundEffectName.empty()) SoundManager::PlaySFX(SoundEffectName);
    ServiceManager::Analytics().AppPopupClicked("Click_Interact_Poke_" + AnimalName, "ok");
}

void OnAnimationExitEvent::Describe(Fields& fields) { ENGINE_FIELDS(AnimName, ExitOffset); }
void OnAnimationExitEvent::OnUpdated(engine::Animator&, int) {
    // The position is a share of the state's length. In a state of 2 seconds with an offset of
    // 0.5, the end is reported from 1.5 seconds on.
    if (StatePosition() * StateLength() >= StateLength() - ExitOffset) Report();
}
void OnAnimationExitEvent::Report() {
    // Both OnUpdated and OnLeft come here; the flag lets one report through until OnEntered clears
    // it.
    if (!std::exchange(_exited, true)) GlobalEvent->AnimalAnimationEndedEvent.Invoke(AnimName);
}
