#pragma once
#include <string>
#include <vector>

namespace engine {
class Fields;
}

// How animals rise in rank: the section "AnimalLevel" of the game's configuration. The SDK takes it over with the rest.
struct RankData {
    std::string AnimalName;
    int MaxRank = 0;
    int HungryCooldownSeconds = 0;
    void Describe(engine::Fields& fields);
};
struct AnimalLevelConfig {
    int LevelRequirement = 0;
    std::vector<int> LevelThresholds;
    std::vector<RankData> AnimalRankSettings;
    void Describe(engine::Fields& fields);
};
