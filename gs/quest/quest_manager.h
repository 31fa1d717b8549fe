#pragma once
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"
#include <string>
#include <vector>

namespace gs::quest {

// The states of a quest. The numbers are stored.
struct QuestState {
    enum : std::int32_t {
        // It waits for its conditions or its time.
        Locked,
        // It can be started.
        Available,
        // It is under way.
        InProgress,
        // All is done, and the player has to say so.
        AbleToComplete,
        // Its rewards wait.
        Completed,
        RewardsGranted,
        // Its time ran out.
        Expired
    };

    // The key of the state in a quest's record.
    static constexpr const char* stateStr = "state";
};

// What an event of the quests is about. Each event sets one of these.
struct QuestEventArgs {
    // The quest that has changed.
    std::string Id;

    // The quests whose rewards can be claimed once more.
    std::vector<std::string> IdList;

    // A quest that is no more, as {"id", "quest": its last record}.
    data::Dictionary QuestObj;
};

// The quests of the remote configuration. The game says when to look after them:
//     quests.RunChecks();
//     quests.ActivateQuest("apples");
//     ...
//     if (auto rewards = quests.GetReward("apples")) ...
// Queries for an unknown quest answer none, and orders false.
class QuestManager {
public:
    virtual ~QuestManager() = default;

    // Starts a quest that is Available.
    virtual bool ActivateQuest(const std::string& questId) = 0;

    // Moves all quests whose conditions hold: first those that are completed, then those that expire, then those that
    // unlock, at last those that are no longer AbleToComplete. Each step can also be taken alone.
    virtual void RunChecks() = 0;
    virtual void RunUnlockRequirementsCheck() = 0;
    virtual void RunCompletionRequirementsCheck() = 0;
    virtual void RunExpireRequirementsCheck() = 0;
    virtual void RunRevertCompletionCheck() = 0;

    // What the configuration says about a quest.
    virtual data::Dictionary GetQuestConfig(const std::string& questId) = 0;

    // The record of a quest in the player's state. It is no copy.
    virtual data::Dictionary GetQuestState(const std::string& questId) = 0;

    // The records of all quests in a state, by their ids.
    virtual data::Dictionary GetQuestStates(std::int32_t state) = 0;

    // Claims the rewards of a Completed quest, each as {"type", "amount", "data"}. It answers none unless there are
    // rewards to claim, so each completion pays once.
    virtual data::Dictionary GetReward(const std::string& questId) = 0;

    // How far each requirement for completion is, as {"label", "progress"} with the progress in percent.
    virtual data::Dictionary GetProgress(const std::string& questId) = 0;

    virtual bool IsCompleted(const std::string& questId) = 0;

    // Locks a quest and its subquests again.
    virtual void ResetQuest(const std::string& questId) = 0;

    // Completes a quest that the player has to complete by hand, if its requirements hold.
    virtual bool CompleteManualQuest(const std::string& questId) = 0;

    // Completes a quest in any case.
    virtual bool ForceComplete(const std::string& questId) = 0;

    // Milliseconds. -1 means that it never expires.
    virtual std::int64_t GetTimeToExpiration(const std::string& questId) = 0;

    // The times at which a quest recurs are listed once a day. Now they are listed anew.
    virtual void RemoveRecurrenceCacheEntry(const std::string& questId) = 0;

    // Raised for each change of a state, in the middle of the check that made it.
    engine::Handlers<const QuestEventArgs&> OnQuestStateChanged;
};
inline const di::Register<QuestManager> questManagerInterface("gs.quest.QuestManager");
}
