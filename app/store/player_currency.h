#pragma once
#include "core/constants/item_kinds.h"

// What the player pays with: coins and leaves. Amounts below 1 are refused, and all balances stop at the largest
// number.
namespace PlayerState {
// Other types have no balance. They give a warning and 0.
int GetCurrencyByType(ResourceType type);

int GetCoinCurrency();
int GetLeavesBalance();

// Takes all of it or, with a warning, nothing. Coins that were bought go first. The event of the balance comes in any
// case, for coins also once for each kind that was taken from. So listeners read the balance and count no events.
void ConsumeByType(ResourceType type, int amount);

void AddCoinCurrency(int amountToAdd, bool isPurchased);
void AddLeaves(int amountToAdd);

// Leaves that were ever won, and ever spent.
int LifetimeLeaves();
int LifetimeUsedLeaves();

// For developers.
void DebugClearCoinCurrency();
void DebugClearLeaves();
void DebugClearPreGameBoosters();
}
