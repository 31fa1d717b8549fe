#pragma once
#include "core/engine.h"
#include "engine/render/text/label.h"

// A badge that counts what is new.
class NotificationIcon : public Component {
public:
    void Describe(Fields& fields) override;

    // Nothing new hides it.
    void SetNotificationCount(int numNotifications);

    Ref<SceneObject> Icon;
    Ref<engine::Label> Text;
};
