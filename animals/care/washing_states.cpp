/*
 * Leads a wash through its stages: foam is rubbed on, rinsed off, and the animal shakes itself.
 * The scrubbing and rinsing states poll the finger each frame, start their sound and view
 * animation once a touch counts as held, and hand places to MainCtrl, which makes and removes the
 * bubbles. ScrubComplete and RinseComplete aren't called from here: each sets _isComplete, after
 * which its state lays or washes off no more foam. The animal is marked clean on more than one
 * path, so that skipping or leaving early keeps the result.
 */
#include "animals/care/washing_states.h"
#include "animals/care/animal_interact_controller.h"
#include "animals/care/animal_scrubbing_bubble.h"
#include "animals/care/interact_animal_animations.h"
#include "animals/care/interact_animal_particles.h"
#include "animals/care/washing_tools.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "board/powers/animals/animal_hi_res.h"
#include "core/constants/sfx_names.h"
#include "core/constants/tutorials.h"
#include "core/util/objects.h"
#include "services/input_controller.h"
#include "services/sound_manager.h"

using AnimalInteractManager::CURSOR_DELAY, AnimalInteractManager::Now;

static const Register<ScrubbingInteractionState> scrubbing("ScrubbingInteractionState");
static const Register<RinsingInteractionState> rinsing("RinsingInteractionState");
static const Register<WashingEndState> washingEnd("WashingEndState");

static void MarkClean() {
    if (auto* animal = Now->MainAnimalData) PlayerState::CleanAnimal(animal->Name, {}, true);
}

// Answers whether the touch that began at that time is more than a tap by now: it has lasted, or is a stroke, however
// quick. A new one begins to count.
static bool IsHeld(double& touchdownTime) {
    // A time of 0 stands for no touch, so callers must put it back to 0 when a touch ends.
    // Otherwise the next tap would be measured from the old one and count as held at once.
    double now = engine::Time->GameTime();
    if (touchdownTime <= 0) touchdownTime = now;
    return now - touchdownTime > CURSOR_DELAY || !InputController::Now->IsTap();
}

static void ShowHearts() {
    if (Now->InteractParticles) Now->InteractParticles->PlayHeartExplosion({}, false, {});
}

// ---------------------------------------------------------------------- Scrubbing

ScrubbingInteractionState::ScrubbingInteractionState() : AnimalInteractInteractionState(StateType::Scrubbing) {
    ValidActions = {ActionType::UpdateCursor};
}

void ScrubbingInteractionState::OnEnter() {
    AnimalInteractInteractionState::OnEnter();
    CareTutorials::Play(GameConst::TUTORIAL_WashFTUE_1);
}

void ScrubbingInteractionState::OnUpdate() {
    // While the shower is held the finger belongs to it, and a covered animal takes no more foam.
    if (!MainCtrl || _isComplete || (Now->RinseCloud && Now->RinseCloud->TouchActive)) return;
    // Scrub has to come first, as it does the work of the frame. A finger that slides off the
    // animal ends nothing until it is lifted, so coming back goes on with the same stroke and
    // sound.
    if (Scrub() || !InputController::Now->TapUp || _touchdownTime <= 0) return;
    if (MainCtrl->IsAnimalCoveredInBubbles()) {
        CGUtil::SetActive(Now->BasicCursor, false);
        CGUtil::SetActive(Now->WashingSponge, false);
    }
    EndScrubbing();
}

// Answers whether the finger is on the animal.
bool ScrubbingInteractionState::Scrub() {
    // Colliders to rub exist on the high-resolution animal. With another kind, or none, nothing is
    // scrubbed.
    auto animal = dynamic_cast<AnimalHiRes*>(Now->AnimalObject.Get());
    if (!animal) return false;
    for (auto& collider : animal->InteractionCollider) {
        Vector3 place;
        if (!AnimalInteractUtil::IsUserTouchingObject(collider, place)) continue;
        // The order matters: the flag is set only once the touch is held, so a tap leaves it
        // alone, and the block runs once per touch.
        if (IsHeld(_touchdownTime) && !std::exchange(_scrubbingBegan, true)) {
            CGUtil::SetActive(Now->BasicCursor, true);
            if (Now->InteractView) Now->InteractView->Scrub();
            SoundManager::PlaySFX(SFXNames::WASHING_SCRUB, 0, {}, true);
        }
        if (_scrubbingBegan) Soap(place, &collider->Object());
        return true;
    }
    // Forgotten off the animal, or a finger that comes back elsewhere would draw foam across the
    // gap.
    _lastPlace.reset();
    return false;
}

// A quick stroke leaves foam on all of its way.
void ScrubbingInteractionState::Soap(Vector3 place, const Ref<SceneObject>& part) {
    Vector3 way = place - _lastPlace.value_or(place);
    // The gaps stay shorter than the radius. A way of 2.5 radii gives 1 + 2 = 3 steps, with
    // bubbles at 2/3 and 1/3 of the way back and at the place itself. The old place is left out,
    // having had its bubble the frame before. A first touch has no way and gives one bubble.
    int steps = 1 + int(Length(way) / AnimalScrubbingBubble::MIN_SPAWN_RADIUS);
    for (int left = steps - 1; left >= 0; left--)
        MainCtrl->SpawnBubbleAtLocation(place - way * (float(left) / float(steps)), part);
    _lastPlace = place;
}

void ScrubbingInteractionState::EndScrubbing() {
    _lastPlace.reset();
    SoundManager::StopSFX(SFXNames::WASHING_SCRUB);
    _touchdownTime = 0;
    // A mere tap never began the scrubbing, so it doesn't disturb the animation.
    if (std::exchange(_scrubbingBegan, false) && Now->InteractView) Now->InteractView->PlayMidWashIdle();
}

// Clears the touch by itself instead of through EndScrubbing, so the idle between strokes isn't
// played over the hearts.
void ScrubbingInteractionState::ScrubComplete() {
    _touchdownTime = 0;
    _scrubbingBegan = false;
    _isComplete = true;
    ShowHearts();
    SoundManager::StopSFX(SFXNames::WASHING_SCRUB);
    CareTutorials::End({CareTutorials::WashingStep(1)});
}

void ScrubbingInteractionState::OnSkip() {
    // Otherwise the mark first comes on entering the rinse, so a skip from here has to set it, and
    // ends the tutorials of both steps.
    MarkClean();
    CareTutorials::End({CareTutorials::WashingStep(1), CareTutorials::WashingStep(2)});
}

void ScrubbingInteractionState::OnExit() {
    AnimalInteractInteractionState::OnExit();
    // The state can be left with the finger still down, before EndScrubbing has stopped the sound.
    SoundManager::StopSFX(SFXNames::WASHING_SCRUB);
}

// ---------------------------------------------------------------------- Rinsing

RinsingInteractionState::RinsingInteractionState() : AnimalInteractInteractionState(StateType::Rinsing) {
    ValidActions = {ActionType::UpdateCursor};
}

void RinsingInteractionState::OnEnter() {
    AnimalInteractInteractionState::OnEnter();
    MarkClean();
    CGUtil::SetActive(Now->RinseCloudObject, true);
    // The cloud notices the finger by itself. This state just reads its TouchActive and
    // CurrentTouchPos.
    _cloud = Now->RinseCloud;
    CareTutorials::Play(GameConst::TUTORIAL_WashFTUE_2);
}

void RinsingInteractionState::OnUpdate() {
    if (_cloud && _cloud->TouchActive) {
        if (IsHeld(_touchdownTime) && !std::exchange(_rinsingBegan, true)) {
            if (Now->InteractView) Now->InteractView->Rinse();
            SoundManager::PlaySFX(SFXNames::WASHING_SHOWER, 0, {}, true);
        }
    } else if (InputController::Now->TapUp) {
        EndRinsing();
    }
    if (_rinsingBegan && !_isComplete && MainCtrl)
        MainCtrl->WashAwayBubblesAtLocation(_cloud ? _cloud->CurrentTouchPos : Vector2());
}

void RinsingInteractionState::EndRinsing() {
    SoundManager::StopSFX(SFXNames::WASHING_SHOWER);
    _rinsingBegan = false;
    _touchdownTime = 0;
    // With foam left the animal waits for more water. Once the rinse is finished, WashingEndState
    // goes on with the view instead.
    if (MainCtrl && !MainCtrl->IsRinsingFinished() && Now->InteractView) Now->InteractView->PlayMidWashIdle();
}

void RinsingInteractionState::RinseComplete() {
    // Makes the cloud let go of the finger and stop its rain, even while it is still held.
    if (_cloud) _cloud->SetComplete();
    _isComplete = true;
    if (Now->InteractParticles) {
        ShowHearts();
        SoundManager::StopSFX(SFXNames::WASHING_SHOWER);
        SoundManager::PlaySFX(SFXNames::WASHING_HEARTS);
    }
    EndRinsingTutorial();
}

// Enough for a skip too, since OnEnter has already marked the animal clean.
void RinsingInteractionState::EndRinsingTutorial() { CareTutorials::End({CareTutorials::WashingStep(2)}); }

void RinsingInteractionState::OnExit() {
    AnimalInteractInteractionState::OnExit();
    SoundManager::StopSFX(SFXNames::WASHING_SHOWER);
}

// ---------------------------------------------------------------------- The end

WashingEndState::WashingEndState() : AnimalInteractInteractionState(StateType::WashingEnd) {
    ValidActions = {ActionType::Close};
    ValidTransitions = {StateType::Closing};
}

void WashingEndState::OnEnter() {
    AnimalInteractInteractionState::OnEnter();
    if (!MainCtrl || !Now->InteractView) return;
    if (Now->InteractParticles) Now->InteractParticles->PlayWaterShakeEffect();
    Now->InteractView->EndRinse();
    // The rinse counts as complete with a little foam left, and this takes the rest.
    MainCtrl->WashAwayAllBubbles();
}

// The state of another device may have come since the mud went.
void WashingEndState::OnExit() {
    AnimalInteractInteractionState::OnExit();
    MarkClean();
}
