/*
 * Keeps the two coin pools in the player's state, and their sum under a third key. Consume writes
 * through Set, so the sum and the CoinsChanged event follow each change. Balances should be
 * changed by Set alone.
 */
#include "app/store/coin_currency.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/util/numbers.h"

const char* CoinCurrency::GetKey(bool isPurchased) {
    return isPurchased ? "inventory.p_inventory.coins" : "inventory.f_inventory.coins";
}
int CoinCurrency::Get(bool isPurchased) { return PlayerState::GetInt(GetKey(isPurchased)); }

void CoinCurrency::Set(bool isPurchased, int balance) {
    PlayerState::SetValue(GetKey(isPurchased), balance);
    // The pool is written first, because the sum reads both pools back.
    PlayerState::SetValue(GameConst::PLAYER_COIN_HARD_CURRENCY, CGUtil::Sum(Get(true), Get(false)));
    PlayerChange::Raise(GlobalEvent->CoinsChanged);
}

int CoinCurrency::Consume(bool isPurchased, int desiredConsumption) {
    if (desiredConsumption < 0) return 0;
    int balance = Get(isPurchased);
    if (balance < 1) return desiredConsumption;
    // From a balance of 30, a wish for 50 takes 30 and returns 20, which the caller can seek in
    // the other pool.
    int taken = std::min(balance, desiredConsumption);
    Set(isPurchased, balance - taken);
    return desiredConsumption - taken;
}
