/*
 * Answers the calls of the manager interface without keeping anything: checks and resets do
 * nothing, activation and completion report false, and lookups give none. None is not the same as
 * a dictionary without entries, so callers have to test the result before they read from it.
 */
#pragma once
#include "gs/quest/quest_manager.h"

namespace gs::quest {

// There are no quests.
class NullQuestManager : public di::Service, public QuestManager {
public:
    bool ActivateQuest(const std::string&) override { return false; }
    void RunChecks() override {}
    void RunUnlockRequirementsCheck() override {}
    void RunCompletionRequirementsCheck() override {}
    void RunExpireRequirementsCheck() override {}
    void RunRevertCompletionCheck() override {}
    data::Dictionary GetQuestConfig(const std::string&) override { return nullptr; }
    data::Dictionary GetQuestState(const std::string&) override { return nullptr; }
    // The engine gives a dictionary without entries when no quest is in the state; here it is
    // none.
    data::Dictionary GetQuestStates(std::int32_t) override { return nullptr; }
    data::Dictionary GetReward(const std::string&) override { return nullptr; }
    data::Dictionary GetProgress(const std::string&) override { return nullptr; }
    bool IsCompleted(const std::string&) override { return false; }
    void ResetQuest(const std::string&) override {}
    bool CompleteManualQuest(const std::string&) override { return false; }
    bool ForceComplete(const std::string&) override { return false; }
    std::int64_t GetTimeToExpiration(const std::string&) override { return 0; }
    void RemoveRecurrenceCacheEntry(const std::string&) override {}
};
}
