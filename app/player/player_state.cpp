/*
 * Reads and writes one tree that the client owns and that State() fetches anew for each call.
 * Values are written through onChangeSetValue, which drops what is already there and then either
 * uploads at once or leaves a request. CheckServerUpdate serves that request when enough time has
 * passed since the last upload. The level functions at the end lean on each other: CurrentLevel
 * falls back on MaxLevelCompleted, and that on VersionedProgress.
 */
#include "app/player/player_state.h"
#include "app/player/device/device_mail.h"
#include "app/player/player_change.h"
#include "app/player/state_key.h"
#include "core/constants/limits.h"
#include "core/constants/state_keys.h"
#include "core/util/numbers.h"
#include "core/util/time.h"
#include "engine/base/clock.h"
#include "gs/data/data.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include <cmath>

using gs::data::Data, gs::data::Dictionary, gs::data::Value;

namespace {

// Seconds between two uploads.
constexpr float normalUpdateFrequency = 1, slowUpdateFrequency = 6;
// How many levels the progress stays below the largest number.
constexpr int safetyZone = 100;
constexpr int displayVersion = 3;

struct Updates {
    OzmEvent<> playerStateChanged;
    // Set by writes and removals that can wait, and cleared by UpdateServer. Several changes
    // between two uploads thus share one.
    bool serverUpdateRequest = false;
    // In real time.
    double lastServerUpdate = 0;
    float serverUpdateFrequency = normalUpdateFrequency;
};
constinit engine::Global<Updates> updates;

Dictionary State() { return ServiceManager::QuboClient().State(); }

// A missing or null value gives the default silently; one that doesn't convert gives it with a
// warning, so a bad value in the state can't stop the caller.
template <class T> T Number(std::string_view key, T otherwise) {
    Value value = PlayerState::GetValue(key);
    if (value.IsNull()) return otherwise;
    try {
        return gs::data::Convert(value, gs::data::TypeOf<T>).template As<T>();
    } catch (const gs::Error& failure) {
        Log::Warning("PlayerState", failure.what());
        return otherwise;
    }
}

// The ids of all installations that have used this state, each with a colon behind it.
void CheckClientId() {
    auto& client = ServiceManager::QuboClient();
    std::string id = client.ClientId();
    std::string ids = PlayerState::GetString(GameConst::CLIENT_IDS);
    // The colon behind each id is also what gets counted: "a:" and a new id "b" make "a:b:", which
    // has two colons, so the device count is 2. An id that is already listed is neither written
    // nor counted again.
    if (id.empty() || ids.find(id + ":") != ids.npos) return;
    ids += id + ":";
    PlayerState::SetValue(GameConst::CLIENT_IDS, ids);
    client.SetIdentifier(ClientRecordType::deviceCount, std::to_string(std::count(ids.begin(), ids.end(), ':')));
}

// The new state may lack this installation's id, so it is checked again after the listeners have
// run.
void OnStateChanged() {
    PlayerChange::Raise(updates->playerStateChanged);
    CheckClientId();
}

std::string ProgressKey() { return StateKey(GameConst::PLAYER_VERSION_PROGRESS, GameConst::PROGRESS_VERSION); }
}

namespace PlayerState {

bool HasState() { return bool(State()); }
bool HasValue(std::string_view key) { return !GetValue(key).IsNull(); }

// Most keys are plain names with dots between them. They are read many times a second, so that costs no memory.
Value GetValue(std::string_view key) {
    Dictionary branch = State();
    if (!branch) return {};
    // Brackets and backslashes need the full path reader; the loop below knows only dots.
    if (key.find_first_of("[\\") != key.npos) return Data::Opt<Value>(branch, key);
    for (;;) {
        auto dot = key.find('.');
        // For "main.first_launch" the first pass finds "main" and goes down into it. The second
        // has no dot left, so substr takes the whole rest, and what it finds is the result. A
        // missing part, or one on the way that is no map, gives null.
        const Value* value = branch.Find(key.substr(0, dot));
        if (!value || dot == key.npos) return value ? *value : Value();
        branch = value->AsDictionary();
        if (!branch) return {};
        key.remove_prefix(dot + 1);
    }
}

int GetInt(std::string_view key, int fallback) { return Number<std::int32_t>(key, fallback); }
float GetFloat(std::string_view key) { return Number<float>(key, 0); }
std::int64_t GetLong(std::string_view key) { return Number<std::int64_t>(key, 0); }
std::string GetString(std::string_view key) {
    Value value = GetValue(key);
    return value.IsText() ? std::string(value.Text()) : std::string();
}
bool GetBool(std::string_view key, bool defaultValue) {
    Value value = GetValue(key);
    return value.Is<bool>() ? value.As<bool>() : defaultValue;
}
gs::data::DateTime GetTime(std::string_view key) { return CGUtil::ParseDateTime(GetString(key)); }

bool IsSame(const Value& stored, const Value& value) {
    // The types are compared first, so the same number in another width counts as a change and is
    // written.
    if (&stored.GetType() != &value.GetType()) return false;
    return stored.IsSame(value) || Data::ValuesEqual(stored, value);
}
bool onChangeSetValue(std::string_view key, Value value, bool updateServer) {
    Dictionary state = State();
    // This comes before the write, while the old value can still be compared. False stands both
    // for no state and for no change.
    if (!state || IsSame(GetValue(key), value)) return false;
    Data::Set(state, key, std::move(value));
    if (updateServer)
        UpdateServer();
    else
        updates->serverUpdateRequest = true;
    return true;
}
void SetValue(std::string_view key, Value value) { onChangeSetValue(key, std::move(value), false); }
void SetValueNow(std::string_view key, Value value) { onChangeSetValue(key, std::move(value), true); }
// A key that holds null counts as missing: it stays, and no upload is asked for.
bool Remove(std::string_view key) {
    if (!HasValue(key)) return false;
    Data::Del(State(), key);
    updates->serverUpdateRequest = true;
    return true;
}
// A missing number counts as 0. The sum is returned even when there is no state to keep it.
int IncrementInt(std::string_view key, int amount) {
    int sum = CGUtil::Sum(GetInt(key), amount);
    SetValue(key, sum);
    return sum;
}

// The interval is compared afresh at each check, so a change of pace also holds for a request that
// is already waiting.
void UseSlowUpdateFrequency(bool slow) {
    updates->serverUpdateFrequency = slow ? slowUpdateFrequency : normalUpdateFrequency;
}
void CheckServerUpdate() {
    // With an interval of 6 and the last upload at 100, a request waits at 105, since 100 isn't
    // below 99, and goes out at 107, where 100 is below 101.
    if (updates->serverUpdateRequest &&
        updates->lastServerUpdate < engine::Time->RealTime() - updates->serverUpdateFrequency)
        UpdateServer();
}
void UpdateServer() {
    ServiceManager::QuboClient().UpdateServer();
    updates->lastServerUpdate = engine::Time->RealTime();
    // Clearing the request here also covers uploads made at once, so CheckServerUpdate doesn't
    // send again until something else changes.
    updates->serverUpdateRequest = false;
}
void Flush() { ServiceManager::QuboClient().Commit(); }

void Init() {
    auto& client = ServiceManager::QuboClient();
    client.StateChangedEvent.Register(&OnStateChanged);
    CheckClientId();
    DeviceState::SettleMail();
    client.ConfigChangedEvent.Register(&CheckClientId);
    // GetInt converts, so the right number in another width stays as it is; SetValue alone would
    // rewrite it.
    if (GetInt(GameConst::PLAYER_DISPLAY_VERSION) != displayVersion)
        SetValue(GameConst::PLAYER_DISPLAY_VERSION, displayVersion);
}
OzmEvent<>& PlayerStateChanged() { return updates->playerStateChanged; }

// It ends when SetCurrentLevel first gets a level above 0, as that writes this key.
bool FirstPlay() { return !HasValue(GameConst::PLAYER_FIRST_LAUNCH); }

// Below 0 for what can't be a level.
static int StoredLevel(const char* key) {
    Value value = GetValue(key);
    // GetInt would round 12.5 to 12, so a number with a fraction is turned away here and gives -1.
    // Text is left to GetInt, which gives -1 if it doesn't convert.
    bool isWhole = value.IsNumber() && std::fmod(Number<double>(key, -1), 1.) == 0;
    return isWhole || value.IsText() ? GetInt(key, -1) : -1;
}

int CurrentLevel() {
    int level = StoredLevel(GameConst::PLAYER_CURRENT_LEVEL);
    // With nothing usable stored and 7 levels completed, this gives 8. A stored 0 is kept as a
    // level and then raised to 1.
    return std::max(level < 0 ? CGUtil::Sum(MaxLevelCompleted(), 1) : level, 1);
}
void SetCurrentLevel(int level) {
    // FirstPlay must be asked before its key is written, and a level of 0 or less leaves the first
    // play open.
    if (level > 0 && FirstPlay()) SetValue(GameConst::PLAYER_FIRST_LAUNCH, true);
    SetValue(GameConst::PLAYER_CURRENT_LEVEL, level);
}

int MaxLevelCompleted() {
    int level = StoredLevel(GameConst::PLAYER_LEVEL_COMPLETE);
    // Nothing odd takes levels away, since they stand here, too.
    if (level < 0) level = VersionedProgress();
    // The upper bound leaves room for callers that add to the result, as CheckServiceLevelProgress
    // does with to + 1.
    return std::clamp(level, 0, std::numeric_limits<int>::max() - safetyZone);
}

int VersionedProgress() { return GetInt(ProgressKey()); }
void SetVersionedProgress(int level) { SetValue(ProgressKey(), level); }

// Older versions kept the stars of each level.
void CheckServiceLevelProgress() {
    int from = VersionedProgress(), to = MaxLevelCompleted();
    bool complete = from < to;
    // With 2 and 5 this visits levels 2, 3 and 4. The &= doesn't stop at the first failure, so the
    // stars of the later levels are removed as well.
    for (int level = from; level < to; level++)
        complete &= Remove(StateKey(GameConst::PLAYER_LEVELS_PREFIX, level, "stars"));
    // Progress and current level move only if there was something to take over and each level in
    // the range had its stars.
    if (!complete) return;
    SetVersionedProgress(to);
    SetCurrentLevel(to + 1);
}
}
