/*
 * Ties a toggle in the settings to the notification service, which holds the state: the toggle
 * reads it once at the start, and SetNotices passes each new choice on without keeping a copy
 * here.
 */
#include "core/engine.h"
#include "engine/ui/toggle.h"
#include "services/notification_service.h"
#include "services/service_manager.h"

namespace {

// The switch for notices, in the settings.
class NotificationSwitch : public Component {
public:
    void Describe(Fields& fields) override {
        fields("Notices", Notices);
        fields("SetNotices", &NotificationSwitch::SetNotices);
    }
    void OnStart() override {
        if (Notices) Notices->SetSilently(ServiceManager::NotificationService().NotificationsEnabled());
    }
    void SetNotices(bool on) { ServiceManager::NotificationService().SetNotificationsEnabled(on); }
    Ref<engine::Toggle> Notices;
};
const Register<NotificationSwitch> registered("NotificationSwitch");
}
