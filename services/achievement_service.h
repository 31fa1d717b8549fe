#pragma once
#include "app/player/achievement_stats.h"
#include "app/rewards/achievement_data.h"
#include "core/events/event.h"
#include <optional>

class FeatChain;

// The game's own achievements. The journal shows them as feats (progression/feat_chain.h). Players collect what they
// have reached.
class IAchievementService {
public:
    virtual ~IAchievementService() = default;
    virtual void Init() {}

    // What counts towards them: Stats.IncrementIntStat("wins", 1).
    AchievementStats Stats;

    // Tells what was collected.
    OzmEvent<std::string> AchievementCompleteEvent;

    // Those that wait to be collected.
    virtual int NumberOfCompleteAchievements() const { return 0; }

    // Pays the rewards, once.
    virtual void CollectAchievement(const std::string& /*achievementID*/) {}

    virtual AchievementState GetAchievementState(const std::string& /*achievementID*/) const { return {}; }

    // How far each requirement is, in their order.
    virtual std::vector<AchievementProgress> GetProgress(const std::string& /*achievementID*/) const { return {}; }

    // What has to be done, as the definition tells it.
    std::string GetUnlockDescription(const std::string& achievementID) const;

    // The first one with a formula that reads this statistic. Empty without any.
    virtual std::string GetAchievementByStatInRequirements(std::string_view /*statKey*/) const { return {}; }

    virtual std::optional<AchievementData> GetAchievementData(const std::string& /*achievementID*/) const { return {}; }

    virtual std::vector<std::shared_ptr<FeatChain>> GetFeats() const { return {}; }

    // The chains with a step to claim.
    virtual int GetNumUnclaimedFeats() const { return 0; }
};
