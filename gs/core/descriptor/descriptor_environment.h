#pragma once
#include "gs/data/value.h"
#include <string>

namespace gs::descriptor {

struct ServerEndpoint {
    std::string url;

    // -1 means that no port is given.
    int port = -1;

    data::Dictionary ToObj() const;
};

// The servers that a game speaks to: those of its players, or of its developers.
struct DescriptorEnvironment {
    std::string Name;
    ServerEndpoint server;
    ServerEndpoint crm;

    // The servers in the form that the descriptor holds.
    data::Dictionary ToObj() const;
};
}
