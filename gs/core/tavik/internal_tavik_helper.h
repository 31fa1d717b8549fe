#pragma once
#include "gs/core/environment/environment.h"
#include "gs/core/system/system_adapter.h"

namespace gs::tavik {

// The maker's identity service on this device. A game that has it registers its class as "gs.tavik.TavikManager".
class IdentityProvider {
public:
    virtual ~IdentityProvider() = default;

    // May raise an error.
    virtual std::string GetTAVIK() = 0;
};

// Finds out the maker's identifier of the device when it is made.
class InternalTavikHelper {
public:
    InternalTavikHelper(const environment::Environment& env, const system::SystemAdapter& adapter);

    // Empty if there is none.
    const std::string& TAVIK() const { return _tavik; }

private:
    std::string _tavik;
};
}
