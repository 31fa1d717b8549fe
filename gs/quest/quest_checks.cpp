/*
 * Decides when a quest may change its state, and makes the change. Each requirement pass takes the
 * quests of one state through ForEachQuest, evaluates their requirements and sends those that
 * qualify on to ChangeState, which tests the order, writes the record, marks it dirty and tells
 * the listeners. The pass ends with one Update. Listeners run in the middle of all this and may
 * end the engine, so functions that go on afterwards hold an engine::Ref and test it before they
 * use a member again.
 */
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/quest/quest_engine.h"
#include "gs/quest/quest_keys.h"

// The rules by which quests move from state to state.

namespace gs::quest {

using data::Data;
using data::Dictionary;

namespace {
// Completed to RewardsGranted is in order, InProgress to RewardsGranted only with force. States
// that aren't listed can be reached from any other state, and force makes no difference there:
// Available to Available is refused either way.
bool IsAdmitted(std::int32_t from, std::int32_t to, bool force) {
    switch (to) {
    case QuestState::RewardsGranted: return force || from == QuestState::Completed;
    case QuestState::Completed: return force || from == QuestState::InProgress || from == QuestState::AbleToComplete;
    case QuestState::InProgress: return force || from == QuestState::Available || from == QuestState::AbleToComplete;
    default: return from != to;
    }
}
}

// False means that nothing was written: the quest has no definition or no record, or the order
// doesn't admit the step.
bool QuestEngine::ChangeState(const std::string& questId, std::int32_t state, bool force) {
    Dictionary record = RecordOf(questId, false);
    if (!record || !IsAdmitted(StateOf(questId), state, force)) return false;
    record.Set(QuestState::stateStr, state);
    if (state == QuestState::Completed) {
        Dictionary variables = VariablesOf(record);
        // A count of 2 becomes 3. EvalLocals carries it over when the variables are computed anew.
        variables.Set(RECURRENCE_COUNT_KEY, Data::Opt<int>(variables, RECURRENCE_COUNT_KEY) + 1);
    }
    IsDirty = true;
    // Comes last, when the record is written and marked, because a listener may change quests
    // itself or end the engine. No member may be used after it.
    _onQuestStateChanged.Invoke({.Id = questId});
    return true;
}

bool QuestEngine::ChangeAndUpdate(const std::string& questId, std::int32_t state, bool force) {
    engine::Ref<QuestEngine> self(this);
    bool changed = ChangeState(questId, state, force);
    if (self) Update();
    return changed;
}

void QuestEngine::RunChecks() {
    engine::Ref<QuestEngine> self(this);
    // Completion goes before expiry: a quest that meets both requirements has left InProgress by
    // the time the expiry pass looks for it.
    for (auto pass : {&QuestEngine::RunCompletionRequirementsCheck, &QuestEngine::RunExpireRequirementsCheck,
                      &QuestEngine::RunUnlockRequirementsCheck, &QuestEngine::RunRevertCompletionCheck})
        if (self) (this->*pass)();
}

void QuestEngine::ForEach(const std::vector<std::string>& ids, const char* warning,
                          const std::function<void(const std::string& id)>& call) {
    engine::Ref<QuestEngine> self(this);
    for (auto& id : ids) {
        try {
            call(id);
        } catch (...) {
            if (self) logger.Warn(warning, id, std::current_exception());
        }
        if (!self) return;
    }
}

void QuestEngine::ForEachQuest(std::int32_t state, const char* warning,
                               const std::function<void(const std::string& id)>& check) {
    engine::Ref<QuestEngine> self(this);
    ForEach(KeysOf(QuestStates()), warning, [&](const std::string& id) {
        // The state is read anew for each quest, since an earlier one can have changed it, as
        // Expire does with subquests. Without IsDefined, a record whose definition is gone would
        // count as Locked, because StateOf falls back to that.
        if (IsDefined(id) && StateOf(id) == state) check(id);
    });
    if (self) Update();
}

void QuestEngine::RunCompletionRequirementsCheck() {
    ForEachQuest(QuestState::InProgress, "Error checking completion requirements for quest: {0}",
                 [this](const std::string& id) {
                     if (CheckCompletionRequirements(id, GetCompletionUState(id)))
                         ChangeState(id, IsManualCompletion(id) ? QuestState::AbleToComplete : QuestState::Completed);
                 });
}

void QuestEngine::RunExpireRequirementsCheck() {
    ForEachQuest(QuestState::InProgress, "Error checking expire requirements for quest: {0}",
                 [this](const std::string& id) {
                     // Expiry is measured by this game's state, even if the quest is completed in
                     // another one.
                     if (CheckExpireRequirements(id, UserState())) Expire(id);
                 });
}

void QuestEngine::RunUnlockRequirementsCheck() {
    ForEachQuest(QuestState::Locked, "Error checking unlock requirements for quest: {0}",
                 [this](const std::string& id) {
                     if (CheckUnlockedRequirements(id, UserState())) ChangeState(id, QuestState::Available);
                 });
}

void QuestEngine::RunRevertCompletionCheck() {
    ForEachQuest(QuestState::AbleToComplete, "Error checking revert completion check for quest: {0}",
                 [this](const std::string& id) {
                     if (IsManualCompletion(id) && !CheckCompletionRequirements(id, GetCompletionUState(id)))
                         ChangeState(id, QuestState::InProgress);
                 });
}

// Takes the subquests along that aren't done yet. Each quest changes before its subquests, so a circle of them ends.
void QuestEngine::Expire(const std::string& questId) {
    engine::Ref<QuestEngine> self(this);
    ChangeState(questId, QuestState::Expired);
    if (!self) return;
    for (auto& id : SubquestsOf(GetQuestConfig(questId))) {
        // Depends on the numbers of QuestState: only states below AbleToComplete are taken along.
        // RecordOf is asked first because StateOf gives Locked for a quest without a record.
        if (RecordOf(id, false) && StateOf(id) < QuestState::AbleToComplete) Expire(id);
        if (!self) return;
    }
}

bool QuestEngine::CheckUnlockedRequirements(const std::string& questId, const Dictionary& globalData) {
    Dictionary definition = GetQuestConfig(questId);
    if (!definition) return false;
    auto unlock = Data::Opt<Dictionary>(definition, "unlock");
    if (unlock && !ParseAndEvalReq(unlock, globalData, nullptr)) return false;
    // An unlock requirement, if there is one, has held by now. A recurring quest must be open as
    // well, and a quest with neither entry stays Locked.
    return definition.Has(RECURRENCE_KEY) ? OpenSince(questId, definition).has_value() : bool(unlock);
}

bool QuestEngine::CheckCompletionRequirements(const std::string& questId, const Dictionary& globalData) {
    Dictionary definition = GetQuestConfig(questId), record = RecordOf(questId, false);
    auto requirements = definition ? Data::Opt<Dictionary>(definition, COMPLETION_REQUIREMENTS_KEY) : nullptr;
    if (!globalData || !requirements || !record) return false;
    // Variables computed from the other game's state go before the quest's own.
    auto locals = Data::Opt<Dictionary>(record, X_PROMO_VARIABLES_KEY);
    if (!locals) locals = Data::Opt<Dictionary>(record, VARIABLES_KEY);
    for (auto [name, requirement] : requirements)
        if (!ParseAndEvalReq(requirement.As<Dictionary>(), globalData, locals)) return false;
    return true;
}

bool QuestEngine::CheckExpireRequirements(const std::string& questId, const Dictionary& globalData) {
    Dictionary definition = GetQuestConfig(questId), record = RecordOf(questId, false);
    auto expiration = definition ? Data::Opt<Dictionary>(definition, "expiration") : nullptr;
    if (!expiration || !record) return false;
    // The start of the open window is written first, because the requirement is evaluated with
    // these variables. While the quest is closed, the last start stays, and expiry can still be
    // measured from it.
    if (definition.Has(RECURRENCE_KEY))
        if (auto since = OpenSince(questId, definition)) VariablesOf(record).Set(RECURRENCE_START_KEY, *since);
    return ParseAndEvalReq(expiration, globalData, Data::Opt<Dictionary>(record, VARIABLES_KEY));
}

bool QuestEngine::IsManualCompletion(const std::string& questId) {
    Dictionary definition = GetQuestConfig(questId);
    return definition && Data::Opt<bool>(definition, "manualcomplete");
}

Dictionary QuestEngine::GetCompletionUState(const std::string& questId) {
    Dictionary definition = GetQuestConfig(questId);
    if (!definition) return nullptr;
    auto gameId = Data::Opt<std::string>(definition, X_PROMO_GAME_ID_KEY);
    if (gameId.empty()) return UserState();
    auto found = _xPromoUserStates.find(gameId);
    // None until the other game's state has come. CheckCompletionRequirements then counts the
    // requirements as not met.
    return found == _xPromoUserStates.end() ? nullptr : found->second;
}

void QuestEngine::EvalLocals(const std::string& questId, const Dictionary& globalData, bool isCrossPromotion,
                             const Dictionary& extraLocals) {
    Dictionary definition = GetQuestConfig(questId), record = RecordOf(questId, false);
    auto variables = definition ? Data::Opt<Dictionary>(definition, VARIABLES_KEY) : nullptr;
    if (!globalData || !variables || !record) return;
    // The counter goes over into the new variables.
    auto before = Data::Opt<Dictionary>(record, VARIABLES_KEY);
    int count = before ? Data::Opt<int>(before, RECURRENCE_COUNT_KEY) : 0;
    // A count of 3 goes in as {"value": 3}, like any variable, so the loop below puts it into the
    // results as well.
    if (count >= 1) variables.Set(RECURRENCE_COUNT_KEY, Data::Obj("value", count));

    Dictionary locals = Data::Obj("ts", Now()), results = Dictionary::New();
    if (extraLocals) Data::AddAll(locals, extraLocals);
    for (auto [name, variable] : variables) {
        data::Value result = Compiled(Data::Get<std::string>(variable, "value")).evaluate(globalData, locals, false);
        // Other results are dropped, so such a name is missing from the record afterwards.
        if (result.IsNumber()) results.Set(name, result);
    }
    // Replaces the old variables as a whole. Callers that want old values back take them
    // beforehand and use KeepVariables.
    record.Set(isCrossPromotion ? X_PROMO_VARIABLES_KEY : VARIABLES_KEY, results);
}

// True says that the start was accepted. For a quest of another game, the state changes only when
// the answer comes.
bool QuestEngine::ActivateQuest(const std::string& questId) {
    std::int32_t state = StateOf(questId);
    if (!RecordOf(questId, false) || (state != QuestState::Available && state != QuestState::AbleToComplete))
        return false;
    Dictionary definition = GetQuestConfig(questId);
    // Done before the change of state, so that its listeners find the variables ready.
    EvalLocals(questId, UserState(), false, GetLocalDataForRecurrence(questId, definition));
    auto gameId = definition ? Data::Opt<std::string>(definition, X_PROMO_GAME_ID_KEY) : std::string();
    if (gameId.empty())
        ChangeAndUpdate(questId, QuestState::InProgress);
    else
        ActivateElsewhere(gameId, questId, false);
    return true;
}

// Whether a recurring quest is open, and since when.
std::optional<std::int64_t> QuestEngine::OpenSince(const std::string& questId, const Dictionary& definition) {
    Dictionary record = RecordOf(questId, false);
    // The count is told only when the rule is listed anew.
    if (!record || !VariablesOf(record).Has(RECURRENCE_COUNT_KEY)) _windows.Forget(questId);
    auto answer = _windows.Test(questId, Data::Opt<Dictionary>(definition, RECURRENCE_KEY));
    if (answer.recurrenceCount && record) VariablesOf(record).Set(RECURRENCE_COUNT_KEY, *answer.recurrenceCount);
    return answer.openSince;
}

Dictionary QuestEngine::GetLocalDataForRecurrence(const std::string& questId, const Dictionary& definition) {
    if (!definition || !definition.Has(RECURRENCE_KEY)) return nullptr;
    auto since = OpenSince(questId, definition);
    return since ? Data::Obj(RECURRENCE_START_KEY, *since) : nullptr;
}
}
