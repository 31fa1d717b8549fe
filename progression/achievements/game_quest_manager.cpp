/*
 * Decides which quest definitions the SDK works with: those configured, as far as the game can use
 * them, or else those that ship. ResolveDefinitions drops the unreadable ones, stores the rest and
 * then tries every kind of check on them. Storing has to come first, because the trial takes its
 * ids from questsConfigData. An error in one quest is logged and doesn't end the trial of the
 * others.
 */
#include "progression/achievements/game_quest_manager.h"
#include "core/log/log.h"
#include "core/util/json.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/environment/environment.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/quest/quest_keys.h"
#include "progression/feat_chain.h"

using gs::data::Data, gs::data::Dictionary;

static const gs::di::Register<GameQuestManager, gs::system::SystemServices, gs::configuration::Configuration,
                              gs::configurationv2::ConfigurationV2, gs::state::StateManager, gs::expr::Parser,
                              gs::async::AsyncOpManager, gs::environment::Environment>
    registered("RozidezedodQuestManager");

// The definitions that ship. None when they can't be read.
static Dictionary getBaseConfig() {
    auto text = JsonLoadingUtil::LoadJsonFromResources("Configs/QuestConfig");
    if (!text || text->empty()) return nullptr;
    try {
        // Text that is missing, empty or no valid JSON gives null, not an exception.
        return CGUtil::ToTree(engine::Json::Parse(*text, "Configs/QuestConfig")).AsDictionary();
    } catch (const engine::JsonError& failure) {
        Log::Warning("GameQuestManager", "Error parsing base game config: {0} : {1}", *text, failure.what());
        return nullptr;
    }
}

// The achievement service depends on the empty id to list all quests. The answer can be null when
// there are no definitions.
Dictionary GameQuestManager::GetQuestConfig(Id questId) {
    return questId.empty() ? questsConfigData : DefaultQuestManager::GetQuestConfig(questId);
}

Dictionary GameQuestManager::ReadableOf(const Dictionary& definitions) {
    auto readable = Dictionary::New();
    for (auto [id, definition] : definitions) {
        try {
            auto quest = definition.AsDictionary();
            // The results of these two calls are dropped; they are made to see whether they throw.
            // The achievement service reads the definitions in the same way later, when it builds
            // the chains and collects the formulas.
            AchievementData(std::string(id), quest).GetRequirements();
            FeatTier::GenerateFeatTier(std::string(id), quest);
            readable.Set(id, definition);
        } catch (const std::exception& failure) {
            Log::Warning("GameQuestManager", "Quest {0} is left out: {1}", id, failure.what());
        }
    }
    return readable;
}

// Null goes straight to the definitions that ship. So does a set of which nothing was readable,
// since TestAny then finds no id to succeed with.
Dictionary GameQuestManager::ResolveDefinitions(const Dictionary& configured) {
    questsConfigData = configured ? ReadableOf(configured) : nullptr;
    if (configured && testParseQuests()) return questsConfigData;
    if (configured) Log::Info("GameQuestManager", "GS quest config cannot be parsed, using client base config.");
    return getBaseConfig();
}

// For the expire and unlock checks the answer doesn't matter, only that they return without
// throwing, hence the true after the comma. The first kind that fails for all quests ends the
// test.
bool GameQuestManager::testParseQuests() {
    return TestAny("expire requirements", [this](Id id) { return CheckExpireRequirements(id, UserState()), true; }) &&
           TestAny("completion requirements", [this](Id id) { return checkCompletionRequirementParses(id); }) &&
           TestAny("unlock requirements", [this](Id id) { return CheckUnlockedRequirements(id, UserState()), true; });
}

template <class Check> bool GameQuestManager::TestAny(const char* what, Check check) {
    bool works = false;
    for (auto& id : gs::quest::KeysOf(questsConfigData)) {
        try {
            // The check stands on the right of |=, so it runs for every quest even after one has
            // worked, and each mistake gets logged. Of three quests, two may throw and the answer
            // is still true.
            works |= check(id);
        } catch (const std::exception& failure) {
            Log::Warning("GameQuestManager", "Error checking {0} check for quest: {1} : {2}", what, id, failure.what());
        }
    }
    return works;
}

bool GameQuestManager::checkCompletionRequirementParses(const std::string& questId) {
    auto requirements =
        Data::Opt<Dictionary>(GetQuestConfig(questId), gs::quest::COMPLETION_REQUIREMENTS_KEY, Dictionary::New());
    // A quest without completion requirements works as it is. Otherwise one that can be evaluated
    // is enough: with two requirements, one failure still gives true, two give false.
    bool works = !requirements.Count();
    for (auto [name, requirement] : requirements) {
        try {
            // Only whether this throws counts, not whether the requirement is met. It is caught
            // inside the loop, so that the next requirement gets its turn.
            ParseAndEvalReq(requirement.AsDictionary(), GetCompletionUState(questId), nullptr);
            works = true;
        } catch (const std::exception& failure) {
            Log::Warning("GameQuestManager", "Error checking completion requirement for quest: {0} : {1}", questId,
                         failure.what());
        }
    }
    return works;
}
