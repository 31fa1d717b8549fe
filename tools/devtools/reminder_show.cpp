// Notices as a desktop shows them, for the scene "Reminders".
#include "core/util/time.h"
#include "engine/platform/device.h"
#include "engine/render/text/label.h"
#include "gs/data/format.h"
#include "services/notifications/kivo_notification_service.h"

namespace {

// Three notices come after 5, 10 and 15 seconds, the second one again and again. A pressed one tells where it leads.
class ReminderShow : public Component {
public:
    Ref<engine::Label> Told;
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Told);
        fields("PressBelow", &ReminderShow::PressBelow);
    }

    void OnStart() override {
        engine::Device->Platform = engine::Platform::Linux;
        _notifications = std::make_unique<Notifications>(0);
        auto notice = [](const char* title, const char* link, int seconds) {
            auto time = CGUtil::LocalFromTimeStamp(CGUtil::GetEpochMilliseconds() + seconds * 1000ll);
            NotificationWrapper notice{title, "", time};
            notice.UserInfo["link"] = link;
            return notice;
        };
        _notifications->SendNotification(notice("The lion is waiting", "play", 5));
        // It first comes one interval after its time. Three times are enough.
        int repeated = _notifications->SendRepeatingNotification(notice("A present each second", "calendar", 9),
                                                                 RepeatInterval::Second);
        engine::After(this, 12.5f, [this, repeated] { _notifications->CancelNotification(repeated); });
        _notifications->SendNotification(notice("Berries are ripe", "event/berries", 15));
    }

    void OnUpdate() override {
        // The game would hear of it as soon as it comes back from the background.
        auto desktop = engine::FindComponent<KivoNotificationService>();
        auto pressed = desktop ? desktop->GetNotificationInfo() : nullptr;
        if (pressed) Told->SetText(gs::data::Format("It leads to {0}", *pressed->UserInfo.Find("link")));
    }

private:
    void PressBelow() { Told->SetText("The game was pressed"); }
    std::unique_ptr<Notifications> _notifications;
};
const Register<ReminderShow> registered("ReminderShow");
}
