/*
 * Records purchases in the player state. Each bundle has one record with its count and the time of
 * its last purchase, written together and read back through StateKey with the field's name.
 */
#include "app/store/player_purchases.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"
#include "core/util/numbers.h"
#include "core/util/time.h"
#include "gs/data/data.h"

namespace PlayerState {

// Rests on a lifetime counter, whereas HasPaid rests on the time that paid() stores, so the two
// can differ.
bool IsPayer() { return GetInt(GameConst::PLAYER_LIFETIME_PAID_HARD_CURRENCY) > 0; }
void paid() { SetValue(GameConst::PLAYER_HAS_PAID, CGUtil::GetUTCSeconds()); }
bool HasPaid() { return GetLong(GameConst::PLAYER_HAS_PAID) > 0; }

void IncrementPurchaseCount(std::string_view bundleId) {
    int count = CGUtil::Sum(GetBundlePurchaseCount(bundleId), 1);
    SetValue(StateKey(GameConst::PLAYER_PURCHASED_BUNDLE_COUNT, bundleId),
             gs::data::Data::Obj("count", count, "last_ts", CGUtil::GetUTCSeconds()));
}
int GetBundlePurchaseCount(std::string_view bundleId) {
    return GetInt(StateKey(GameConst::PLAYER_PURCHASED_BUNDLE_COUNT, bundleId, "count"));
}
std::int64_t GetBundleLastPurchaseTimestamp(std::string_view bundleId) {
    return GetLong(StateKey(GameConst::PLAYER_PURCHASED_BUNDLE_COUNT, bundleId, "last_ts"));
}

void SetHighestBundlePurchased(int bundleNumber) {
    // With 5 stored, a 3 leaves the 5. The getter's floor of 1 means that nothing below 1 is
    // stored.
    SetValue(GameConst::PLAYER_HIGHEST_BUNDLE_PURCHASED, std::max(bundleNumber, GetHighestBundlePurchased()));
}
int GetHighestBundlePurchased() { return std::max(1, GetInt(GameConst::PLAYER_HIGHEST_BUNDLE_PURCHASED)); }
}
