/*
 * Links the animal beside the board to the player's input: the end of a tap anywhere stops the
 * hint of its power, and a touch on the animal itself is reported. The board is looked up anew
 * each time, so the same animal also works where there is none.
 */
#include "board/powers/animals/animal_hi_res.h"
#include "app/config/animals/animal_config.h"
#include "board/powers/animals/animal_power.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "services/analytics.h"
#include "services/input_controller.h"
#include "services/service_manager.h"

static const Register<AnimalHiRes> registered("AnimalHiRes");

// The cast gives null without an animal and also when it is of another class.
AnimalHiRes* AnimalHiRes::OnBoard() { return dynamic_cast<AnimalHiRes*>(BoardScene::Animal()); }

void AnimalHiRes::Describe(Fields& fields) {
    AnimalBase::Describe(fields);
    ENGINE_FIELDS(InteractionCollider);
}

Ref<BoardAnimalAnimations> AnimalHiRes::BoardAnimation() const {
    return Object().FindBelow<BoardAnimalAnimations>(Self::Include);
}

void AnimalHiRes::OnUpdate() {
    auto* board = InputController::Now->TapUp ? BoardScene::BoardView() : nullptr;
    if (board) board->Show<AnimalPower>().StopRoarburstHint();
}

void AnimalHiRes::OnTouchDown() {
    if (!Data() || !BoardScene::BoardView() || !BoardAnimation()) return;
    ServiceManager::Analytics().AppPopupClicked("Click_Board_Animal_" + Data()->Name, "ok");
}
