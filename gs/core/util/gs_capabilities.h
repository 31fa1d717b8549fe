#pragma once
#include "gs/data/data.h"

namespace gs::util {

// Holds what a host program says about the platform. It replaces what the SDK would assume. A missing entry is a
// DataError.
class GSCapabilities {
public:
    explicit GSCapabilities(data::Dictionary capabilities) : _capabilities(std::move(capabilities)) {}
    std::string Platform() const { return data::Data::Get<std::string>(_capabilities, "platform"); }
    data::Dictionary DeviceInfo() const { return data::Data::Get<data::Dictionary>(_capabilities, "deviceInfo"); }

private:
    data::Dictionary _capabilities;
};
}
