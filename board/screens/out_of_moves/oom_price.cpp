/*
 * Draws one MovesOffer: its price, its currency, the things that come with the moves, and the
 * picture for the number of moves. Show does it all and can run again for another offer, because
 * the old rewards are cleared first. Afterwards Rewards() and MovesIcon() tell where each thing is
 * shown; before the first Show they hold nothing.
 */
#include "board/screens/out_of_moves/oom_price.h"
#include "app/store/reward_kinds.h"
#include "board/model/game_resource_manager.h"
#include "board/screens/level_items.h"
#include "board/screens/out_of_moves/moves_offer.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"

static const Register<OOMPrice> registered("OOMPrice");

void OOMPrice::Describe(Fields& fields) {
    ENGINE_FIELDS(_coinLabelArray, _coinDynamicLabelArray, _slashArray, PlayOnCoinIcon, PlayOnGemIcon, PlusMoveIcon,
                  PlusMoveIconsDesp, _extraRewardObjects, _extraRewardSprites, _extraRewardLabels);
}

void OOMPrice::Show(const MovesOffer& offer) {
    for (auto& label : _coinLabelArray) CGUtil::SetText(label, offer.RegularCost());
    for (auto& label : _coinDynamicLabelArray) {
        // Written in any case, but seen only together with the slash, when the offer has a dynamic
        // cost.
        CGUtil::SetText(label, offer.Cost());
        CGUtil::SetActive(label, offer.UsingDynamicCost());
    }
    for (auto& slash : _slashArray) CGUtil::SetActive(slash, offer.UsingDynamicCost());
    bool isInCoins = offer.Resource() == ResourceType::Coins;
    CGUtil::SetActive(PlayOnCoinIcon, isInCoins);
    CGUtil::SetActive(PlayOnGemIcon, !isInCoins);
    fillRewards(offer);
}

void OOMPrice::fillRewards(const MovesOffer& offer) {
    constexpr int usualMoves = 5;
    _rewards.clear();
    // All slots go dark first, so an offer with fewer extras leaves none of the previous ones
    // visible.
    for (auto& slot : _extraRewardObjects) CGUtil::SetActive(slot, false);
    for (auto& item : offer.Items()) {
        auto* pregame = dynamic_cast<const PregameItem*>(item.get());
        // Moves come as either of two item types. Both are kept out of the slots, since the moves
        // have their own picture.
        bool isMoves = dynamic_cast<const MovesItem*>(item.get()) ||
                       (pregame && pregame->PregameType() == PregameItemType::PregameMoves);
        if (!isMoves) UpdateRewardVisuals(item);
    }
    // This needs _rewards to be filled already. The two pictures sit under separate parents, of
    // which one shows: the first for moves alone, the other when extras come along. If either
    // picture is missing, PlusMoveIcon stays the choice.
    _movesIcon = PlusMoveIcon;
    if (PlusMoveIcon && !PlusMoveIconsDesp.empty() && PlusMoveIconsDesp.front()) {
        auto& withOthers = PlusMoveIconsDesp.front();
        CGUtil::SetActive(PlusMoveIcon->Object().Parent(), _rewards.empty());
        CGUtil::SetActive(withOthers->Object().Parent(), !_rewards.empty());
        if (!_rewards.empty()) _movesIcon = withOthers;
    }
    int moves = offer.Moves();
    UpdateMovesAmount(moves > 0 ? moves : usualMoves);
}

// In the next slot that is free. What finds none isn't shown.
void OOMPrice::UpdateRewardVisuals(std::shared_ptr<RedeemableItem> item) {
    // The count of rewards is also the index of the next slot, so slots fill without gaps. All
    // three lists must reach that far: with 3 objects but 2 labels, a third reward is dropped.
    std::size_t slot = _rewards.size();
    if (!item || slot >= _extraRewardObjects.size() || slot >= _extraRewardSprites.size() ||
        slot >= _extraRewardLabels.size())
        return;
    auto& icon = _extraRewardSprites[slot];
    CGUtil::SetText(_extraRewardLabels[slot], item->Amount() > 1 ? item->AmountToString() : "");
    if (icon) icon->SetPicture(item->GetRewardSprite());
    CGUtil::SetActive(_extraRewardObjects[slot], true);
    _rewards.push_back({std::move(item), _extraRewardObjects[slot], icon});
}

void OOMPrice::UpdateMovesAmount(int moves) {
    // Just these four amounts get a picture, 5 for example "5moves". For any other, such as 10,
    // the icons keep what they had.
    bool isDrawn = moves == 3 || moves == 5 || moves == 15 || moves == 50;
    auto* pieces = GameResourceManager::instance();
    if (!isDrawn || !pieces) return;
    auto picture = pieces->LoadSprite(std::to_string(moves) + "moves");
    if (PlusMoveIcon) PlusMoveIcon->SetPicture(picture);
    for (auto& icon : PlusMoveIconsDesp)
        if (icon) icon->SetPicture(picture);
}
