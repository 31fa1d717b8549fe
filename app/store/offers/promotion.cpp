/*
 * Lists the fields of a promotion for the engine's field description.
 */
#include "app/store/offers/promotion.h"

void Promotion::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(PromotionType, Rewards, StartDate, EndDate, ValidationStyle);
}
