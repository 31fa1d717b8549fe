/*
 * Keeps the window, the flags and the finds of a live event, and carries them over restarts in one
 * dictionary of the player's state. Init has to come first: it sets the window and decides whether
 * the stored record belongs to the configured run. TimeLeft feeds IsOpen, which feeds IsActive,
 * and all three follow from that window. Saving writes the whole record, so whatever
 * ToPersistedObject adds needs its counterpart in LoadPersistedData.
 */
#include "events/social_event.h"
#include "app/player/player_state.h"
#include "app/store/player_rewards.h"
#include "core/log/log.h"
#include "core/util/time.h"
#include "engine/base/registry.h"
#include "gs/data/data.h"
#include "gs/data/date_text.h"
#include "services/time_manager.h"

// Some tools write milliseconds.
static std::int64_t InSeconds(std::int64_t time) { return time > CGUtil::MAX_TIME_IN_SECONDS ? time / 1000 : time; }

void SocialEvent::SetWindow(std::int64_t start, std::int64_t duration) {
    _startTime = InSeconds(start);
    _endTime = _startTime + duration;
}

void SocialEvent::Init() {
    std::int64_t configured = InSeconds(_config._startTime);
    SetWindow(_config._usesLocalTime ? CGUtil::GetLocalTimeFromUTC(configured) : configured, _config._duration);

    // The clocks change, and players travel: a run is told by what the configuration says, not by when it begins here.
    // All events of a kind share a record. It belongs to the last one that has begun.
    auto key = _eventDataTag() + ".ConfiguredStart";
    // INT64_MIN stands for no record, so a first run counts as new. With 1000 stored and 2000
    // configured, the record is replaced once the window of 2000 has begun; until then Init
    // returns below and leaves it alone.
    auto known = PlayerState::HasValue(key) ? PlayerState::GetLong(key) : INT64_MIN;
    bool runs = TimeLeft() > 0;
    if (known == configured || (known > configured && runs)) return LoadPersistedData();
    if (!runs) return;
    Log::Debug(this, "New {0}!", Name());
    // What the event remembers may come from another state of the player.
    PlayerState::Remove(_eventDataTag());
    // With the record gone this clears what the members held. Saving first would store the flags
    // of the earlier run under the new start.
    LoadPersistedData();
    savePersistedData();
}

void SocialEvent::Refresh() {
    // During the feast the record holds what the level has brought, and reading that would count it twice.
    auto record = PlayerState::GetValue(_eventDataTag()).AsDictionary();
    if (!record || gs::data::Data::GetDelta(record, ToPersistedObject()).Count()) Init();
}

bool SocialEvent::IsOpen() const {
    return TimeLeft() > 0 && PlayerState::MaxLevelCompleted() >= MinLevel() && !IsComplete();
}
bool SocialEvent::IsActive() const { return IsOpen() && TimeManager::IsSyncedNow(); }

std::int64_t SocialEvent::TimeLeft() const {
    std::int64_t now = CGUtil::GetUTCSeconds();
    // The start belongs to the window, the end doesn't: with a start of 100 and a duration of 50
    // the answer is 50 at 100, 1 at 149 and 0 at 150.
    return _startTime <= now && now < _endTime ? _endTime - now : 0;
}
std::int64_t SocialEvent::TimeToStart() const {
    return std::max<std::int64_t>(_startTime - CGUtil::GetUTCSeconds(), 0);
}

void SocialEvent::PrintEventStatus() const {
    auto shown = [](std::int64_t time) {
        std::string text;
        gs::data::AppendDate(text, CGUtil::LocalFromTimeStamp(time * 1000));
        return text;
    };
    Log::Debug(this, "{0} is {1} and runs from {2} to {3}", Name(), IsActive() ? "ON" : "OFF", shown(_startTime),
               shown(_endTime));
}

// ---------------------------------------------------------------------- What it remembers

std::string SocialEvent::_eventDataTag() const {
    // typeid sees the class of the actual object, so each subclass has a record of its own.
    return "main.events." + std::string(engine::ClassName(typeid(*this))) + "_data";
}
void SocialEvent::savePersistedData() const { PlayerState::SetValue(_eventDataTag(), ToPersistedObject()); }

gs::data::Dictionary SocialEvent::ToPersistedObject() const {
    return gs::data::Data::Obj("Start", _startTime, "ConfiguredStart", InSeconds(_config._startTime), "Intro",
                               _seenIntroDialog, "Rewards", _rewardsReceived, "Kept", _kept);
}
// The number replaces the earlier one and isn't added to it, so the caller passes the whole
// amount.
void SocialEvent::Keep(int finds) {
    _kept = finds;
    PlayerState::SetValueNow(_eventDataTag(), ToPersistedObject());
}
void SocialEvent::LoadPersistedData() {
    _seenIntroDialog = PlayerState::GetBool(_eventDataTag() + ".Intro");
    _rewardsReceived = PlayerState::GetBool(_eventDataTag() + ".Rewards");
    _kept = PlayerState::GetInt(_eventDataTag() + ".Kept");
}

// False changes just the member; it reaches the record with the next save.
void SocialEvent::SetIntroSeen(bool seen) {
    _seenIntroDialog = seen;
    if (seen) savePersistedData();
}
void SocialEvent::SetRewardsReceived(bool received) {
    _rewardsReceived = received;
    if (received) savePersistedData();
}

void SocialEvent::GiveRewards(const std::vector<Reward>& rewards) const {
    for (auto& reward : rewards)
        if (reward) PlayerState::AddGameBonus(reward, engine::ClassName(typeid(*this)), false);
}

std::string SocialEvent::GoalNameFromBlockName(std::string_view blockName) {
    static constexpr std::pair<std::string_view, std::string_view> goals[] = {{"row_breaker", "line_breaker"},
                                                                              {"column_breaker", "line_breaker"},
                                                                              {"x_breaker", "x_breaker"},
                                                                              {"bomb_breaker", "bomb_breaker"},
                                                                              {"rocket", "rocket"},
                                                                              {"shoe", "shoe"},
                                                                              {"cocoon_0", "cocoon"},
                                                                              {"metal_rock_0", "metal_rock"},
                                                                              {"rocks_0", "rocks"}};
    // The first part found in the name wins. A name with row_breaker in it gives line_breaker,
    // while cocoon_1 holds none of the parts and comes back as it is.
    for (auto& [part, goal] : goals)
        if (blockName.find(part) != blockName.npos) return std::string(goal);
    return std::string(blockName);
}
