#pragma once
#include "core/engine.h"

namespace engine {
class DropDown;
class Image;
}

// The badges that a clan can choose from. Clans keep their names.
struct ClanBadges {
    static const std::vector<std::string>& All();

    // Fills a list of choices with them.
    static void Populate(const Ref<engine::DropDown>& list);

    // The one that is chosen there.
    static std::string Chosen(const Ref<engine::DropDown>& list);
    static void Choose(const Ref<engine::DropDown>& list, const std::string& badge);

    // Shows the chosen one.
    static void Show(const Ref<engine::DropDown>& list, const Ref<engine::Image>& image);
};
