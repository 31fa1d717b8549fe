/*
 * Keeps definitions and records in step while the configuration and the player's state change.
 * Start reads the definitions, makes missing records and registers for changes. After that, a new
 * configuration goes through reconfigureQuests and a new player's state through initQuests. Both
 * walk the quests with ForEach, change states through ChangeState and end in Update, which turns
 * to the state manager only if IsDirty is set. questsConfigData decides which quests exist:
 * RecordOf gives none for an id that it lacks, even if the player's state still has a record.
 */
#include "gs/quest/quest_engine.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/environment/environment.h"
#include "gs/core/events.h"
#include "gs/core/state_version.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/quest/quest_keys.h"

namespace gs::quest {

using data::Data;
using data::Format;

namespace {
// Of the rewards that a record says were paid, or that a definition offers.
int RewardsVersionOf(const data::Dictionary& quest) { return Data::Opt<int>(quest, REWARDS_VERSION_KEY); }

// None if something else stands there, as if there were no quests.
data::Dictionary DefinitionsAt(const data::Dictionary& tree, const char* path) {
    return Data::Opt<data::Value>(tree, path).AsDictionary();
}
}

QuestEngine::QuestEngine(engine::Handlers<const QuestEventArgs&>& onQuestStateChanged, system::SystemServices& sys,
                         configuration::Configuration& config, configurationv2::ConfigurationV2& configV2,
                         state::StateManager& stateManager, expr::Parser& parser, async::AsyncOpManager& asyncOpManager,
                         environment::Environment& env)
    : Requirements(sys, parser), _onQuestStateChanged(onQuestStateChanged), _sys(sys), _config(config),
      _configV2(configV2), _stateManager(stateManager), _asyncOpManager(asyncOpManager),
      _version(int(StateVersionIn(env.StartupInfo()).value_or(StateVersion()))),
      _startupUseConfigV2(Data::Opt<bool>(env.StartupInfo(), "quests.useConfigV2")), _useConfigV2(_startupUseConfigV2),
      _startupConfigRoot(Data::Opt<std::string>(env.StartupInfo(), "quests.configRoot")),
      _configRoot(_startupConfigRoot), _windows(sys) {
    for (const char* event : {GSEvent::MAP_READY, GSEvent::PLAY_SCREEN})
        _sys.registerGSEventHandler(event, this, [this](const system::GSEventArgs&) { UpdateXpromoUserStates(); });
    for (auto* event : {&_stateManager.OnSocialConnect, &_stateManager.OnSocialDisconnect})
        event->Register(this, [this] {
            // Another player has other states there.
            _xPromoUserStates.clear();
            UpdateXpromoUserStates();
        });
}

void QuestEngine::Start() {
    // Must come before initQuests, which in version 1 reads and makes the records in this copy.
    if (_version == 1) _questStatesObjectV1 = Data::Clone(UserQuestState());
    questsConfigData = ResolveDefinitions(SelectDefinitions());
    if (questsConfigData) initQuests();
    _configV2.ConfigChanged.Register(this, &QuestEngine::onConfigV2Changed);
    _config.OnChange.Register(this, &QuestEngine::onConfigV1Change);
    _stateManager.OnChange.Register(this, &QuestEngine::onStateChange);
}

data::Dictionary QuestEngine::SelectDefinitions() {
    data::Dictionary settings = _configV2.GsRoot();
    // What the configuration says goes before the startup value. Callers find the decision in
    // _useConfigV2 afterwards.
    _useConfigV2 = Data::Opt<bool>(settings, "questsUseConfigV2", _startupUseConfigV2);
    if (!_useConfigV2) {
        // There is no tree where the configuration is switched off.
        data::Dictionary tree = _config.Data();
        return tree ? DefinitionsAt(tree, DELTA_CONFIG_PATH) : nullptr;
    }
    _configRoot = Data::Opt<std::string>(settings, "questsConfigRoot", _startupConfigRoot);
    // Without a root of their own, the quests stand among the general settings. Any other root is
    // fetched by its name and holds the definitions directly.
    if (_configRoot.empty() || _configRoot == DELTA_CONFIG_PATH) return DefinitionsAt(settings, QUESTS_KEY);
    return _configV2.GetConfig(_configRoot);
}

void QuestEngine::onConfigV1Change(const configuration::ConfigChangedArgs& change) {
    using configuration::ConfigChangeType;
    if (_useConfigV2 || !change.KeysModified) return;
    for (const data::Value& key : change.KeysModified) {
        std::string_view path = key.Text();
        // A change of the whole branch changes the quests, too. A new tree without the branch says nothing about them.
        bool isDelta = change.Type == ConfigChangeType::DELTA &&
                       (path.starts_with(DELTA_CONFIG_PATH) || path == FULL_SYNC_CONFIG_PATH);
        bool isFull = change.Type == ConfigChangeType::FULL_SYNC && path.starts_with(FULL_SYNC_CONFIG_PATH);
        // One matching key is enough, because all definitions are read again. Going on would
        // repeat that for each further key.
        if (isDelta || isFull) return reconfigureQuests(DefinitionsAt(_config.Data(), DELTA_CONFIG_PATH));
    }
}

void QuestEngine::onConfigV2Changed(const configuration::ConfigChangedArgs&) {
    // Comes before the test, since this very change can switch the second generation on or off,
    // and SelectDefinitions updates _useConfigV2.
    data::Dictionary configured = SelectDefinitions();
    if (_useConfigV2) reconfigureQuests(configured);
}

void QuestEngine::onStateChange(const StateEventArgs&) {
    // Without a new copy, the next SyncOp would write the records of the former state over the new
    // one.
    if (_version == 1) _questStatesObjectV1 = Data::Clone(UserQuestState());
    // The state of another device, or of another player, may know less of the quests.
    initQuests();
}

data::Dictionary QuestEngine::UserQuestState() const {
    data::Dictionary state = UserState();
    if (!state) throw APIError("state object has not been created yet");
    const data::Value* found = state.Find(QUESTS_KEY);
    if (data::Dictionary quests = found ? found->AsDictionary() : nullptr) return quests;
    data::Dictionary quests = data::Dictionary::New();
    // In version 1 the new dictionary isn't put into the player's state: Start and onStateChange
    // clone it, and SyncOp writes the records back.
    if (_version != 1) state.Set(QUESTS_KEY, quests);
    return quests;
}

data::Dictionary QuestEngine::QuestStates() { return _version == 1 ? _questStatesObjectV1 : UserQuestState(); }

data::Dictionary QuestEngine::RecordOf(const std::string& questId, bool make) {
    // The record of a quest that is no more waits for its return.
    if (!IsDefined(questId)) return nullptr;
    data::Dictionary states = QuestStates();
    const data::Value* found = states ? states.Find(questId) : nullptr;
    // A null entry counts as missing and gets a new Locked record if make is set. Any other value
    // that isn't a dictionary is left in place: with make it is an error, without it there is no
    // record.
    if (found && !found->IsNull()) {
        if (data::Dictionary record = found->AsDictionary()) return record;
        if (make) throw APIError(Format("Could not create quest object in user state: Quest: {0} ", questId));
        return nullptr;
    }
    if (!make || !states) return nullptr;
    data::Dictionary record = Data::Obj(QuestState::stateStr, int(QuestState::Locked));
    states.Set(questId, record);
    IsDirty = true;
    return record;
}

// Locked also stands for a quest without a definition or a record. Where the difference matters,
// ask RecordOf first, as ActivateQuest and Expire do.
std::int32_t QuestEngine::StateOf(const std::string& questId) {
    data::Dictionary record = RecordOf(questId, false);
    return record ? Data::Opt<int>(record, QuestState::stateStr) : int(QuestState::Locked);
}

void QuestEngine::initQuests() {
    engine::Ref<QuestEngine> self(this);
    std::vector<std::string> reopened;
    ForEach(KeysOf(questsConfigData), "Error beginning quest: {0}", [&](const std::string& id) {
        data::Dictionary record = RecordOf(id, true), definition = GetQuestConfig(id);
        // The configuration is on the device before the quests follow it, so the state can be behind. It can also be
        // ahead, when it comes from a device that has heard of newer rewards. Those aren't paid twice.
        if (!definition || StateOf(id) != QuestState::RewardsGranted ||
            RewardsVersionOf(record) >= RewardsVersionOf(definition))
            return;
        reopened.push_back(id);
        // With version 1 in the record and 2 in the definition, the quest goes back to Completed
        // and can be claimed again; with 2 and 1 it stays as it is. The step is against the order,
        // so it has to be forced.
        ChangeState(id, QuestState::Completed, true);
    });
    if (self && !reopened.empty()) RewardConfigChanged.Invoke({.IdList = reopened});
    if (self) Update();
}

void QuestEngine::Update() {
    if (!IsDirty) return;
    UpdateState();
    // Cleared only after UpdateState has returned. If that throws, the flag stays and the next
    // Update tries again.
    IsDirty = false;
}

void QuestEngine::UpdateState() {
    if (_version == 2)
        _stateManager.Update();
    else if (_version == 1)
        _stateManager.SyncOp("UpdateQuestsOp", _questStatesObjectV1);
    else
        throw APIError(Format("Unknown version: {0}", _version));
}

void QuestEngine::reconfigureQuests(const data::Dictionary& configured) {
    // Windows and compiled expressions come from the old definitions and must not outlive them.
    _windows.ForgetAll();
    ForgetCompiled();
    // Kept because notifyRemovedQuests finds the lost quests by comparing the old ids with the new
    // definitions.
    data::Dictionary before = questsConfigData;
    questsConfigData = ResolveDefinitions(configured);
    engine::Ref<QuestEngine> self(this);
    notifyRemovedQuests(before);
    if (!self || !questsConfigData) return;
    std::vector<std::string> reopened;
    ForEach(KeysOf(questsConfigData), "Error following the definition of quest: {0}", [&](const std::string& id) {
        data::Dictionary definition = GetQuestConfig(id), record = RecordOf(id, true);
        if (!definition) return;
        std::int32_t state = StateOf(id);
        if (state == QuestState::RewardsGranted && RewardsVersionOf(record) != RewardsVersionOf(definition)) {
            reopened.push_back(id);
            ChangeState(id, QuestState::Completed, true);
            return;
        }
        if (state == QuestState::InProgress) ReconfigureInProgress(id, definition);
        // Comes last because it throws for a missing subquest. By then the quest itself has
        // followed its definition, and ForEach logs the error and goes on with the next one.
        if (self) validateSubquests(id);
    });
    if (self && !reopened.empty()) RewardConfigChanged.Invoke({.IdList = reopened});
    if (!self) return;
    // Set in any case, because EvalLocals and KeepVariables rewrite variables without marking the
    // change.
    IsDirty = true;
    Update();
}

void QuestEngine::ReconfigureInProgress(const std::string& questId, const data::Dictionary& definition) {
    engine::Ref<QuestEngine> self(this);
    auto gameId = Data::Opt<std::string>(definition, X_PROMO_GAME_ID_KEY);
    if (!gameId.empty()) {
        // InProgress can only be entered from Available or AbleToComplete without force, and
        // ActivateElsewhere ends with that step. Until the answer comes, the quest waits as
        // Available.
        ChangeState(questId, QuestState::Available, true);
        if (!self) return;
        ActivateElsewhere(gameId, questId, true);
    }
    data::Dictionary record = RecordOf(questId, false);
    if (!record) return;
    // Taken before EvalLocals, which puts a new dictionary into the record and leaves this one
    // with the old values.
    auto before = Data::Opt<data::Dictionary>(record, VARIABLES_KEY);
    EvalLocals(questId, UserState(), false, GetLocalDataForRecurrence(questId, definition));
    KeepVariables(questId, definition, VARIABLES_KEY, before);
}

// A quest under way keeps the values that it began with, unless its definition wants new ones.
void QuestEngine::KeepVariables(const std::string& questId, const data::Dictionary& definition, const char* key,
                                const data::Dictionary& before) {
    auto variables = Data::Opt<data::Dictionary>(definition, VARIABLES_KEY);
    data::Dictionary record = RecordOf(questId, false);
    auto now = record ? Data::Opt<data::Dictionary>(record, key) : nullptr;
    if (!variables || !before || !now) return;
    // If "goal" began with 10 and now computes to 12, it gets its 10 back, but with forceReconfig
    // it stays at 12. A name that is new in the definition keeps its computed value, and one that
    // the definition has dropped is not brought back.
    for (auto [name, variable] : variables) {
        const data::Value* old = before.Find(name);
        if (old && !old->IsNull() && !Data::Opt<bool>(variable, "forceReconfig")) now.Set(name, *old);
    }
}

void QuestEngine::notifyRemovedQuests(const data::Dictionary& before) {
    // Having no definitions at all isn't taken as the loss of each single quest.
    if (!questsConfigData) return;
    engine::Ref<QuestEngine> self(this);
    for (auto& id : KeysOf(before)) {
        // Reads the records directly, because RecordOf gives none for a quest that is no longer
        // defined.
        const data::Value* found = questsConfigData.Has(id) ? nullptr : QuestStates().Find(id);
        if (data::Dictionary record = found ? found->AsDictionary() : nullptr)
            QuestRemoved.Invoke({.QuestObj = Data::Obj("id", id, "quest", record)});
        if (!self) return;
    }
}

void QuestEngine::validateSubquests(const std::string& questId) {
    for (auto& id : SubquestsOf(GetQuestConfig(questId)))
        if (!questsConfigData.Has(id))
            throw APIError(Format("Error. Subquest {0} was not defined in the quest config.", id));
}

data::Dictionary QuestEngine::GetQuestConfig(const std::string& questId) {
    if (!questsConfigData) {
        logger.Warn("Error in reading quest config data - quest data possibly changed for quest: {0}", questId);
        return nullptr;
    }
    // An unknown id gives none without a warning. The warning above is for the case that there are
    // no definitions at all.
    const data::Value* definition = questsConfigData.Find(questId);
    return definition ? definition->AsDictionary() : nullptr;
}

// Hands out the record itself, the same one that ChangeState writes to, so a caller that sets
// something in it changes the stored record.
data::Dictionary QuestEngine::GetQuestState(const std::string& questId) { return RecordOf(questId, false); }

data::Dictionary QuestEngine::GetQuestStates(std::int32_t state) {
    data::Dictionary found = data::Dictionary::New();
    ForEach(KeysOf(QuestStates()), "Error reading the state of quest: {0}", [&](const std::string& id) {
        // Records of quests that are no longer defined are left out, because GetQuestState gives
        // none for them.
        if (data::Dictionary record = GetQuestState(id); record && StateOf(id) == state) found.Set(id, record);
    });
    return found;
}
}
