/*
 * Fills a menu with a row for each offer and gives each row a way back to BuyPressed, so that
 * paying stays in one place. A purchase that works reports its amount to the function given to
 * Init; BuyPressed itself leaves the menu open.
 */
#include "ui/booster_store_menu.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "core/util/spawn.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/store/booster_store_item.h"

static const Register<BoosterStoreMenu> registered("BoosterStoreMenu");

void BoosterStoreMenu::Describe(Fields& fields) {
    ENGINE_FIELDS(holder, Anim, BoosterTitle);
    fields("Close", &BoosterStoreMenu::Close);
}

void BoosterStoreMenu::Init(const std::vector<InventoryExchange>& offers, std::function<void(int amount)> success) {
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    _success = std::move(success);
    for (auto& offer : offers) {
        auto row = CGUtil::SpawnFromPrefab("Prefabs/BoosterStoreItem", holder);
        if (auto item = row ? row->Find<BoosterStoreItem>() : nullptr)
            item->Init(offer, [this](const InventoryExchange& exchange) { return BuyPressed(exchange); });
    }
    // The first item of the first offer names the whole menu; without one the title stays as it
    // is.
    if (!offers.empty() && !offers.front().Items.empty()) SetTitle(offers.front().Items.front());
}

void BoosterStoreMenu::SetTitle(const SerializedRedeemableItem& item) {
    CGUtil::SetText(BoosterTitle, RedeemableItem::Create(item)->GetLocalization());
}

bool BoosterStoreMenu::BuyPressed(const InventoryExchange& exchange) {
    // Coins are compared only after a refusal: with 100 coins and a cost of 100, the refusal had
    // another cause and no menu opens.
    if (!PlayerState::Exchange(exchange.Id, exchange.Resource, exchange.Cost, RedeemableItem::Create(exchange.Items))) {
        // What the server offers wrongly can't be bought with more coins either.
        if (PlayerState::GetCoinCurrency() < exchange.Cost)
            MenuManager->PushMenuState(GameConst::Menu_OutOfCoinsMenu, GameStateGroup::WORLD);
        return false;
    }
    // Only the first item's count is reported.
    if (_success && !exchange.Items.empty()) _success(exchange.Items.front().Count);
    return true;
}

void BoosterStoreMenu::Close() {
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    if (Anim) Anim->Play("Outro");
    // Without an animator there is no outro to leave time for.
    MenuManager->PopMenu(&Object(), Anim ? 0.25f : 0);
}
