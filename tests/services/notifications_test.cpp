/*
 * Pauses and resumes the game and checks which notices wait on the device meanwhile, reading them
 * through NoticeStandIn. Prepare puts two fixed reminders and one event into the shared config,
 * Away pauses and lists what waits, and ComeBack resumes, which cancels it again. Some tests make
 * an AndroidNotificationSystem of their own to act as the next run, and it meets the earlier one
 * only through the ids kept in PlayerState. The rest follow a tap or link to its target, choose
 * texts by coins, and watch what the server and the player are told.
 */
#include "app/config/local_notification_config.h"
#include "app/config/notification_config.h"
#include "app/store/player_currency.h"
#include "core/text/localizer.h"
#include "core/util/time.h"
#include "engine/platform/device.h"
#include "services/notifications/android_notification_system.h"
#include "services/notifications/notice_stand_in.h"
#include "services/notifications/notification_scheduler.h"
#include "services/notifications/notification_service.h"
#include "services/service_manager.h"
#include "story/flow/idle_steps.h"
#include "tests/support/game_test.h"

namespace {

// An event that begins within the hour.
struct Event : INotificationCategoryHandler {
    // The last field is the context that a tap hands back, and the tap test reads it from the
    // service.
    std::vector<NotificationDispatchInfo> SetupNotifications(const DynamicDelayNotificationData&) override {
        return {{3600, "Event", "It begins.", "", "event/fashion"}};
    }
};

class NotificationsTest : public GameTest {
protected:
    // The cast to a reference throws std::bad_cast if another implementation is in place, so a
    // test ends here and not in a later call.
    static NotificationService& Service() {
        return dynamic_cast<NotificationService&>(ServiceManager::NotificationService());
    }
    void Prepare() {
        ReachWorld();
        // Level 3 is enough for reminders, while the first test shows that level 2 gets none.
        PlayerState::SetCurrentLevel(3);
        auto& config = *LocalNotificationConfig::Instance();
        // The delays are in hours, so 2 becomes 7200 seconds and 1 becomes 3600. The later one
        // stands first on purpose, as the expected text runs in order of time.
        config.FixedDelayNotifications = {{"Late", "", 2, "a", "b"}, {"Soon", "", 1, "c", "d"}};
        config.FixedDelayNotificationsForNewUsers.clear();
        config.DynamicDelayNotifications = {{"", "", NotificationCategory::FS_Start, "", ""}};
        Service().RegisterNotificationCategory(NotificationCategory::FS_Start, std::make_shared<Event>());
    }

    // What the device shows while the game is away, with the seconds until then.
    static std::string Away() {
        // Pausing is what schedules the notices. No frame runs before they are read, so the
        // seconds left come out exact.
        engine::App->SetPaused(true);
        std::string text;
        for (auto& notice : NoticeStandIn::Read().Waiting)
            text += notice.Title + " " + std::to_string(notice.Time - CGUtil::GetLocalSeconds()) + " ";
        return text;
    }
    static void ComeBack() {
        engine::App->SetPaused(false);
        // Cancelling is already done within SetPaused. The frames are for what waits for an
        // update, such as following a link.
        engine::RunFrames(2);
    }
};

TEST_F(NotificationsTest, RemindersComeOnlyWhileThePlayerIsAway) {
    Prepare();
    EXPECT_EQ(Away(), "*c* 3600 Event 3600 *a* 7200 ");
    ComeBack();
    engine::Time->SetZone("Europe/Berlin");
    // This is 00:30 UTC, or 02:30 on the summer clock, and the clocks go back at 01:00 UTC. An
    // hour later they read 02:30 again, so subtracting plain clock readings would give 0 where
    // 3600 is expected.
    engine::Time->SetWallTime(1792'888'200'000);
    EXPECT_EQ(Away(), "*c* 3600 Event 3600 *a* 7200 ") << "half an hour before summer time ends";
    ComeBack();
    EXPECT_TRUE(NoticeStandIn::Read().Waiting.empty());
    PlayerState::SetCurrentLevel(2);
    EXPECT_EQ(Away(), "");
    ComeBack();

    // Killed in the background, the next run cancels them.
    PlayerState::SetCurrentLevel(3);
    EXPECT_NE(Away(), "");
    // No frames here, because the stored ids must be gone as soon as the game resumes.
    engine::App->SetPaused(false);
    auto ids = PlayerState::GetString(AndroidNotificationSystem::SCHEDULED_NOTIFICATIONS_PLAYER_PREFS_KEY);
    EXPECT_EQ(ids, "");
    // The game stays paused, so the ids remain stored. The new system has scheduled nothing itself
    // and can learn of them only from there, which is why OnLaunch and Init come before the
    // clearing.
    Away();
    AndroidNotificationSystem next;
    next.OnLaunch();
    next.Init();
    next.ClearAllNotifications();
    EXPECT_TRUE(NoticeStandIn::Read().Waiting.empty());
    // The key itself has to go, as an empty text would still count as a value.
    EXPECT_FALSE(PlayerState::HasValue(AndroidNotificationSystem::SCHEDULED_NOTIFICATIONS_PLAYER_PREFS_KEY));
    ComeBack();
}

TEST_F(NotificationsTest, ADesktopHasNoNoticesOfTheLastRun) {
    Prepare();
    engine::Device->Platform = engine::Platform::Linux;
    PlayerState::SetValue(AndroidNotificationSystem::SCHEDULED_NOTIFICATIONS_PLAYER_PREFS_KEY, "1,2");
    AndroidNotificationSystem next;
    next.OnLaunch();
    next.Init();
    // The first round clears with the ids of an earlier run in store, the second after a notice
    // was scheduled here. Neither may throw on a desktop.
    for (int time = 0; time < 2; time++) {
        EXPECT_NO_THROW(next.ClearAllNotifications());
        next.ScheduleDelayedNotification(60, "Title", "Text", "", "");
    }
}

TEST_F(NotificationsTest, ATapOnANoticeLeadsSomewhereOnce) {
    Prepare();
    // An unfollowed context is dropped by the next pause and return, a followed one by the step
    // that uses it. Both rounds must end with an empty context, or the same tap would lead
    // somewhere twice.
    for (bool isFollowed : {false, true}) {
        Away();
        // A copy, so the iterator found below stays valid whatever Tap does to the list.
        auto waiting = NoticeStandIn::Read().Waiting;
        auto event = std::ranges::find(waiting, "Event", &NoticeStandIn::Notice::Title);
        ASSERT_NE(event, waiting.end());
        // The tap comes while the game is still paused, since the context is expected right after
        // resuming, with no frame between.
        NoticeStandIn::Tap(event->Id);
        // In a level nobody follows it yet.
        GameManager->SetState(GameState::BOARD);
        engine::App->SetPaused(false);
        EXPECT_EQ(Service().GetContext(), "event/fashion");
        if (isFollowed) {
            GameManager->PushState(std::make_shared<ActionHandleContextLink>());
        } else {
            engine::App->SetPaused(true);
            engine::App->SetPaused(false);
        }
        EXPECT_EQ(Service().GetContext(), "") << isFollowed;
    }
}

TEST_F(NotificationsTest, ALinkIsFollowedAlsoWithoutNotices) {
    ReachWorld();
    // Actions left over from entering the world have to end first, so that the link alone decides
    // which state comes next.
    ASSERT_TRUE(engine::RunUntil([] { return !GameManager->HasAction(); }));
    Service().SetNotificationsEnabled(false);
    engine::App->SetPaused(true);
    // The link arrives during the pause and is followed after the return, although notices are
    // switched off.
    client->Links.CheckHandlers("https://a.b/zk/interact/Lion");
    ComeBack();
    EXPECT_TRUE(Reach(GameState::ANIMAL_INTERACT, 5));
}

TEST_F(NotificationsTest, WhoeverIsPoorReadsWhatNewPlayersDo) {
    Prepare();
    // Emptied first, so the sums are exact: 899 coins still give the text for new players, and one
    // more, 900, gives the usual one.
    PlayerState::DebugClearCoinCurrency();
    PlayerState::AddCoinCurrency(899, false);
    EXPECT_EQ(NotificationScheduler::getLocalization("notify_24hr_title"), Localizer::Key("notify_newuser_title_1"));
    PlayerState::AddCoinCurrency(1, false);
    EXPECT_EQ(NotificationScheduler::getLocalization("notify_24hr_title"), Localizer::Key("notify_24hr_title"));
    std::string times;
    // Each text ends in a blank. 125 seconds are two minutes and five, so 2:05, while 360 are
    // whole minutes and shrink to 6m.
    for (int seconds : {45, 125, 360, 7200}) times += NotificationScheduler::GetDelayInTinyFormat(seconds);
    EXPECT_EQ(times, "45s 2:05 6m 2h ");
}

TEST_F(NotificationsTest, TheServerKnowsWhetherItMayWrite) {
    // The token is written before Prepare starts the game, and the log is caught from then on too,
    // so lines from the launch are searched for it as well.
    engine::Files->Write(engine::Files->Persistent() + "/Notices.json", R"({"PushToken": "secret-token-7890"})");
    LogLines log;
    Prepare();
    // back() on an empty list is undefined, hence the empty text when nothing was sent yet.
    auto last = [&] { return client->Identifiers.empty() ? "" : client->Identifiers.back(); };
    Service().SetNotificationsEnabled(false);
    EXPECT_EQ(last(), "deviceToken unregistered");
    auto before = client->Identifiers.size();
    // Switching off what is off already must send nothing to the server.
    Service().SetNotificationsEnabled(false);
    EXPECT_EQ(client->Identifiers.size(), before);
    Service().SetNotificationsEnabled(true);
    EXPECT_EQ(last(), "deviceToken secret-token-7890");
    for (auto& line : log.Take()) EXPECT_EQ(line.find("secret-token"), line.npos) << line;
}

TEST_F(NotificationsTest, WhereTheDeviceWantsItThePlayerIsAsked) {
    Prepare();
    auto device = std::make_shared<FakeEditorNotificationSystem>();
    Service().OnLaunch(device);
    // Both values are false, so the player counts as not yet asked. From there the config alone
    // decides: disabled means no question, enabled means one.
    PlayerState::SetValue("notifications_enabled", false);
    PlayerState::SetValue("permitted_notifications", false);
    auto& optIn = *GameConfig::instance().NotificationOptIn;
    optIn.Enabled = false;
    EXPECT_FALSE(Service().CheckAndTriggerNotificationOptIn());
    optIn.Enabled = true;
    optIn.Gift = {"Coins", 50};
    EXPECT_TRUE(Service().CheckAndTriggerNotificationOptIn());
    int coins = PlayerState::GetCoinCurrency();
    // Agreeing pays the gift, switches notices on and registers the device, all within this call.
    // After that the question doesn't come again.
    Service().SetSoftOptIn(true);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 50);
    EXPECT_TRUE(Service().NotificationsEnabled());
    EXPECT_FALSE(device->RegistrationId().empty());
    EXPECT_FALSE(Service().CheckAndTriggerNotificationOptIn());
}
}
