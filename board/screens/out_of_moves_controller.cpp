#include "board/screens/out_of_moves_controller.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "services/sound_manager.h"
#include "story/common_steps.h"
#include "story/transition_steps.h"

static const Register<OutOfMovesController> controller("OutOfMovesController");
static const Register<ActionOutOfMovesMenu> step("ActionOutOfMovesMenu");

void OutOfMovesController::Describe(Fields& fields) { fields("ClosePressed", &OutOfMovesController::ClosePressed); }

void OutOfMovesController::ClosePressed() {
    auto machine = GameManager->ActionFSM;
    if (!machine || std::exchange(_isClosing, true)) return;
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    machine->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
    machine->Chain(std::make_shared<ActionPopMenu>(&Object(), 0));
    machine->Chain(std::make_shared<ActionFunction>([level = _inGameView] {
        GameManager->ShutdownBoard(true);
        if (level) level->onCloseOutOfMoves();
    }));
    machine->PushChain();
}

ActionOutOfMovesMenu::ActionOutOfMovesMenu(Ref<InGameView> inGameView)
    : ActionMenu(GameConst::Menu_OutOfMovesMenu, GameStateGroup::BOARD), _inGameView(inGameView) {}

void ActionOutOfMovesMenu::OnEnter() {
    ActionMenu::OnEnter();
    auto controller = _menuGO ? _menuGO->Find<OutOfMovesController>() : nullptr;
    if (controller) return controller->InitPanel(_inGameView);
    ExitState();
    if (_inGameView) _inGameView->onCloseOutOfMoves();
}
