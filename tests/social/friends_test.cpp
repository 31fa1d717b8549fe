/*
 * Drives the menus and rows in which players meet their friends: entering a name, showing names of
 * others, connecting, granting permission and inviting. Tests open a menu through MenuManager or
 * build a small object from a template, press its controls by calling the controller, and run the
 * engine for as long as animations and timeouts need. Network and Post take the place of the
 * social and mail services, so the connection and the reply to an invitation are in the hands of
 * the test.
 */
#include "app/config/game_config.h"
#include "app/player/player_data.h"
#include "app/player/player_names.h"
#include "app/player/player_state.h"
#include "core/constants/state_keys.h"
#include "core/text/script_localization.h"
#include "engine/input/input.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "engine/ui/text_field.h"
#include "engine/ui/toggle.h"
#include "engine/ui/ui_rect.h"
#include "gs/data/data.h"
#include "services/social/mail_service.h"
#include "services/social/social_service.h"
#include "social/friends/friend_rows.h"
#include "social/friends/name_enter_controller.h"
#include "social/friends/name_field_detection.h"
#include "social/friends/selectable_friend_list.h"
#include "social/friends/social_popups.h"
#include "tests/support/records.h"
#include "tests/support/screens_test.h"
#include "ui/physical_back_button.h"

namespace {

struct FriendsTest : ScreensTest {};

TEST_F(FriendsTest, ANameIsOneWordWithoutSigns) {
    ReachWorld();
    // The menu is given 0.6 seconds to open before its controller is used.
    auto open = [] {
        auto menu = MenuManager->PushMenu(GameConst::Menu_NameEnterMenu, true);
        engine::RunSeconds(0.6f);
        return menu->Find<NameEnterController>();
    };
    auto menu = open();
    EXPECT_FALSE(menu->CloseButton->Active()) << "the first name can't be put off";
    // A plain space, a wide space, a picture sign and a rude word spelled with digits are each
    // refused. The field is emptied and the warning shown, but no name is stored.
    for (std::string refused : {"two words", "two\u3000words", "Paw\U0001F43E", "W4nk3r"}) {
        menu->NameEnterField->Set(refused);
        menu->SubmitPressed();
        EXPECT_FALSE(PlayerState::IsPlayersNameSet()) << refused;
        EXPECT_EQ(menu->NameEnterField->Text(), "");
        EXPECT_TRUE(menu->WarningPanel->Active());
    }
    engine::RunSeconds(1);
    Take("name_invalid");
    // The warning is still there for the picture after one second and must have gone by itself
    // after three more.
    engine::RunSeconds(3);
    EXPECT_FALSE(menu->WarningPanel->Active());
    // Signs are dropped as the text enters the field, but spaces stay until submitting. There the
    // outer ones are cut off, while a space between words would be refused.
    menu->NameEnterField->Set(" O'Ha@ra ");
    EXPECT_EQ(menu->NameEnterField->Text(), " OHara ") << "as if these had never been typed";
    menu->NameEnterField->Focus();
    // Position 2 in " OHara " lies between O and H. The typed apostrophe is dropped, so the caret
    // must neither advance nor jump to the end.
    menu->NameEnterField->SetCaret(2);
    engine::Input->Play("type '");
    engine::RunFrames(3);
    EXPECT_EQ(menu->NameEnterField->Caret(), 2) << "what follows goes on in the same place";
    menu->SubmitPressed();
    EXPECT_EQ(PlayerState::GetPlayerName(), "OHara");
    engine::RunSeconds(0.5f);
    EXPECT_FALSE(IsOpen(GameConst::Menu_NameEnterMenu));

    // Who writes nothing keeps the name, or gets one in the own language.
    ScriptLocalization::SetCurrentLanguage("German");
    // A single key makes the random name predictable; in German it reads Moospfote.
    GameConfig::instance().RandomNameKeys = {"random_name_01"};
    menu = open();
    EXPECT_TRUE(menu->CloseButton->Active());
    menu->SubmitPressed();
    EXPECT_EQ(PlayerState::GetPlayerName(), "OHara");
    engine::RunSeconds(0.5f);
    EXPECT_FALSE(IsOpen(GameConst::Menu_NameEnterMenu));
    // Without a stored name, the same empty submit has to create one instead of keeping the old.
    PlayerState::Remove(GameConst::PLAYER_USERNAME);
    open()->SubmitPressed();
    EXPECT_EQ(PlayerState::GetPlayerName(), "Moospfote");
}

// Whatever a server lets through, it is read at once and covers no other row.
TEST_F(FriendsTest, TheNameOfAnotherPlayerFitsItsRow) {
    using gs::data::Data;
    // The name is cut to 24 characters, and line breaks become spaces, since a second line would
    // reach into the next row.
    auto player = PlayerData::FromObject(
        "a", Data::Obj("name", std::string(300'000, 'x'), "data", Data::Obj("playerName", "Ada\nof\nOz")));
    ASSERT_TRUE(player);
    EXPECT_EQ(player->DisplayName, std::string(24, 'x'));
    EXPECT_EQ(player->PlayerName, "Ada of Oz");
}

TEST_F(FriendsTest, OtherPlayersAreShownAsTheyHaveWritten) {
    Launch();
    // The controller finds its parts by the names of the children, and the dot points to the label
    // on the same object.
    auto row = engine::Instantiate(Template::Read(R"({
        "LeaderboardFriendController": {"ScoreText": "Score", "RankText": "Rank", "NameText": "Name", "RankBacker": "Backer"},
        "children": [{"name": "Score", "Label": {}}, {"name": "Rank", "Label": {}}, {"name": "Backer", "UIRect": {}, "Image": {}},
            {"name": "Name", "Label": {"Font": "Fonts/Quicksand", "Size": 20}, "NameFieldDetection": {"Label": "."}}]})",
                                                  "Row.template"))
                   ->Find<LeaderboardFriendController>();
    auto label = row->NameText->Label;
    // Remembered before Init, to tell whether a name made the row change its font.
    auto font = label->Style().font;
    row->Init({{SocialFriend{"1", "<color=red>Paw"}, {}}, 7, 2});
    EXPECT_EQ(label->Text(), "<color=red>Paw");
    // With tags off, the markup in a name is shown as written instead of colouring the row.
    EXPECT_FALSE(label->Style().tags);
    EXPECT_EQ(label->Style().font, font);
    EXPECT_EQ(row->RankBacker->Tint(), Color(0.55f, 0.55f, 0.55f, 1));
    // The same row is filled again, as fonts and texts of the previous player must not remain.
    // This time the rank is a dash.
    row->Init({{SocialFriend{"1", "Αλέξανδρος"}, {}}, 0, 4});
    EXPECT_NE(label->Style().font, font) << "this one has Greek letters";
    EXPECT_EQ(row->RankText->Text(), "-");
}

// Kept outside Network, so that a test can switch the connection without holding the service
// object.
Global<bool> isConnected;
struct Network : ISocialService {
    bool IsSocialConnected() const override { return *isConnected; }
    // Permission is granted inside the call, so what follows depends only on whether the friends
    // arrive.
    void RequestPermissions(const std::function<void(bool)>& callback) override { callback(true); }
};

TEST_F(FriendsTest, InvitationsFollowTheConnection) {
    const DefaultService<ISocialService, Network> network;
    ReachWorld();
    *isConnected = true;
    auto& service = ServiceManager::SocialService();
    auto tab = engine::Instantiate(Template::Read(R"({
        "SocialFriendInviteController": {"SignedInPanel": "In", "SignedOutPanel": "Out", "FriendList": "In"},
        "children": [{"name": "In", "SelectableFriendList": {"ScrollContent": "Rows"}, "children": [{"name": "Rows", "UIRect": {}, "children": [{}]}]}, {"name": "Out"}]})",
                                                  "Tab.template"))
                   ->Find<SocialFriendInviteController>();
    engine::RunFrames(1);
    EXPECT_TRUE(tab->SignedInPanel->Active() && !tab->SignedOutPanel->Active());
    // The template holds one row under Rows; with no friends to show, even that one must be gone.
    EXPECT_TRUE(tab->FriendList->ScrollContent->Object().Children().empty());
    tab->SendButtonPressed();
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(IsOpen(GameConst::Menu_WarningPopup)) << "nobody sends it";
    EXPECT_FALSE(IsOpen(GameConst::Menu_WaitingMenu));
    *isConnected = false;
    // Changing the flag alone tells nobody. The event makes the tab read it again, and the panels
    // must swap without a frame in between.
    service.SocialConnectionUpdatedEvent.Invoke();
    EXPECT_TRUE(!tab->SignedInPanel->Active() && tab->SignedOutPanel->Active());
}

TEST_F(FriendsTest, ThePermissionWaitsForTheFriendsButNotForEver) {
    const DefaultService<ISocialService, Network> network;
    ReachWorld();
    *isConnected = true;
    for (bool comes : {true, false}) {
        auto popup = MenuManager->PushMenu(GameConst::Menu_SocialPermissionPopup, true)->Find<SocialPermissionPopup>();
        engine::RunSeconds(0.5f);
        Take("social_permission");
        popup->ShowFriendsPressed();
        // A second press while waiting must not open anything that outlives the wait.
        popup->ShowFriendsPressed();
        EXPECT_TRUE(IsOpen(GameConst::Menu_WaitingMenu));
        if (comes) ServiceManager::SocialService().AppFriendsUpdatedEvent.Invoke();
        // The event closes the popup at once. Without it the popup stays until the timeout, which
        // has to pass within the next 3.5 seconds.
        EXPECT_EQ(IsOpen(GameConst::Menu_SocialPermissionPopup), !comes);
        engine::RunSeconds(3.5f);
        EXPECT_FALSE(IsOpen(GameConst::Menu_SocialPermissionPopup) || IsOpen(GameConst::Menu_WaitingMenu));
    }
}

TEST_F(FriendsTest, WhoIsPickedIsInvited) {
    struct Post : IMailService {
        void InviteFriends(const std::vector<SocialFriend>& friends,
                           const std::function<void(ResponseCode)>& callback) override {
            invited = friends.size();
            // The callback is copied, since the reference may be gone by the time the test
            // answers.
            answer = callback;
        }
        std::size_t invited = 0;
        std::function<void(ResponseCode)> answer;
    };
    ReachWorld();
    auto post = std::make_shared<Post>();
    ServiceManager::SetMail(post);
    // Set before the popup opens, so that its "Shown" line is recorded here.
    auto analytics = std::make_shared<AnalyticsLines>();
    ServiceManager::SetAnalytics(analytics);
    auto popup = MenuManager->PushMenu(GameConst::Menu_InviteFriendsPopup, true)->Find<InviteFriendsController>();
    std::vector<SocialFriend> friends;
    for (auto* name : {"Oskar", "Juno", "Tilda", "<b>Bo", "Ada"}) friends.push_back(SocialFriend(name, name));
    popup->FriendList->Init(friends);
    engine::RunSeconds(1);
    Take("invite_friends");
    EXPECT_EQ(analytics->Take(), std::vector<std::string>{"Shown InviteFriendsPopup"});
    auto& list = *popup->FriendList;
    EXPECT_EQ(list.GetCount(), 6);
    EXPECT_EQ(list.ScrollContent->Size().y, 326);
    EXPECT_EQ(list.SelectedFriends().size(), 5u);
    auto rows = popup->Object().FindAllBelow<FriendElement>();
    // Everyone is picked at the start. Taking one of five away must clear the select-all toggle
    // without clearing the other four.
    rows[1]->MyToggle->Set(false);
    EXPECT_FALSE(list.SelectAllToggle->On());
    EXPECT_EQ(list.SelectedFriends().size(), 4u);
    rows[1]->MyToggle->Set(true);
    EXPECT_TRUE(list.SelectAllToggle->On());
    // Switched by hand, the same toggle does clear every row, and with nobody picked there is
    // nothing to send.
    list.SelectAllToggle->Set(false);
    EXPECT_FALSE(popup->SendButton->Interactable());
    rows[2]->MyToggle->Set(true);
    EXPECT_TRUE(popup->SendButton->Interactable());

    popup->OnSendPressed();
    EXPECT_EQ(post->invited, 1u);
    // The back button is held while the reply is pending and must be released whatever the reply
    // is, or the player could no longer go back.
    EXPECT_TRUE(*PhysicalBackButton::IsOverridden);
    post->answer(ResponseCode::Cancelled);
    EXPECT_FALSE(*PhysicalBackButton::IsOverridden);
    EXPECT_TRUE(IsOpen(GameConst::Menu_InviteFriendsPopup));
    // A cancelled invitation leaves the popup and its choice in place, so it can be sent again;
    // only the Ok closes it.
    popup->OnSendPressed();
    post->answer(ResponseCode::Ok);
    EXPECT_FALSE(IsOpen(GameConst::Menu_InviteFriendsPopup));
}
}
