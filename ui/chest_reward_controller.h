#pragma once
#include "core/engine.h"
#include "effects/effect_controller.h"

class RedeemableItem;
namespace engine {
class Image;
class Label;
}

// A reward that comes out of a chest. Whoever shows the chest makes one for each, lets them fly out, and then has the
// player take them or sends them away:
//     reward->Init(item, i);
//     reward->AnimateReward(chest, place, 1, 0.1f * i);
class ChestRewardController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // The index is its place among all of them.
    void Init(const std::shared_ptr<RedeemableItem>& item, int index);

    // In an arc, to where it then bobs up and down.
    void AnimateReward(Vector3 start, Vector3 end, float endScale, float delay);
    void MoveReward(Vector3 start, Vector3 end, float endScale);

    void ClaimReward(float delay);

    // They vanish one after the other.
    void DismissReward();

    void ResetReward();

    Ref<engine::Label> RewardLabel;
    Ref<engine::Image> RewardImage;

    // Plays while it waits.
    Ref<EffectController> IdleEffect;

private:
    void Arrive();
    void Claim();
    Ref<EffectController> _claimedEffect;
    int _rewardIndex = 0;
};
