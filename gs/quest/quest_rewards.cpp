/*
 * Reads a quest from two sides, its definition in the configuration and its record in the player's
 * state, and moves it on through ChangeState or ChangeAndUpdate. Progress only reads: requirements
 * are evaluated over the variables, turned into percent and put into a label. A claim first puts
 * the rewards together and then moves the quest from Completed to RewardsGranted, so a second
 * claim meets another state and gets none. A reset walks down the subquests and runs Update once,
 * at its end.
 */
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "gs/quest/quest_engine.h"
#include "gs/quest/quest_keys.h"

// What the game does with quests under way: it shows how far they are, completes and claims them.

namespace gs::quest {

using data::Data;
using data::Dictionary;
using data::Value;

Dictionary QuestEngine::getReqProgress(const Dictionary& requirement, const Value& progress) {
    auto label = Data::Opt<std::string>(requirement, "label", "{0}% done.");
    std::string number = data::Format("{0}", progress);
    // The search goes on behind the number just put in, so text that came from the value isn't
    // searched again. With 75, "{0}% done." becomes "75% done."
    for (std::size_t at = label.find("{0}"); at != label.npos; at = label.find("{0}", at + number.size()))
        label.replace(at, 3, number);
    return Data::Obj("label", label, "progress", progress);
}

Dictionary QuestEngine::GetProgress(const std::string& questId) { return MeasureProgress(questId, false); }
Dictionary QuestEngine::GetRawProgress(const std::string& questId) { return MeasureProgress(questId, true); }

// None means that the definition or the record is missing, while a quest without requirements
// gives an empty dictionary. With isRaw, neither the shortcut by state nor the conversion to
// percent is applied.
Dictionary QuestEngine::MeasureProgress(const std::string& questId, bool isRaw) {
    Dictionary definition = GetQuestConfig(questId);
    if (!definition) return nullptr;
    Dictionary progress = Dictionary::New();
    auto requirements = Data::Opt<Dictionary>(definition, COMPLETION_REQUIREMENTS_KEY);
    if (!requirements) return progress;
    Dictionary record = RecordOf(questId, false);
    if (!record) return nullptr;

    std::int32_t state = StateOf(questId);
    bool isUnderWay = state == QuestState::InProgress || state == QuestState::AbleToComplete;
    bool isElsewhere = !Data::Opt<std::string>(definition, X_PROMO_GAME_ID_KEY).empty();
    auto locals = Data::Opt<Dictionary>(record, isElsewhere ? X_PROMO_VARIABLES_KEY : VARIABLES_KEY);
    Dictionary globals = GetCompletionUState(questId);
    for (auto [name, entry] : requirements) {
        auto requirement = entry.As<Dictionary>();
        auto text = Data::Opt<std::string>(requirement, "progress", Data::Opt<std::string>(requirement, "eval"));
        Value value;
        if (!isRaw && !isUnderWay) {
            // Before and after the time under way the variables aren't asked: the state alone
            // decides between 100 and 0.
            value = IsCompleted(questId) ? 100 : 0;
        } else if (text == "installed") {
            value = isElsewhere && globals ? 100 : 0;
        } else {
            auto* evaluator = text.empty() ? nullptr : ParseRequirement(text);
            // A requirement that yields no evaluator is left out of the answer, not shown as 0.
            if (!evaluator) continue;
            value = evaluator->evaluate(globals, locals, false);
            if (!isRaw) value = PercentOf(requirement, value);
        }
        progress.Set(name, getReqProgress(requirement, value));
    }
    return progress;
}

// The share of the target in percent. What is no number stays as it is.
Value QuestEngine::PercentOf(const Dictionary& requirement, const Value& result) {
    bool isTruth = result.Is<bool>();
    if (!isTruth && !expr::IsNumber(result)) return result;
    // A target that is missing or 0 counts as 1, so there is no division by 0. The share is cut to
    // between 0 and 1 before it becomes percent: with target 4, a 3 gives 0.75 and so 75, a 9
    // gives 100 and a -2 gives 0.
    int target = Data::Opt<int>(requirement, "target");
    if (!target) target = 1;
    auto share = [&](auto number) {
        return std::max(decltype(number)(0), std::min(number / target, decltype(number)(1))) * 100;
    };
    return result.Is<float>() ? Value(share(result.As<float>())) : Value(share(*data::TryConvert<double>(result)));
}

Dictionary QuestEngine::GetReward(const std::string& questId) {
    Dictionary definition = GetQuestConfig(questId), record = RecordOf(questId, false);
    if (!definition || !record || StateOf(questId) != QuestState::Completed) return nullptr;
    Dictionary rewards = Dictionary::New();
    int version = 0;
    // Only when all of it can be handed out, the quest counts as paid.
    try {
        version = Data::Opt<int>(definition, REWARDS_VERSION_KEY);
        for (auto [name, entry] : Data::Opt<Dictionary>(definition, "rewards", Dictionary::New()))
            rewards.Set(name, RewardOf(entry));
    } catch (...) {
        logger.Warn("rewards and/or rewardsVersion have not been defined in quest config for quest {0}", questId,
                    std::current_exception());
        // The state is still Completed here, so the rewards can be claimed again later.
        return nullptr;
    }
    record.Set(REWARDS_VERSION_KEY, version);
    return ChangeAndUpdate(questId, QuestState::RewardsGranted) ? rewards : nullptr;
}

Value QuestEngine::RewardOf(const Value& entry) {
    auto source = Data::Opt<std::string>(entry, "source");
    if (auto own = source.empty() ? nullptr : Data::Opt<Value>(UserState(), source).AsDictionary()) {
        if (const Value* amount = own.Find("value")) {
            logger.Warn("Old format in custom reward source was detected: {0}", data::JSON::Stringify(own));
            // The pointer from Find leads into this dictionary, so its value is copied out before
            // Set and Remove change the entries.
            own.Set("amount", Value(*amount));
            own.Remove("value");
        }
        return own;
    }
    // Both spellings give the same answer: an entry with "value": 5 comes out with "amount": 5.
    bool isOld = Data::Has(entry, "value");
    if (isOld) logger.Warn("Old format in reward was detected: {0}", data::JSON::Stringify(entry));
    return Data::Obj("type", Data::Get<Value>(entry, "type"), "amount",
                     Data::Get<Value>(entry, isOld ? "value" : "amount"), "data", Data::Opt<Value>(entry, "data"));
}

bool QuestEngine::CompleteManualQuest(const std::string& questId) {
    // The requirements are looked at only if the quest is one to be completed by hand.
    bool isDone = IsManualCompletion(questId) && CheckCompletionRequirements(questId, GetCompletionUState(questId));
    return isDone && ChangeAndUpdate(questId, QuestState::Completed);
}

bool QuestEngine::ForceComplete(const std::string& questId) {
    return ChangeAndUpdate(questId, QuestState::Completed, true);
}

bool QuestEngine::IsCompleted(const std::string& questId) {
    std::int32_t state = StateOf(questId);
    return state == QuestState::Completed || state == QuestState::RewardsGranted;
}

void QuestEngine::ResetQuest(const std::string& questId) {
    // Handlers of the change run inside Reset and may do away with the engine, so self is asked
    // before a member is used again.
    engine::Ref<QuestEngine> self(this);
    Reset(questId);
    if (self) Update();
}

// Calls itself for subquests instead of ResetQuest, which would run Update for each of them. If
// the quest is unknown or its change of state is refused, its subquests stay as they are.
void QuestEngine::Reset(const std::string& questId) {
    engine::Ref<QuestEngine> self(this);
    if (!GetQuestConfig(questId) || !ChangeState(questId, QuestState::Locked, true) || !self) return;
    EvalLocals(questId, UserState(), false, nullptr);
    Dictionary definition = GetQuestConfig(questId);
    if (definition && definition.Has(X_PROMO_GAME_ID_KEY))
        EvalLocals(questId, GetCompletionUState(questId), true, nullptr);
    // The ids are a list of their own, so handlers that change the configuration don't disturb the
    // loop.
    for (auto& id : SubquestsOf(definition)) {
        Reset(id);
        if (!self) return;
    }
}

// With expiresAt at 5000 and the present at 3000 the answer is 2000. A missing record, missing
// variables or a value that can't be converted all give -1.
std::int64_t QuestEngine::GetTimeToExpiration(const std::string& questId) {
    Dictionary record = RecordOf(questId, false);
    auto variables = record ? Data::Opt<Dictionary>(record, VARIABLES_KEY) : nullptr;
    const Value* expiresAt = variables ? variables.Find("expiresAt") : nullptr;
    auto moment = expiresAt ? data::TryConvert<std::int64_t>(*expiresAt) : std::nullopt;
    return moment ? *moment - Now() : -1;
}
}
