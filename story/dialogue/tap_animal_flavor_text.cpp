#include "story/dialogue/tap_animal_flavor_text.h"
#include "animals/animal_base.h"
#include "app/config/world/story_graph.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "engine/base/text.h"
#include "engine/physics/colliders.h"
#include "services/input_controller.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "story/tutorials/story_dialog_step.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/world_buttons.h"
#include "world/story_util.h"

static const Register<TapAnimalFlavorText> registered("TapAnimalFlavorText");

void TapAnimalFlavorText::Describe(Fields& fields) {
    ENGINE_FIELDS(Animal, Chapter);
    fields("OnTouchUp", &TapAnimalFlavorText::OnTouchUp);
}

// Who stands before it answers the tap.
static bool IsBehindAnimal() {
    // Without a ray or a hit the answer is false, and the tap stays with this object.
    auto& rayAt = *SSInputController::RayAt;
    auto ray = rayAt ? rayAt(InputController::Now->TapPos) : std::nullopt;
    auto hit = ray ? engine::FirstHit(*ray) : std::nullopt;
    return hit && hit->collider->Object().Find<AnimalBase>();
}

bool TapAnimalFlavorText::canTouch() const {
    auto& input = *InputController::Now;
    return GameManager->State() == GameState::WORLD && ServiceManager::WorldTouch().IsInteractive() && input.IsTap() &&
           !InputController::HasUI(input.TapPixel()) && !MenuManager->GetMenu(GameConst::Menu_ZoneMenuNew) &&
           !WorldButtons::IsLooksOpen() && !IsBehindAnimal();
}
// The chapter itself does not count yet: with Chapter at 3, the lines are heard from chapter 4 on.
bool TapAnimalFlavorText::IsUnlocked() const { return StoryUtil::GetPlayerChapter() > Chapter; }

void TapAnimalFlavorText::OnTouchUp() {
    constexpr int lines = 5;
    if (!canTouch() || !IsUnlocked()) return;
    // "Lion" and a draw of 1 give "tap_lion_01". The zero is fixed text, so the keys have this
    // form for one-digit numbers only.
    std::string key = "tap_" + engine::ToLower(Animal) + "_0" + std::to_string(engine::Chance->Range(1, lines + 1));
    // A missing text ends the tap before the sound is played and the HUD is touched.
    if (!Localizer::HasKey(key)) return;
    SoundManager::PlaySFX(SFXNames::PRE_GAME_MENU_IN);
    auto& machine = GameManager->ActionFSM;
    // The last two steps undo these first two, so the HUD comes back only after the dialog step.
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::NONE));
    machine->Chain(std::make_shared<ActionShowResourcesHUD>(false));
    machine->Chain(std::make_shared<ActionStoryDialog>(Animal, key, "", "", DialogueAnimType::HAPPY));
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::ALL));
    machine->Chain(std::make_shared<ActionShowResourcesHUD>(true));
    machine->PushChain();
}
