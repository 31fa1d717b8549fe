#include "app/store/store_daily_gift.h"

void DailyGiftItem::Describe(engine::Fields& fields) {
    ContextualBundleItem::Describe(fields);
    fields("giftID", giftID);
    fields("chanceToSelect", chanceToSelect);
}
void StoreDailyGiftConfig::Describe(engine::Fields& fields) {
    fields("Enabled", Enabled);
    fields("PotentialGifts", PotentialGifts);
}
