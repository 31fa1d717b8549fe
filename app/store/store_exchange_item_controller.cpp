/*
 * Fills a store button from an exchange with the picture of its first item, its cost as text and
 * the picture of the resource that pays for it.
 */
#include "app/store/store_exchange_item_controller.h"
#include "app/store/redeemable_item.h"
#include "core/records/prices.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"

static const Register<StoreExchangeItemController> registered("StoreExchangeItemController");

void StoreExchangeItemController::Describe(Fields& fields) {
    ENGINE_FIELDS(PriceLabel, PriceIcon, ItemIcon);
    fields("OnPress", &StoreExchangeItemController::OnPress);
}

void StoreExchangeItemController::Init(const InventoryExchange* exchange) {
    if (!exchange || exchange->Items.empty()) return;
    if (ItemIcon) ItemIcon->SetPicture(RedeemableItem::Create(exchange->Items[0])->GetRewardSprite());
    CGUtil::SetText(PriceLabel, exchange->Cost);
    // The resource is wrapped as an item too, with the cost as its amount, since the sprites come
    // from RedeemableItem.
    if (PriceIcon)
        PriceIcon->SetPicture(
            RedeemableItem::Create(engine::NameOf(exchange->Resource), exchange->Cost)->GetRewardSprite());
}
