/*
 * Chooses a notification service for the platform and carries its news back to the game. A
 * lifecycle object reports the app's start and return, upon which the service is asked for the
 * notice behind it; that notice is listed and told to the tracker. Token handlers wait in a list
 * for the REGISTERED event, while messages from an Android phone go to the subscribers.
 */
#include "services/notifications/notifications_plugin.h"
#include "engine/platform/device.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/notifications/android_notification_service.h"
#include "services/notifications/app_lifecycle.h"
#include "services/notifications/kivo_notification_service.h"
#include "services/notifications/push_analytics.h"

static const Register<AppLifecycle> registered("AppLifecycle");

// Gives an empty Ref when no object could be made, so callers must test it before use.
template <class T> static Ref<T> MakePersistent(const char* name) {
    auto object = SceneObject::Make(name);
    // None while the game shuts down.
    if (!object) return {};
    object->SetPersistent(true);
    return object->template Add<T>();
}

Notifications::Notifications(int appId, const std::optional<FirebaseOptions>& options,
                             std::shared_ptr<IAnalyticsTracker> tracker)
    : _analyticsTracker(tracker ? std::move(tracker) : std::make_shared<AnalyticsTracker>(appId)) {
    _context = std::make_unique<PluginContext>(this, "GsNotifications");
    switch (engine::Device->Platform) {
    case engine::Platform::Android: {
        auto callback = _context->registerCallback<NotificationContainer>(
            this, [this](const NotificationContainer& message) { NotificationCallback(message); });
        auto phone = std::make_unique<AndroidNotificationService>(*_context, callback, options);
        // Both raw pointers are taken before the move empties phone. They stay good because only
        // the ownership passes to _phone.
        AndroidService = phone.get();
        _notificationService = phone.get();
        _phone = std::move(phone);
        break;
    }
    case engine::Platform::Windows:
    case engine::Platform::Mac:
    case engine::Platform::Linux: {
        auto desktop = MakePersistent<KivoNotificationService>("kivoNotificationService");
        // Without this service _notificationService would stay null under every forwarding method,
        // so construction fails. A missing lifecycle object further down is borne: opening notices
        // then go unnoticed.
        if (!desktop) throw gs::APIError("The game has ended");
        _desktop = Ref<SceneObject>(&desktop->Object());
        _notificationService = desktop.Get();
        break;
    }
    default:
        throw gs::APIError("Platform " + std::string(engine::NameOf(engine::Device->Platform)) + " not supported!");
    }
    if (auto lifecycle = MakePersistent<AppLifecycle>("AppLifecycleGO")) {
        _lifecycle = Ref<SceneObject>(&lifecycle->Object());
        lifecycle->OnApplicationStarted.Register(this, &Notifications::HandleOpeningNotifications);
        lifecycle->OnApplicationPaused.Register(this, [this](bool paused) {
            if (!paused) HandleOpeningNotifications();
        });
    }
}
// Either Ref may be empty, as _desktop is on Android. The phone's service is freed by _phone, and
// before _context, since members are destroyed in reverse order.
Notifications::~Notifications() {
    for (auto& object : {_lifecycle, _desktop})
        if (object) engine::Destroy(object);
}

void Notifications::HandleOpeningNotifications() {
    auto info = _notificationService->GetNotificationInfo();
    if (!info) return;
    _openingNotifications.push_back(info);
    _analyticsTracker->TrackOpeningNotification(*info);
}

void Notifications::RegisterForRemoteNotifications(engine::OwnerRef owner, TokenHandler callback) {
    // The handler is shared between the list and this call. It stays alive here even if an event
    // empties the list or the handler itself registers another and the vector grows.
    auto kept = std::make_shared<TokenHandler>(std::move(callback));
    _clientRegisteredCallback.emplace_back(owner, kept);
    if (GetPushToken().empty()) _notificationService->RegisterForRemoteNotifications();
    // A desktop has one as soon as it is asked for.
    if (auto token = GetPushToken(); !token.empty()) (*kept)(token);
}

void Notifications::OnEventReceived(const PluginEvent& event) {
    // A failed registration only logs. The waiting handlers stay in the list, so a later
    // REGISTERED event still answers them.
    if (event.Event == "REGISTER-ERROR") engine::Log->Warning(event.Message);
    if (event.Event != "REGISTERED") return;
    // Whoever hears it may ask again.
    auto waiting = std::exchange(_clientRegisteredCallback, {});
    auto token = GetPushToken();
    // Handlers whose owner has died are dropped without a call, as the list was already emptied.
    for (auto& [owner, callback] : waiting)
        if (owner.Alive()) engine::Guard("the device's token", [&] { (*callback)(token); });
}

void Notifications::NotificationCallback(const NotificationContainer& message) {
    if (_onAndroidNotificationMessageCallback.Count() == 0)
        return engine::Log->Warning("Couldn't parse callback: NotificationContainer");
    engine::Guard("a notice", [&] {
        // An empty text is not valid JSON, so it becomes an empty dictionary without going to the
        // parser.
        auto userInfo = message.userInfo.empty() ? gs::data::Dictionary()
                                                 : gs::data::JSON::Parse<gs::data::Dictionary>(message.userInfo);
        _onAndroidNotificationMessageCallback.Invoke(NotificationInfo(message.push, userInfo));
    });
}
