/*
 * Names the next milestone and offers two ways out, on to the latest level or back to the world.
 * Either way the steps are chained first, and Leave then hands them over and closes the menu.
 */
#include "app/player/player_state.h"
#include "app/rewards/spirit_chest.h"
#include "board/screens/board_steps.h"
#include "core/engine.h"
#include "core/text/localizer.h"
#include "engine/render/text/label.h"
#include "ui/menu_base.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/text_fixer.h"

namespace {

// Tells which level fills the chest next, and leads there.
class SpiritChestMenu : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(MilestoneText);
        fields("Play", &SpiritChestMenu::Play);
        fields("Close", &SpiritChestMenu::Close);
    }
    void OnCreated() override {
        // Asks with the player's level, as the button in the world does, so both name the same
        // milestone.
        auto level = std::to_string(SpiritChestConfig::GetNextMilestone(PlayerState::CurrentLevel()));
        if (MilestoneText) FixedText(MilestoneText, Localizer::Key("spirit_chest_reach", {level}));
    }
    void Play() {
        Chain<ActionSetHUDState>(HUDState::ALL);
        Chain<ActionStartLatestLevel>(false);
        // Comes last, because only what is chained by then is pushed with it.
        Leave();
    }
    void Close() {
        Chain<ActionSetHUDState>(HUDState::ALL);
        Leave();
    }

    Ref<engine::Label> MilestoneText;

private:
    void Leave() {
        GameManager->ActionFSM->PushChainNext();
        // A MenuBase closes itself in its own way. Without one, the menu manager removes this
        // object directly.
        if (auto menu = Object().Find<MenuBase>())
            menu->Close();
        else
            MenuManager->PopMenu(&Object());
    }
};
const Register<SpiritChestMenu> registered("SpiritChestMenu");
}
