#pragma once
#include "engine/scene/component.h"

namespace gs {

// Shows on the device that it is linked to a developer's computer: which device it is, in the upper right corner.
class CompanionDisplay : public engine::Component {
public:
    const std::string& DeviceId() const { return _deviceId; }
    void SetDeviceId(std::string deviceId) { _deviceId = std::move(deviceId); }
    bool Visible() const { return _visible; }
    void SetVisible(bool visible) { _visible = visible; }
    void Describe(engine::Fields& fields) override;
    void OnCreated() override;

private:
    void Draw();
    std::string _deviceId;
    bool _visible = false;
};
}
