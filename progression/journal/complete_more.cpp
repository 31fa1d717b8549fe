/*
 * Lets the player go on to the next level from a popup, or tells them that there are no more.
 * Playing on queues steps on GameManager's ActionFSM and then takes the same way out as a plain
 * close. One flag, set on the way out, keeps later presses from doing either again.
 */
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "board/screens/board_steps.h"
#include "core/constants/sfx_names.h"
#include "core/constants/state_keys.h"
#include "engine/animation/animator.h"
#include "services/sound_manager.h"
#include "ui/base_menu_controller.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/reward_steps.h"

namespace {

// Offers the next level, or says that there is none.
class CompleteMoreMenuController : public BaseMenuController {
public:
    void Describe(Fields& fields) override {
        BaseMenuController::Describe(fields);
        ENGINE_FIELDS(MainAnim);
        fields("PlayOnPressed", &CompleteMoreMenuController::PlayOnPressed);
        fields("ClosePressed", &CompleteMoreMenuController::ClosePressed);
    }
    void OnStart() override {
        BaseMenuController::OnStart();
        SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    }
    void PlayOnPressed() {
        if (_isClosing) return;
        auto& machine = *GameManager->ActionFSM;
        // With a limit of 100, 100 completed levels lead to the end-of-content steps, while 99 go
        // on to the branch below. If the play button is locked there, nothing is queued and the
        // press only closes the popup.
        if (PlayerState::MaxLevelCompleted() >= GameConfig::MaxPlayableLevel()) {
            machine.Chain(std::make_shared<ActionEndOfContentMenu>(false));
            machine.Chain(std::make_shared<ActionSetHUDState>(HUDState::ALL));
            machine.Chain(std::make_shared<ActionShowResourcesHUD>(true));
            machine.PushChain();
        } else if (!PlayerState::GetBool(GameConst::PLAY_BUTTON_LOCKED)) {
            machine.PopAll();
            machine.PushState(std::make_shared<ActionStartLatestLevel>(false));
        }
        ClosePressed();
    }
    void ClosePressed() {
        // The exchange sets the flag and hands back its old value, so a second press ends here.
        // PlayOnPressed must only read the flag: if it set it, this call would return before
        // closing.
        if (std::exchange(_isClosing, true)) return;
        SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
        if (MainAnim) MainAnim->Play("Outro");
        MenuManager->PopMenu(&Object(), 0.25f);
    }
    Ref<engine::Animator> MainAnim;

private:
    bool _isClosing = false;
};
const Register<CompleteMoreMenuController> registered("CompleteMoreMenuController");
}
