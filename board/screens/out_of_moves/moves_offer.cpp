/*
 * Settles what is for sale when the offer is made, and sells exactly that. The constructor takes a
 * bundle's price and items or those of the current exchange, and Buy() uses them after asking
 * CanPay(). Without either, the list stays empty, Moves() is 0 and nothing can be bought.
 */
#include "board/screens/out_of_moves/moves_offer.h"
#include "app/config/game_config.h"
#include "app/game/difficulty_aids.h"
#include "app/game/game_manager.h"
#include "app/store/offers/contextual_bundle_offer.h"
#include "app/store/player_rewards.h"
#include "board/screens/level_items.h"
#include "core/records/prices.h"

// It brings moves, and nothing that can't be given here.
static bool IsSound(const InventoryExchange& exchange) {
    auto items = RedeemableItem::Create(exchange.Items);
    // An empty list would pass the second test, but it has no moves and fails the first.
    return CountMoves(items) > 0 && std::ranges::all_of(items, [](auto& item) { return item->HasGiver(); });
}

static const InventoryExchange* CurrentExchange() {
    auto& regular = GameConfig::instance().AddMovesExchange;
    auto* rising = DesperationManager::IsActive() ? DesperationManager::GetDesperationTier() : nullptr;
    // A rising exchange that isn't sound gives way to the regular one.
    if (rising && IsSound(*rising)) return rising;
    return regular ? &*regular : nullptr;
}

MovesOffer::MovesOffer(const ContextualBundleOffer* bundle) {
    if (bundle) {
        _bundle = std::make_shared<ContextualBundleOffer>(*bundle);
        _resource = bundle->CurrencyType;
        _cost = bundle->Cost;
        _items = bundle->RedeemableBundleItems();
        return;
    }
    auto* exchange = CurrentExchange();
    if (!exchange) return;
    _id = exchange->Id;
    _resource = exchange->Resource;
    _cost = exchange->Cost;
    _items = RedeemableItem::Create(exchange->Items);
    _dynamicCost = DesperationManager::GetDynamicCost();
    // A cost of 0 or less is never used, whatever the manager says.
    _usingDynamicCost = _dynamicCost > 0 && DesperationManager::UseDynamicCost();
}

int MovesOffer::Moves() const { return CountMoves(_items); }
// Without moves nobody plays on. Whoever tries out a level that is being made goes on without coins.
bool MovesOffer::CanPay() const {
    return Moves() > 0 && (GameManager->IsTestBoard || PlayerState::CanExchange(_resource, Cost(), _items));
}

// Where bundles of this menu are counted.
static constexpr auto context = "oom";
void MovesOffer::CountDisplay() const {
    if (_bundle) _bundle->DisplayOffer(context);
}
bool MovesOffer::Buy() const {
    if (!CanPay()) return false;
    bool isPaid = _bundle ? _bundle->PurchaseItems(context) : PlayerState::Exchange(_id, _resource, Cost(), _items);
    // On a test board a failed payment turns into a gift. Elsewhere the result is passed on.
    if (isPaid || !GameManager->IsTestBoard) return isPaid;
    PlayerState::AddGameBonus(_items, "TestBoard", false);
    return true;
}

int CountMoves(const std::vector<std::shared_ptr<RedeemableItem>>& items) {
    int moves = 0;
    for (auto& item : items)
        if (dynamic_cast<const MovesItem*>(item.get())) moves += item->Amount();
    return moves;
}
