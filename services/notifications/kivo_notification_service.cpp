/*
 * Keeps notices within the running game. Each notice gets a routine that waits until it is due and
 * then adds an alert, and Draw shows the alerts as buttons. A pressed button moves the notice's
 * user info to _lastUserInfo, from which GetNotificationInfo hands it out once.
 */
#include "services/notifications/kivo_notification_service.h"
#include "engine/render/screen.h"
#include "engine/ui/gui.h"
#include "gs/data/errors.h"

static const Register<KivoNotificationService> registered("KivoNotificationService");

void KivoNotificationService::OnCreated() { engine::Gui->Drawing.Register(this, &KivoNotificationService::Draw); }

int KivoNotificationService::SendNotification(const NotificationWrapper& notice) { return Schedule(notice, 0); }
int KivoNotificationService::SendRepeatingNotification(const NotificationWrapper& notice, RepeatInterval interval) {
    return Schedule(notice, SecondsOf(interval));
}

int KivoNotificationService::Schedule(const NotificationWrapper& notice, std::int64_t repeatSeconds) {
    // Whole seconds only: 2,500 ms become a wait of 2 seconds.
    auto delay = DateTimeHelper::MsUntil(notice.NotifTime) / 1000;
    _notifications.push_back(Start(&KivoNotificationService::Wait, notice, delay, repeatSeconds));
    // The id is the place in the list plus one. After ClearNotifications has emptied the list, ids
    // start at 1 again.
    return int(_notifications.size());
}
// The notice is taken by value because the routine goes on after Schedule has returned, when a
// reference to the caller's notice could be dangling.
engine::Routine KivoNotificationService::Wait(NotificationWrapper notice, std::int64_t delay,
                                              std::int64_t repeatSeconds) {
    co_await engine::RealSeconds(float(delay));
    // A repeating notice skips this alert. With a delay of 10 seconds and an interval of a minute,
    // its first alert comes after 70 seconds.
    if (repeatSeconds == 0) AddAlert(notice);
    while (repeatSeconds > 0) {
        co_await engine::RealSeconds(float(repeatSeconds));
        AddAlert(notice);
    }
}

void KivoNotificationService::CancelNotification(int id) {
    if (id < 1 || id > int(_notifications.size())) throw gs::IndexOutOfRangeError("There is no such notice");
    // The stopped routine keeps its place in the list. Erasing it would shift the later ones and
    // make their ids point to the wrong notice.
    _notifications[std::size_t(id - 1)].Stop();
}
void KivoNotificationService::ClearNotifications() {
    // This ends the waiting only. Alerts that are already on the screen stay until they are
    // pressed.
    for (auto& routine : _notifications) routine.Stop();
    _notifications.clear();
}
void KivoNotificationService::ClearBadgeCount() { engine::Log->Info("UNSUPPORTED"); }

std::shared_ptr<NotificationInfo> KivoNotificationService::GetNotificationInfo() {
    if (!_lastUserInfo) return {};
    return std::make_shared<NotificationInfo>(false, std::exchange(_lastUserInfo, nullptr));
}

void KivoNotificationService::Draw() {
    if (_alerts.empty()) return;
    // Sizes are in hundredths of the screen.
    const int column = engine::Screen->Width() / 100, row = engine::Screen->Height() / 100 * 5;
    engine::Gui->Box({3, 5, float(column * 17), float(int(_alerts.size()) * row + 40)}, "Push Notifications");
    std::optional<std::size_t> pressed;
    for (std::size_t i = 0; i < _alerts.size(); i++)
        if (engine::Gui->Button({10, float(30 + int(i) * row), float(column * 15), float(row)}, _alerts[i].Title))
            pressed = i;
    // The press is handled after the loop, since erasing an alert inside it would shift the
    // indexes still to be drawn.
    if (!pressed) return;
    _lastUserInfo = gs::data::Dictionary::New();
    for (auto& [key, value] : _alerts[*pressed].UserInfo) _lastUserInfo.Set(key, value);
    _alerts.erase(_alerts.begin() + std::ptrdiff_t(*pressed));
}
