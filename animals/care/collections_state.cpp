/*
 * Runs a visit that starts from the list of animals. Choosing one stores it in Now, loads or
 * reloads the animal in the scene and opens its page, whose canvas stays off until the animal's
 * pictures are ready or half a second has passed. Closing the page leads back to the list, and
 * closing the list leads on to the controller's close. While the page is on top, each update
 * follows the finger with the animal's eyes and tells stroking from poking. The touch handling
 * works on a copy of the current animal that refreshAnimal renews when another one arrives.
 */
#include "animals/care/collections_state.h"
#include "animals/care/animal_interact_controller.h"
#include "animals/care/interact_animal_animations.h"
#include "animals/care/interact_animal_particles.h"
#include "animals/collection/animal_profile_menu_controller.h"
#include "animals/collection/collection_menu_controller.h"
#include "app/config/animals/animal_config.h"
#include "board/powers/animals/animal_hi_res.h"
#include "core/constants/animations.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/renderer.h"
#include "engine/ui/canvas.h"
#include "services/analytics.h"
#include "services/input_controller.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"

using AnimalInteractManager::CURSOR_DELAY, AnimalInteractManager::Now;

static const Register<CollectionsInteractionState> collections("CollectionsInteractionState");

CollectionsInteractionState::CollectionsInteractionState() : AnimalInteractInteractionState(StateType::Collections) {
    // Closing is the only action and the only next step that this state names. Choosing animals
    // and turning pages happens inside it.
    ValidActions = {ActionType::Close};
    ValidTransitions = {StateType::Closing};
}

// ---------------------------------------------------------------------- The list and the pages

void CollectionsInteractionState::OnEnter() {
    auto menu = MenuManager->PushMenu(GameConst::Menu_CollectionsMenu, true);
    _collectionMenuController = menu ? menu->Find<CollectionMenuController>() : nullptr;
    if (_collectionMenuController) {
        _collectionMenuController->AnimalSelectedEvent.Register(this,
                                                                &CollectionsInteractionState::handleAnimalSelected);
        _collectionMenuController->ClosePressedEvent.Register(this, &CollectionsInteractionState::handleClosePressed);
    }
    AnimalInteractInteractionState::OnEnter();
}

void CollectionsInteractionState::handleAnimalSelected(const std::string& animalName) {
    auto* animal = AnimalConfig::Find(animalName);
    // An unknown name or a missing scene loader ends it here, before anything is stored, so the
    // former animal stays the current one.
    if (!_collectionMenuController || !animal || !MainCtrl || !MainCtrl->InteractSceneLoader) return;
    _animalData = animal;
    Now->MainAnimalData = animal;
    // The first choice of the visit loads an animal into the scene, and each later one asks for a
    // reload with the name of its prefab. The exchange reads the flag and sets it in one step.
    if (std::exchange(_animalLoaded, true))
        Now->ReloadAnimalEvent.Invoke(animal->GetPrefabName(PrefabType::HiRes));
    else
        MainCtrl->InteractSceneLoader->LoadSceneAnimal(animalName);
    openAnimalProfile();
}

// Through the window in the page one would see the list.
static void Replace(const Ref<Component>& before, const Ref<Component>& next) {
    auto canvas = next->Object().Find<engine::Canvas>();
    // The page that comes must exist, but the one before may be missing. Then there is nothing to
    // replace.
    if (before && canvas) canvas->TakesPlaceOf = before->Object();
}

void CollectionsInteractionState::openAnimalProfile() {
    auto menu = MenuManager->PushMenu(GameConst::Menu_AnimalProfileMenu, true);
    _profileMenu = menu ? menu->Find<AnimalProfileMenuController>() : nullptr;
    // If the page can't be opened, this takes the same way back as closing it, which shows the
    // list again.
    if (!_profileMenu) return handleCloseProfile();
    Replace(_collectionMenuController, _profileMenu);
    // The page waits unseen. showAnimalProfile turns the canvas on, and takes an enabled canvas as
    // the sign that its work is done.
    if (auto canvas = _profileMenu->Object().Find<engine::Canvas>()) canvas->SetEnabled(false);
    _profileOpened = engine::Time->RealTime();
    // Drops the pictures of the page before, which would otherwise count as ready for this animal.
    _drawn = nullptr;
    _profileMenu->InitAnimal(_animalData);
    _profileMenu->ClosePressedEvent.Register(this, &CollectionsInteractionState::handleCloseProfile);
    GlobalEvent->UpdateOutfitEvent.Register(this, &CollectionsInteractionState::handleOutfitUpdated);
    ServiceManager::Analytics().AnimalCollectionSelected(_animalData->Name);
}

// The page comes together with who stands in its window. The list shows until then.
void CollectionsInteractionState::showAnimalProfile() {
    auto canvas = _profileMenu ? _profileMenu->Object().Find<engine::Canvas>() : nullptr;
    if (!canvas || canvas->Enabled()) return;
    auto& animal = Now->AnimalObject;
    // The former animal may still stand there after a new choice, so its data must match. Drawing
    // is started once and then only waited for.
    if (animal && animal->Data() == _animalData && !_drawn) {
        std::vector<std::shared_ptr<engine::Asset>> pictures;
        // Hidden parts are included, so that they are drawn ahead as well and not when they first
        // show.
        for (auto& part : animal->Object().FindAllBelow<engine::Sprite>(Self::Include, Hidden::Include))
            pictures.push_back(part->Image());
        // So near the camera stands.
        constexpr float scale = 4;
        _drawn = engine::DrawAhead(pictures, {scale, true});
    }
    constexpr double longest = 0.5;
    // Shows the page when the drawing is done or after half a second. Opened at 10.0 and still
    // drawing, it waits at 10.3 and shows at 10.6, even if the animal hasn't arrived at all.
    if (!(_drawn && _drawn->Done()) && engine::Time->RealTime() - _profileOpened <= longest) return;
    canvas->SetEnabled(true);
    _drawn = nullptr;
}

void CollectionsInteractionState::handleOutfitUpdated(int, int) {
    // The numbers that come with the event aren't used: the whole animal is loaded again.
    Now->ReloadAnimalEvent.Invoke(_animalData->GetPrefabName(PrefabType::HiRes));
}

void CollectionsInteractionState::handleCloseProfile() {
    GlobalEvent->UpdateOutfitEvent.UnRegister(this, &CollectionsInteractionState::handleOutfitUpdated);
    if (_profileMenu)
        _profileMenu->ClosePressedEvent.UnRegister(this, &CollectionsInteractionState::handleCloseProfile);
    // Cleared at once, so touches and the wait for the canvas no longer find a page. It is null
    // already if the page never opened, and Replace then changes nothing.
    auto page = std::exchange(_profileMenu, nullptr);
    if (!_collectionMenuController) return;
    _collectionMenuController->SetNotices();
    CGUtil::SetActive(_collectionMenuController, true);
    Replace(page, _collectionMenuController);
}

void CollectionsInteractionState::handleClosePressed() {
    // Has to come first, because it needs the pointer to the list that is cleared just below.
    StopListening();
    constexpr float untilLeavesClose = 0.4f;
    // With the pointer cleared, OnExit doesn't pop the list a second time. The delay keeps it on
    // the screen for 0.4 seconds.
    if (auto list = std::exchange(_collectionMenuController, nullptr))
        MenuManager->PopMenu(&list->Object(), untilLeavesClose);
    if (MainCtrl) MainCtrl->ClosePressed();
}

void CollectionsInteractionState::StopListening() {
    if (!_collectionMenuController) return;
    _collectionMenuController->AnimalSelectedEvent.UnRegister(this, &CollectionsInteractionState::handleAnimalSelected);
    _collectionMenuController->ClosePressedEvent.UnRegister(this, &CollectionsInteractionState::handleClosePressed);
}

void CollectionsInteractionState::OnExit() {
    AnimalInteractInteractionState::OnExit();
    StopListening();
    GlobalEvent->UpdateOutfitEvent.UnRegister(this, &CollectionsInteractionState::handleOutfitUpdated);
    // Still registered if the visit ends in the middle of a stroke, before the animation that ends
    // it.
    GlobalEvent->AnimalAnimationEndedEvent.UnRegister(this, &CollectionsInteractionState::onAnimationExitEvent);
    // Both menus are part of the visit, however it ends.
    for (auto& menu : {Ref<Component>(_profileMenu), Ref<Component>(_collectionMenuController)})
        if (menu) MenuManager->PopMenu(&menu->Object());
}

// ---------------------------------------------------------------------- The animal behind its page

void CollectionsInteractionState::OnUpdate() {
    // The order counts: the animal is renewed before its touches are read, and petting comes
    // before poking, so a stroke that starts in this frame already rules out a poke.
    showAnimalProfile();
    refreshAnimal();
    UpdateEyeTracking();
    UpdateDetectPetting();
    UpdateDetectPoke();
}

void CollectionsInteractionState::refreshAnimal() {
    auto& animal = Now->AnimalObject;
    // Goes on only when another animal has come and it is an AnimalHiRes. Otherwise the old
    // references stay.
    if (!animal || animal == _animal || !dynamic_cast<AnimalHiRes*>(animal.Get())) return;
    _animal = animal;
    _animal->Object().SetLocalAngles({0, -15, 0});
    _animalAnim = Now->InteractView;
    _animalParticles = Now->InteractParticles;
    // The new animal won't end a stroke that was begun on the old one. Without this the flag could
    // stay set and block petting and poking.
    _pettingAnimal = _pokingAnimal = false;
}

void CollectionsInteractionState::UpdateEyeTracking() {
    auto input = InputController::instance();
    auto& touch = *InputController::Now;
    // Touches shorter than the delay don't move the eyes, so a quick tap doesn't make the animal
    // glance aside.
    if (!Now->InteractView || !input || touch.TouchTime < CURSOR_DELAY) return;
    if (touch.Touching && !touch.TapUp)
        Now->InteractView->LookAt(input->GetTouchPosition(true));
    else
        Now->InteractView->StopLooking();
}

// It still stands there while the list or a question lies over it.
bool CollectionsInteractionState::IsTouched(const Ref<engine::Collider>& collider) const {
    Vector3 point;
    // Only a page on top of all menus lets touches through to the animal.
    return _profileMenu && MenuManager->TopActiveMenu() == Ref<SceneObject>(_profileMenu->Object()) &&
           AnimalInteractUtil::IsUserTouchingObject(collider, point);
}

void CollectionsInteractionState::UpdateDetectPetting() {
    auto* animal = dynamic_cast<AnimalHiRes*>(_animal.Get());
    if (!animal || !_animalAnim || !_animalParticles) return;
    if (std::ranges::any_of(animal->InteractionCollider, [this](auto& part) { return IsTouched(part); })) {
        double now = engine::Time->GameTime();
        // Zero means that no finger is on the animal. The first frame of a touch stores its time,
        // and later frames leave it.
        if (_touchdownTime <= 0) _touchdownTime = now;
        // Rub is asked only after the delay and only if no stroke is running. If it answers false,
        // the next frame tries again.
        if (now - _touchdownTime <= CURSOR_DELAY || _pettingAnimal || !_animalAnim->Rub()) return;
        // The touch that became a stroke had been marked as a possible poke before.
        _pokingAnimal = false;
        _pettingAnimal = true;
        GlobalEvent->AnimalAnimationEndedEvent.Register(this, &CollectionsInteractionState::onAnimationExitEvent);
        _animalParticles->PlayHeartStream();
    } else if (InputController::Now->TapUp && _touchdownTime > 0) {
        // Reached when the finger is lifted, not when it merely slides off the animal, so a stroke
        // survives a short slip. A tap too short for a stroke passes here as well.
        _animalParticles->StopHeartStream();
        _animalAnim->EndRub();
        _touchdownTime = 0;
    }
}
void CollectionsInteractionState::onAnimationExitEvent(const std::string& name) {
    // Other animations end in the meantime too. Only the end of the stroke frees the animal for
    // the next stroke or poke.
    if (name != GameConst::INT_Pet_End_01) return;
    _pettingAnimal = false;
    GlobalEvent->AnimalAnimationEndedEvent.UnRegister(this, &CollectionsInteractionState::onAnimationExitEvent);
}

// A tap. Who is stroked isn't poked when the finger goes.
void CollectionsInteractionState::UpdateDetectPoke() {
    auto* animal = dynamic_cast<AnimalHiRes*>(_animal.Get());
    if (!animal || animal->InteractionCollider.empty()) return;
    // Petting takes any of the colliders, but a poke has to touch the first one.
    if (!_pokingAnimal && !_pettingAnimal && IsTouched(animal->InteractionCollider[0])) _pokingAnimal = true;
    // The exchange runs only when the finger is lifted, so the mark lasts through the touch and is
    // then cleared, whether or not the animal can react.
    if (!InputController::Now->TapUp || !std::exchange(_pokingAnimal, false)) return;
    if (_animalAnim) _animalAnim->Poke(SFXNames::TURTLE_TAP);
}
