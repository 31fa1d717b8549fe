/*
 * Lets an animal of the world answer a tap, sometimes with a present. Init gives a petting drip to
 * animals whose unlock chapter is above 0. OnTouchUp checks canTouch, reports the tap, tries for a
 * reward and tells the walker whether there was one. The reward's callback then leads to
 * RestartAnimation.
 */
#include "world/animals/animal_low_res.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/animal_sfx.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "core/constants/menus.h"
#include "services/analytics.h"
#include "services/input_controller.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"
#include "world/petting/petting_drip_controller.h"
#include "world/petting/petting_drips_extensions.h"
#include "world/world_animal_animations.h"

static const Register<AnimalLowRes> registered("AnimalLowRes");

void AnimalLowRes::Describe(Fields& fields) {
    AnimalBase::Describe(fields);
    fields("PettingDrip", &AnimalLowRes::PettingDrip);
}

void AnimalLowRes::Init(const AnimalData* data) {
    // The base comes first, as InitPettingDrip reads Data().
    AnimalBase::Init(data);
    InitPettingDrip();
}

// ---------------------------------------------------------------------- Presents

void AnimalLowRes::InitPettingDrip() {
    // A second Init keeps the drip that is there, so an animal doesn't get two.
    if (!Data() || Data()->UnlockChapter <= 0 || _pettingDrip) return;
    _pettingDrip = PettingDripsExtensions::AddPettingDripScript(&Object(), PettingDripType::Characters);
    _pettingDrip->isTutorialNode = Data()->Name == AnimalConfig::LION;
}

bool AnimalLowRes::PettingDrip() {
    // The callback may come after the animal is gone, so it holds a Ref and tests it.
    return _pettingDrip && _pettingDrip->TryReward([animal = Ref(this)] {
        if (animal) animal->RestartAnimation();
    });
}

// One that is on its way somewhere has never stopped.
void AnimalLowRes::RestartAnimation() {
    auto walker = Object().Find<WorldAnimalAnimations>();
    if (walker && walker->IsBusy()) walker->ResumeLast();
}

// ---------------------------------------------------------------------- Touches

bool AnimalLowRes::canTouch() {
    auto& touch = *InputController::Now;
    // HasUI looks at the place of the tap itself, in addition to the TouchingUI test within
    // IsInteractive.
    return GameManager->State() == GameState::WORLD && ServiceManager::WorldTouch().IsInteractive() && touch.IsTap() &&
           !InputController::HasUI(touch.TapPixel()) && !MenuManager->GetMenu(GameConst::Menu_ZoneMenuNew);
}

void AnimalLowRes::OnTouchUp() {
    if (!canTouch() || !Data()) return;
    ServiceManager::Analytics().AppPopupClicked("Click_World_Animal_" + Data()->Name, "ok");
    auto walker = Object().Find<WorldAnimalAnimations>();
    if (!walker) return;
    // Reached only with a walker, so no present is given out that the animal couldn't react to.
    walker->TapInteract(PettingDrip());
    if (SFX()) SFX()->PlayTap(0.8f);
}
