/*
 * Opens two small popups through the menu stack. One must put the names of the player and the baby
 * into its text unchanged, even when a name looks like markup; the other must close itself and the
 * open clan page when its chat button is pressed.
 */
#include "app/player/player_names.h"
#include "engine/render/text/label.h"
#include "hud/status_menu.h"
#include "social/friends/clan_info.h"
#include "social/pack_joined_menu.h"
#include "social/social_panel_controller.h"
#include "tests/support/game_test.h"
#include "ui/generic_info_popup.h"

namespace {

using SmallPopupsTest = GameTest;

struct ClanPage : ClanInfo {
    void ShowPlayerInfo(const std::string&) override {}
    void ShowPlayerInfo(std::shared_ptr<ClanPlayerModel>) override {}
    void ShowClanInfo(std::shared_ptr<ClanModel>) override {}
    void CloseInfo(bool) override { closed++; }
    int closed = 0;
};
const Register<ClanPage> page("ClanPageOfATest");

TEST_F(SmallPopupsTest, NamesStandInTextsAsTheyWereWritten) {
    ReachWorld();
    PlayerState::SetPlayerName("<b>Al");
    auto popup = MenuManager->PushMenu(GameConst::Menu_GenericInfoPopup)->Find<GenericInfoPopup>();
    popup->Init("#PLAYER and #BABY, #PLAYER!", false, true);
    // The name's first bracket is followed by an empty pair of tags, so "<b>Al" becomes
    // "<<b></b>b>Al" and shows its letters instead of turning bold.
    std::string name = "<color=#22803A><<b></b>b>Al</color>";
    EXPECT_EQ(popup->Text->Text(), name + " and <color=#22803A>Baby</color>, " + name + "!");
    auto plain = engine::SceneObject::Make("Plain")->Add<engine::Label>();
    plain->Style() = popup->Text->Style();
    // With tags off this label draws each bracket as a letter, so the widths match only if the
    // popup's added markup takes no room.
    plain->Style().tags = false;
    plain->SetText("<b>Al and Baby, <b>Al!");
    EXPECT_EQ(popup->Text->PreferredSize().x, plain->PreferredSize().x) << "it shows the same letters";
    EXPECT_FALSE(popup->Tap->Active());
    EXPECT_TRUE(popup->Dim->Active());
}

TEST_F(SmallPopupsTest, ANewClanLeadsToItsChat) {
    ReachWorld();
    ASSERT_TRUE(
        engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
    auto popup = MenuManager->PushMenu(GameConst::Menu_PackJoinedPopup)->Find<PackJoinedMenuController>();
    popup->Init("Foxes");
    auto clan = engine::SceneObject::Make("Clan")->Add<ClanPage>();
    popup->ChatPressed();
    EXPECT_EQ(clan->closed, 1);
    EXPECT_FALSE(IsOpen(GameConst::Menu_PackJoinedPopup));
}
}
