#pragma once

// The player's coins lie in two pools: bought ones, and those that were won or given. Parts of the game ask
// app/store/player_currency.h, which knows both.
class CoinCurrency {
public:
    static constexpr auto PURCHASED_PREFIX = "p_";
    static constexpr auto FREE_PREFIX = "f_";

    static const char* GetKey(bool isPurchased);
    static int Get(bool isPurchased);
    static void Set(bool isPurchased, int balance);

    // Tells how many of the coins this pool doesn't hold. Nobody gains by a negative number.
    static int Consume(bool isPurchased, int desiredConsumption);
};
