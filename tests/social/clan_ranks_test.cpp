/*
 * Opens the ranks page of the clan menu in the running game and compares the rows, prizes and
 * times it shows with fixed data. Three scripted services supply the events with their standings,
 * the members of the clan and their names. The current events lie in a static list that the test
 * changes while the page is open; switching the page off and on, or firing the change event, makes
 * it look again. The steps build on each other, and the last one takes a picture.
 */
#include "app/config/events/collection_config.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/platform/device.h"
#include "engine/render/text/label.h"
#include "engine/ui/ui_rect.h"
#include "events/placement_view.h"
#include "events/team_collection_event.h"
#include "hud/status_menu.h"
#include "services/social/challenge_service.h"
#include "services/social/clan_service.h"
#include "services/social/player_display_data_tracker.h"
#include "social/challenges/clan_event_controller.h"
#include "social/clans/clan_menu_controller.h"
#include "social/friends/clan_leaderboard_element.h"
#include "tests/support/screens_test.h"
#include "ui/resources_hud.h"

namespace {

// Answers each question at once with fixed standings. A row holds an id, a place and a score.
struct Match : IChallengeService {
    Events CurrentTeamEvents() const override { return *events; }
    void GetClanLeaderboard(std::string_view, const LeaderboardCallback& callback) override {
        ++*asked;
        // "gone" isn't a member of the clan below and must be left out; "c" is one but has brought
        // nothing and has no place.
        callback(true, {{"b", 1, 48}, {"gone", 2, 40}, {"a", 3, 12}, {"d", 4, 7}, {"c", 0, 0}});
    }
    void GetMatchLeaderboard(std::string_view id, const LeaderboardCallback& callback) override {
        // The player's clan has 30 in event "two" and 107 in any other, so the number on the page
        // tells which event it belongs to.
        callback(true, {{"foxes", 1, 1070}, {"own", 2, id == "two" ? 30 : 107}});
    }
    void GetClansWithMatchLeaderboard(std::string_view, const StandingsCallback& callback) override {
        Standings clans;
        for (auto [id, score] :
             {std::pair("The Foxes", 1070), {"The Hedgehogs", 107}, {"Night owls", 90}, {"Paws", 3}}) {
            // The size is read before the row is added, so places run from 1 to 4.
            clans.push_back({{id, int(clans.size()) + 1, score}, std::make_shared<ClanModel>(id, id)});
            clans.back().ClanData->Badge = "badgePaw";
        }
        callback(clans);
    }
    // Static, because the test installs the service by its type and holds no pointer to the
    // object. The counter below is shared in the same way.
    static inline constinit Global<Events> events;
    static inline constinit Global<int> asked;
};

// Builds a new model on each call. "b" and "d" have the same level, which shows how the list deals
// with a tie.
struct Hedgehogs : IClanService {
    std::shared_ptr<ClanModel> MyClan() override {
        auto clan = std::make_shared<ClanModel>("own", "The Hedgehogs");
        for (auto [id, level] : {std::pair("a", 12), {"b", 40}, {"c", 7}, {"d", 40}}) {
            clan->ClanPlayers[id] = std::make_shared<ClanPlayerModel>("own", id);
            clan->ClanPlayers[id]->MaxLevel = level;
        }
        return clan;
    }
};

struct Names : IPlayerDisplayDataTracker {
    std::string GetDisplayName(std::string_view id) const override {
        if (id == "a") return "Tilda";
        if (id == "b") return "Oskar";
        return id == "c" ? "Juno" : "Wilhelmina";
    }
};

class ClanRanksTest : public ScreensTest {
protected:
    void Begin() {
        ReachWorld();
        // The menu is created below the status menu, so that has to exist first, and the world has
        // to be at rest.
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
        auto page = engine::Resources->Load<Template>("Menus/ClanMenu");
        menu = engine::Instantiate(page, &StatusMenu::instance()->Object());
        ranks = CGUtil::FindChildRecursive(menu, "Ranks");
        // The recursive search may hit an object of the same name deeper down. A direct child of
        // the menu called "Ranks" takes precedence.
        for (auto& object : CGUtil::GetChildren(menu))
            if (object->Name() == "Ranks") ranks = object;
    }
    // lastPrize sets how many places of members win something. Events with 2 and 3 such places can
    // be told apart on the page by counting prizes.
    static std::shared_ptr<TeamCollectionEvent> Event(const char* id, int lastPrize = 2) {
        auto challenge = std::make_shared<Challenge>();
        challenge->ChallengeId = id;
        // In milliseconds, a little over two days and seven hours ahead.
        challenge->EndDate = engine::Time->WallTime() + 200'000'000;
        challenge->ClanRankRewards = {{1, {{"Coins", 120}, {"ROCKET", 2}}}, {2, {{"Coins", 80}}}, {3, {{"Coins", 50}}}};
        for (int rank = 1; rank <= lastPrize; rank++) challenge->PersonalRankRewards[rank] = {{"BOMB", 1}};
        return std::make_shared<TeamCollectionEvent>(TeamCollectionEventConfig{._goal = "blue"}, challenge);
    }
    // Places and numbers of the rows in a list.
    std::string Rows(const char* path) {
        std::string rows;
        for (auto& row : ranks->Child(path)->FindAllBelow<ClanLeaderboardElement>())
            rows += row->PlaceLabel->Text() + ":" + row->Resource1Label->Text() + " ";
        return rows;
    }
    // How many places of members are worth something.
    std::size_t Prizes() { return ranks->Child("Event/Fellows/Prizes")->FindAllBelow<PlacementView>().size(); }
    Ref<SceneObject> menu, ranks;
};

TEST_F(ClanRanksTest, ShowsWhoHasBroughtHowMuchAndAsksOnce) {
    const DefaultService<IChallengeService, Match> challenges;
    const DefaultService<IClanService, Hedgehogs> clans;
    const DefaultService<IPlayerDisplayDataTracker, Names> names;
    Begin();
    engine::RunFrames(3);
    // There is no event yet, so the page lists the members by level. Equal levels still get places
    // of their own, 1 and 2.
    menu->Find<ClanMenuController>()->RankPressed();
    EXPECT_EQ(Rows("Members/List/View/Content"), "1:40 2:40 3:12 4:7 ");
    *Match::events = {Event("one")};
    // Opens the page ten times within two seconds. The leaderboard may be fetched just once for
    // all of them.
    for (int i = 0; i < 10; i++) {
        ranks->SetActive(false);
        ranks->SetActive(true);
        engine::RunSeconds(0.2f);
    }
    EXPECT_EQ(*Match::asked, 1);
    // The others keep the places the server gave them, so 2 is missing where "gone" stood. A place
    // of 0 is shown as an empty text.
    EXPECT_EQ(Rows("Event/Fellows/List/View/Content"), "1:48 3:12 4:7 :0 ") << "who has left the clan isn't shown";
    EXPECT_EQ(Rows("Event/Clans/List/View/Content"), "1:1,070 2:107 3:90 4:3 ");
    auto list = ranks->Child("Event/Fellows/List/View/Content")->Find<engine::UIRect>();
    EXPECT_EQ(list->Size().y, 58 * 4 + 7);
    EXPECT_EQ(Prizes(), 2u);
    // Another one takes turns with it.
    *Match::events = {Event("one"), Event("two", 3)};
    ranks->SetActive(false);
    ranks->SetActive(true);
    // The checks come 31 seconds apart, and each must find the other event on display.
    for (std::size_t prizes : {2u, 3u, 2u}) {
        engine::RunSeconds(1);
        EXPECT_EQ(Prizes(), prizes);
        engine::RunSeconds(30);
    }
    // A change finds the second one in its turn. What the clan has still belongs to the event that is shown.
    engine::RunSeconds(2);
    GlobalEvent->TeamCollectionEventChanged.Invoke(true);
    auto& collected = ranks->Child("Event/Head/Clan/Info/Collected")->Find<engine::Label>()->Text();
    // Both sides are compared, so the check holds for either event: 107 must be there when the one
    // with 2 prizes is shown, and must be absent when it is the other.
    EXPECT_EQ(collected.find("107") != collected.npos, Prizes() == 2) << collected;
    // The event goes on while the player has no network.
    engine::Device->Reachability = engine::Reachability::None;
    engine::RunSeconds(4);
    // Without a network the event doesn't count as active, yet the page must go on showing the
    // time left.
    EXPECT_FALSE((*Match::events)[0]->IsActive());
    std::string left;
    for (auto& list : ranks->FindAllBelow<ClanEventController>())
        if (list->EventTimeLeftLabel) left = list->EventTimeLeftLabel->Text();
    EXPECT_TRUE(left.ends_with(" left")) << left;
    engine::Device->Reachability = engine::Reachability::LocalNetwork;
    engine::RunSeconds(4);
    // Puts the HUD and the resources away before the picture is taken.
    GameManager->SetHUDState(HUDState::NONE);
    ResourcesHUD::ShowAll(false);
    engine::RunSeconds(0.5f);
    Take("clan_ranks", "The Hedgehogs");
}
}
