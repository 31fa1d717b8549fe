#include "app/game/game_manager.h"
#include "engine/scene/frame.h"
#include "story/flow/promotion_steps.h"
#include "ui/base_menu_controller.h"
#include "ui/camera_manager.h"
#include "ui/menu_base.h"

namespace {

// Tells that all levels are won. Whoever has read it may be shown a promotion.
class EndOfContentMenuController : public BaseMenuController {
public:
    void Describe(Fields& fields) override {
        BaseMenuController::Describe(fields);
        fields("OnPressed", &EndOfContentMenuController::OnPressed);
    }
    void OnStart() override {
        BaseMenuController::OnStart();
        CameraManager->Lock(true);
        _oldState = GameManager->State();
        GameManager->SetState(GameState::WARNING);
    }
    // Somebody else may take it away.
    void OnDestroyed() override {
        BaseMenuController::OnDestroyed();
        if (!engine::ShuttingDown()) GiveBack();
    }
    void OnPressed() {
        if (!_oldState) return;
        GameManager->ActionFSM->PushNext(std::make_shared<ActionEndOfContentCheck>());
        GiveBack();
        Object().Find<MenuBase>()->Close();
    }

private:
    void GiveBack() {
        if (!_oldState) return;
        auto before = *std::exchange(_oldState, std::nullopt);
        CameraManager->Lock(false);
        if (GameManager->State() == GameState::WARNING) GameManager->SetState(before);
    }

    // What the player was doing, until that goes on.
    std::optional<GameState> _oldState;
};
const Register<EndOfContentMenuController> registered("EndOfContentMenuController");
}
