#pragma once
#include "core/engine.h"
#include <memory>
#include <optional>

class EffectController;
class RedeemableItem;
namespace engine {
class Image;
class Label;
class Sprite;
}

// Shows a reward: its picture, its name and how many it is. A tap may tell more about it. The template
// Interface/RewardView has all of that.
class RewardView : public Component {
public:
    // Without a reward the view is hidden. One whose last reward has gone is back in its size.
    void InitFromReward(std::shared_ptr<RedeemableItem> reward);

    // Shows the panel that explains the reward, for a moment.
    void Tapped();

    // The player gets it: after the delay it swells and bursts.
    void DismissReward(float delay);

    // It only shrinks away.
    void DismissRewardSimple(float duration);

    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    std::shared_ptr<RedeemableItem> Reward;

    // All of them may be missing. Without an icon its own image shows the reward, or a sprite in the world; without an
    // amount the first text below it does.
    Ref<engine::Image> Icon;
    Ref<engine::Sprite> SpriteRender;
    Ref<engine::Label> Amount, TitleLabel;
    Ref<SceneObject> InfoPanel;

    // Says that the player has it already.
    Ref<SceneObject> OwnedObj;

private:
    void setSprite();
    void ComeBack();
    void Swell();
    void Burst();
    Ref<EffectController> _claimedEffect;

    // From its dismissal on: how large it was.
    std::optional<Vector3> _size;
};
