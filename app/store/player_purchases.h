#pragma once
#include <cstdint>
#include <string_view>

// What the player has bought so far.
namespace PlayerState {
bool IsPayer();

// The player has paid just now.
void paid();

bool HasPaid();

void IncrementPurchaseCount(std::string_view bundleId);
int GetBundlePurchaseCount(std::string_view bundleId);

// In seconds since 1970.
std::int64_t GetBundleLastPurchaseTimestamp(std::string_view bundleId);

// The highest number never goes down.
void SetHighestBundlePurchased(int bundleNumber);

// Counted from 1.
int GetHighestBundlePurchased();
}
