#pragma once
#include <string>

namespace gs {

// The device and its player's settings, as the SDK tells them to the server. An empty text is none.
class DeviceInfo {
public:
    virtual ~DeviceInfo() = default;
    virtual std::string DeviceIdentifier() const = 0;
};
}
