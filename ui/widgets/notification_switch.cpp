#include "core/engine.h"
#include "engine/ui/toggle.h"
#include "services/notification_service.h"
#include "services/service_manager.h"

namespace {

// The switch for notices, in the settings.
class NotificationSwitch : public Component {
public:
    void Describe(Fields& fields) override { fields("Set", &NotificationSwitch::Set); }
    void OnStart() override {
        if (auto toggle = Object().Find<engine::Toggle>())
            toggle->SetSilently(ServiceManager::NotificationService().NotificationsEnabled());
    }
    void Set(bool on) { ServiceManager::NotificationService().SetNotificationsEnabled(on); }
};
const Register<NotificationSwitch> registered("NotificationSwitch");
}
