/*
 * Builds the list of notices for the time the player is away and hands it to the notification
 * system in place of the former one. Fixed reminders, reminders for new players and those of the
 * category handlers are gathered, sorted by delay and scheduled one by one. Reminder texts are
 * filled in at that moment, so they show the name and the coins the player has when scheduling
 * runs, not when the notice appears.
 */
#include "services/notifications/notification_scheduler.h"
#include "app/config/game_config.h"
#include "app/config/local_notification_config.h"
#include "app/config/notification_config.h"
#include "app/player/player_names.h"
#include "app/store/player_currency.h"
#include "core/text/localizer.h"
#include "core/util/text.h"
#include "core/util/time.h"
#include "engine/base/random.h"
#include "gs/data/format.h"
#include "services/notifications/notification_system.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include <algorithm>
#include <limits>

// The default picture serves both when there is no notification config and when the config doesn't
// know the id.
static std::string PictureOf(const std::string& notificationId) {
    auto& config = GameConfig::instance();
    auto* picture = config.Notifications ? config.Notifications->Find(notificationId) : nullptr;
    return picture ? picture->ImageUrl : config.DefaultNoteImageUrl;
}

// A null system is replaced by the stub here, so the methods below can use _notificationSystem
// without a check.
NotificationScheduler::NotificationScheduler(std::shared_ptr<INotificationSystem> system)
    : _notificationSystem(system ? std::move(system) : std::make_shared<StubNotificationSystem>()) {}

std::string NotificationScheduler::getLocalization(std::string_view baseKey) {
    constexpr int poor = 899;
    std::string key(baseKey);
    int coins = PlayerState::GetCoinCurrency();
    // The limit itself still counts as poor: 899 coins give the text for new players, 900 the
    // usual one. Other keys are left alone.
    if (coins <= poor && key == "notify_24hr_title") key = "notify_newuser_title_1";
    if (coins <= poor && key == "notify_24hr_body") key = "notify_newuser_body_1";
    return CGUtil::ReplaceAll(CGUtil::ReplaceAll(Localizer::Key(key), "#PLAYER", PlayerState::GetPlayerName()),
                              "#COIN_BALANCE", std::to_string(coins));
}

std::string NotificationScheduler::GetDelayInTinyFormat(int totalSeconds) {
    constexpr int minute = 60, hour = 60 * minute;
    if (totalSeconds < minute) return gs::data::Format("{0}s ", totalSeconds);
    // Hours must be tested before the five minutes, which they would pass as well. Remainders are
    // dropped: 5,400 seconds give "1h ". Below five minutes the seconds still count, so 299 gives
    // "4:59 " and 300 gives "5m ". The space at the end separates the entries of the list of
    // times.
    if (totalSeconds >= hour) return gs::data::Format("{0}h ", totalSeconds / hour);
    if (totalSeconds >= 5 * minute) return gs::data::Format("{0}m ", totalSeconds / minute);
    std::string seconds = std::to_string(totalSeconds % minute);
    return gs::data::Format("{0}:{1} ", totalSeconds / minute, seconds.size() < 2 ? "0" + seconds : seconds);
}

static NotificationDispatchInfo Reminder(const FixedDelayNotificationData& data, const std::string& title,
                                         const std::string& body, std::int64_t unit) {
    // Capped because the delay is handed on as an int: 600,000 hours would be 2,160,000,000
    // seconds and become 2,147,483,647.
    auto delay = std::min<std::int64_t>(data.DelayInHours * unit, std::numeric_limits<int>::max());
    return {int(delay), NotificationScheduler::getLocalization(title), NotificationScheduler::getLocalization(body),
            PictureOf(data.NotificationId), ""};
}

// One of the variations, for players whose first days aren't over.
static void AddForNewPlayers(std::vector<NotificationDispatchInfo>& notices, std::int64_t unit) {
    constexpr std::int64_t day = 86400;
    // The install time is in milliseconds, hence the division before it is taken from the seconds
    // of now.
    std::int64_t age = CGUtil::GetUTCSeconds() - ServiceManager::QuboClient().GetInstallTs() / 1000;
    for (auto& data : LocalNotificationConfig::Instance()->FixedDelayNotificationsForNewUsers) {
        // The last second still counts: for 3 days an age of 259,200 passes and 259,201 doesn't.
        if (age > data.NewUserDurationInDays * day) continue;
        // One draw serves both title and body, so that they belong together. It replaces each "1"
        // in the key: with 2 drawn, "notify_newuser_title_1" becomes "notify_newuser_title_2". A
        // key must therefore have no other 1 in it. Fewer than one variation counts as one.
        auto variation = std::to_string(engine::Chance->Range(1, std::max(data.NumVariations, 1) + 1));
        notices.push_back(Reminder(data, CGUtil::ReplaceAll(data.TitleMessage, "1", variation),
                                   CGUtil::ReplaceAll(data.BodyMessage, "1", variation), unit));
    }
}

void NotificationScheduler::ScheduleLocalNotifications(const Handlers& handlers, bool hoursAsMinutes, bool withTimes) {
    // Without this, each scheduling would add to the last one and the player would get reminders
    // twice.
    _notificationSystem->ClearAllNotifications();
    // A reminder set to 2 hours comes after 7,200 seconds, or after 120 when hours count as
    // minutes.
    const std::int64_t unit = hoursAsMinutes ? 60 : 3600;
    auto config = LocalNotificationConfig::Instance();
    std::vector<NotificationDispatchInfo> notices;
    for (auto& data : config->FixedDelayNotifications)
        notices.push_back(Reminder(data, data.TitleMessage, data.BodyMessage, unit));
    AddForNewPlayers(notices, unit);
    for (auto& data : config->DynamicDelayNotifications) {
        auto handler = handlers.find(data.Category);
        // A category without a handler, or with a null one, adds no notices.
        if (handler == handlers.end() || !handler->second) continue;
        for (auto& notice : handler->second->SetupNotifications(data)) notices.push_back(std::move(notice));
    }
    // Sorting puts the list of times in order as well. Being stable, it leaves notices with equal
    // delays as they were gathered: fixed ones, those for new players, then the handlers'.
    std::ranges::stable_sort(notices, {}, &NotificationDispatchInfo::DelayInSeconds);
    std::string times;
    for (auto& notice : notices) {
        _notificationSystem->ScheduleDelayedNotification(notice.DelayInSeconds, notice.Title, notice.Message,
                                                         notice.ImageUrl, notice.Context);
        times += GetDelayInTinyFormat(notice.DelayInSeconds);
    }
    // Comes 3 seconds later with a text such as "2h 8h 24h ". It goes straight to the system and
    // isn't in its own list.
    if (withTimes) _notificationSystem->ScheduleDelayedNotification(3, "Notification Times", times, "", "");
}
