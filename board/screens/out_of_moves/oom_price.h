#pragma once
#include "core/engine.h"
#include <memory>
#include <vector>

class MovesOffer;
class RedeemableItem;
namespace engine {
class Image;
class Label;
}

// The moves that are for sale, what comes along with them, and the price.
class OOMPrice : public Component {
public:
    void Describe(Fields& fields) override;
    void Show(const MovesOffer& offer);

    // The picture of the moves, which fly out of it.
    const Ref<engine::Image>& MovesIcon() const { return _movesIcon; }

    // What comes along, and where it is shown.
    struct Reward {
        std::shared_ptr<RedeemableItem> item;
        Ref<SceneObject> place;
        Ref<engine::Image> icon;
    };
    const std::vector<Reward>& Rewards() const { return _rewards; }

    // The price, and a lower one beside it.
    std::vector<Ref<engine::Label>> _coinLabelArray, _coinDynamicLabelArray;
    std::vector<Ref<SceneObject>> _slashArray;
    Ref<SceneObject> PlayOnCoinIcon, PlayOnGemIcon;

    // The moves alone, or with other things.
    Ref<engine::Image> PlusMoveIcon;
    std::vector<Ref<engine::Image>> PlusMoveIconsDesp;
    std::vector<Ref<SceneObject>> _extraRewardObjects;
    std::vector<Ref<engine::Image>> _extraRewardSprites;
    std::vector<Ref<engine::Label>> _extraRewardLabels;

private:
    void fillRewards(const MovesOffer& offer);
    void UpdateRewardVisuals(std::shared_ptr<RedeemableItem> item);
    void UpdateMovesAmount(int moves);

    Ref<engine::Image> _movesIcon;
    std::vector<Reward> _rewards;
};
