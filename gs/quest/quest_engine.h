#pragma once
#include "gs/config/configuration/configuration.h"
#include "gs/core/async/async_op_manager.h"
#include "gs/quest/quest_manager.h"
#include "gs/quest/recurrence_windows.h"
#include "gs/quest/requirements.h"
#include "gs/state/state_manager.h"
#include <map>

namespace gs::configurationv2 {
class ConfigurationV2;
}
namespace gs::environment {
class Environment;
}
namespace gs::system {
class SystemServices;
}

namespace gs::quest {

// Moves quests through their states. The quests stand in the remote configuration under "__gs.quests", by their ids:
//     {"unlock": requirement,            with it or with "recurrence" a quest becomes Available
//      "completion": {name: requirement},
//      "expiration": requirement,
//      "recurrence": rule,               when the quest is open, as RecurrenceWindows reads it
//      "vars": {name: {"value": expression, "forceReconfig": true}},
//      "rewards": {name: {"type", "amount", "data"}}, "rewardsVersion": 1,
//      "manualcomplete": true, "subquests": [ids], "xPromoGameId": id of another game}
// How far the player is stands in the player's state under "quests", with a record for each quest:
//     {"state": QuestState, "vars": {...}}
//
// Whoever hears of a change may claim, reset or activate quests at once, and may end the SDK.
class QuestEngine : public di::Service, public Requirements {
public:
    bool ActivateQuest(const std::string& questId);
    void RunChecks();
    void RunUnlockRequirementsCheck();
    void RunCompletionRequirementsCheck();
    void RunExpireRequirementsCheck();
    void RunRevertCompletionCheck();
    data::Dictionary GetQuestConfig(const std::string& questId);
    data::Dictionary GetQuestState(const std::string& questId);
    data::Dictionary GetQuestStates(std::int32_t state);
    data::Dictionary GetReward(const std::string& questId);
    data::Dictionary GetProgress(const std::string& questId);
    bool IsCompleted(const std::string& questId);
    void ResetQuest(const std::string& questId);
    bool CompleteManualQuest(const std::string& questId);
    bool ForceComplete(const std::string& questId);
    std::int64_t GetTimeToExpiration(const std::string& questId);
    void RemoveRecurrenceCacheEntry(const std::string& questId) { _windows.Forget(questId); }

    // Like GetProgress, but with the numbers themselves, whatever the state of the quest.
    data::Dictionary GetRawProgress(const std::string& questId);

    bool CheckUnlockedRequirements(const std::string& questId, const data::Dictionary& globalData);
    bool CheckCompletionRequirements(const std::string& questId, const data::Dictionary& globalData);

    // A record has changed since the state manager was told.
    bool IsDirty = false;

    // Tells the state manager, if there is something to tell.
    void Update();

    // The configuration has new rewards for these quests, which were paid before.
    engine::Handlers<const QuestEventArgs&> RewardConfigChanged;

    // The configuration has lost a quest. Its record stays, or a configuration that is broken for an hour would make the
    // player claim everything once more.
    engine::Handlers<const QuestEventArgs&> QuestRemoved;

protected:
    QuestEngine(engine::Handlers<const QuestEventArgs&>& onQuestStateChanged, system::SystemServices& sys,
                configuration::Configuration& config, configurationv2::ConfigurationV2& configV2,
                state::StateManager& stateManager, expr::Parser& parser, async::AsyncOpManager& asyncOpManager,
                environment::Environment& env);

    // Reads the quests, makes the records that are missing, and follows the configuration from now on.
    void Start();

    // Decides which quests there are. It gets those of the configuration, or none, at the start and at each change.
    virtual data::Dictionary ResolveDefinitions(const data::Dictionary& configured) { return configured; }

    // Makes the records that are missing, and opens quests again that were paid before their newer rewards came.
    void initQuests();
    void reconfigureQuests(const data::Dictionary& configured);
    void notifyRemovedQuests(const data::Dictionary& before);

    // All subquests must be defined, too.
    void validateSubquests(const std::string& questId);

    void onConfigV1Change(const configuration::ConfigChangedArgs& change);
    void onConfigV2Changed(const configuration::ConfigChangedArgs& change);
    void onStateChange(const StateEventArgs& args);

    // The only way in which a state changes. A forced change takes no notice of the order.
    bool ChangeState(const std::string& questId, std::int32_t state, bool force = false);

    bool CheckExpireRequirements(const std::string& questId, const data::Dictionary& globalData);
    bool IsManualCompletion(const std::string& questId);

    // The state by which a quest is completed: this game's or another one's.
    data::Dictionary GetCompletionUState(const std::string& questId);

    // Computes the variables of a quest anew.
    void EvalLocals(const std::string& questId, const data::Dictionary& globalData, bool isCrossPromotion,
                    const data::Dictionary& extraLocals);

    data::Dictionary UserState() const { return _stateManager.UserState(); }

    // Asks the server for the player's state in another game.
    void XPromoUserStateOp(const std::string& gameId, AsyncOpCallback callback);
    void UpdateXpromoUserStates();

    // The quests by their ids, or none. A subclass may replace them.
    data::Dictionary questsConfigData;

    log::Logger logger = LoggerFactory::GetLogger("gs.quest.DefaultQuestManager");

private:
    data::Dictionary SelectDefinitions();
    void ReconfigureInProgress(const std::string& questId, const data::Dictionary& definition);
    data::Dictionary QuestStates();
    data::Dictionary UserQuestState() const;
    data::Dictionary RecordOf(const std::string& questId, bool make);
    std::int32_t StateOf(const std::string& questId);
    void UpdateState();

    bool IsDefined(const std::string& questId) const { return questsConfigData && questsConfigData.Has(questId); }

    // Calls for each of these quests. A failure is logged and ends the call for one quest only.
    void ForEach(const std::vector<std::string>& ids, const char* warning,
                 const std::function<void(const std::string& id)>& call);

    // Calls the check for all quests in a state.
    void ForEachQuest(std::int32_t state, const char* warning, const std::function<void(const std::string& id)>& check);
    bool ChangeAndUpdate(const std::string& questId, std::int32_t state, bool force = false);
    void Expire(const std::string& questId);
    void Reset(const std::string& questId);

    std::optional<std::int64_t> OpenSince(const std::string& questId, const data::Dictionary& definition);
    data::Dictionary GetLocalDataForRecurrence(const std::string& questId, const data::Dictionary& definition);
    void KeepVariables(const std::string& questId, const data::Dictionary& definition, const char* key,
                       const data::Dictionary& before);
    bool TakeXPromoState(const std::string& gameId, const data::Dictionary& answer);

    // Starts a quest as soon as the player's state in its game has come. One that was under way before keeps its
    // variables.
    void ActivateElsewhere(const std::string& gameId, const std::string& questId, bool wasUnderWay);

    static data::Dictionary getReqProgress(const data::Dictionary& requirement, const data::Value& progress);
    static data::Value PercentOf(const data::Dictionary& requirement, const data::Value& result);
    data::Dictionary MeasureProgress(const std::string& questId, bool isRaw);
    data::Value RewardOf(const data::Value& entry);

    engine::Handlers<const QuestEventArgs&>& _onQuestStateChanged;
    system::SystemServices& _sys;
    configuration::Configuration& _config;
    configurationv2::ConfigurationV2& _configV2;
    state::StateManager& _stateManager;
    async::AsyncOpManager& _asyncOpManager;

    // How the records are stored: 2 within the player's state, 1 as a copy that a named operation writes back.
    int _version;
    data::Dictionary _questStatesObjectV1;

    // Whether the second generation of the configuration has the quests, and in which root.
    bool _startupUseConfigV2, _useConfigV2;
    std::string _startupConfigRoot, _configRoot;

    RecurrenceWindows _windows;

    // The player's states in other games. None if the server knows of no state there.
    std::map<std::string, data::Dictionary> _xPromoUserStates;
};
}
