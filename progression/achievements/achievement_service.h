#pragma once
#include "core/engine.h"
#include "gs/quest/quest_manager.h"
#include "services/achievement_service.h"

// Runs the achievements as quests of the SDK. All that unlock begin at once. The checks run when the state of the world
// changes, and when somebody asks for them by GlobalEvent->AchievementCheck.
class AchievementService : public Component, public IAchievementService {
public:
    static constexpr auto ACHIEVEMENT_AWARD_REASON_PREFIX = "Achievement_Award_";

    // Waits for the SDK.
    void Init() override;

    int NumberOfCompleteAchievements() const override;
    void CollectAchievement(const std::string& achievementID) override;
    AchievementState GetAchievementState(const std::string& achievementID) const override;
    std::vector<AchievementProgress> GetProgress(const std::string& achievementID) const override;
    std::string GetAchievementByStatInRequirements(std::string_view statKey) const override;
    std::optional<AchievementData> GetAchievementData(const std::string& achievementID) const override;
    std::vector<std::shared_ptr<FeatChain>> GetFeats() const override { return _chains; }
    int GetNumUnclaimedFeats() const override;

    void OnCreated() override;
    void OnDestroyed() override;

private:
    void Begin();
    void updateExistingAchievements();
    void ActivateAllAvailableQuests();

    // The definitions are new.
    void onConfigChanged();
    void generateFeatChains();

    void onWorldStateChanged();
    void onAchievementCheck(const std::string&) { onWorldStateChanged(); }
    void onPlayerClanUpdated();
    void onQuestStateChanged(const gs::quest::QuestEventArgs& quest);
    std::vector<std::shared_ptr<FeatChain>> _chains;
};
