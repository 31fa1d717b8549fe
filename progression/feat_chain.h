#pragma once
#include "app/rewards/achievement_data.h"

// What a feat is about.
ENGINE_ENUM(FeatType, DailyLogin, AnimalWins, RankUps, Collection, Event)

// A step of a chain: an achievement that has an icon.
struct FeatTier {
    std::string AchievementId;
    int Order = 0;
    ::FeatType FeatType = ::FeatType::DailyLogin;

    // The name of a picture.
    std::string Icon;

    // A term, which may ask for the target.
    std::string Name;

    std::string ChainId;

    // The animal that must be there first. Empty for none.
    std::string TargetId;

    // What fills the bar.
    int ProgressTarget = 1;

    std::vector<std::shared_ptr<RedeemableItem>> Rewards;

    // None for a definition without an icon.
    static std::shared_ptr<FeatTier> GenerateFeatTier(const std::string& achievementId,
                                                      const gs::data::Dictionary& questData);
};

// Feats that follow one another. Players see one of them at a time.
class FeatChain {
public:
    explicit FeatChain(std::vector<std::shared_ptr<FeatTier>> featTiers);

    // Looks again which step is next: the first that the player can work on or claim. After the last one it stays there.
    void CheckProgress();

    // None as long as all are locked.
    std::shared_ptr<FeatTier> GetCurrentFeat() const { return _current; }

    const std::vector<std::shared_ptr<FeatTier>>& GetAllFeats() const { return _featTiers; }

private:
    std::vector<std::shared_ptr<FeatTier>> _featTiers;
    std::shared_ptr<FeatTier> _current;
};

// How far the player is with a step. None is locked.
namespace AchievementExtensions {
AchievementState GetState(const std::shared_ptr<FeatTier>& tier);
void Collect(const std::shared_ptr<FeatTier>& tier);

// Never less than the target once that was reached.
int Progress(const std::shared_ptr<FeatTier>& tier);
}
