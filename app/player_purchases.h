#pragma once
#include <cstdint>
#include <string_view>

// What the player has bought so far.
namespace PlayerState {
bool IsPayer();
void paid(); // just now
bool HasPaid();

void IncrementPurchaseCount(std::string_view bundleId);
int GetBundlePurchaseCount(std::string_view bundleId);
std::int64_t GetBundleLastPurchaseTimestamp(std::string_view bundleId); // in seconds since 1970

void SetHighestBundlePurchased(int bundleNumber); // it never goes down
int GetHighestBundlePurchased();                  // from 1
}
