/*
 * Keeps countdowns as a start tick and a duration, so the time left follows from the wall clock
 * and nothing has to run in between. Creating or continuing a timer, or removing one through the
 * calls that save, writes the whole list as one record into the player's state, and LoadTimers
 * replaces the list with that record. Timeout is separate: it isn't stored, and counts in
 * milliseconds.
 */
#include "app/game/world_timers.h"
#include "app/config/world/world_config.h"
#include "app/player/player_state.h"
#include "core/log/assert.h"
#include "core/util/json.h"
#include "core/util/time.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/base/record.h"

static constexpr std::int64_t ticksPerSecond = 10'000'000, ticksPerMillisecond = 10'000;

static std::int64_t NowInTicks() { return CGUtil::EPOCH.Ticks + engine::Time->WallTime() * ticksPerMillisecond; }

std::int64_t BaseTimer::GetEndTime() const { return startTicks + duration * ticksPerSecond; }
double BaseTimer::SecondsElapsed() const {
    // Only the top is capped. At the end the result equals the duration exactly, which is what
    // IsFinished compares with.
    return std::min(double(NowInTicks() - startTicks) / double(ticksPerSecond), double(duration));
}
int BaseTimer::TimeLeft() const {
    // The division drops the fraction: with 0.9 seconds left this is already 0, while IsFinished
    // is still false.
    return int(std::clamp<std::int64_t>((GetEndTime() - NowInTicks()) / ticksPerSecond, 0, INT32_MAX));
}

void BaseTimer::Describe(engine::Fields& fields) { ENGINE_FIELDS(owner, uid, startTicks, duration); }
void TimerList::Describe(engine::Fields& fields) { ENGINE_FIELDS(basicTimers); }

TimerList& WorldTimerManager::Timers() {
    static constinit engine::Global<TimerList> timers;
    return *timers;
}

BaseTimer* WorldTimerManager::CreateTimer(std::string_view owner, int duration) {
    auto* timer = GetTimerByOwner(owner);
    // A new entry can move the whole list, so pointers from earlier calls end here. A restarted
    // timer keeps its entry but gets another uid, because GetUID still finds the old one in the
    // list while it draws.
    if (!timer) timer = &Timers().basicTimers.emplace_back();
    *timer = {std::string(owner), GetUID(), NowInTicks(), duration};
    SaveTimers();
    return timer;
}
BaseTimer* WorldTimerManager::ContinueTimer(std::string_view owner, int duration, int secondsSinceReward) {
    auto* timer = GetTimerByOwner(owner);
    if (!timer) return nullptr;
    // The uid stays, unlike in CreateTimer. With a duration of 100 and 30 seconds since the
    // reward, 70 are left.
    timer->startTicks = NowInTicks() - secondsSinceReward * ticksPerSecond;
    timer->duration = duration;
    SaveTimers();
    return timer;
}

template <class Value> static BaseTimer* Find(Value BaseTimer::*field, const auto& wanted) {
    auto& timers = WorldTimerManager::Timers().basicTimers;
    auto found = std::ranges::find(timers, wanted, field);
    return found == timers.end() ? nullptr : &*found;
}
BaseTimer* WorldTimerManager::GetTimerByOwner(std::string_view owner) { return Find(&BaseTimer::owner, owner); }
BaseTimer* WorldTimerManager::GetTimerByUID(int uid) { return Find(&BaseTimer::uid, uid); }

int WorldTimerManager::GetUID() {
    int uid = 0;
    do {
        uid = int(engine::Chance->Bits());
    } while (GetTimerByUID(uid));
    return uid;
}

static std::string Key() { return WorldConfig::GetWorldEntry(0).Name + ".timers"; }
void WorldTimerManager::SaveTimers() { PlayerState::SetValue(Key(), engine::WriteRecord(Timers())); }
void WorldTimerManager::LoadTimers() {
    auto text = PlayerState::GetString(Key());
    if (!text.empty()) Timers() = engine::ReadRecord<TimerList>(engine::Json::Parse(text, "the timers"), "the timers");
}

void WorldTimerManager::RemoveTimer(int uid) {
    auto& timers = Timers().basicTimers;
    // The distance from the first element is the index to erase. Nothing is saved here; that is
    // left to the caller.
    if (auto* timer = GetTimerByUID(uid)) timers.erase(timers.begin() + (timer - timers.data()));
}
void WorldTimerManager::RemoveTimerAndSave(int uid) {
    if (!GetTimerByUID(uid)) return;
    RemoveTimer(uid);
    SaveTimers();
}
void WorldTimerManager::RemoveTimerAndSave(std::string_view owner) {
    if (std::erase_if(Timers().basicTimers, [owner](auto& timer) { return timer.owner == owner; })) SaveTimers();
}

void Timeout::Begin(double seconds) {
    Assert::That(!_isTimerRunning, "You should call complete before restarting the timeout.");
    _isTimerRunning = true;
    _timeToTimeout = engine::Time->WallTime() + std::int64_t(seconds * 1000);
}
bool Timeout::IsComplete() {
    // Once the wait is over the flag is dropped, so it stays over even if the clock is set back.
    if (_isTimerRunning && _timeToTimeout < engine::Time->WallTime()) _isTimerRunning = false;
    return !_isTimerRunning;
}
