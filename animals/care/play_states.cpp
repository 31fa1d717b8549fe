/*
 * Runs the visits for bubbles, skateboard, ball, bananas, clothes and the drink, each as a state
 * that is entered, updated and left. Input comes in by polling taps in OnUpdate, by events, or by
 * a direct call such as EatItem; the results go out to the controller, the animal's view and
 * further events. Handlers registered in OnEnter are removed in OnExit, and both call the base
 * version first. All but the drink may show an explanation on entry, which OnSkip ends.
 */
#include "animals/care/play_states.h"
#include "animals/care/animal_fetch_ball_cursor.h"
#include "animals/care/animal_interact_controller.h"
#include "animals/care/interact_animal_animations.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/store/inventory_cosmetics.h"
#include "core/constants/animations.h"
#include "core/constants/sfx_names.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "engine/ui/image.h"
#include "services/input_controller.h"
#include "services/sound_manager.h"
#include "ui/button_animation.h"
#include "ui/menu_manager.h"

using AnimalInteractManager::CURSOR_DELAY, AnimalInteractManager::Now;

static const Register<BubblesInteractionState> bubbles("BubblesInteractionState");
static const Register<SkateboardInteractionState> skateboard("SkateboardInteractionState");
static const Register<BallInteractionState> ball("BallInteractionState");
static const Register<FeedingInteractionState> feeding("FeedingInteractionState");
static const Register<DressUpInteractionState> dressUp("DressUpInteractionState");
static const Register<DrinkInteractionState> drink("DrinkInteractionState");

// The steps that are reported when the player has understood.
static constexpr auto BUBBLES_STEP = "Bubbles", BALL_STEP = "Ball-1", FEED_STEP = "FeedAnimal-1";

// ---------------------------------------------------------------------- Bubbles

void BubblesInteractionState::OnEnter() {
    AnimalInteractInteractionState::OnEnter();
    CareTutorials::PlayFirstTime(GameConst::TUTORIAL_BubblesFTUE_1);
}
void BubblesInteractionState::OnUpdate() {
    if (!AnimalInteractUtil::IsTapped()) return;
    // The tap that closes the explanation also starts the bubbles, unlike the skateboard, where
    // that tap is used up.
    OnSkip();
    if (MainCtrl) MainCtrl->BubblesToyPressed();
}
void BubblesInteractionState::OnSkip() { CareTutorials::End({BUBBLES_STEP}); }

// ---------------------------------------------------------------------- The skateboard

void SkateboardInteractionState::OnEnter() {
    AnimalInteractInteractionState::OnEnter();
    CareTutorials::PlayFirstTime(GameConst::TUTORIAL_SkateFTUE_1);
}
void SkateboardInteractionState::OnUpdate() {
    // End answers true if an explanation was open, so the first tap closes it and the next one
    // starts the ride. Later taps send the event again; SkateboardToyAnimation ignores the
    // repeats.
    if (AnimalInteractUtil::IsTapped() && !CareTutorials::End({GameConst::TUTORIAL_SkateFTUE_1}))
        Now->SkateboardActivatedEvent.Invoke();
}
void SkateboardInteractionState::OnSkip() { CareTutorials::End({GameConst::TUTORIAL_SkateFTUE_1}); }

// ---------------------------------------------------------------------- The ball

BallInteractionState::BallInteractionState() : AnimalInteractInteractionState(StateType::Ball) {
    // An empty list, not a missing one: CanPerformAction refuses every action here, UpdateCursor
    // included, so InteractCursor hides its sprites during this visit.
    ValidActions.emplace();
}

void BallInteractionState::OnEnter() {
    AnimalInteractInteractionState::OnEnter();
    CareTutorials::PlayFirstTime(GameConst::TUTORIAL_BallFTUE_1);
    GlobalEvent->AnimalAnimationStateChangedEvent.Register(this, &BallInteractionState::OnAnimationStateChanged);
    GlobalEvent->AnimalAnimationEndedEvent.Register(this, &BallInteractionState::OnAnimationEndedEvent);
}
void BallInteractionState::ShowHint(std::string_view menu) {
    if (MainCtrl) MenuManager->PushMenu(menu, true, Ref<SceneObject>(MainCtrl->Object()));
}

// While the animal greets, no ball can be thrown.
void BallInteractionState::OnAnimationStateChanged(const std::string& state) {
    if (state != InteractAnimalAnimations::STATE_IDLE) return;
    ShowHint(GameConst::TUTORIAL_SwipeAnimation);
    // Idle comes back after other animations, so the handler removes itself to show the first hint
    // just once. OnExit removes it too, for a visit that ends before the animal was idle.
    GlobalEvent->AnimalAnimationStateChangedEvent.UnRegister(this, &BallInteractionState::OnAnimationStateChanged);
}

// Its eyes follow the ball in the air, or the finger.
void BallInteractionState::UpdateEyeTracking() {
    auto input = InputController::instance();
    auto& touch = *InputController::Now;
    // During the first CURSOR_DELAY of a touch the gaze stays as it was, so a short tap doesn't
    // make the eyes jump. After that the ball has priority over the finger, and without either the
    // animal stops looking.
    if (!Now->InteractView || !input || touch.TouchTime < CURSOR_DELAY) return;
    auto& cursor = Now->FetchBallCursor;
    if (cursor && cursor->IsAnimating)
        Now->InteractView->LookAt(cursor->GetTouchRelativePosition());
    else if (touch.Touching && !touch.TapUp)
        Now->InteractView->LookAt(input->GetTouchPosition(true));
    else
        Now->InteractView->StopLooking();
}

void BallInteractionState::OnAnimationEndedEvent(const std::string& name) {
    // Two clips can end a throw, and either one counts. With BALLS_TO_THROW at 3, the second hint
    // may come after throws 1 and 2 but not after the third, and then only while the ball rests
    // locked in its cursor.
    if (name != GameConst::INT_Fetch_End_01 && name != GameConst::INT_Fetch_Finale_02) return;
    BallsThrown++;
    auto& cursor = Now->FetchBallCursor;
    if (BallsThrown < BALLS_TO_THROW && cursor && !cursor->IsAnimating && cursor->IsLocked)
        ShowHint(GameConst::TUTORIAL_SwipeAnimation2);
}

void BallInteractionState::OnSkip() {
    CareTutorials::End({BALL_STEP});
    // Either hint may be open at this moment, so both are asked to go.
    MenuManager->PopNow(GameConst::TUTORIAL_SwipeAnimation);
    MenuManager->PopNow(GameConst::TUTORIAL_SwipeAnimation2);
}
void BallInteractionState::OnExit() {
    AnimalInteractInteractionState::OnExit();
    BallsThrown = 0;
    GlobalEvent->AnimalAnimationEndedEvent.UnRegister(this, &BallInteractionState::OnAnimationEndedEvent);
    GlobalEvent->AnimalAnimationStateChangedEvent.UnRegister(this, &BallInteractionState::OnAnimationStateChanged);
}

// ---------------------------------------------------------------------- Bananas

void FeedingInteractionState::OnEnter() {
    AnimalInteractInteractionState::OnEnter();
    BananasEaten = 0;
    // Shows the full number at the start; EatItem counts it down from there.
    if (MainCtrl) MainCtrl->SetBananaCount(MainCtrl->BananasToEat);
    CareTutorials::PlayFirstTime(GameConst::TUTORIAL_BananaFTUE_1);
}

void FeedingInteractionState::EatItem() {
    // Calls beyond the last banana change nothing. If BananasToEat is 3, the third call shows 0
    // and turns the button off, and a fourth returns here.
    if (!MainCtrl || BananasEaten >= MainCtrl->BananasToEat) return;
    CareTutorials::End({FEED_STEP});
    BananasEaten++;
    // A banana counts as eaten when it sets off, not when it lands, so quick calls can't exceed
    // the limit while one is still in the air.
    FlyToMouth();
    MainCtrl->SetBananaCount(MainCtrl->BananasToEat - BananasEaten);
    if (BananasEaten == MainCtrl->BananasToEat) MainCtrl->SetBananaButtonActive(false);
}

// Relies on EatItem having checked MainCtrl. If the image, sprite or button is missing there is no
// flight and no chewing, yet the banana still counts.
void FeedingInteractionState::FlyToMouth() {
    constexpr float seconds = 0.23f;
    auto image = MainCtrl->DraggingItem;
    if (!image || !MainCtrl->BananaSprite || !MainCtrl->BananaButton) return;
    auto& banana = image->Object();
    // One image serves all bananas, so a flight still under way is cancelled before the image goes
    // back to the button.
    engine::CancelTweens(&banana);
    image->SetPicture(MainCtrl->BananaSprite);
    banana.SetActive(true);
    banana.SetPosition(MainCtrl->BananaButton->Position());
    if (Now->InteractView) Now->InteractView->OpenMouthForFood();
    // The start is set from the button's position, but the target is the zero point of the image's
    // parent. The controller and the view are tested again on landing, because they may be gone by
    // then.
    engine::MoveLocal(&banana, {}, seconds).Then(this, [this] {
        if (MainCtrl) MainCtrl->ItemDragEnded();
        if (Now->InteractView) Now->InteractView->Eat();
    });
}

void FeedingInteractionState::OnSkip() { CareTutorials::End({FEED_STEP}); }
void FeedingInteractionState::OnExit() {
    AnimalInteractInteractionState::OnExit();
    BananasEaten = 0;
    // The flight would otherwise go on moving the controller's image after the visit.
    if (MainCtrl && MainCtrl->DraggingItem) engine::CancelTweens(&MainCtrl->DraggingItem->Object());
}

// ---------------------------------------------------------------------- Clothes

void DressUpInteractionState::OnEnter() {
    AnimalInteractInteractionState::OnEnter();
    CareTutorials::PlayFirstTime(GameConst::TUTORIAL_DressUpFTUE_1);
    Now->AnimalOutfitSelectedEvent.Register(this, &DressUpInteractionState::OnOutfitSelected);
    Now->AnimalReloadedEvent.Register(this, &DressUpInteractionState::OnAnimalReloaded);
}

void DressUpInteractionState::OnOutfitSelected(const OutfitData* outfit) {
    OnSkip();
    auto* animal = Now->MainAnimalData;
    if (!animal || !outfit) return;
    // Set before the comparison below, so picking what the animal already wears also counts as the
    // choice that OnExit defends.
    _chosen = outfit;
    auto* before = InventoryManager::GetCurrentOutfitData(animal->ID);
    if (before && before->ID == outfit->ID) return;
    // Has to be read before the outfit is taken off, as it describes the figure now on screen.
    bool wasModel = before && before->OutfitType == OutfitLoadType::Model;
    InventoryManager::UnequipCurrentOutfit(animal->ID, false);
    InventoryManager::EquipOutfit(animal->ID, outfit->ID, false);
    // Whole clothes are another figure.
    if (outfit->OutfitType == OutfitLoadType::Model) {
        Now->ReloadAnimalEvent.Invoke(outfit->GetPrefabName(PrefabType::HiRes));
    } else if (wasModel) {
        // Leaving whole clothes needs the animal's own figure back. In both reloading cases the
        // reaction waits for OnAnimalReloaded; a change between ordinary outfits keeps the figure,
        // so it reacts at once.
        Now->ReloadAnimalEvent.Invoke(animal->GetPrefabName(PrefabType::HiRes));
    } else {
        GlobalEvent->UpdateOutfitEvent.Invoke(animal->ID, outfit->ID);
        if (Now->InteractView) Now->InteractView->ReactGood(false);
    }
}
void DressUpInteractionState::OnAnimalReloaded() {
    if (Now->InteractView) Now->InteractView->ReactGood(true);
}

void DressUpInteractionState::OnSkip() { CareTutorials::End({GameConst::TUTORIAL_DressUpFTUE_1}); }
void DressUpInteractionState::OnExit() {
    AnimalInteractInteractionState::OnExit();
    Now->AnimalOutfitSelectedEvent.UnRegister(this, &DressUpInteractionState::OnOutfitSelected);
    Now->AnimalReloadedEvent.UnRegister(this, &DressUpInteractionState::OnAnimalReloaded);
    // The state of another device may have come since the choice, and the story gives what is worn.
    auto* animal = Now->MainAnimalData;
    // Puts the player's last choice back if something else is worn by now. Without a choice in
    // this visit nothing is touched.
    if (animal && _chosen && InventoryManager::GetCurrentOutfitData(animal->ID) != _chosen)
        InventoryManager::ChangeOutfit(animal->ID, _chosen->ID);
}

// ---------------------------------------------------------------------- The drink

DrinkInteractionState::DrinkInteractionState() : AnimalInteractInteractionState(StateType::Drinking) {
    ValidActions = {ActionType::Close};
    // The one way out of this step is Closing, and Close is the one action allowed.
    ValidTransitions = {StateType::Closing};
}

void DrinkInteractionState::OnEnter() {
    AnimalInteractInteractionState::OnEnter();
    // Poured lives outside this object and keeps its value between visits, so it is reset here;
    // _remaining begins full with each new state.
    Now->Poured = 0;
    Now->DrinkPourStartedEvent.Register(this, &DrinkInteractionState::OnPourStarted);
    Now->DrinkPourEndedEvent.Register(this, &DrinkInteractionState::OnPourEnded);
}

void DrinkInteractionState::OnPourStarted() {
    _pouring = true;
    // True as long as nothing has been poured. A later pour, after a pause, goes straight to the
    // loop.
    bool isFirst = _remaining >= MAX_CAPACITY;
    if (Now->InteractView)
        Now->InteractView->PlayAnim(isFirst ? GameConst::INT_Drinking_Intro_01 : GameConst::INT_Drinking_Loop_01,
                                    0.05f);
}
void DrinkInteractionState::OnPourEnded() {
    _pouring = false;
    // Once the drink is empty the closing clip plays, and the idle clip must not replace it when
    // the player lets go.
    if (_remaining > 0 && Now->InteractView) Now->InteractView->PlayAnim(GameConst::INT_Drinking_Idle_01, 0.2f);
}

void DrinkInteractionState::OnUpdate() {
    if (!_pouring) return;
    // From 20 at 4 a second, the drink lasts 5 seconds of pouring; pauses don't count. After 2
    // seconds 12 remain and Poured is 0.4. The lower bound of 0 makes Poured end at exactly 1.
    _remaining = std::max(0.f, _remaining - pourRate * engine::Time->FrameTime());
    Now->Poured = 1 - _remaining / MAX_CAPACITY;
    if (_remaining > 0) return;
    // Stops the next frame from finishing the drink a second time.
    _pouring = false;
    Now->FinishedDrinkEvent.Invoke();
    if (Now->InteractView) Now->InteractView->PlayAnim(GameConst::INT_Drinking_End_01, 0.1f);
    SoundManager::PlayMusic(SFXNames::BGM_REFRESHED, 1, false, false);
    if (MainCtrl && MainCtrl->EnergyDrinkText) MainCtrl->EnergyDrinkText->Find<ButtonAnimation>()->PlayOutroAnimation();
}

void DrinkInteractionState::OnExit() {
    AnimalInteractInteractionState::OnExit();
    Now->DrinkPourStartedEvent.UnRegister(this, &DrinkInteractionState::OnPourStarted);
    Now->DrinkPourEndedEvent.UnRegister(this, &DrinkInteractionState::OnPourEnded);
    // Finishing the drink has replaced the music, so the world's music is started again on
    // leaving.
    SoundManager::PlayWorldMusic();
}
