#pragma once
#include "progression/quest_tracker.h"
#include "services/daily_quest_manager.h"
#include <vector>

// Gives players a new set of quests for each day of their own calendar. A day ends at midnight, or when the player is back in
// the quiet world: what is done and not claimed by then waits in the inbox.
class DailyQuestManager : public IDailyQuestManager, public engine::Owner {
public:
    // Waits for the player's state.
    void Init() override;

    std::vector<std::shared_ptr<QuestTracker>> GetActiveQuests() const override { return _questTrackers; }
    bool IsOfToday(const QuestTracker& quest) const override;
    bool HasUnclaimedQuests() const override;
    std::string GetTimeLeft() const override;

    // None when today's set has no such quest.
    std::shared_ptr<QuestTracker> GetQuestTrackerByType(DailyQuest::QuestType type) const;

    void DEBUG_SelectNewQuests() override { selectQuests(true); }
    std::string DEBUG_PrintState() const override;

private:
    void Begin();
    void onStateChanged();
    void onTick();

    // How many the player's level allows.
    int getNumQuests() const;

    // Those of the configuration that aren't switched off.
    static std::vector<DailyQuest> GetDefinedQuests();

    // Takes what the level allows and isn't there yet. With clearCurrent it begins anew.
    void selectQuests(bool clearCurrent);

    void loadQuests();
    gs::data::Dictionary ToObject() const;
    void saveQuests() const;
    void clearQuests();
    void addRewardToMail() const;

    // Tells the player that a quest is done, wherever that happens.
    void announce(const std::string& questName) const;

    void handleLevelChanged();

    std::vector<std::shared_ptr<QuestTracker>> _questTrackers;
    int _numQuests = 0;
};
