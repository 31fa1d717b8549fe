/*
 * Runs the achievements on the quest manager of the SDK, which holds their definitions, states and
 * progress; only the chains of feats are kept here. Init waits for the Qubo client, and Begin then
 * makes a first round and builds the chains. Changes of the world, the clan or the player lead to
 * the same round: run the checks, activate what has become available, let the chains look again.
 * New definitions rebuild the chains and hand their formulas to the stats. A claim goes the other
 * way, from the SDK's reward to the player's state, the server and an event. Without a quest
 * manager, the questions get empty, zero or locked answers.
 */
#include "progression/achievements/achievement_service.h"
#include "app/player/player_change.h"
#include "app/player/player_flags.h"
#include "app/player/player_state.h"
#include "app/store/player_rewards.h"
#include "core/events/global_event.h"
#include "gs/data/data.h"
#include "gs/quest/default_quest_manager.h"
#include "gs/quest/quest_keys.h"
#include "progression/feat_chain.h"
#include "services/analytics.h"
#include "services/platform_achievement_service.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "services/social/clan_service.h"

using gs::data::Data, gs::data::Dictionary;

static const Register<AchievementService> registered("AchievementService");
static const DefaultService<IAchievementService, AchievementService> usual("AchievementService");

// None until the SDK has started.
static gs::quest::QuestManager* QuestManager() { return ServiceManager::QuboClient().QuestManager(); }

// All definitions, by the ids of the achievements.
static Dictionary getAllAchievementData() {
    // The empty id asks for the whole set. Before the SDK has started, or when it has no
    // definitions, the answer is an empty dictionary, so callers can loop over it without a test.
    auto* quests = QuestManager();
    auto all = quests ? quests->GetQuestConfig({}) : nullptr;
    return all ? all : Dictionary::New();
}

// Joins the labels of all requirements in their order, with nothing between them. An unknown id
// gives an empty text, and GetAchievementData logs it.
std::string IAchievementService::GetUnlockDescription(const std::string& achievementID) const {
    std::string description;
    if (auto data = GetAchievementData(achievementID))
        for (auto& requirement : data->GetRequirements()) description += requirement.Label;
    return description;
}

// ---------------------------------------------------------------------- Life

void AchievementService::OnCreated() {
    // These three may fire before the SDK is ready. The round then finds no quest manager and no
    // chains, and changes nothing in either.
    GlobalEvent->WorldStateChanged.Register(this, &AchievementService::onWorldStateChanged);
    GlobalEvent->AchievementCheck.Register(this, &AchievementService::onAchievementCheck);
    ServiceManager::ClanService().MyClanUpdatedEvent.Register(this, &AchievementService::onPlayerClanUpdated);
}
void AchievementService::OnDestroyed() {
    GlobalEvent->WorldStateChanged.UnRegister(this, &AchievementService::onWorldStateChanged);
    GlobalEvent->AchievementCheck.UnRegister(this, &AchievementService::onAchievementCheck);
    PlayerState::PlayerStateChanged().UnRegister(this, &AchievementService::updateExistingAchievements);
    ServiceManager::ClanService().MyClanUpdatedEvent.UnRegister(this, &AchievementService::onPlayerClanUpdated);
    ServiceManager::QuboClient().ConfigChangedEvent.UnRegister(this, &AchievementService::onConfigChanged);
}

void AchievementService::Init() {
    ServiceManager::QuboClient().InitService(this, [this] { Begin(); });
}
void AchievementService::Begin() {
    if (auto* quests = QuestManager()) {
        quests->OnQuestStateChanged.Register(this, &AchievementService::onQuestStateChanged);
        Log::Debug(this, "Quest manager loaded");
    }
    // The checks come first, while there are no chains yet. onConfigChanged then builds them, and
    // each chain picks its step from states that are already up to date.
    updateExistingAchievements();
    onConfigChanged();
    ServiceManager::QuboClient().ConfigChangedEvent.Register(this, &AchievementService::onConfigChanged);
    // What another device of the player did comes after the start.
    PlayerState::PlayerStateChanged().Register(this, &AchievementService::updateExistingAchievements);
}

// The platform is told after the checks, so that it finds the states they have just brought about.
void AchievementService::onWorldStateChanged() {
    updateExistingAchievements();
    ServiceManager::PlatformAchievement().UpdateAchievements();
}
void AchievementService::onPlayerClanUpdated() {
    // Goes before the checks, so that a requirement that reads this flag sees the new value in the
    // same round.
    PlayerState::UpdateHasJoinedClan();
    updateExistingAchievements();
}
// Only the chains look again. No checks are run from here, so one quest's change doesn't set off
// another round.
void AchievementService::onQuestStateChanged(const gs::quest::QuestEventArgs& quest) {
    Log::Debug(this, "Quest {0} changed to {1}", quest.Id, engine::NameOf(GetAchievementState(quest.Id)));
    for (auto& chain : _chains) chain->CheckProgress();
}

// The round that nearly every event ends in. It can be repeated at will: quests that have begun
// are no longer Available and are passed over, and the chains work out their step afresh.
void AchievementService::updateExistingAchievements() {
    if (auto* quests = QuestManager()) {
        try {
            // A formula that throws ends this run of the checks. It is reported, and activation
            // and chains go on with the states as they stand.
            quests->RunChecks();
        } catch (const std::exception& failure) {
            ServiceManager::Analytics().AppError("quest_parse_exception", failure.what());
            Log::Warning(this, std::string("Quest expression could not be parsed: ") + failure.what());
        }
        ActivateAllAvailableQuests();
    }
    for (auto& chain : _chains) chain->CheckProgress();
}
void AchievementService::ActivateAllAvailableQuests() {
    for (auto& id : gs::quest::KeysOf(getAllAchievementData())) {
        if (GetAchievementState(id) != AchievementState::Available) continue;
        try {
            // Needs no test of the pointer: without a quest manager the list of ids above would be
            // empty.
            QuestManager()->ActivateQuest(id);
        } catch (const std::exception& failure) {
            // One of its variables can't be computed. The others begin all the same.
            Log::Warning(this, "Quest {0} can't begin: {1}", id, failure.what());
        }
    }
}

// Collects the formulas of every requirement, in one flat list that may hold the same formula
// twice. Two achievements with two requirements each give four entries.
void AchievementService::onConfigChanged() {
    generateFeatChains();
    std::vector<std::string> formulas;
    for (auto [id, definition] : getAllAchievementData())
        for (auto& requirement : AchievementData(std::string(id), definition.AsDictionary()).GetRequirements())
            formulas.push_back(requirement.Evaluation);
    Stats.CacheRequirements(formulas);
}

// Sorts the tiers into groups by ChainId, in the order in which each chain first turns up. Tiers
// of the chains a, b, a become the groups [a, a] and [b]. Their order within a chain is left to
// FeatChain.
void AchievementService::generateFeatChains() {
    std::vector<std::vector<std::shared_ptr<FeatTier>>> groups;
    for (auto [id, definition] : getAllAchievementData()) {
        auto tier = FeatTier::GenerateFeatTier(std::string(id), definition.AsDictionary());
        // A definition without an icon has no tier. One that names no chain has its own id as
        // ChainId and so forms a chain of one.
        if (!tier || tier->ChainId.empty()) continue;
        // The search reads the front of each group, so none may be empty here. The group made
        // below is empty only until the tier is pushed into it, before the next search.
        auto group = std::ranges::find(groups, tier->ChainId, [](auto& tiers) { return tiers.front()->ChainId; });
        if (group == groups.end()) group = groups.emplace(group);
        group->push_back(tier);
    }
    // Chains that somebody still holds from GetFeats stay alive, but CheckProgress is no longer
    // called on them from here. Whoever shows feats has to ask again after new definitions.
    _chains.clear();
    for (auto& tiers : groups) _chains.push_back(std::make_shared<FeatChain>(tiers));
}

// ---------------------------------------------------------------------- What others ask

int AchievementService::NumberOfCompleteAchievements() const {
    auto* quests = QuestManager();
    return quests ? int(quests->GetQuestStates(gs::quest::QuestState::Completed).Count()) : 0;
}

// The SDK's number is cast as it is, so the values of AchievementState must match those that the
// SDK writes. Locked also stands for an empty id, a missing record and an SDK that hasn't started.
AchievementState AchievementService::GetAchievementState(const std::string& achievementID) const {
    auto* quests = QuestManager();
    auto record = quests && !achievementID.empty() ? quests->GetQuestState(achievementID) : nullptr;
    // A feat may still be on the screen when the server has just taken its quest out of use. One whose record can't be
    // read leaves the others alone.
    return record && Data::Has<int>(record, gs::quest::QuestState::stateStr)
               ? AchievementState(Data::Get<int>(record, gs::quest::QuestState::stateStr))
               : AchievementState::Locked;
}

std::optional<AchievementData> AchievementService::GetAchievementData(const std::string& achievementID) const {
    auto* quests = QuestManager();
    // An empty id must not get through: GetQuestConfig would answer with all definitions, and they
    // would be taken for a single one.
    auto definition = quests && !achievementID.empty() ? quests->GetQuestConfig(achievementID) : nullptr;
    if (definition) return AchievementData(achievementID, definition);
    Log::Warning(this, "Achievement was not found: " + achievementID);
    return {};
}

// Looks for the key anywhere in the formula and answers the first achievement that has it. The key
// "wins" is also found in "wins_total", and an empty key matches the first requirement there is.
std::string AchievementService::GetAchievementByStatInRequirements(std::string_view statKey) const {
    for (auto [id, definition] : getAllAchievementData())
        for (auto& requirement : AchievementData(std::string(id), definition.AsDictionary()).GetRequirements())
            if (requirement.Evaluation.find(statKey) != std::string::npos) return std::string(id);
    return {};
}

std::vector<AchievementProgress> AchievementService::GetProgress(const std::string& achievementID) const {
    auto* quests = QuestManager();
    // The manager is tested first, so that asking before the start doesn't log every achievement
    // as not found.
    auto data = quests ? GetAchievementData(achievementID) : std::nullopt;
    if (!data) return {};
    // The numbers themselves, where the SDK's own engine is at work. Others only know percents.
    auto* engine = dynamic_cast<gs::quest::DefaultQuestManager*>(quests);
    // Stays null when the computation throws, which leads to the empty answer below.
    Dictionary measured;
    try {
        measured = engine ? engine->GetRawProgress(achievementID) : quests->GetProgress(achievementID);
    } catch (const gs::Error& failure) {
        // The journal lists the other feats all the same.
        Log::Warning(this, "The progress of quest {0} can't be computed: {1}", achievementID, failure.what());
    }
    if (!measured) return {};
    std::vector<AchievementProgress> progress;
    // Gives one entry for each requirement, in the order of the definition, whether it was
    // measured or not. With two requirements of which only the first was measured, at 7, the
    // answer is 7 and 0. AchievementExtensions::Progress relies on the order, as it reads the
    // first entry.
    for (auto& requirement : data->GetRequirements()) {
        auto* found = measured.Find(requirement.RequirementID);
        bool isNumber = found && Data::Has<int>(*found, "progress");
        progress.push_back({requirement, isNumber ? Data::Get<int>(*found, "progress") : 0});
    }
    return progress;
}

// Counts chains, not steps: a chain with two completed tiers counts once, for its current one. A
// chain whose tiers are all locked has no current feat, which counts as Locked.
int AchievementService::GetNumUnclaimedFeats() const {
    return int(std::ranges::count_if(_chains, [](auto& chain) {
        return AchievementExtensions::GetState(chain->GetCurrentFeat()) == AchievementState::Completed;
    }));
}

void AchievementService::CollectAchievement(const std::string& achievementID) {
    auto* quests = QuestManager();
    if (!quests || achievementID.empty()) return;
    // Keeps a reward from being paid twice: a feat that was already collected is in RewardsGranted
    // and is turned away here, as is one still in progress.
    if (GetAchievementState(achievementID) != AchievementState::Completed)
        return Log::Warning(this, "Could not complete quest " + achievementID +
                                      ", it wasn't in the right achievement state.");
    PlayerChange claim;
    // Rewards that come to nothing are skipped. The reason is the prefix and the id, so "feat_1"
    // is booked as "Achievement_Award_feat_1".
    if (auto granted = quests->GetReward(achievementID))
        for (auto [id, map] : granted)
            if (AchievementReward reward(id, map.AsDictionary()); !reward.IsNone())
                PlayerState::AddGameBonus(reward.Item(), ACHIEVEMENT_AWARD_REASON_PREFIX + achievementID, false);
    // The SDK has already written that it was paid.
    PlayerState::UpdateServer();
    // Comes after the rewards are booked, and also when the quest had none.
    PlayerChange::Raise(AchievementCompleteEvent, achievementID);
}
