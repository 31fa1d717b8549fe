#pragma once
#include "gs/config/configuration/default_configuration.h"
#include "gs/core/bootstrap/bootstrap.h"

namespace gs::configuration {

// The same for a browser, where a server that tells everything at the start can also send the tree then. This class
// doesn't ask for that itself.
class WebConfiguration : public DefaultConfiguration, public bootstrap::Bootstrappable {
public:
    using DefaultConfiguration::DefaultConfiguration;
    std::string BootstrapKey() const override { return OOB_KEY; }
    data::Dictionary BootstrapRequest() override { return nullptr; }
    void OnBootstrap(const data::Dictionary& answer) override;
};
}
