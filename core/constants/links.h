#pragma once

// Words of links that lead into the game.

namespace GameConst {
constexpr auto LINK_NOTIFICATION_CONTEXT = "link";
constexpr auto LINK_DEEPLINK_CONTEXT = "zk";
constexpr auto LINK_EVENT = "event";
constexpr auto LINK_INTERACT = "interact";
constexpr auto LINK_FASHION = "fashion";
constexpr auto LINK_VOV = "vov";
}
