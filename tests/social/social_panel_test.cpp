#include "tests/social/social_panel_test.h"
#include "app/player/story_progress.h"
#include "engine/animation/animator.h"
#include "engine/ui/controls.h"
#include "engine/ui/toggle.h"
#include "engine/ui/ui_rect.h"
#include "services/live_events.h"
#include "services/social/player_display_data_tracker.h"
#include "services/social/social_events_manager.h"
#include "services/social/social_login.h"
#include "services/social/social_service.h"
#include "social/friends/selectable_friend_list.h"
#include "social/friends/social_popups.h"
#include "social/social_event_panel_controller.h"
#include "tests/support/fifty_visits.h"
#include "ui/resources_hud.h"

namespace {

struct MadeUpEvent : ISocialEvent {
    MadeUpEvent(std::string name, std::int64_t left, std::int64_t toStart) : name(name), left(left), toStart(toStart) {}
    std::string Name() const override { return name; }
    std::int64_t TimeLeft() const override { return left; }
    std::int64_t TimeToStart() const override { return toStart; }
    bool CanShowIntro() const override { return false; }
    bool CanShowRewards() const override { return false; }
    void SetIntroSeen(bool) override {}
    void ShowEventInfo() override { shown++; }
    // Counts the calls of ShowEventInfo, which is how a test sees that a press on a row reached
    // its event.
    int shown = 0;
    std::string name;
    std::int64_t left, toStart;
};
// The service is installed by its type, so a test has no object to fill and hands over its events
// here. The getters copy these lists, so a change shows at the next call.
Global<ISocialEventsManager::Events> activeEvents, upcomingEvents;
struct MadeUpEvents : ISocialEventsManager {
    Events GetActiveEvents() const override { return *activeEvents; }
    Events GetUpcomingEvents() const override { return *upcomingEvents; }
};

using SocialPanelTest = SocialPanelTestWith<ScreensTest>;
using UnseenSocialPanelTest = SocialPanelTestWith<GameTest>;

TEST_F(SocialPanelTest, ShowsWhatWasPressedLast) {
    Begin();
    EXPECT_FALSE(panel->InviteButton->Active()) << "there is no network with friends to ask";
    panel->EventsPressed();
    engine::RunSeconds(1);
    EXPECT_TRUE(panel->MainPanel->Active() && panel->EventPanel->Active());
    EXPECT_EQ(GameManager->State(), GameState::SOCIALPANEL);
    // Closed, and something else opened before that has gone.
    panel->EventsPressed();
    // This is shorter than the closing animation, so the invite page opens while the events page
    // is still leaving. The end of that closing must not hide the new page or set the game state
    // back.
    engine::RunSeconds(0.2f);
    panel->InviteFriendsPressed();
    engine::RunSeconds(1);
    EXPECT_TRUE(panel->MainPanel->Active() && panel->InvitePanel->Active());
    EXPECT_FALSE(panel->EventPanel->Active());
    EXPECT_EQ(GameManager->State(), GameState::SOCIALPANEL);
    Take("social_invite");
    panel->AnimateMainPanel(false);
    // Checked before any frame runs: the buttons must be dead from the moment closing starts, not
    // from its end.
    auto button = panel->MainPanel->FindBelow<engine::Button>();
    EXPECT_TRUE(button && !button->Interactable()) << "what it opened now would stay in front of the world";
    // An animal that was touched speaks already.
    ResourcesHUD::ShowAll(false);
    // The counters were hidden while the panel was closing. When the closing ends it must not
    // bring them back, or they would lie over what the animal says.
    engine::RunSeconds(1);
    EXPECT_TRUE(ResourcesHUD::GetActiveTypes().empty());
    EXPECT_FALSE(panel->MainPanel->Active() || panel->InvitePanel->Active());
    EXPECT_TRUE(ServiceManager::WorldTouch().IsWorldIdle());

    // They are still seen when the player leaves for a level.
    GameManager->SetHUDState(HUDState::NONE);
    // With the HUD state at NONE both presses must do nothing, so the state stays at WORLD.
    panel->EventsPressed();
    panel->InviteFriendsPressed();
    EXPECT_EQ(GameManager->State(), GameState::WORLD);
}

TEST_F(UnseenSocialPanelTest, WhatOpensOverAnOfferStaysAfterIt) {
    Begin();
    // Somebody has founded a clan, and learns of it while an offer is open.
    MenuManager->PushMenu(GameConst::Menu_InputBlocker, true);
    engine::RunSeconds(0.5f);
    panel->EventsPressed();
    engine::RunSeconds(1);
    // Popping the last menu over the world is a moment when the HUD could come back. The panel
    // that was opened meanwhile must stay, and the counters must stay hidden until it closes.
    MenuManager->PopMenu(GameConst::Menu_InputBlocker);
    engine::RunSeconds(1);
    EXPECT_TRUE(panel->MainPanel->Active());
    EXPECT_TRUE(ResourcesHUD::GetActiveTypes().empty()) << "they would lie over its name";
    panel->AnimateMainPanel(false);
    engine::RunSeconds(1);
    EXPECT_EQ(panel->PanelAnimator->State(), "Rest") << "the column of buttons is back";
}

TEST_F(UnseenSocialPanelTest, ItsButtonsAreNeverSeenBeforeTheirLevel) {
    Begin();
    GameManager->SetHUDState(HUDState::NONE);
    engine::RunSeconds(0.5f);
    // Begin() left the player at level 6, which is enough for the panel; 0 is not. This is set
    // while the buttons are away, so the position read next is the hidden one.
    PlayerState::SetMaxLevelCompleted(0);
    float away = panel->SocialPanel->Object().LocalPosition().x;
    for (auto state : {HUDState::ALL, HUDState::NONE}) {
        GameManager->SetHUDState(state);
        // Three frames are enough to catch the first step of a slide, so even a short glimpse of
        // the buttons would fail.
        engine::RunFrames(3);
        EXPECT_EQ(panel->SocialPanel->Object().LocalPosition().x, away);
    }
}

TEST_F(SocialPanelTest, ListsTheEventsThatRunAndThoseToCome) {
    const DefaultService<ISocialEventsManager, MadeUpEvents> service;
    Begin();
    auto make = [](const char* name, std::int64_t left, std::int64_t toStart) {
        return std::make_shared<MadeUpEvent>(name, left, toStart);
    };
    ISocialEventsManager::Events two{make("Progression", 187200, 0), make("Collection", 2160, 0)};
    struct {
        ISocialEventsManager::Events active, upcoming;
        std::size_t rows;
    } cases[] = {{{}, {}, 0}, {two, {}, 2}, {two, {make("Content", 0, 86400)}, 4}};
    // Two running events give two rows. One event to come makes it four, not three, because the
    // upcoming part adds a child of its own besides the event.
    for (auto& [active, upcoming, rows] : cases) {
        *activeEvents = active;
        *upcomingEvents = upcoming;
        panel->Animate(true);
        EXPECT_TRUE(panel->EventsButton->Active());
        panel->EventsPressed();
        engine::RunSeconds(1);
        auto page = panel->EventPanel->Find<SocialEventPanelController>();
        auto list = page->ScrollView;
        EXPECT_EQ(list->Object().Children().size(), rows);
        EXPECT_EQ(page->NoEventsPanel->Active(), rows == 0);
        if (rows > 0) {
            auto last = list->Object().Children().back()->Find<engine::UIRect>();
            // Positions go down from zero, so the lower edge of the last row lies at half its
            // height minus its y. A row 100 high at -350 ends at 50 + 350 = 400, and the list must
            // be at least that tall.
            EXPECT_GE(list->Size().y, last->Size().y / 2 - last->Position().y)
                << "the last one can be scrolled into view";
        }
        Take("social_events_" + std::to_string(rows));
        // The second press closes the page, so the next case opens it anew and reads the new
        // lists.
        panel->EventsPressed();
        engine::RunSeconds(1);
    }
    // Its introduction has been seen.
    panel->EventsPressed();
    engine::RunSeconds(1);
    // The lists still hold the last case, so the first row belongs to two[0]. The lists share the
    // event by pointer, and so the count can be read from there.
    panel->EventPanel->FindBelow<SocialEventItem>()->OnPress();
    EXPECT_EQ(std::static_pointer_cast<MadeUpEvent>(two[0])->shown, 1);
}

struct Login : ISocialLogin {
    std::string SocialIdPrefix() const override { return "net"; }
};
struct Network : ISocialService {
    bool IsSocialConnected() const override { return true; }
    // Builds a new list at each call, so friends added or cleared later show the next time the
    // page asks.
    FriendList<SocialFriend> GetRequestableAppFriends(RequestLogType) override { return FriendList(*friends); }
    static Global<std::vector<SocialFriend>> friends;
};
Global<std::vector<SocialFriend>> Network::friends;

// Everybody looks different.
struct Portraits : IPlayerDisplayDataTracker {
    const PlayerData* PlayerOf(std::string_view id) const override {
        // The icon comes from the length of the id and stays between 0 and 13: "Oskar" gives 15 %
        // 14 = 1, "Bo" gives 6. The one record is written again at each call, so a pointer from an
        // earlier call shows the latest icon.
        player.PlayerIcon = int(id.size() * 3 % 14);
        return &player;
    }
    mutable PlayerData player;
};

TEST_F(SocialPanelTest, OffersTheFriendsWhoCanBeAsked) {
    const DefaultService<ISocialLogin, Login> login;
    const DefaultService<ISocialService, Network> network;
    const DefaultService<IPlayerDisplayDataTracker, Portraits> portraits;
    Begin();
    for (auto* name : {"Oskar", "Juno", "Tilda", "Bo", "Ada", "Wilhelmina the Wonderful", "Max"})
        Network::friends->push_back(SocialFriend(name, name));
    auto open = [&] {
        panel->InviteFriendsPressed();
        engine::RunSeconds(1);
        return panel->InvitePanel->Find<SocialFriendInviteController>();
    };
    auto page = open();
    auto rows = page->Object().FindAllBelow<FriendElement>();
    ASSERT_EQ(rows.size(), 7u);
    // Everybody starts out selected, so switching one of the seven off leaves six.
    rows[1]->MyToggle->Set(false);
    EXPECT_EQ(page->FriendList->SelectedFriends().size(), 6u);
    Take("social_friends");
    // Switched on first, so that switching off is a real change wherever the toggle stood. With
    // nobody selected there is nothing to send.
    page->FriendList->SelectAllToggle->Set(true);
    page->FriendList->SelectAllToggle->Set(false);
    EXPECT_FALSE(page->SendButton->Interactable());
    panel->AnimateMainPanel(false);
    engine::RunSeconds(1);
    Network::friends->clear();
    // The checks below still use the page from the first opening, so it must be the same object,
    // filled again each time it opens.
    open();
    EXPECT_TRUE(page->NobodyPanel->Active() && !page->FriendsPanel->Active());
    Take("social_friends_nobody");
}

TEST_F(UnseenSocialPanelTest, FiftyVisitsLeaveNothingBehind) {
    Begin();
    // Each visit closes the panel and gives it two seconds, so that whatever remains is a leftover
    // and not an animation still running.
    RepeatFiftyTimes([this] {
        panel->EventsPressed();
        engine::RunSeconds(1);
        panel->AnimateMainPanel(false);
        engine::RunSeconds(2);
    });
}
}
