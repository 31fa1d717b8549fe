/*
 * Passes the calls of the manager interface on to the engine that it inherits from, and starts
 * that engine with the lifecycle. The quest definitions are first read in OnStartup, so until then
 * lookups find no quests unless a subclass has filled questsConfigData. A subclass that has to
 * begin again for another player has getFreshUserQuestState, which runs Start once more.
 */
#pragma once
#include "gs/quest/quest_engine.h"

namespace gs::quest {

// The quest engine behind its interface. A subclass that overrides one of these functions changes what others get. The
// engine itself goes on with its own.
class DefaultQuestManager : public QuestManager, public QuestEngine, public di::Lifecycle {
public:
    // The engine keeps a reference to the inherited OnQuestStateChanged and invokes it in
    // ChangeState, so those who register there hear of state changes.
    DefaultQuestManager(system::SystemServices& sys, configuration::Configuration& config,
                        configurationv2::ConfigurationV2& configV2, state::StateManager& stateManager,
                        expr::Parser& parser, async::AsyncOpManager& asyncOpManager, environment::Environment& env)
        : QuestEngine(OnQuestStateChanged, sys, config, configV2, stateManager, parser, asyncOpManager, env) {}

    // Start calls the virtual ResolveDefinitions. From the constructor, a subclass's override of
    // it wouldn't be reached.
    void OnStartup() override { Start(); }

    using Id = const std::string&;
    // The qualified name is needed here and below: a plain ActivateQuest would find this override
    // again and call itself without end.
    bool ActivateQuest(Id questId) override { return QuestEngine::ActivateQuest(questId); }
    void RunChecks() override { QuestEngine::RunChecks(); }
    void RunUnlockRequirementsCheck() override { QuestEngine::RunUnlockRequirementsCheck(); }
    void RunCompletionRequirementsCheck() override { QuestEngine::RunCompletionRequirementsCheck(); }
    void RunExpireRequirementsCheck() override { QuestEngine::RunExpireRequirementsCheck(); }
    void RunRevertCompletionCheck() override { QuestEngine::RunRevertCompletionCheck(); }
    data::Dictionary GetQuestConfig(Id questId) override { return QuestEngine::GetQuestConfig(questId); }
    data::Dictionary GetQuestState(Id questId) override { return QuestEngine::GetQuestState(questId); }
    data::Dictionary GetQuestStates(std::int32_t state) override { return QuestEngine::GetQuestStates(state); }
    data::Dictionary GetReward(Id questId) override { return QuestEngine::GetReward(questId); }
    data::Dictionary GetProgress(Id questId) override { return QuestEngine::GetProgress(questId); }
    bool IsCompleted(Id questId) override { return QuestEngine::IsCompleted(questId); }
    void ResetQuest(Id questId) override { QuestEngine::ResetQuest(questId); }
    bool CompleteManualQuest(Id questId) override { return QuestEngine::CompleteManualQuest(questId); }
    bool ForceComplete(Id questId) override { return QuestEngine::ForceComplete(questId); }
    std::int64_t GetTimeToExpiration(Id questId) override { return QuestEngine::GetTimeToExpiration(questId); }
    void RemoveRecurrenceCacheEntry(Id questId) override { QuestEngine::RemoveRecurrenceCacheEntry(questId); }

protected:
    // The player's state has become another one. A subclass decides when that is.
    virtual void getFreshUserQuestState() { Start(); }
};
}
