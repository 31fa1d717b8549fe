#include "app/config/soak_test.h"
#include "app/game/game_manager.h"
#include "app/player/player_names.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/text/profanity_filter.h"
#include "engine/base/text.h"
#include "engine/ui/text_field.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"

namespace {

// Asks for the player's name. Only blanks are none, and foul ones are refused.
class NameEnterMenu : public Component {
public:
    void Describe(Fields& fields) override {
        fields("NameEnterField", NameEnterField);
        fields("SubmitPressed", &NameEnterMenu::SubmitPressed);
    }
    void SubmitPressed() {
        auto name = NameEnterField ? engine::Trimmed(NameEnterField->Text()) : "";
        if (name.empty()) return;
        if (ProfanityFilter::ContainsProfanity(name)) return MenuManager->ShowWarning(Localizer::Key("name_refused"));
        SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
        PlayerState::SetPlayerName(name);
        Object().Send("Close");
    }
    Ref<engine::TextField> NameEnterField;
};

// Stands on a panel of a tutorial, which goes on once the player has a name. Who is too new for a clan isn't asked.
class FTUESpecialNameEnter : public Component {
public:
    void Describe(Fields& fields) override { fields("ThisFTUE", ThisFTUE); }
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
const Register<NameEnterMenu> menu("NameEnterMenu");
const Register<FTUESpecialNameEnter> step("FTUESpecialNameEnter");
}
