/*
 * Runs a visit to an animal as steps on the state machine AnimalInteractFSM. Init sets up the
 * menu, pushes the first step and starts the loading of the scene, which is revealed once animal
 * and toys are both there. From then on OnUpdate moves washing and ball games forward, and the end
 * of certain animations closes the visit. The event handlers show and hide the buttons that belong
 * to a step. The shared data in Now holds the animal, the tools and the two lists between which
 * the foam bubbles move. OnDestroyed clears the machine and gives back what Init took.
 */
#include "animals/care/animal_interact_controller.h"
#include "animals/care/animal_fetch_ball_cursor.h"
#include "animals/care/animal_scrubbing_bubble.h"
#include "animals/care/care_widgets.h"
#include "animals/care/interact_animal_animations.h"
#include "animals/care/play_states.h"
#include "animals/care/washing_states.h"
#include "animals/care/washing_tools.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/config/soak_test.h"
#include "app/player/player_tutorials.h"
#include "app/store/inventory_cosmetics.h"
#include "core/constants/animations.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "services/analytics.h"
#include "services/input_controller.h"
#include "services/service_manager.h"
#include "ui/button_animation.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/transition_manager.h"
#include "ui/tutorials.h"

using namespace AnimalInteractManager;
using CGUtil::SetActive;

static const Register<AnimalInteractController> registered("AnimalInteractController");
static constinit Global<Ref<AnimalInteractController>> current;

// The controller whose Init ran last, and none before the first, so callers have to check.
Ref<AnimalInteractController> AnimalInteractController::instance() { return *current; }

void AnimalInteractController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainCanvas, CanvasRect, InteractSceneLoader, CloseButton, BubblesButton, BananaButton, BananaSprite,
                  BananaCount, BallCounter, BallCount, SkateboardButton, DressUpButtonsContainer, DressUpConfirmButton,
                  DraggingItem, HandBanana, HandSkate, HandBubble, SkipButton, EnergyDrinkText, AnimalDetailCtrl,
                  BananasToEat);
    fields("ClosePressed", &AnimalInteractController::ClosePressed);
    fields("ResumeAnimalFullAnimation", &AnimalInteractController::ResumeAnimalFullAnimation);
    fields("SkipPressed", &AnimalInteractController::SkipPressed);
    fields("BubblesToyPressed", &AnimalInteractController::BubblesToyPressed);
    fields("SkateboardToyPressed", &AnimalInteractController::SkateboardToyPressed);
    fields("BananaButtonPressed", &AnimalInteractController::BananaButtonPressed);
    fields("DressUpSelectionConfirmed", &AnimalInteractController::DressUpSelectionConfirmed);
}

// ---------------------------------------------------------------------- A visit begins

static InteractStateType FirstState(OpenType type) {
    switch (type) {
    case OpenType::Washing: return InteractStateType::Scrubbing;
    case OpenType::Bubbles: return InteractStateType::Bubbles;
    case OpenType::Ball: return InteractStateType::Ball;
    case OpenType::Feeding: return InteractStateType::Feeding;
    case OpenType::Skateboard: return InteractStateType::Skateboard;
    case OpenType::DressUp: return InteractStateType::DressUp;
    case OpenType::Drink: return InteractStateType::Drinking;
    // Leaves the switch for the return below, which also takes a value that has no case.
    case OpenType::Collections: break;
    }
    return InteractStateType::Collections;
}

void AnimalInteractController::Init(const std::string& animalToShow, OpenType openType) {
    _interactionType = openType;
    *current = this;
    if (MainCanvas) MainCanvas->Viewer = CameraManager->GetUICamera();
    // An empty name keeps the animal that was set before.
    if (!animalToShow.empty()) Now->MainAnimalData = AnimalConfig::Find(animalToShow);
    if (Now->MainAnimalData) _reportedName = std::string(engine::NameOf(openType)) + "_" + Now->MainAnimalData->Name;
    GlobalEvent->AnimalAnimationEndedEvent.Register(this, &AnimalInteractController::OnAnimationEndedEvent);
    Now->EnteredInteractionStateEvent.Register(this, &AnimalInteractController::OnEnteredStateEvent);
    Now->ExitedInteractionStateEvent.Register(this, &AnimalInteractController::OnExitedStateEvent);
    Now->SkateboardActivatedEvent.Register(this, &AnimalInteractController::OnSkateboardActivated);
    Now->AnimalOutfitSelectedEvent.Register(this, &AnimalInteractController::OnOutfitSelected);
    // Belongs together with the call in OnDestroyed that shows the world again.
    _worldHiding.Hide(true);
    UpdateAnimalDetail();
    // In the album the pages tell it.
    SetActive(AnimalDetailCtrl, openType != OpenType::Collections);
    // All parts are hidden before the first step is entered, because OnEnteredStateEvent then
    // shows those that the step needs. Done later, this would hide them again.
    for (auto& part : {CloseButton, BubblesButton, BananaButton, SkateboardButton, DressUpButtonsContainer,
                       DressUpConfirmButton, SkipButton, EnergyDrinkText, BallCounter})
        SetActive(part, false);
    if (auto tutorials = Tutorials::instance()) {
        tutorials->MyForegroundManipulator = Object().Find<ForegroundManipulator>();
        tutorials->ParentToManipulator = true;
    }
    // An animal that has tried on everything would stand there for ever.
    if (openType == OpenType::DressUp && !SetUpOutfitButtons()) return LeaveAtOnce(StateType::Closing);
    // The step has to stand on the machine before the loading starts, since CheckForReveal reads
    // it from there when the scene is ready.
    EnterState(FirstState(openType));
    LoadAnimalScene();
}

void AnimalInteractController::LoadAnimalScene() {
    // No loader or no animal counts as a failed load.
    if (!InteractSceneLoader || !Now->MainAnimalData) return OnLoadFailed();
    // Registered before InitScene, so that an answer from within that call isn't missed.
    InteractSceneLoader->AnimalLoadedEvent.Register(this, &AnimalInteractController::OnAnimalLoaded);
    InteractSceneLoader->ToysLoadedEvent.Register(this, &AnimalInteractController::OnToysLoaded);
    InteractSceneLoader->LoadFailedEvent.Register(this, &AnimalInteractController::OnLoadFailed);
    InteractSceneLoader->InitScene(Now->MainAnimalData->Name, _interactionType);
}
void AnimalInteractController::OnAnimalLoaded() {
    InteractSceneLoader->AnimalLoadedEvent.UnRegister(this, &AnimalInteractController::OnAnimalLoaded);
    _animalsLoaded = true;
    CheckForReveal();
}
void AnimalInteractController::OnToysLoaded() {
    _toysLoaded = true;
    CheckForReveal();
}
void AnimalInteractController::CheckForReveal() {
    // Animal and toys may arrive in either order. The first to come stops here, and the second
    // goes on.
    if (!_animalsLoaded || !_toysLoaded) return;
    // Listeners learn the step before the scene is revealed.
    if (auto state = InteractionState()) Now->SceneRevealedEvent.Invoke(state->State);
    InteractSceneLoader->RevealScene();
}

// Not before the step that opened this menu stands on its machine.
void AnimalInteractController::LeaveAtOnce(StateType end) {
    After(0, [this, end] {
        // Clears the step that opened the menu too, so that the end stands alone on the machine.
        GameManager->AnimalInteractFSM->PopAll();
        EnterState(end);
    });
}

// Answers whether there is something to choose from.
bool AnimalInteractController::SetUpOutfitButtons() {
    auto* animal = Now->MainAnimalData;
    auto button = engine::Resources->Load<Template>("Menus/" + AnimalInteractUtil::GetToyPrefabName(ToyType::DressUp));
    if (!animal || !button || !DressUpButtonsContainer) return false;
    for (auto* outfit : InventoryManager::GetOutfitsForDressUpTask(animal->ID)) {
        // Only outfits that the player doesn't have yet get a button.
        if (InventoryManager::IsOutfitUnlocked(outfit->ID)) continue;
        auto select = engine::Instantiate(button, DressUpButtonsContainer)->Find<AnimalOutfitSelectButton>();
        if (!select) continue;
        select->Outfit = outfit;
        select->UpdateIcon(outfit->OutfitIcon);
        select->Select(false);
    }
    // Hidden ones have to count, because Init has switched the container off just before. Without
    // that the answer would be no, even with buttons in it.
    return bool(DressUpButtonsContainer->FindBelow<AnimalOutfitSelectButton>(Self::Skip, Hidden::Include));
}

// ---------------------------------------------------------------------- It ends

void AnimalInteractController::OnDestroyed() {
    // Only visits in which skipping was on offer are reported, together with whether the player
    // used it.
    if (_skipShowed) ServiceManager::Analytics().InteractEnded(_reportedName, _skipped);
    // What stayed there would go on in the next visit.
    if (GameManager->AnimalInteractFSM) GameManager->AnimalInteractFSM->PopAll();
    if (auto tutorials = Tutorials::instance()) tutorials->ParentToManipulator = false;
    // The five registrations of Init end here. A new one there needs its counterpart here.
    GlobalEvent->AnimalAnimationEndedEvent.UnRegister(this, &AnimalInteractController::OnAnimationEndedEvent);
    Now->EnteredInteractionStateEvent.UnRegister(this, &AnimalInteractController::OnEnteredStateEvent);
    Now->ExitedInteractionStateEvent.UnRegister(this, &AnimalInteractController::OnExitedStateEvent);
    Now->SkateboardActivatedEvent.UnRegister(this, &AnimalInteractController::OnSkateboardActivated);
    Now->AnimalOutfitSelectedEvent.UnRegister(this, &AnimalInteractController::OnOutfitSelected);
    _worldHiding.Hide(false);
}

// ---------------------------------------------------------------------- Steps

std::shared_ptr<AnimalInteractInteractionState> AnimalInteractController::InteractionState() const {
    // Looks at the top of the machine only. The result is null without a machine, on an empty one,
    // or when another kind of state is on top.
    auto& machine = GameManager->AnimalInteractFSM;
    return machine ? std::dynamic_pointer_cast<AnimalInteractInteractionState>(machine->GetState()) : nullptr;
}

void AnimalInteractController::EnterState(StateType type) {
    GameManager->AnimalInteractFSM->PushState(MakeInteractionState(type));
}

// Asks the present step whether it allows the next before anything is popped, so a refusal leaves
// the machine as it was. With popCurrent the next step replaces the present one, without it the
// present one stays below.
bool AnimalInteractController::TransitionTo(StateType next, bool popCurrent) {
    auto present = InteractionState();
    if (!present || !present->CanTransitionTo(next)) return false;
    if (popCurrent) ExitCurrentState();
    EnterState(next);
    return true;
}
void AnimalInteractController::ExitCurrentState() { GameManager->AnimalInteractFSM->PopState(); }

void AnimalInteractController::PerformAction(ActionType action) {
    auto state = InteractionState();
    // Close is the only action that does something here. Others are ignored, even if the step
    // allows them.
    if (state && state->CanPerformAction(action) && action == ActionType::Close) InitiateClose();
}

void AnimalInteractController::OnUpdate() {
    // Leaves catch no finger, and below them nothing can be seen.
    if (auto group = Object().Find<engine::CanvasGroup>()) group->BlocksPointer = !TransitionManager::HasTransition();
    // Stands before the check for loading, so a visit whose scene is slow to come can be skipped
    // too.
    ShowSkipButton();
    auto state = InteractionState();
    if (!_animalsLoaded || !_toysLoaded || !state) return;
    // The soak test takes the place of the checks below, which wait for bubbles and throws.
    if (SoakTest::Active()) return PlayWashItself(state->State);
    UpdateWash(state->State);
    if (auto ball = std::dynamic_pointer_cast<BallInteractionState>(state))
        if (ball->BallsThrown >= BallInteractionState::BALLS_TO_THROW) InitiateClose();
}

// The type has to be that of the step on top of the machine, as the casts below rely on it.
void AnimalInteractController::UpdateWash(StateType type) {
    auto state = InteractionState();
    if (type == StateType::Scrubbing && IsAnimalCoveredInBubbles()) {
        SetActive(Now->BasicCursor, false);
        SetActive(Now->WashingSponge, false);
        static_cast<ScrubbingInteractionState&>(*state).ScrubComplete();
        // Scrubbing stays on the machine below Rinsing, and the end of the rinsing counts on that.
        TransitionTo(StateType::Rinsing, false);
    } else if (type == StateType::Rinsing && IsRinsingFinished() &&
               (InputController::Now->Touching || Now->BubblesOnAnimal.empty())) {
        if (Now->RinseCloud) Now->RinseCloud->AnimateOut();
        static_cast<RinsingInteractionState&>(*state).RinseComplete();
        // Takes two pops: this one removes Rinsing and bares Scrubbing, and the transition then
        // replaces Scrubbing with WashingEnd. So it is Scrubbing that has to allow the step to
        // WashingEnd, not Rinsing.
        ExitCurrentState();
        TransitionTo(StateType::WashingEnd, true);
    }
}

// The soak test washes without a finger.
void AnimalInteractController::PlayWashItself(StateType state) {
    // Follows the same steps as UpdateWash, one a frame, but doesn't wait for bubbles to come or
    // go.
    if (state == StateType::Scrubbing) {
        CareTutorials::End({"WashAnimal-1", "WashAnimal-Emma-1"});
        SetActive(Now->BasicCursor, false);
        SetActive(Now->WashingSponge, false);
        TransitionTo(StateType::Rinsing, false);
    } else if (state == StateType::Rinsing) {
        CareTutorials::End({"WashAnimal-2", "WashAnimal-Emma-2"});
        SetActive(Now->RinseCloudObject, false);
        ExitCurrentState();
        TransitionTo(StateType::WashingEnd, true);
    }
}

void AnimalInteractController::OnAnimationEndedEvent(const std::string& name) {
    using namespace GameConst;
    // These close the visit whatever step it is in, even without one.
    if (name == INT_Clean_01 || name == INT_Bubbles_01 || name == INT_Skateboard_01 || name == INT_Clothes_01 ||
        name == INT_Drink_Finale)
        return InitiateClose();
    auto state = InteractionState();
    if (!state) return;
    auto feeding = std::dynamic_pointer_cast<FeedingInteractionState>(state);
    // The last banana may still be in the air, and end the swallowing of the one before.
    bool isFlying = DraggingItem && DraggingItem->Object().Active();
    if (name == INT_Swallow_Good_01 && !isFlying && feeding && feeding->BananasEaten >= BananasToEat)
        return InitiateClose();
    // In the soak test the end of the greeting takes the place of the player's first tap.
    if (name == INT_Greeting && SoakTest::Active()) PlayItself(state->State);
}

// So does it play.
void AnimalInteractController::PlayItself(StateType state) {
    using enum InteractStateType;
    switch (state) {
    case WashingEnd: return;
    case Bubbles: CareTutorials::End({"Bubbles"}); return BubblesToyPressed();
    case Skateboard: CareTutorials::End({GameConst::TUTORIAL_SkateFTUE_1}); return SkateboardToyPressed();
    case Ball:
    case DressUp:
        CareTutorials::End({"Ball-1"});
        MenuManager->PopNow(GameConst::TUTORIAL_SwipeAnimation);
        // The visit closes right here, and an animation that ends later must not close it a second
        // time. OnDestroyed takes the handler away again all the same.
        GlobalEvent->AnimalAnimationEndedEvent.UnRegister(this, &AnimalInteractController::OnAnimationEndedEvent);
        return InitiateClose();
    case Feeding:
        // One short of the goal, 2 if it were 3, so that a single banana is enough.
        static_cast<FeedingInteractionState&>(*InteractionState()).BananasEaten = BananasToEat - 1;
        return BananaButtonPressed();
    default: Log::Debug(this, "{0}: state does not need animation exit handling.", engine::NameOf(state));
    }
}

void AnimalInteractController::OnEnteredStateEvent(StateType state) {
    using enum InteractStateType;
    // Steps without a part of their own, such as Scrubbing and Rinsing, end up in the default and
    // are only logged.
    switch (state) {
    case Closing:
    case WashingEnd: return;
    case Bubbles: return SetActive(BubblesButton, true);
    case Skateboard: return SetActive(SkateboardButton, true);
    case Ball:
        if (!BallCounter || !BallCount) return;
        SetActive(BallCounter, true);
        // The counter starts at the full number of throws.
        return BallCount->SetText(std::to_string(BallInteractionState::BALLS_TO_THROW));
    case Feeding: return SetActive(BananaButton, true);
    case DressUp: return SetActive(DressUpButtonsContainer, true);
    case Drinking: return SetActive(EnergyDrinkText, true);
    default: Log::Debug(this, "State not handled on entry: {0}", engine::NameOf(state));
    }
}
// Only Skateboard and DressUp hide their parts when they are left. What other steps have shown is
// not touched here.
void AnimalInteractController::OnExitedStateEvent(StateType state) {
    if (state == StateType::Skateboard) return SetActive(SkateboardButton, false);
    if (state != StateType::DressUp) return Log::Debug(this, "State not handled on exit: {0}", engine::NameOf(state));
    SetActive(DressUpButtonsContainer, false);
    SetActive(DressUpConfirmButton, false);
}

// ---------------------------------------------------------------------- Skipping

void AnimalInteractController::ShowSkipButton() {
    using enum InteractStateType;
    auto& mode = *GameConfig::instance().Mode;
    auto state = InteractionState();
    // Runs from the first frame, so the time for loading counts as well.
    _skipTimer += engine::Time->FrameTime();
    bool isShown = mode.AnimalInteractSkipEnabled && state &&
                   _skipTimer > float(mode.AnimalInteractTimeUntilSkipEnabled) && state->State != DressUp &&
                   state->State != Collections && state->State != Closing && state->State != WashingEnd;
    // Stays set once the button was due, even if it goes again. OnDestroyed reports by it.
    _skipShowed |= isShown;
    // Goes on only when the button has to change, so neither showing nor hiding starts anew in
    // each frame.
    if (!SkipButton || SkipButton->Active() == isShown) return;
    if (isShown) return SkipButton->SetActive(true);
    // It may have come only a moment ago.
    if (!engine::Schedule->IsBusy(SkipButton)) SkipButton->Find<ButtonAnimation>()->PlayOutroAnimation();
}

void AnimalInteractController::SkipPressed() {
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_WashFTUE_2, true, true);
    for (auto& part : {CloseButton, BubblesButton, BananaButton, SkateboardButton, DressUpButtonsContainer,
                       DressUpConfirmButton, SkipButton, Now->BasicCursor, Now->RinseCloudObject})
        SetActive(part, false);
    SetActive(Now->FetchBallCursor, false);
    // Listeners hear of the skipping before the closing begins.
    Now->SkipInteractionEvent.Invoke();
    InitiateClose();
    _skipped = true;
}

// ---------------------------------------------------------------------- Foam

void AnimalInteractController::SpawnBubbleAtLocation(Vector3 position, const Ref<SceneObject>& parent) {
    // Compared with a squared distance, which saves the root: a radius of 0.5 would give 0.25
    // here.
    constexpr float near = AnimalScrubbingBubble::MIN_SPAWN_RADIUS * AnimalScrubbingBubble::MIN_SPAWN_RADIUS;
    for (auto& bubble : Now->BubblesOnAnimal) {
        Vector3 way = bubble->Object().Position() - position;
        // Too near to a bubble that is there, so that one jiggles and no new one comes. Rubbing a
        // single spot therefore doesn't raise the count that ends the scrubbing.
        if (Dot(way, way) < near) return bubble->AnimateJiggle();
    }
    // Bubbles are only reused, not made. With none left the stroke has no effect.
    if (Now->InactiveBubbles.empty()) return;
    auto bubble = Now->InactiveBubbles.back();
    Now->InactiveBubbles.pop_back();
    // The parent comes first, so that the position is set beneath it.
    bubble->Object().SetParent(parent);
    bubble->ActivateWithPosition(position);
    Now->BubblesOnAnimal.push_back(bubble);
}

void AnimalInteractController::WashAwayBubblesAtLocation(Vector2 pixel) {
    // WashAway must not lead to RemoveBubble within the call, as erasing from the list would break
    // this loop. The same holds for ShakeOff below.
    for (auto& bubble : Now->BubblesOnAnimal) bubble->WashAway(pixel);
}
void AnimalInteractController::WashAwayAllBubbles() {
    for (auto& bubble : Now->BubblesOnAnimal) bubble->ShakeOff();
}
// Takes its own copy of the reference on purpose: one into BubblesOnAnimal would point to another
// bubble after the erasing. Call it once for a bubble on the animal, as a second call would put it
// among the inactive ones twice.
void AnimalInteractController::RemoveBubble(Ref<AnimalScrubbingBubble> bubble) {
    std::erase(Now->BubblesOnAnimal, bubble);
    Now->InactiveBubbles.push_back(bubble);
    bubble->Deactivate();
}
bool AnimalInteractController::IsAnimalCoveredInBubbles() const {
    // Counts bubbles, not the area they cover. The distance that SpawnBubbleAtLocation keeps
    // between them is what spreads them over the animal.
    return Now->BubblesOnAnimal.size() >= MIN_COVERAGE_FOR_COMPLETION;
}
bool AnimalInteractController::IsRinsingFinished() const {
    // Some bubbles may be left at this point, for which UpdateWash has its further condition.
    return Now->BubblesOnAnimal.size() <= MIN_COVERAGE_FOR_RINSING;
}
