#include "app/store/offers/promotion.h"

void Promotion::Describe(engine::Fields& fields) {
    fields("PromotionType", PromotionType);
    fields("Rewards", Rewards);
    fields("StartDate", StartDate);
    fields("EndDate", EndDate);
    fields("ValidationStyle", ValidationStyle);
}
