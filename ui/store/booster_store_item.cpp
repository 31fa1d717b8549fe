/*
 * Fills one row of the store from an exchange and takes the player through buying it. Init stores
 * the offer and its purchase callback and sets the price and pictures. A press on the button leads
 * to the out-of-coins menu or to a confirmation menu, and only an accepted confirmation reaches
 * the callback.
 */
#include "ui/store/booster_store_item.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "ui/menu_manager.h"
#include "ui/store/confirm_purchase_menu.h"

static const Register<BoosterStoreItem> registered("BoosterStoreItem");

void BoosterStoreItem::Describe(Fields& fields) {
    ENGINE_FIELDS(ItemImage, AmountImage, CostAmount, ItemAmount);
    fields("BuyPressed", &BoosterStoreItem::BuyPressed);
}

void BoosterStoreItem::Init(const InventoryExchange& exchange, Purchase onBuyPressed) {
    _exchange = exchange;
    OnBuyPressed = std::move(onBuyPressed);
    CGUtil::SetText(CostAmount, exchange.Cost);
    // SetItem finds the offer's picture by the Id in _exchange, so that must be stored by now.
    // Only the first item is shown, whatever else the offer holds.
    if (!exchange.Items.empty()) SetItem(*RedeemableItem::Create(exchange.Items.front()));
}

static void Show(const Ref<engine::Image>& image, std::shared_ptr<engine::Picture> picture) {
    if (!image) return;
    // The picture is tested here because the next line moves it away. An image without one is
    // hidden, so no old or blank picture stays in the row.
    image->Object().SetActive(bool(picture));
    image->SetPicture(std::move(picture));
}

void BoosterStoreItem::SetItem(const RedeemableItem& item) {
    Show(ItemImage, GetOfferSprite());
    Show(AmountImage, item.GetRewardSprite());
    CGUtil::SetText(ItemAmount, item.AmountToString());
}

std::shared_ptr<engine::Picture> BoosterStoreItem::GetOfferSprite() const {
    std::string path = "Pictures/Rewards/" + _exchange.Id;
    return engine::Resources->Has(path) ? engine::Resources->Load<engine::Picture>(path) : nullptr;
}

void BoosterStoreItem::BuyPressed() {
    // Exactly enough will do: with a cost of 100, a player with 100 coins gets the question and
    // one with 99 the out-of-coins menu.
    if (PlayerState::GetCoinCurrency() >= _exchange.Cost) return OpenConfirmationMenu();
    MenuManager->PushMenuState(GameConst::Menu_OutOfCoinsMenu, GameStateGroup::WORLD);
}

void BoosterStoreItem::OpenConfirmationMenu() {
    auto menu = MenuManager->PushMenu(GameConst::Menu_ConfirmPurchaseMenu, true);
    auto question = menu ? menu->Find<ConfirmPurchaseMenu>() : nullptr;
    if (!question) return;
    // The answer comes later, when the row may be gone, so it is held by a Ref and tested first.
    // The menu closes whether or not the purchase went through.
    question->Init([row = Ref(this), question] {
        if (row) row->Accept();
        if (question) question->Close();
    });
}

// The callback is emptied after it has answered true, so another call does nothing.
void BoosterStoreItem::Accept() {
    // What wasn't sold can still be bought.
    if (OnBuyPressed && OnBuyPressed(_exchange)) OnBuyPressed = {};
}
