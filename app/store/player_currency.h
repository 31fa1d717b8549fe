#pragma once
#include "core/constants/item_kinds.h"

// What the player pays with: coins and leaves. Amounts below 1 are refused, and all balances stop at the largest
// number.
namespace PlayerState {
// other types have no balance: a warning and 0
int GetCurrencyByType(ResourceType type);
int GetCoinCurrency();
int GetLeavesBalance();
// all of it or, with a warning, nothing. Coins that were bought go first
void ConsumeByType(ResourceType type, int amount);
void AddCoinCurrency(int amountToAdd, bool isPurchased);
void AddLeaves(int amountToAdd);

// ever won, and ever spent
int LifetimeLeaves();
int LifetimeUsedLeaves();

// For developers
void DebugClearCoinCurrency();
void DebugClearLeaves();
void DebugClearPreGameBoosters();
}
