/*
 * Counts boosters in the player's state under keys made from their names, and manages time windows
 * in which an item is unlimited. Adding and consuming change the stored count first and then raise
 * the matching event. A window consists of three stored times, in UTC seconds: start, end and last
 * use. What was used or reminded of is held apart from this in memory, in sets that
 * ResetPregameUsage empties.
 */
#include "app/store/inventory_boosters.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/util/numbers.h"
#include "core/util/time.h"
#include "engine/base/text.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include <set>

namespace {

// Lives in memory only and isn't written to the player's state.
struct PregameUsage {
    std::set<PregameItemType> used, unlimitedUsed, reminded;
};
constinit engine::Global<PregameUsage> usage;
// Types that IsKept refuses are dropped silently, so the usage getters say false for them even
// after a use.
void Remember(std::set<PregameItemType>& items, PregameItemType type) {
    if (InventoryManager::IsKept(type)) items.insert(type);
}

void Warn(std::string_view text) { Log::Warning("InventoryManager", text); }

// The stored key contains the enum value's name in lower case. Renaming a value would cut players
// off from what they own.
template <class E> std::string KeyOf(E type) {
    return StateKey(GameConst::PLAYER_INVENTORY, engine::ToLower(engine::NameOf(type)));
}

template <class E> void Add(E type, int amount, OzmEvent<E>& changed) {
    // Zero and negative amounts end here, before the state is touched or an event is raised, so
    // adding can't be used to take something away.
    if (amount < 1) return Warn("Trying to add a non-positive number of boosters, ignored.");
    PlayerState::IncrementInt(KeyOf(type), amount);
    PlayerChange::Raise(changed, type);
}
// Only checks and warns. The callers do the subtraction, and must leave when this is false, or the
// count would fall below 0.
template <class E> bool CanConsume(E type) {
    bool can = PlayerState::GetInt(KeyOf(type)) >= 1;
    if (!can) Warn("Cannot consume more powerups than you have.");
    return can;
}

int LifetimeSum(const char* what) {
    // Added up in 64 bits, so that large counters can't overflow on the way.
    std::int64_t sum = 0;
    // Relies on the values of BoosterType running from 0 without gaps, since each index is cast to
    // a type.
    for (int i = 0; i < engine::EnumCount(NamesOf(BoosterType())); i++)
        sum += PlayerState::GetInt(InventoryManager::LifetimeKey(engine::NameOf(BoosterType(i)), what));
    return CGUtil::Sum(sum, 0);
}

std::string ItemOf(PregameItemType type) { return std::string(engine::NameOf(type)); }
// The suffix is joined to the lower-case item name without a dot, which keeps these keys apart
// from the plain count of the same item. The part for the time follows after a dot.
std::string UnlimitedKey(std::string_view itemId, std::string_view what) {
    return StateKey(GameConst::PLAYER_INVENTORY, engine::ToLower(itemId) + GameConst::UNLIMITED, what);
}
// The three times are written together, so that no window keeps a value of an earlier one.
void SetWindow(std::string_view itemId, std::int64_t start, std::int64_t end, std::int64_t lastUsed) {
    PlayerState::SetValue(UnlimitedKey(itemId, GameConst::START_TS), start);
    PlayerState::SetValue(UnlimitedKey(itemId, GameConst::END_TS), end);
    PlayerState::SetValue(UnlimitedKey(itemId, GameConst::LAST_USED_TS), lastUsed);
}
}

namespace InventoryManager {

int GetPowerups(BoosterType type) { return PlayerState::GetInt(KeyOf(type)); }
void AddPowerups(BoosterType type, int amount) { Add(type, amount, GlobalEvent->BoosterChanged); }
void ConsumePowerup(BoosterType type) {
    if (!CanConsume(type)) return;
    PlayerState::IncrementInt(KeyOf(type), -1);
    // The type is captured by value, so the call doesn't depend on this function still running.
    PlayerChange::Tell([type] { ServiceManager::Analytics().GamePowerup(type); });
    PlayerChange::Raise(GlobalEvent->BoosterChanged, type);
}

int GetPregameBoosters(PregameItemType type) { return PlayerState::GetInt(KeyOf(type)); }
void AddPregameBooster(PregameItemType type, int amount) { Add(type, amount, GlobalEvent->PregameBoostersChanged); }
void ConsumePregameBooster(PregameItemType type) {
    if (!CanConsume(type)) return;
    // The use is noted only after the check, so a failed attempt leaves neither a usage mark nor a
    // lifetime count.
    Remember(usage->used, type);
    PlayerState::IncrementInt(LifetimeKey(engine::NameOf(type), GameConst::PLAYER_LIFETIME_BOOSTERS_USED), 1);
    PlayerState::IncrementInt(KeyOf(type), -1);
    PlayerChange::Tell([type] { ServiceManager::Analytics().PregameBooster(type); });
    PlayerChange::Raise(GlobalEvent->PregameBoostersChanged, type);
}

void AddUnlimitedPregameBooster(PregameItemType type, int durationInMinutes) {
    // Minutes become seconds here. The cast stands before the multiplication, which is therefore
    // done in 64 bits.
    AddUnlimitedItem(ItemOf(type), std::int64_t(durationInMinutes) * 60);
}
bool GetUnlimitedPregameBooster(PregameItemType type) { return GetUnlimitedItem(ItemOf(type)); }
std::int64_t GetTimeLeftForUnlimitedPregameBooster(PregameItemType type) {
    return GetTimeLeftForUnlimitedItem(ItemOf(type));
}
// Takes nothing from the plain count and leaves the end of the window alone. Only the time of the
// last use moves.
void UseUnlimitedPregameBooster(PregameItemType type) {
    UseUnlimitedItem(ItemOf(type));
    Remember(usage->unlimitedUsed, type);
    PlayerChange::Tell([type] { ServiceManager::Analytics().PregameBooster(type); });
}

void AddUnlimitedItem(std::string_view itemId, std::int64_t duration) {
    std::int64_t now = CGUtil::GetUTCSeconds();
    std::int64_t end = PlayerState::GetLong(UnlimitedKey(itemId, GameConst::END_TS));
    // A running window is extended and an expired one begins afresh. At time 1000, with an end at
    // 1600, a duration of 900 leads to 2500; with an old end at 400 it leads to 1900.
    SetWindow(itemId, now, std::max(now, end) + duration, now);
}
// Asking can change the state: a window that has ended, or whose last use lies in the future, is
// set to zeros.
bool GetUnlimitedItem(std::string_view itemId) {
    std::int64_t now = CGUtil::GetUTCSeconds();
    std::int64_t lastUsed = PlayerState::GetLong(UnlimitedKey(itemId, GameConst::LAST_USED_TS));
    // The last use can lie ahead of now only if the clock has gone backwards. The window is then
    // given up, since its end can't be measured by that clock any more.
    bool wasSetBack = now < lastUsed;
    if (wasSetBack || now >= PlayerState::GetLong(UnlimitedKey(itemId, GameConst::END_TS))) {
        RemoveUnlimitedItem(itemId);
        return false;
    }
    // Within the second of the last use the answer is false. As adding also sets the last use, a
    // window added at 1000 is usable from 1001 on.
    return now >= PlayerState::GetLong(UnlimitedKey(itemId, GameConst::START_TS)) && now > lastUsed;
}
std::int64_t GetTimeLeftForUnlimitedItem(std::string_view itemId) {
    // Never negative: an expired or absent window gives 0. Unlike GetUnlimitedItem, this neither
    // clears anything nor looks at the last use.
    return std::max<std::int64_t>(0, PlayerState::GetLong(UnlimitedKey(itemId, GameConst::END_TS)) -
                                         CGUtil::GetUTCSeconds());
}
void UseUnlimitedItem(std::string_view itemId) {
    PlayerState::SetValue(UnlimitedKey(itemId, GameConst::LAST_USED_TS), CGUtil::GetUTCSeconds());
}
// Zeros stand for no window: an end of 0 is always in the past.
void RemoveUnlimitedItem(std::string_view itemId) { SetWindow(itemId, 0, 0, 0); }

// Forgets uses, unlimited uses and reminders together. Counts and windows in the player's state
// stay.
void ResetPregameUsage() { *usage = {}; }
bool GetPregameUsage(PregameItemType type) { return usage->used.contains(type); }
bool GetUnlimitedPregameUsage(PregameItemType type) { return usage->unlimitedUsed.contains(type); }
void SetPregameBoosterReminder(PregameItemType type) { Remember(usage->reminded, type); }
bool GetPregameBoosterReminder(PregameItemType type) { return usage->reminded.contains(type); }

int GetLifetimeBoostersUsed() { return LifetimeSum(GameConst::PLAYER_LIFETIME_BOOSTERS_USED); }
int GetLifetimeBoostersReceived() { return LifetimeSum(GameConst::PLAYER_LIFETIME_BOOSTERS_BONUS); }
int GetLifetimeBoostersPurchased() { return LifetimeSum(GameConst::PLAYER_LIFETIME_BOOSTERS_PURCHASED); }
// The type is put in lower case here, so callers may pass a name as the enum spells it. Writers
// and LifetimeSum both build their keys with this function and so agree on them.
std::string LifetimeKey(std::string_view type, const char* what) {
    return StateKey(GameConst::PLAYER_LIFETIME_BOOSTERS_PREFIX, engine::ToLower(type), what);
}
}
