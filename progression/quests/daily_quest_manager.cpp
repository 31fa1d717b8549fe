#include "progression/quests/daily_quest_manager.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "app/player/device/device_mail.h"
#include "app/player/device/device_state.h"
#include "app/player/mail.h"
#include "app/player/player_state.h"
#include "app/player/player_timers.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "core/util/time.h"
#include "engine/base/text.h"
#include "gs/data/convert.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "progression/journal/quest_menu.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include <map>

using gs::data::Data, gs::data::Dictionary, gs::data::Value;

static const DefaultService<IDailyQuestManager, DailyQuestManager> usual;

constexpr auto QUESTS = "daily_quests.quests";
constexpr auto LOGIN_TS = "daily_quests.login_ts";

// On the device: what was finished and unclaimed when the present day began, by kind.
constexpr auto MAILED = "daily_quests_mailed";

static bool IsEnabled() {
    auto& config = GameConfig::instance().DailyQuests;
    return config && config->Enabled;
}

void DailyQuestManager::Init() {
    PlayerState::PlayerStateChanged().Register(this, &DailyQuestManager::onStateChanged);
    ServiceManager::QuboClient().InitService(this, [this] { Begin(); });
}

// What another device of the player did comes after the start. Any other answer ends no day: that waits for the world.
void DailyQuestManager::onStateChanged() {
    auto stored = PlayerState::GetValue(QUESTS).AsDictionary();
    if (!stored || Data::GetDelta(stored, ToObject()).Count()) Begin();
}

// Neither does a level lose its goals on the way, nor the open journal what can be claimed there.
void DailyQuestManager::onTick() {
    bool isClaiming = GameManager->State() == GameState::ADVENTURE && HasUnclaimedQuests();
    if (IsEnabled() && PlayerState::IsNewDay(LOGIN_TS) && !isClaiming && ServiceManager::WorldTouch().CanDayBegin())
        Begin();
}

bool DailyQuestManager::IsOfToday(const QuestTracker& quest) const {
    return !PlayerState::IsNewDay(LOGIN_TS) &&
           std::ranges::any_of(_questTrackers, [&](auto& tracker) { return tracker.get() == &quest; });
}

void DailyQuestManager::announce(const std::string& questName) const {
    auto done = std::ranges::find(_questTrackers, questName, [](auto& tracker) { return tracker->Quest().Name; });
    if (done != _questTrackers.end())
        QuestPopupController::Show((*done)->GetDescription(), (*done)->Quest().IconName, *done);
}

void DailyQuestManager::Begin() {
    clearQuests();
    GlobalEvent->DailyQuestCompletedEvent.Register(this, &DailyQuestManager::announce);
    GlobalEvent->Tick.Register(this, &DailyQuestManager::onTick);
    if (!IsEnabled()) return;
    bool isNew = PlayerState::IsNewDay(LOGIN_TS);
    PlayerState::NoteDay(LOGIN_TS);
    loadQuests();
    if (isNew || _questTrackers.empty()) selectQuests(true);
    _numQuests = getNumQuests();
    GlobalEvent->PlayerMaxLevelChanged.Register(this, &DailyQuestManager::handleLevelChanged);
}

int DailyQuestManager::getNumQuests() const {
    int allowed = 0, level = PlayerState::CurrentLevel();
    for (auto& size : GameConfig::instance().DailyQuests->QuestSizeConfig)
        if (size.Level <= level) allowed = size.NumQuests;
    return allowed;
}

std::vector<DailyQuest> DailyQuestManager::GetDefinedQuests() {
    std::vector<DailyQuest> defined;
    if (auto& config = GameConfig::instance().DailyQuests)
        std::ranges::copy_if(config->Quests, std::back_inserter(defined),
                             [](auto& quest) { return quest.Frequency != DailyQuest::QuestFrequency::OFF; });
    return defined;
}

std::shared_ptr<QuestTracker> DailyQuestManager::GetQuestTrackerByType(DailyQuest::QuestType type) const {
    auto found = std::ranges::find(_questTrackers, type, [](auto& tracker) { return tracker->Quest().Type; });
    return found == _questTrackers.end() ? nullptr : *found;
}

void DailyQuestManager::selectQuests(bool clearCurrent) {
    if (clearCurrent) {
        addRewardToMail();
        clearQuests();
        PlayerState::Remove(QUESTS);
    }
    auto defined = GetDefinedQuests();
    defined.resize(std::min(defined.size(), std::size_t(std::max(getNumQuests(), 0))));
    DailyQuest* all = nullptr;
    for (auto& quest : defined) {
        if (GetQuestTrackerByType(quest.Type)) continue;
        if (quest.Type == DailyQuest::QuestType::COMPLETE_ALL_QUESTS) {
            all = &quest;
            continue;
        }
        auto tracker = QuestTracker::Create(quest, 0, true);
        if (tracker && tracker->IsUnlocked())
            _questTrackers.push_back(tracker);
        else if (tracker)
            tracker->Shutdown();
    }
    // Comes last, since it asks for as many as there are. Some of them may be done.
    if (all && !_questTrackers.empty()) {
        all->Criteria = {.Quantity = int(_questTrackers.size())};
        auto done = std::ranges::count_if(_questTrackers, [](auto& tracker) { return tracker->IsComplete(); });
        _questTrackers.push_back(QuestTracker::Create(*all, int(done), true));
    }
    saveQuests();
}

// The list may have changed since, and begin with another quest of that type. What an older version stored has no name:
// the usual quest of a type is the last one.
static DailyQuest* FindStored(std::vector<DailyQuest>& defined, std::string_view id, const Dictionary& progress) {
    auto name = gs::data::TryConvert<std::string>(Data::Opt<Value>(progress, "n"));
    DailyQuest* found = nullptr;
    for (auto& quest : defined) {
        if (quest.GetQuestId() != id) continue;
        found = &quest;
        if (quest.Name == name) break;
    }
    return found;
}

void DailyQuestManager::loadQuests() {
    auto stored = Data::Clone(PlayerState::GetValue(QUESTS)).AsDictionary();
    if (!stored) return;
    auto defined = GetDefinedQuests();
    for (auto [id, value] : stored) {
        auto progress = value.AsDictionary();
        auto* quest = progress ? FindStored(defined, id, progress) : nullptr;
        if (!quest) continue;
        // A value of another type costs only itself, not all goals of this day and those that follow.
        if (auto criteria = Data::Opt<Value>(progress, "c").AsDictionary()) quest->Criteria.FromObject(criteria);
        int counted = gs::data::TryConvert<int>(Data::Opt<Value>(progress, "p")).value_or(0);
        if (auto tracker = QuestTracker::Create(*quest, counted, false)) _questTrackers.push_back(tracker);
    }
}

Dictionary DailyQuestManager::ToObject() const {
    auto stored = Dictionary::New();
    for (auto& tracker : _questTrackers) {
        auto& quest = tracker->Quest();
        stored.Set(quest.GetQuestId(),
                   Data::Obj("n", quest.Name, "p", tracker->IsCollected() ? -1 : tracker->Progress(), "c",
                             quest.Criteria.ToObject()));
    }
    return stored;
}
void DailyQuestManager::saveQuests() const { PlayerState::SetValue(QUESTS, ToObject()); }

void DailyQuestManager::clearQuests() {
    for (auto& tracker : _questTrackers) tracker->Shutdown();
    _questTrackers.clear();
}

static bool IsUnclaimed(const std::shared_ptr<QuestTracker>& tracker) {
    return tracker->IsComplete() && !tracker->IsCollected();
}
bool DailyQuestManager::HasUnclaimedQuests() const { return std::ranges::any_of(_questTrackers, IsUnclaimed); }

// An older state of another device may come on the same day, which then ends the day before once more. So the device notes
// what has come for it.
void DailyQuestManager::addRewardToMail() const {
    std::string day = ServiceManager::QuboClient().SocialId() + ":" + std::to_string(PlayerState::GetLong(LOGIN_TS));
    auto given = Data::Clone(DeviceState::GetValue(MAILED)).AsDictionary();
    if (!given || !Data::ValuesEqual(Data::Opt<Value>(given, "day"), day)) given = Data::Obj("day", day);
    std::map<std::string, int> unclaimed;
    for (auto& tracker : _questTrackers)
        if (IsUnclaimed(tracker))
            for (auto& reward : RedeemableItem::Create(tracker->Quest().Rewards))
                unclaimed[reward->Type()] += reward->Amount();
    for (auto& [type, amount] : unclaimed) {
        auto* before = given.Find(type);
        int more = amount - (before ? gs::data::TryConvert<int>(*before).value_or(0) : 0);
        if (more < 1) continue;
        DeviceState::AddRewardsToMail(MailCategory::DailyQuestUnclaimed, {RedeemableItem::Create(type, more)});
        given.Set(type, amount);
    }
    if (!unclaimed.empty()) DeviceState::SetValue(MAILED, given);
    // The older state knows these letters as they were, and the next start would believe it.
    for (auto& stored : DeviceState::GetAllMail())
        if (auto mail = Mail::FromObject(stored); mail.Category == MailCategory::DailyQuestUnclaimed)
            DeviceState::AddMail(mail.MailId, mail);
}

std::string DailyQuestManager::DEBUG_PrintState() const {
    return gs::data::JSON::Stringify(PlayerState::GetValue("daily_quests"));
}

void DailyQuestManager::handleLevelChanged() {
    int allowed = IsEnabled() ? getNumQuests() : 0;
    if (allowed <= _numQuests) return;
    _numQuests = allowed;
    selectQuests(false);
}

std::string DailyQuestManager::GetTimeLeft() const {
    return CGUtil::GetTimerString(double(PlayerState::DayTimeLeft(LOGIN_TS)));
}
