#pragma once
#include "engine/base/enum.h"
#include "gs/data/value.h"
#include <memory>
#include <string>
#include <vector>

class RedeemableItem;

// The states of a quest, as the SDK counts and stores them. AbleToComplete waits for a word of the player, which our achievements
// never do.
ENGINE_ENUM(AchievementState, Locked, Available, InProgress, AbleToComplete, Completed, RewardsGranted, Expired)

// What has to be reached.
struct AchievementRequirement {
    std::string RequirementID;

    // The number that the formula must reach.
    int Target = 100;

    // The formula over the player's state.
    std::string Evaluation;

    std::string Label;
};

struct AchievementReward {
    std::string RewardID, ItemId;
    int Value = 0;

    // From an entry of a definition, or of what the SDK hands out.
    AchievementReward(std::string_view id, const gs::data::Dictionary& map);
    std::shared_ptr<RedeemableItem> Item() const;

    // The quest editor's word for a reward that isn't chosen yet.
    bool IsNone() const { return ItemId.empty() || ItemId == "None"; }
};

struct AchievementProgress {
    AchievementRequirement Requirement;
    int Progress = 0;
};

// The definition of an achievement, which is a quest of the SDK.
class AchievementData {
public:
    AchievementData(std::string achievementID, gs::data::Dictionary map)
        : _map(std::move(map)), _achievementID(std::move(achievementID)) {}
    const std::string& AchievementID() const { return _achievementID; }

    // The formula that unlocks it.
    std::string Unlock() const;

    std::vector<AchievementRequirement> GetRequirements() const;
    std::vector<AchievementReward> GetRewards() const;

private:
    gs::data::Dictionary _map;
    std::string _achievementID;
};
