#include "app/player/player_flags.h"
#include "core/constants/sfx_names.h"
#include "engine/animation/animator.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/base_menu_controller.h"
#include "ui/menu_manager.h"

namespace {

// Asks whether the player likes the game. Who does is led to the store to say so, who doesn't to where help is.
class AppRaterController : public BaseMenuController {
public:
    void Describe(Fields& fields) override {
        BaseMenuController::Describe(fields);
        fields("OnYesPressed", &AppRaterController::OnYesPressed);
        fields("OnNoPressed", &AppRaterController::OnNoPressed);
        fields("Close", &AppRaterController::Close);
    }

    void OnYesPressed() {
        PlayerState::SetSeenAppRater();
        ServiceManager::QuboClient().GoToStore();
        Close();
    }
    void OnNoPressed() {
        ServiceManager::QuboClient().SupportLink();
        Close();
    }
    void Close() {
        SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
        if (MainAnimator) MainAnimator->Play("Outro");
        MenuManager->PopMenu(&Object(), 0.25f);
    }
};
const Register<AppRaterController> registered("AppRaterController");
}
