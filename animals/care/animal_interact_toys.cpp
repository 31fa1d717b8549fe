/*
 * Turns the presses of a visit's toys, food and clothes into animations, effects and steps of the
 * interaction. A handler mostly hides the button or the hint hand that was used, then passes the
 * action on to the animal's view in Now, to a toy's own animation or to the current interaction
 * state. The ball and banana handlers cast that state to the kind they need, so a press that comes
 * during another step finds no counter to change. Most of the scene's parts may be missing, and
 * the handlers check for them before use.
 */
#include "animals/care/animal_interact_controller.h"
#include "animals/care/care_widgets.h"
#include "animals/care/interact_animal_animations.h"
#include "animals/care/interact_animal_particles.h"
#include "animals/care/play_states.h"
#include "animals/care/toy_animations.h"
#include "app/config/animals/animal_config.h"
#include "core/constants/animations.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "ui/button_animation.h"
#include "ui/menu_manager.h"

// What the buttons of a visit do, and what happens to its toys.

using namespace AnimalInteractManager;
using CGUtil::SetActive;

// Used by ShrinkAway and by the bubble button, which shrinks on its own path, so that both vanish
// at the same pace.
static constexpr float shrinkSeconds = 0.25f;

// Children tap again and again, and a button would spring back to its full size.
static void ShrinkAway(const Ref<SceneObject>& part) {
    // A hidden part is left alone. One that is still shrinking counts as active, so a second call
    // replaces the running tween with a new one.
    if (!part || !part->Active()) return;
    if (auto button = part->Find<ButtonAnimation>()) button->PointerEventsEnabled = false;
    engine::CancelTweens(part);
    // The lambda keeps its own Ref, because the parameter is only a reference and may be gone when
    // the tween ends. The object is hidden after the shrinking, not before, or nobody would see
    // it.
    engine::Scale(part, 0, shrinkSeconds).Then(part, [part] { part->SetActive(false); });
}

// ---------------------------------------------------------------------- Bubbles and the skateboard

void AnimalInteractController::BubblesToyPressed() {
    if (!BubblesButton || !BubblesButton->Active()) return;
    SetActive(HandBubble, false);
    // The puff is placed under the button's parent, not under the button, which is about to shrink
    // to nothing and would take the puff along.
    ParticleManager::CreateInterfaceEffect(EffectId::BubbleWandPoofEffect, BubblesButton->Position(),
                                           BubblesButton->Parent());
    BubblesButton->Find<ButtonAnimation>()->PointerEventsEnabled = false;
    // The animal gets its bubbles only when the button is gone, a quarter of a second after the
    // tap. Everything is checked again then, since the button, the view or the animation may have
    // disappeared in the meantime.
    engine::Scale(BubblesButton, 0, shrinkSeconds).Then(this, [this] {
        // Another tap may have brought them already.
        if (!BubblesButton || !BubblesButton->Active() || !Now->InteractView || !Now->BubbleAnim) return;
        // Hiding the button is also what stops a second tween from a further tap: its callback
        // finds the button inactive and returns.
        SetActive(BubblesButton, false);
        Now->InteractView->PlayWithToy(ToyType::Bubbles);
        SetActive(Now->BubbleAnim, true);
        Now->BubbleAnim->playAnim(0.1f, false);
    });
}

void AnimalInteractController::SkateboardToyPressed() {
    // Raises the event and hides the hand only. Shrinking the button is the work of
    // OnSkateboardActivated.
    Now->SkateboardActivatedEvent.Invoke();
    SetActive(HandSkate, false);
}
void AnimalInteractController::OnSkateboardActivated() { ShrinkAway(SkateboardButton); }

void AnimalInteractController::CancelToyAnims() {
    if (Now->BubbleAnim && Now->BubbleAnim->Object().Active()) Now->BubbleAnim->CancelAnim();
}

void AnimalInteractController::ResumeAnimalFullAnimation() {
    // Tweens on the scene loader's object are stopped first, so that none of them goes on beside
    // the resumed animation.
    if (InteractSceneLoader) engine::CancelTweens(&InteractSceneLoader->Object());
    if (Now->InteractView) Now->InteractView->ResumeAnimation();
}

// ---------------------------------------------------------------------- The ball

static void PlayAtAnimal(EffectId id, float height, float seconds) {
    if (Now->InteractParticles)
        Now->InteractParticles->PlayOneTimeEffect(EffectCatalogue::Get(id), {0, height, 0}, seconds);
}

void AnimalInteractController::BallToyActivated() {
    SetActive(Now->BallAnim, true);
    auto ball = std::dynamic_pointer_cast<BallInteractionState>(InteractionState());
    // BallsThrown isn't changed here and doesn't yet count the ball in play, hence the one added.
    // If three balls were to be thrown, the finale would start with BallsThrown at 2. Without a
    // ball state the ordinary throw is played.
    if (ball && ball->BallsThrown + 1 == BallInteractionState::BALLS_TO_THROW) {
        if (Now->InteractView) Now->InteractView->BallFinale();
        PlayAtAnimal(EffectId::AnimalFetchFinaleBallEffect, 0.9f, 7);
        if (Now->BallAnim) Now->BallAnim->playAnimWithName(GameConst::INT_Fetch_Finale_02, 0);
    } else {
        // An ordinary throw shows that the player knows the swipe, so the tutorial ends and both
        // of its animations leave the screen.
        CareTutorials::End({"Ball-1"});
        MenuManager->PopNow(GameConst::TUTORIAL_SwipeAnimation);
        MenuManager->PopNow(GameConst::TUTORIAL_SwipeAnimation2);
        if (Now->InteractView) Now->InteractView->PlayWithToy(ToyType::BallToy);
        PlayAtAnimal(EffectId::AnimalFetchBallEffect, 0.25f, 6);
        if (Now->BallAnim) Now->BallAnim->playAnimWithName(GameConst::INT_Fetch_Intro_01, 0.1f);
    }
    UpdateBallCounter();
}

void AnimalInteractController::UpdateBallCounter() {
    auto ball = std::dynamic_pointer_cast<BallInteractionState>(InteractionState());
    // Shows how many balls are left after the one in play. With three to throw, BallsThrown at 0
    // shows 2, and BallsThrown at 2 shows 0.
    if (ball) CGUtil::SetText(BallCount, std::to_string(BallInteractionState::BALLS_TO_THROW - ball->BallsThrown - 1));
}
void AnimalInteractController::HideBallToy() { SetActive(Now->BallAnim, false); }
void AnimalInteractController::GiveBackBall() {
    if (Now->InteractView) Now->InteractView->DoneWithBall();
    if (Now->BallAnim) Now->BallAnim->playAnimWithName(GameConst::INT_Fetch_End_01, 0);
}

// ---------------------------------------------------------------------- Bananas

void AnimalInteractController::BananaButtonPressed() {
    auto feeding = std::dynamic_pointer_cast<FeedingInteractionState>(InteractionState());
    // A press counts only while the animal is being fed and the button is there. The hand goes
    // after the first one that does.
    if (!feeding || !BananaButton || !BananaButton->Active()) return;
    feeding->EatItem();
    SetActive(HandBanana, false);
}
void AnimalInteractController::ItemDragEnded() { SetActive(DraggingItem, false); }
void AnimalInteractController::SetBananaButtonActive(bool active) {
    // Appears at once, but goes by shrinking.
    active ? SetActive(BananaButton, true) : ShrinkAway(BananaButton);
}
void AnimalInteractController::SetBananaCount(int count) { CGUtil::SetText(BananaCount, std::to_string(count)); }

// ---------------------------------------------------------------------- Clothes

void AnimalInteractController::OnOutfitSelected(const OutfitData*) { SetActive(DressUpConfirmButton, true); }

// The visit ends when the animal has shown itself.
void AnimalInteractController::DressUpSelectionConfirmed() {
    // The shrinking started below keeps the container busy, so a second tap on the confirm button
    // can't start the reaction or the reload again.
    if (engine::Schedule->IsBusy(DressUpButtonsContainer)) return;
    // With no view, or when the view answers false, there is no reaction to wait for, and the
    // visit is closed at the end of this method.
    bool isSeen = Now->InteractView && Now->InteractView->ReactNewOutfit();
    ShrinkAway(DressUpButtonsContainer);
    ShrinkAway(DressUpConfirmButton);
    GlobalEvent->ReloadWorldAnimalEvent.Invoke(Now->MainAnimalData);
    if (!isSeen) InitiateClose();
}

void AnimalInteractController::UpdateAnimalDetail() {
    if (AnimalDetailCtrl) AnimalDetailCtrl->UpdateAnimalDetail();
}
