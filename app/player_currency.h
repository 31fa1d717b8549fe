#pragma once
#include "core/item_kinds.h"

// What the player pays with: coins and leaves. Amounts below 1 are refused, and all balances stop at the largest number.
namespace PlayerState {
int GetCurrencyByType(ResourceType type); // other types have no balance: a warning and 0
int GetCoinCurrency();
int GetLeavesBalance();
void ConsumeByType(ResourceType type, int amount); // all of it or, with a warning, nothing. Coins that were bought go first
void AddCoinCurrency(int amountToAdd, bool isPurchased);
void AddLeaves(int amountToAdd);

int LifetimeLeaves(); // ever won, and ever spent
int LifetimeUsedLeaves();

// For developers
void DebugClearCoinCurrency();
void DebugClearLeaves();
void DebugClearPreGameBoosters();
}
