#include "board/screens/postgame_menu_controller.h"
#include "app/game/game_manager.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"

static const Register<PostgameMenuController> registered("PostgameMenuController");

void PostgameMenuController::Describe(Fields& fields) {
    fields("MainAnim", MainAnim);
    fields("Leaves", Leaves);
    fields("Score", Score);
    fields("ContinuePressed", &PostgameMenuController::ContinuePressed);
}

void PostgameMenuController::OnCreated() {
    CGUtil::SetText(Leaves, std::to_string(GameManager->PostGameInfo.amountWon));
    CGUtil::SetText(Score, std::to_string(GameManager->PostGameInfo.score));
}

void PostgameMenuController::ContinuePressed() {
    SoundManager::PlaySFX("popup_close");
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}
