#pragma once
#include "app/store/contextual_bundle_offer.h"

// The section "StoreDailyGift" of the game's configuration: the gift that waits in the store, another one each day.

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
