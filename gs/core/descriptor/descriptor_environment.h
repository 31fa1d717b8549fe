#pragma once
#include "gs/data/value.h"
#include <string>

namespace gs::descriptor {

struct ServerEndpoint {
    std::string url;
    int port = -1; // none
    data::Dictionary ToObj() const;
};

// The servers that a game speaks to: those of its players, or of its developers.
struct DescriptorEnvironment {
    std::string Name;
    ServerEndpoint server, crm;
    data::Dictionary ToObj() const; // as the descriptor holds them
};
}
