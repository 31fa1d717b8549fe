/*
 * Checks the badges of a sale and of a team event in the running world, with fake services behind
 * them. Sale, Matches and OwnClan are installed through DefaultService before EnterWorld(), so the
 * game meets them from the start. A test then changes an answer or moves the clock, lets the
 * engine run and reads the badge. Clicks are judged by Sale's counter or by the popup they open.
 */
#include "app/config/events/collection_config.h"
#include "app/game/current_level.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/control.h"
#include "events/badges/event_badge_controller.h"
#include "events/team_collection_event.h"
#include "hud/status_menu.h"
#include "services/crm.h"
#include "services/social/challenge_service.h"
#include "services/social/clan_service.h"
#include "services/social/social_events_manager.h"
#include "tests/support/screens_test.h"

namespace {

struct Sale : ICrm {
    double SaleTimeRemaining() const override { return *left; }
    bool IsPopupShown() const override { return *isCovered; }
    void ShowSale() override { ++*shown; }
    static inline constinit Global<int> left, shown;
    static inline constinit Global<bool> isCovered;
};

// One that is over, and one that begins in an hour.
struct Matches : IChallengeService {
    // Both spans are milliseconds counted from construction, so moving the clock on by one hour
    // starts "week", while "over" had ended an hour before that.
    Matches() {
        constexpr std::int64_t hour = 3'600'000;
        over = Make("over", -2 * hour, -hour);
        event = Make("week", hour, 50 * hour);
    }
    static std::shared_ptr<TeamCollectionEvent> Make(const char* id, std::int64_t start, std::int64_t end) {
        auto challenge = std::make_shared<Challenge>();
        challenge->ChallengeId = id;
        challenge->StartDate = engine::Time->WallTime() + start;
        challenge->EndDate = engine::Time->WallTime() + end;
        challenge->ClanRankRewards[1] = {{"ROCKET", 2}};
        return std::make_shared<TeamCollectionEvent>(TeamCollectionEventConfig{._goal = "blue"}, challenge);
    }
    Events CurrentTeamEvents() const override { return {over, event}; }
    // The rival stays at 70 and wins a tie: with 50 the own clan is second, with 80 first. The
    // rows never change order, so a place must be read from the rank.
    void GetMatchLeaderboard(std::string_view, const LeaderboardCallback& callback) override {
        bool isFirst = own > 70;
        callback(true, {{"foxes", isFirst ? 2 : 1, 70}, {"own", isFirst ? 1 : 2, own}});
    }
    void UpdateProgress(std::string_view, int amount, const ProgressCallback& callback) override {
        own += amount;
        callback(true, true);
    }
    int own = 50;
    std::shared_ptr<TeamCollectionEvent> over, event;
};
struct OwnClan : IClanService {
    std::shared_ptr<ClanModel> MyClan() override { return std::make_shared<ClanModel>("own"); }
};

class ClanAndSaleBadgeTest : public ScreensTest {
protected:
    void EnterWorld() {
        ReachWorld();
        PlayerState::SetMaxLevelCompleted(11);
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
        engine::RunSeconds(2);
    }
    // Searches hidden objects too, since a badge is inactive while it has nothing to show. Gives
    // null if none is of that class.
    static engine::Ref<EventBadgeController> Badge(std::string_view kind) {
        for (auto& found : engine::FindComponents<EventBadgeController>(engine::Hidden::Include)) {
            // typeid needs the object itself to name the derived class; the Ref would name the
            // handle.
            EventBadgeController& badge = *found;
            if (engine::ClassName(typeid(badge)) == kind) return found;
        }
        return nullptr;
    }
};

TEST_F(ClanAndSaleBadgeTest, ASaleShowsAsLongAsItLasts) {
    const DefaultService<ICrm, Sale> sale;
    EnterWorld();
    auto badge = Badge("CrmSaleTimedBadgeController");
    ASSERT_TRUE(badge);
    EXPECT_FALSE(badge->Object().Active());
    *Sale::left = 300;
    engine::RunSeconds(1.1f);
    EXPECT_TRUE(badge->Object().Active());
    // Sale doesn't count down by itself, so 300 seconds still read as five full minutes after the
    // wait.
    EXPECT_EQ(badge->TimerLabel->Text(), "05:00");
    *Sale::isCovered = true;
    // A click while a popup covers the world must be ignored, so two clicks show the sale once.
    badge->OnClick();
    *Sale::isCovered = false;
    badge->OnClick();
    EXPECT_EQ(*Sale::shown, 1);
    *Sale::left = 0;
    engine::RunSeconds(1.1f);
    EXPECT_FALSE(badge->Object().Active());
}

TEST_F(ClanAndSaleBadgeTest, TheClansEventShowsItsPlaceAndLeadsToItsIntroduction) {
    const DefaultService<IChallengeService, Matches> challenges;
    const DefaultService<IClanService, OwnClan> clans;
    EnterWorld();
    // Whoever reads of it before it begins is still told when it does.
    auto event = static_cast<Matches&>(ServiceManager::ChallengeService()).event;
    event->ShowEventInfo();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_TeamCollectionEventIntroPopup); }, 5));
    MenuManager->PopNow(GameConst::Menu_TeamCollectionEventIntroPopup);
    engine::Time->SetWallTime(engine::Time->WallTime() + 3'600'000);
    engine::RunSeconds(2);
    EXPECT_TRUE(event->CanShowIntro());
    GlobalEvent->TeamCollectionEventChanged.Invoke(true);
    auto badge = Badge("TeamCollectionEventBadgeController");
    ASSERT_TRUE(badge && badge->Object().Active());
    auto rank = CGUtil::FindChildRecursive(&badge->Object(), "Rank")->Find<engine::Label>();
    EXPECT_EQ(rank->Text(), "2");
    auto& events = ServiceManager::SocialEventsManager();
    CurrentLevel level("mt_12", 12, LevelLocation::MAIN);
    events.StartLevel(level);
    // 50 + 30 passes the rival's 70. Matches answers within the call, so the label is right before
    // another frame runs.
    for (int i = 0; i < 30; i++) events.Collect("blue");
    events.CompleteLevel(true, level);
    EXPECT_EQ(rank->Text(), "1");
    engine::RunSeconds(2);
    Take("clan_badge");
    badge->OnClick();
    engine::RunSeconds(1);
    EXPECT_TRUE(IsOpen(GameConst::Menu_TeamCollectionEventIntroPopup));
    EXPECT_FALSE(event->CanShowIntro());
}
}
