#include "app/config/soak_test.h"
#include "app/game/game_manager.h"
#include "app/player/player_names.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "ui/menu_manager.h"

namespace {

// Stands on a panel of a tutorial, which goes on once the player has a name. Who is too new for a clan isn't asked.
class FTUESpecialNameEnter : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(ThisFTUE); }
    void OnStart() override {
        if (PlayerState::IsPlayersNameSet() || SoakTest::Active() || !GameManager->CanJoinClan()) return Dismiss();
        GlobalEvent->PlayerNameChanged.Register(this, &FTUESpecialNameEnter::Dismiss);
        MenuManager->PushMenu(GameConst::Menu_NameEnterMenu, true);
    }
    void OnDestroyed() override { GlobalEvent->PlayerNameChanged.UnRegister(this, &FTUESpecialNameEnter::Dismiss); }
    Ref<SceneObject> ThisFTUE;

private:
    void Dismiss() {
        if (ThisFTUE) ThisFTUE->Send("OnNext");
    }
};
const Register<FTUESpecialNameEnter> step("FTUESpecialNameEnter");
}
