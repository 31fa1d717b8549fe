/*
 * Schedules delayed notices through the Notifications object and stores their ids in the player
 * state, so that a later run can cancel what an earlier one has left. OnLaunch reads the ids back
 * and Init makes the plugin object; until then scheduling, clearing and asking for the opening
 * notice do nothing. The push token goes another way: onRegistered keeps it and fires an event,
 * and the listener fetches it through RegistrationId.
 */
#include "services/notifications/android_notification_system.h"
#include "app/player/player_state.h"
#include "core/log/log.h"
#include "core/util/time.h"
#include "engine/base/text.h"
#include "gs/core/log/discreet.h"
#include "services/notification_service.h"
#include "services/notifications/notifications_plugin.h"
#include "services/service_manager.h"
#include <charconv>

static constexpr auto sender = "AndroidNotificationSystem";

AndroidNotificationSystem::AndroidNotificationSystem() = default;
AndroidNotificationSystem::~AndroidNotificationSystem() = default;

void AndroidNotificationSystem::Init() {
    Log::Info(sender, "<color=#ff00ff>{0} -> LateSetup()</color>", sender);
    // A second call keeps the plugin object that is there and goes on with the token and the
    // channels.
    if (!_notifications) {
        _notifications = std::make_unique<Notifications>(GS_APP_ID);
        // Only a phone still has the notices of the last run.
        if (!_notifications->AndroidService) _messageIds.clear();
    }
    // An empty token isn't passed on, so a start without one neither logs a failure nor fires the
    // event.
    if (auto token = _notifications->GetPushToken(); !token.empty()) onRegistered(token);
    auto* android = _notifications->AndroidService;
    if (!android) return;
    android->CreateChannelGroup({"hs-support", "hs-support", {}, {}, {}});
    android->CreateDefaultChannel("default", {});
}

// ---------------------------------------------------------------------- The server's way to this device

void AndroidNotificationSystem::onRegistered(const std::string& pushToken) {
    // A token in the argument mostly serves as a signal: once the plugin object exists, its own
    // token is the one kept. An empty argument is kept as it is and so wipes the former id.
    _registrationId = !pushToken.empty() && _notifications ? _notifications->GetPushToken() : pushToken;
    if (_registrationId.empty()) return Log::Info(sender, "<color=#00CC99>{0} -> registration failed</color>", sender);
    // The id must be stored by now, since NotificationService::onRegistration answers this event
    // by asking for RegistrationId().
    ServiceManager::NotificationService().RegistrationReceivedEvent.Invoke();
}

std::string AndroidNotificationSystem::RegistrationId() const {
    Log::Info(sender, "<color=#ff00ff>{0} -> RegistrationId get, _registrationId = {1}</color>", sender,
              gs::log::EndOf(_registrationId));
    return _registrationId;
}

// ---------------------------------------------------------------------- What is scheduled

void AndroidNotificationSystem::ScheduleDelayedNotification(int delayInSeconds, const std::string& messageTitle,
                                                            const std::string& messageBody, const std::string& imageUrl,
                                                            const std::string& context) {
    if (!_notifications) return;
    // By the present clock, as whoever takes the notice counts back, whatever summer time does until then.
    auto time = CGUtil::LocalFromTimeStamp(CGUtil::GetEpochMilliseconds());
    // A tick is 100 nanoseconds, so a second has 10,000,000. The ll suffix keeps the product in 64
    // bits: one hour is already 36,000,000,000 ticks, too many for an int.
    time.Ticks += delayInSeconds * 10'000'000ll;
    NotificationWrapper notice{messageTitle, messageBody, time};
    if (!imageUrl.empty()) notice.AddAndroidImage(imageUrl);
    // NotificationService::GetContext looks for this same key when the notice has opened the app.
    if (!context.empty()) notice.UserInfo["link"] = context;
    int id = _notifications->SendNotification(notice);
    // -1 stands for a notice that was not taken, so there is no id to cancel later.
    if (id == -1) return;
    _messageIds.push_back(id);
    // Stored after each notice and not once at the end, so a run that is cut short still leaves
    // the ids of what it has scheduled.
    writeMessageIdListToDevicePrefs();
}

void AndroidNotificationSystem::ClearAllNotifications() {
    // Before Init the ids stay in the list, so a later call can still cancel them.
    if (!_notifications) return;
    for (int id : _messageIds) _notifications->CancelNotification(id);
    _messageIds.clear();
    writeMessageIdListToDevicePrefs();
}

void AndroidNotificationSystem::readMessageIdListFromDevicePrefs() {
    std::string ids = PlayerState::GetString(SCHEDULED_NOTIFICATIONS_PLAYER_PREFS_KEY);
    // If the old key is there, its text wins over the present one. It is removed at once, so this
    // happens a single time; the ids then live in _messageIds until the next write stores them
    // under the present key.
    if (PlayerState::HasValue(OLD_SCHEDULED_NOTIFICATIONS_PLAYER_PREFS_KEY)) {
        ids = PlayerState::GetString(OLD_SCHEDULED_NOTIFICATIONS_PLAYER_PREFS_KEY);
        PlayerState::Remove(OLD_SCHEDULED_NOTIFICATIONS_PLAYER_PREFS_KEY);
    }
    _messageIds.clear();
    if (ids.empty()) return;
    for (auto text : engine::Split(ids, ',')) {
        int id = 0;
        auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), id);
        // The number must fill its whole piece. "7,12a,9" gives 7 and 9, as reading "12a" stops
        // before the end; a number too large for int fails as well. Such a piece is logged and the
        // rest is still read.
        if (error == std::errc() && end == text.data() + text.size())
            _messageIds.push_back(id);
        else
            Log::Warning(sender, "Found non-integer notification id '{0}'", std::string(text));
    }
}

void AndroidNotificationSystem::writeMessageIdListToDevicePrefs() const {
    std::string ids;
    for (int id : _messageIds) ids += (ids.empty() ? "" : ",") + std::to_string(id);
    // An empty list removes the key instead of storing an empty text.
    if (!ids.empty())
        PlayerState::SetValue(SCHEDULED_NOTIFICATIONS_PLAYER_PREFS_KEY, ids);
    else if (PlayerState::HasValue(SCHEDULED_NOTIFICATIONS_PLAYER_PREFS_KEY))
        PlayerState::Remove(SCHEDULED_NOTIFICATIONS_PLAYER_PREFS_KEY);
}

// ---------------------------------------------------------------------- What has opened the app

gs::data::Dictionary AndroidNotificationSystem::GetNotificationUserInfo() {
    constexpr auto reader = "_game";
    if (!_notifications) return {};
    for (auto& opening : _notifications->GetOpeningNotifications()) {
        // Each call hands out one notice, the first that "_game" has not seen, and marks it. The
        // next call therefore goes on to the next one, and null is returned when none is left.
        if (opening->Seen(reader)) continue;
        opening->MarkAsSeen(reader);
        return opening->UserInfo;
    }
    return {};
}
