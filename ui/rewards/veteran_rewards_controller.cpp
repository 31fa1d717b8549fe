/*
 * Shows the configured reset gifts in the slots of a menu and hands them over when the player
 * collects. Show reads the gifts and keeps them, and CollectPressed gives what Show has kept, so
 * Show has to run first.
 */
#include "app/config/game_config.h"
#include "app/store/player_rewards.h"
#include "app/store/reward_kinds.h"
#include "core/util/objects.h"
#include "ui/icon_and_label_object.h"
#include "ui/menu_base.h"

namespace {

// Presents for a player who comes back to a game that has begun anew: ResetGifts of the configuration. ActionResetRewards
// opens it.
class VeteranRewardsController : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(RewardObjects, RefundLabel);
        fields("Show", &VeteranRewardsController::Show);
        fields("CollectPressed", &VeteranRewardsController::CollectPressed);
    }

    void Show() {
        _resetGift = RedeemableItem::Create(GameConfig::instance().ResetGifts);
        // A server may name kinds that only a later version knows.
        std::erase_if(_resetGift, [](auto& gift) { return dynamic_cast<NullRedeemableItem*>(gift.get()); });
        // Without gifts, or with fewer slots than gifts, the slots stay as they are.
        if (_resetGift.empty() || RewardObjects.size() < _resetGift.size()) return;
        // Runs over the slots, not the gifts, to hide those left over: with 4 slots and 2 gifts
        // the last two disappear.
        for (std::size_t i = 0; i < RewardObjects.size(); i++) {
            auto& slot = RewardObjects[i];
            if (!slot) continue;
            bool isFilled = i < _resetGift.size() && slot->Icon && slot->Label;
            if (isFilled) {
                slot->Icon->SetPicture(_resetGift[i]->GetRewardSprite());
                slot->Label->SetText(_resetGift[i]->AmountToString());
            }
            slot->Object().SetActive(isFilled);
        }
    }

    void CollectPressed() {
        // The flag is set by the first press, so another one closes the menu without giving the
        // gifts twice.
        if (!std::exchange(_collected, true)) PlayerState::AddGameBonus(_resetGift, "SL_Reset_Gift", false);
        Object().Find<MenuBase>()->Close();
    }

    std::vector<Ref<IconAndLabelObject>> RewardObjects;
    Ref<engine::Label> RefundLabel;

private:
    bool _collected = false;
    std::vector<std::shared_ptr<RedeemableItem>> _resetGift;
};
const Register<VeteranRewardsController> registered("VeteranRewardsController");
}
