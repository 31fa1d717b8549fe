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

struct OneMatch : IChallengeService {
    OneMatch() {
        auto challenge = std::make_shared<Challenge>();
        challenge->ChallengeId = "week";
        challenge->EndDate = engine::Time->WallTime() + 200'000'000;
        challenge->ClanRankRewards[1] = {{"ROCKET", 2}};
        event = std::make_shared<TeamCollectionEvent>(TeamCollectionEventConfig{._goal = "blue"}, challenge);
    }
    Events CurrentTeamEvents() const override { return {event}; }
    void GetMatchLeaderboard(std::string_view, const LeaderboardCallback& callback) override {
        bool isFirst = own > 70;
        callback(true, {{"foxes", isFirst ? 2 : 1, 70}, {"own", isFirst ? 1 : 2, own}});
    }
    void UpdateProgress(std::string_view, int amount, const ProgressCallback& callback) override {
        own += amount;
        callback(true, true);
    }
    int own = 50;
    std::shared_ptr<TeamCollectionEvent> event;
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
    static engine::Ref<EventBadgeController> Badge(std::string_view kind) {
        for (auto& found : engine::FindComponents<EventBadgeController>(engine::Hidden::Include)) {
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
    EXPECT_EQ(badge->TimerLabel->Text(), "05:00");
    *Sale::isCovered = true;
    badge->OnClick();
    *Sale::isCovered = false;
    badge->OnClick();
    EXPECT_EQ(*Sale::shown, 1);
    *Sale::left = 0;
    engine::RunSeconds(1.1f);
    EXPECT_FALSE(badge->Object().Active());
}

TEST_F(ClanAndSaleBadgeTest, TheClansEventShowsItsPlaceAndLeadsToItsIntroduction) {
    const DefaultService<IChallengeService, OneMatch> challenges;
    const DefaultService<IClanService, OwnClan> clans;
    EnterWorld();
    GlobalEvent->TeamCollectionEventChanged.Invoke(true);
    auto badge = Badge("TeamCollectionEventBadgeController");
    ASSERT_TRUE(badge && badge->Object().Active());
    auto rank = CGUtil::FindChildRecursive(&badge->Object(), "Rank")->Find<engine::Label>();
    EXPECT_EQ(rank->Text(), "2");
    auto& events = ServiceManager::SocialEventsManager();
    CurrentLevel level("mt_12", 12, LevelLocation::MAIN);
    events.StartLevel(level);
    for (int i = 0; i < 30; i++) events.Collect("blue");
    events.CompleteLevel(true, level);
    EXPECT_EQ(rank->Text(), "1");
    engine::RunSeconds(2);
    Take("clan_badge");
    badge->OnClick();
    engine::RunSeconds(1);
    EXPECT_TRUE(IsOpen(GameConst::Menu_TeamCollectionEventIntroPopup));
}
}
