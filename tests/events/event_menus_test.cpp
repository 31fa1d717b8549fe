/*
 * Opens three popups by pushing their states, as the game does, and closes them by button or back
 * key: the rewards of an event, the introduction of a team event, and the presents for returning
 * players. The team event and the two clan services behind it are made up here, so the standings
 * are known beforehand. Each test ends by asking whether the world is idle again, since a popup
 * that doesn't give control back would leave the player stuck.
 */
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "engine/input/input.h"
#include "engine/render/text/label.h"
#include "events/event_complete_menu.h"
#include "events/event_team_collection_intro_menu.h"
#include "events/placement_reward.h"
#include "events/placement_view.h"
#include "services/social/clan_service.h"
#include "social/friends/clan_leaderboard_element.h"
#include "social/friends/name_field_detection.h"
#include "tests/support/screens_test.h"
#include "ui/steps/reward_steps.h"

namespace {

class EventMenusTest : public ScreensTest {
protected:
    void Begin() {
        ReachWorld();
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 60));
    }
};

TEST_F(EventMenusTest, WhatAnEventWasWorthCanAlwaysBeClosed) {
    Begin();
    // The menu has icon rows for one, two and three rewards. None at all and four are the cases
    // without a row, and these must close like the others.
    for (int count = 0; count <= 4; count++) {
        SCOPED_TRACE(count);
        std::vector<std::shared_ptr<RedeemableItem>> rewards;
        // The first reward is one coin item, the others are boosters with the amounts 2, 3 and 4.
        for (int i = 0; i < count; i++)
            rewards.push_back(RedeemableItem::Create(i ? "RainbowSpawnBooster" : "Coins", i + 1));
        GameManager->PushState(std::make_shared<ActionEventRewardMenu>(
            RewardsToShow{.Rewards = rewards, .Title = "Berry harvest", .Subtitle = "You have won five levels."}));
        engine::RunSeconds(1.5f);
        auto menu = MenuManager->GetMenu(GameConst::Menu_EventCompletePopup)->Find<EventCompleteMenu>();
        if (count == 3) Take("event_chest");
        // The back key does what the button does: it opens the chest, and then closes the menu.
        if (count) engine::Input->Play("key escape");
        engine::RunFrames(3);
        // If there are rewards, the back key has already opened the chest, and this second call
        // must change nothing. Without rewards it is the only one.
        menu->OpenChest();
        engine::RunSeconds(3);
        if (count == 3) Take("event_rewards");
        std::size_t shown = 0;
        // Counts visible icons over all three rows, so a wrong row that is shown along with the
        // right one is noticed too.
        for (auto* icons : {&menu->Rewards1Icons, &menu->Rewards2Icons, &menu->Rewards3Icons})
            for (auto& icon : *icons) shown += icon->Object().Active();
        // Up to three rewards show as many icons. Four fit no row, so none is shown.
        EXPECT_EQ(shown, count <= 3 ? count : 0);
        engine::Input->Play("key escape");
        engine::RunSeconds(1);
        EXPECT_TRUE(ServiceManager::WorldTouch().IsWorldIdle());
    }
}

// One field moves the event between its two phases. While toStart is above 0 there is no time left
// to play, and at 0 the event runs with 25 hours to go.
struct TeamEvent : ISocialEvent {
    std::string EventId() const override { return "team"; }
    bool IsActive() const override { return true; }
    std::int64_t TimeLeft() const override { return toStart > 0 ? 0 : 90000; }
    std::int64_t TimeToStart() const override { return toStart; }
    bool CanShowIntro() const override { return true; }
    bool CanShowRewards() const override { return false; }
    void SetIntroSeen(bool) override {}
    std::int64_t toStart = 0;
};
// Lets the test choose the player's clan while the service that answers for it is already in
// place.
Global<int> ownClan;
// The number is both the id and the index of the name, so only 0 to 4 are allowed.
std::shared_ptr<ClanModel> Clan(int number) {
    constexpr const char* names[] = {"Otters", "Night owls", "The quick ones", "Moss & Co", "Paws"};
    return std::make_shared<ClanModel>(std::to_string(number), names[number]);
}
// Answers within the call, without a wait. Clan 0 leads with 5,000 points and each further one has
// 1,000 less, down to 1,000 for clan 4.
struct FiveClans : IChallengeService {
    void GetClansWithMatchLeaderboard(std::string_view,
                                      const std::function<void(const Standings&)>& callback) override {
        Standings clans;
        for (int i = 0; i < 5; i++) clans.push_back({{std::to_string(i), i + 1, 5000 - i * 1000}, Clan(i)});
        callback(clans);
    }
};
struct OwnClan : IClanService {
    std::shared_ptr<ClanModel> MyClan() override { return Clan(*ownClan); }
};

TEST_F(EventMenusTest, TheIntroOfATeamEventShowsTheOwnClan) {
    // Both services are in place before the world is reached, and as locals they last until the
    // test ends.
    const DefaultService<IChallengeService, FiveClans> challenges;
    const DefaultService<IClanService, OwnClan> clans;
    Begin();
    auto prize = std::make_shared<PlacementReward>();
    prize->Rewards = {RedeemableItem::Create("Coins", 50)};
    // The line at the bottom belongs to the player's clan when that is fifth. If the clan is
    // second, it already stands in the list above, and the bottom line shows the fourth, "Moss &
    // Co".
    struct {
        int own;
        const char *last, *rank;
    } cases[] = {{4, "Paws", "5th"}, {1, "Moss & Co", "4th"}};
    for (auto& [own, last, rank] : cases) {
        *ownClan = own;
        auto event = std::make_shared<TeamEvent>();
        GameManager->PushState(std::make_shared<ActionTeamCollectionEventIntroMenu>(
            event, "blue", ITeamCollectionIntro::Placements{{1, prize}, {2, prize}}));
        engine::RunSeconds(1);
        EXPECT_EQ(GameManager->State(), GameState::WARNING);
        auto menu =
            MenuManager->GetMenu(GameConst::Menu_TeamCollectionEventIntroPopup)->Find<EventTeamCollectionIntroMenu>();
        EXPECT_EQ(menu->MyStanding->ClanNameLabel->Label->Text(), last);
        EXPECT_EQ(menu->MyStanding->PlaceLabel->Text(), rank);
        // Index 1 is the second place: 5,000 less 1,000. The mark for the own clan must be on
        // exactly one of the two lines looked at.
        EXPECT_EQ(menu->ClanLeaderboard[1]->Resource1Label->Text(), "4,000");
        EXPECT_EQ(menu->ClanLeaderboard[1]->OwnMark->Active(), own == 1);
        EXPECT_EQ(menu->MyStanding->OwnMark->Active(), own == 4);
        // Only two prizes were handed over, so the third place stays hidden.
        EXPECT_FALSE(menu->Placements[2]->Object().Active());
        Take("team_intro");
        EXPECT_FALSE(menu->Upcoming->Active());
        // The menu shares this event, so the change reaches it while it is open. It must notice
        // within about a second and show the 300 seconds to the start as "05:00".
        event->toStart = 300;
        engine::RunSeconds(1.1f);
        EXPECT_TRUE(menu->Upcoming->Active());
        EXPECT_EQ(menu->TimerLabel->Text(), "05:00");
        Press(GameConst::Menu_TeamCollectionEventIntroPopup, "Okay");
        engine::RunSeconds(1);
        EXPECT_TRUE(ServiceManager::WorldTouch().IsWorldIdle()) << "and it takes touches again";
    }
}

TEST_F(EventMenusTest, WhoComesBackGetsPresentsOnce) {
    Begin();
    // Taken before the popup opens, so that only the difference counts and not what the player
    // starts with.
    int coins = PlayerState::GetCoinCurrency();
    GameManager->PushState(std::make_shared<ActionResetRewards>());
    engine::RunSeconds(1);
    Take("veteran");
    Press(GameConst::Menu_VeteranRewardsPopup, "Collect");
    engine::RunSeconds(1);
    // Exactly 100 more: coins given both on opening and on collecting would show here.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 100);
    EXPECT_TRUE(ServiceManager::WorldTouch().IsWorldIdle());
}
}
