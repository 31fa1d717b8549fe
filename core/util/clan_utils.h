#pragma once
#include <memory>
#include <string_view>

namespace engine {
class Picture;
}

struct ClanUtils {
    // the frog for a clan that has chosen none
    static std::shared_ptr<engine::Picture> LoadBadge(std::string_view badge);
};
