#pragma once
#include <span>
#include <string_view>
#include <vector>

// The words by which the list of levels finds a level: by its kind, and by what its text contains.
namespace LevelTags {
constexpr auto TAG_FOCAL_LEVEL = "focal", TAG_PATH_LEVEL = "path", TAG_RACE_LEVEL = "race", TAG_PLUS_TWO = "p2",
               TAG_CONVEYOR = "conveyor", TAG_ROTATOR = "rotater", TAG_CAGE = "cage", TAG_ALTERNATOR = "alternator",
               TAG_GATEWAY = "gateway", TAG_LARGE_LOOT = "lavacake";

struct Entry {
    std::string_view key;
    std::vector<std::string_view> words;
};
std::span<const Entry> LevelTagData();
std::span<const Entry> BlockTagData();

// Empty for an unknown key.
std::span<const std::string_view> WordsOf(std::span<const Entry> table, std::string_view key);
}
