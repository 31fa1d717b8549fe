/*
 * Turns the release times of coming content into notifications. Register enters a handler for the
 * category NewContent, and SetupNotifications then builds one notice per future milestone. The
 * notices share their texts and picture and differ in their delay alone.
 */
#include "app/start/content_notifier.h"
#include "app/config/content_release_config.h"
#include "app/config/game_config.h"
#include "app/config/notification_config.h"
#include "core/text/localizer.h"
#include "core/util/time.h"
#include "services/service_manager.h"
#include "services/time_manager.h"

void ContentNotifier::Register() {
    ServiceManager::NotificationService().RegisterNotificationCategory(NotificationCategory::NewContent,
                                                                       std::make_shared<ContentNotifier>());
}

std::vector<NotificationDispatchInfo> ContentNotifier::SetupNotifications(const DynamicDelayNotificationData& data) {
    auto now = CGUtil::GetUTCSecondsFromDateTime(DefaultServerTime::GetServerDate());
    auto& pictures = GameConfig::instance().Notifications;
    auto* picture = pictures ? pictures->Find(data.NotificationId) : nullptr;
    std::vector<NotificationDispatchInfo> notices;
    for (auto& milestone : ContentReleaseConfig::instance()->ContentMilestones) {
        // A milestone without a release time counts as now and gets a delay of 0. With now at
        // 1000, a release at 4600 gives 3600 seconds.
        std::int64_t delay = milestone.releaseTime.value_or(now) - now;
        // Skips what is already out, and what lies too far ahead for the int that holds the delay.
        if (delay <= 0 || !std::in_range<int>(delay)) continue;
        notices.push_back({int(delay), Localizer::Key(data.TitleMessage), Localizer::Key(data.BodyMessage),
                           picture ? picture->ImageUrl : "", "new_content"});
    }
    // The latest comes first.
    std::ranges::reverse(notices);
    return notices;
}
