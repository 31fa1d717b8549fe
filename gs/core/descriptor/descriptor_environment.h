#pragma once
#include "gs/data/value.h"
#include <string>

namespace gs::descriptor {

struct ServerEndpoint {
    std::string url;
    // none
    int port = -1;
    data::Dictionary ToObj() const;
};

// The servers that a game speaks to: those of its players, or of its developers.
struct DescriptorEnvironment {
    std::string Name;
    ServerEndpoint server, crm;
    // as the descriptor holds them
    data::Dictionary ToObj() const;
};
}
