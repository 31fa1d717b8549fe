#pragma once
#include <cstdint>
#include <string_view>

// What the player has bought so far.
namespace PlayerState {
bool IsPayer();
// just now
void paid();
bool HasPaid();

void IncrementPurchaseCount(std::string_view bundleId);
int GetBundlePurchaseCount(std::string_view bundleId);
// in seconds since 1970
std::int64_t GetBundleLastPurchaseTimestamp(std::string_view bundleId);

// it never goes down
void SetHighestBundlePurchased(int bundleNumber);
// from 1
int GetHighestBundlePurchased();
}
