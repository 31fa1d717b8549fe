/*
 * Fills a tool tip with one copied view for each reward and shows it at a given place. Init first
 * destroys the views of the call before, so that lists don't add up.
 */
#include "events/reward_tool_tip.h"
#include "app/store/redeemable_item.h"
#include "ui/reward_view.h"
#include "ui/tool_tip.h"

static const Register<RewardToolTip> registered("RewardToolTip");

void RewardToolTip::Describe(Fields& fields) { ENGINE_FIELDS(RewardClone); }

void RewardToolTip::clear() {
    for (auto& view : _rewardsViews) engine::Destroy(view);
    _rewardsViews.clear();
}

void RewardToolTip::Init(const std::vector<SerializedRedeemableItem>& items) {
    clear();
    if (!RewardClone) return;
    for (auto& item : items) {
        auto view = engine::Copy(&RewardClone->Object(), RewardClone->Object().Parent());
        if (!view) continue;
        // Init ends by hiding the model, so from the second call on the copies come from a hidden
        // one.
        view->SetActive(true);
        view->Find<RewardView>()->InitFromReward(RedeemableItem::Create(item));
        _rewardsViews.push_back(view);
    }
    RewardClone->Object().SetActive(false);
}

void RewardToolTip::ShowAt(const Ref<SceneObject>& place) {
    Object().SetPosition(place->Position());
    ShowToolTip(&Object());
}
