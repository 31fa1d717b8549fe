#pragma once
#include <memory>
#include <string_view>

namespace engine {
class Picture;
}

struct ClanUtils {
    // Clans that have chosen no badge get the frog.
    static std::shared_ptr<engine::Picture> LoadBadge(std::string_view badge);
};
