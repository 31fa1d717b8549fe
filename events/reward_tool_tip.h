#pragma once
#include "core/engine.h"
#include "core/records/rewards.h"

class RewardView;

// Lists rewards side by side, for a moment. The layout in its template makes it as wide as they are.
class RewardToolTip : public Component {
public:
    void Describe(Fields& fields) override;

    void Init(const std::vector<SerializedRedeemableItem>& items);

    // Grows out of that place, and is gone after some seconds.
    void ShowAt(const Ref<SceneObject>& place);

    // The model of all views.
    Ref<RewardView> RewardClone;

private:
    void clear();
    std::vector<Ref<SceneObject>> _rewardsViews;
};
