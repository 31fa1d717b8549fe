/*
 * Decides when the device gets notices and what the app learns from the one that has opened it.
 * OnLaunch takes the notification system and makes the scheduler; Init starts the system as far as
 * its opt-in strategy allows. From then on a pause schedules notices, and a return cancels them
 * and reads the tapped one into _userInfo, from which GetContext takes the link. Two stored flags,
 * permitted and enabled, guard these steps, and the push id goes to the Qubo client only while
 * notices are enabled.
 */
#include "services/notifications/notification_service.h"
#include "app/config/game_config.h"
#include "app/config/local_notification_config.h"
#include "app/config/notification_config.h"
#include "app/game/game_manager.h"
#include "app/player/device/device_state.h"
#include "app/player/player_state.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "engine/platform/preferences.h"
#include "gs/data/json.h"
#include "services/analytics.h"
#include "services/notifications/android_notification_system.h"
#include "services/notifications/notification_scheduler.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "story/flow/idle_steps.h"
#include "ui/menu_manager.h"
#include "ui/world_buttons.h"
#include "world/story_util.h"

static const Register<NotificationService> registered("NotificationService");
static const DefaultService<INotificationService, NotificationService> service("NotificationService");

// The first two keys are read and written in the player state. The soft opt-in goes through
// DevicePrefsUtil and the token through the engine's preferences.
static constexpr auto permittedKey = "permitted_notifications", enabledKey = "notifications_enabled",
                      softOptInKey = "notification_soft_opt_in", tokenKey = "notification_token_id";

std::shared_ptr<INotificationSystem> NotificationService::CreateNotificationSystem() {
    return std::make_shared<AndroidNotificationSystem>();
}

void NotificationService::OnLaunch(std::shared_ptr<INotificationSystem> system) {
    _notificationSystem = std::move(system);
    if (_notificationSystem) _notificationSystem->OnLaunch();
    auto config = LocalNotificationConfig::Instance();
    ShowImmediateNotification = config->ShowImmediateNotification;
    TreatDataHoursAsTimeMinutes = config->TreatDataHoursAsTimeMinutes;
    // Must come after the system is set, as the scheduler keeps what it gets here and falls back
    // to a stub for a null one.
    _scheduler = std::make_shared<NotificationScheduler>(_notificationSystem);
}

void NotificationService::Init() {
    // A system given to OnLaunch beforehand is kept; only without one does the Android system step
    // in.
    if (!_notificationSystem) OnLaunch(CreateNotificationSystem());
    // Registered before the system's Init, which fires this event at once if the device already
    // has a push token.
    RegistrationReceivedEvent.Register(this, &NotificationService::onRegistration);
    switch (_notificationSystem->Strategy()) {
    case NotificationOptInStrategy::None: return;
    case NotificationOptInStrategy::SoftRequest:
        // Without permission the system stays untouched. Its Init then runs from
        // TryEnableNotificationsOnDevice, once the player has agreed.
        if (!NotificationsPermittedOnDevice()) return;
        break;
    case NotificationOptInStrategy::AlwaysEnabled:
        // The permission comes first. Without it, enabling would take the detour through
        // TryEnableNotificationsOnDevice and start the system there already.
        SetNotificationsPermittedOnDevice(true);
        // Notices are on for players who have never chosen, while a stored false stays false.
        SetNotificationsEnabled(PlayerState::GetBool(enabledKey, true));
        break;
    }
    _notificationSystem->Init();
    // Asked after the system's Init, since before that the Android system has nothing to tell.
    _userInfo = _notificationSystem->GetNotificationUserInfo();
    // The app is open now, so reminders left by an earlier run are cancelled. Their ids were read
    // in OnLaunch.
    _notificationSystem->ClearAllNotifications();
}

// ---------------------------------------------------------------------- The game leaves and comes back

static void FollowLink() {
    // The link is followed only in the world, with no action running and the looks closed.
    // Otherwise this call does nothing.
    if (GameManager->State() == GameState::WORLD && !GameManager->HasAction() && !WorldButtons::IsLooksOpen())
        GameManager->PushState(std::make_shared<ActionHandleContextLink>());
}

void NotificationService::OnPaused(bool paused) {
    // Links bring back players who want no notices, too. By then the device has told what was tapped.
    if (!paused) After(0, &FollowLink);
    if (!_notificationSystem || !NotificationsEnabled())
        return Log::Warning(this, "Notifications not yet permitted on this device!");
    // Replaces the former info even with null, so the link of an earlier tap isn't followed again
    // on a later return.
    if (!paused && NotificationsPermittedOnDevice()) _userInfo = _notificationSystem->GetNotificationUserInfo();
    // Needed in both directions: on a return the reminders have lost their purpose, and on a pause
    // the conditions below may keep the scheduler, which clears too, from running.
    _notificationSystem->ClearAllNotifications();
    // Nobody is called back who has nothing left to play or hasn't reached the level from which
    // reminders start.
    if (paused && !CheckEOC() && PlayerState::CurrentLevel() >= GameConfig::instance().LevelToLocalNotifications)
        _scheduler->ScheduleLocalNotifications(Handlers, TreatDataHoursAsTimeMinutes, ShowImmediateNotification);
}

bool NotificationService::CheckEOC() {
    // An open task means there is still something to do, whatever the level. Without a world, the
    // levels alone decide: with 500 playable, 500 completed gives true and 499 gives false.
    if (GameManager->CurrentWorld && !StoryUtil::GetActiveTasks().empty()) return false;
    return PlayerState::MaxLevelCompleted() >= GameConfig::MaxPlayableLevel();
}

std::string NotificationService::GetContext() {
    // The device tells it a little later than that the app is back.
    if (!_userInfo && _notificationSystem && NotificationsPermittedOnDevice())
        _userInfo = _notificationSystem->GetNotificationUserInfo();
    // Reading doesn't use the info up, so the same link is returned until _userInfo is replaced.
    // No info, no link or one that can't be converted to text all give an empty string.
    auto* link = _userInfo ? _userInfo.Find("link") : nullptr;
    return link ? gs::data::TryConvert<std::string>(*link).value_or("") : "";
}

// ---------------------------------------------------------------------- The player's leave

bool NotificationService::NotificationsPermittedOnDevice() const { return PlayerState::GetBool(permittedKey); }
void NotificationService::SetNotificationsPermittedOnDevice(bool permitted) {
    PlayerState::SetValue(permittedKey, permitted);
}
bool NotificationService::NotificationsEnabled() const { return PlayerState::GetBool(enabledKey); }

void NotificationService::SetNotificationsEnabled(bool enabled) {
    // The old value must be read before it is overwritten, because the steps below depend on
    // whether the setting has changed.
    bool before = NotificationsEnabled();
    // Stored before anything is registered: starting the system can lead to onRegistration, which
    // sends no id while this flag is off.
    PlayerState::SetValue(enabledKey, enabled);
    // The player's wish isn't enough without the device's permission, so the system is started
    // first. A token that is already there is registered on that way.
    if (enabled && !NotificationsPermittedOnDevice()) return TryEnableNotificationsOnDevice();
    if (enabled && !before) onRegistration();
    // The server's record is overwritten with a word in place of the token. Switching off twice
    // sends it once.
    if (!enabled && before) ServiceManager::QuboClient().SetIdentifier(ClientRecordType::deviceToken, "unregistered");
}

void NotificationService::TryEnableNotificationsOnDevice() {
    if (NotificationsPermittedOnDevice()) return Log::Warning(this, "Notifications already enabled.");
    // For a soft request this is the system's first Init, since Init of this class has returned
    // before reaching it.
    if (_notificationSystem)
        _notificationSystem->Init();
    else
        Log::Warning(this, NULL_SYSTEM_ERROR);
    SetNotificationsPermittedOnDevice(true);
}

// The server may write to this device.
void NotificationService::onRegistration() {
    // Nothing is sent while notices are off or there is no token yet. A token that arrives too
    // early isn't lost, as SetNotificationsEnabled comes back here when the player switches
    // notices on.
    std::string id = NotificationsEnabled() && _notificationSystem ? _notificationSystem->RegistrationId() : "";
    if (id.empty()) return;
    ServiceManager::QuboClient().SetIdentifier(ClientRecordType::deviceToken, id);
    engine::Preferences->SetText(tokenKey, id);
}

bool NotificationService::CheckAndTriggerNotificationOptIn() {
    // Only answers whether the player should be asked; it shows nothing itself. A system that is
    // always enabled, like the Android one, gives false.
    bool asks = _notificationSystem && _notificationSystem->Strategy() == NotificationOptInStrategy::SoftRequest;
    return asks && !NotificationsEnabled() && !GetSoftOptIn() && GameConfig::instance().NotificationOptIn->Enabled &&
           GameManager->Initialized();
}

std::string NotificationService::GetNotificationOptInMessage(NotificationOptInContext context) const {
    switch (context) {
    case NotificationOptInContext::EVENT: return Localizer::Key("notification_opt_in_events");
    case NotificationOptInContext::CHEST_COLLECTED: return Localizer::Key("notification_opt_in_chests");
    // A finished level has no text of its own and shares the general one below.
    case NotificationOptInContext::LEVEL: break;
    }
    return Localizer::Key("notification_opt_in_general");
}

bool NotificationService::GetSoftOptIn() const { return DevicePrefsUtil::GetBool(softOptInKey, false); }

void NotificationService::SetSoftOptIn(bool optedIn) {
    ServiceManager::Analytics().AppPopupClicked("pincentive", optedIn ? "allow" : "no");
    // A refusal is stored as false, which is also the default, so it doesn't stop
    // CheckAndTriggerNotificationOptIn from saying yes again.
    DevicePrefsUtil::SetBool(softOptInKey, optedIn);
    if (!optedIn) return;
    // The gift is for those who agree, and is left out if none can be made from the config.
    if (auto gift = RedeemableItem::Create(GameConfig::instance().NotificationOptIn->Gift))
        PlayerState::AddGameBonus(gift, "IncentivizedPushNotificationOptIn", false);
    // If the device's permission is still missing, this also starts the system and records the
    // permission.
    SetNotificationsEnabled(true);
}

// ---------------------------------------------------------------------- For those who make the game

std::string NotificationService::RegistrationId() const {
    if (_notificationSystem) return _notificationSystem->RegistrationId();
    Log::Warning(this, NULL_SYSTEM_ERROR);
    return {};
}

void NotificationService::CheckAndReportNotifications() {
    if (!_notificationSystem || !NotificationsPermittedOnDevice())
        return Log::Warning(this, "Notifications not yet permitted on this device!");
    // With the Android system, asking marks the notice as seen, and the result isn't put into
    // _userInfo. If there is nothing new, the info already held is reported.
    auto info = _notificationSystem->GetNotificationUserInfo();
    if (!info) info = _userInfo;
    if (info)
        Log::Info(this, "<color=#00ff00>{0} -> CheckAndReportNotifications(), userinfo = {1}</color>",
                  "NotificationService", gs::data::JSON::Stringify(info));
    else
        Log::Info(this, "<color=#ff0000>{0} -> CheckAndReportNotifications(), no userinfo found</color>",
                  "NotificationService");
}

void NotificationService::ShowRegistrationIdDialog() const {
    // RegistrationId gives an empty text both without a system and without a token; the second
    // dialog then shows the permission as a hint.
    auto id = RegistrationId();
    if (!id.empty()) return MenuManager->ShowWarning("Registration Id", id);
    std::string permitted = NotificationsPermittedOnDevice() ? "True" : "False";
    MenuManager->ShowWarning("No registration id found. notesPermitted: " + permitted);
}

gs::data::Dictionary NotificationService::NotificationDictionaryFromDetails(const std::string& messageTitle,
                                                                            const std::string& messageBody,
                                                                            const std::string& imageUrl,
                                                                            const std::string& context) {
    auto info = gs::data::Dictionary::New();
    info.Set("alertAction", messageTitle);
    info.Set("applicationBadgeNumber", 0);
    info.Set("alertBody", messageBody);
    info.Set("imgurl", imageUrl);
    // The key is left out for an empty context, as in ScheduleDelayedNotification, so a reader can
    // take its presence as a link.
    if (!context.empty()) info.Set("link", context);
    return info;
}
std::string NotificationService::NotificationExtraDataJsonFromDictionary(const gs::data::Dictionary& dictionary) {
    return gs::data::JSON::Stringify(dictionary);
}
std::string NotificationService::NotificationExtraDataJsonFromDetails(const std::string& messageTitle,
                                                                      const std::string& messageBody,
                                                                      const std::string& imageUrl,
                                                                      const std::string& context) {
    return NotificationExtraDataJsonFromDictionary(
        NotificationDictionaryFromDetails(messageTitle, messageBody, imageUrl, context));
}
// The way back from NotificationExtraDataJsonFromDictionary: the keys set above can be read again
// from the result.
gs::data::Dictionary NotificationService::NotificationDictionaryFromExtraDataJson(std::string_view json) {
    return gs::data::JSON::Parse<gs::data::Dictionary>(json);
}
