/*
 * Answers a tap on an animal in the world with a movement and its voice.
 */
#include "animals/animal_low_res.h"
#include "app/config/animals/animal_sfx.h"
#include "app/game/game_manager.h"
#include "engine/platform/device.h"
#include "services/input_controller.h"
#include "world/world_animal_animations.h"

static const Register<AnimalLowRes> registered("AnimalLowRes");

bool AnimalLowRes::canTouch() {
    auto& touch = *InputController::Now;
    Vector2 screen(float(engine::Device->ScreenWidth), float(engine::Device->ScreenHeight));
    // A finger that has moved is dragging, not tapping. TapPos is a share of the screen: 0.5 and
    // 0.5 on 1920 by 1080 become 960 and 540.
    return GameManager->State() == GameState::WORLD && GameManager->IsInteractive() && touch.MoveDist < 0.01f &&
           !InputController::HasUI({touch.TapPos.x * screen.x, touch.TapPos.y * screen.y});
}

void AnimalLowRes::OnTouchUp() {
    if (!canTouch()) return;
    if (auto walker = Object().Find<WorldAnimalAnimations>()) walker->TapInteract(false);
    if (auto voice = Object().FindBelow<AnimalSFX>()) voice->PlayTap(0.8f);
}
