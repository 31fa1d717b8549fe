#include "engine/platform/network.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

namespace engine {

// A card that nobody has given an address makes one of its own, which leads nowhere.
static bool IsGiven(const sockaddr& address) {
    if (address.sa_family == AF_INET) return true;
    return address.sa_family == AF_INET6 &&
           !IN6_IS_ADDR_LINKLOCAL(&reinterpret_cast<const sockaddr_in6&>(address).sin6_addr);
}

Reachability FindNetwork(bool isLoopbackEnough) {
    ifaddrs* first = nullptr;
    // Whoever can't tell doesn't take the network away.
    if (getifaddrs(&first)) return Reachability::LocalNetwork;
    std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> cards(first, &freeifaddrs);
    for (auto* each = first; each; each = each->ifa_next) {
        bool isConnected = (each->ifa_flags & IFF_UP) && (each->ifa_flags & IFF_RUNNING);
        bool counts = isLoopbackEnough || !(each->ifa_flags & IFF_LOOPBACK);
        if (isConnected && counts && each->ifa_addr && IsGiven(*each->ifa_addr)) return Reachability::LocalNetwork;
    }
    return Reachability::None;
}
}
