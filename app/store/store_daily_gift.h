#pragma once
#include "app/store/offers/contextual_bundle_offer.h"

// The section "StoreDailyGift" of the game's configuration.

struct DailyGiftItem : ContextualBundleItem {
    int giftID = 0;

    // Its weight among the others.
    float chanceToSelect = 0;

    void Describe(engine::Fields& fields);
};

struct StoreDailyGiftConfig {
    bool Enabled = false;
    std::vector<DailyGiftItem> PotentialGifts;
    void Describe(engine::Fields& fields);
};

// The gift that waits in the store, another one each day of the player's clock. Who shows it asks:
//     StoreDailyGift::Refresh();
//     if (!StoreDailyGift::isGiftRedeemedToday()) Show(StoreDailyGift::GetCurrentGift());
class StoreDailyGift {
public:
    // Draws a gift if a new day has begun.
    static void Refresh();

    // True once for each day.
    static bool isNewDay();

    // By weight, and never the same as before.
    static void SelectNewGift();

    // None when there is no gift, or the configuration doesn't know it any more.
    static const DailyGiftItem* GetCurrentGift();

    static bool isGiftRedeemedToday();

    // What a countdown to the next gift shows.
    static std::string GetTimeLeft();

    // Gives it to the player, once a day. False when nothing was given.
    static bool RedeemItem(const DailyGiftItem& gift);
};
