#pragma once
#include <string>
#include <vector>

namespace engine {
class Fields;
}

// An achievement of the game and its id at the platform. An incremental one is reported in steps.
struct GoogleAchievement {
    std::string SafariId, GoogleId;
    bool IsIncremental = false;
    void Describe(engine::Fields& fields);
};

// The section "GoogleAchievements" of the game's configuration.
struct GoogleAchievementConfig {
    std::vector<GoogleAchievement> Achievements;
    void Describe(engine::Fields& fields);
};
