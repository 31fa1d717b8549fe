#pragma once
#include "app/rewards/login_calendar.h"
#include "core/engine.h"

class EffectController;
enum class EffectId : int;
class RedeemableItem;
class RewardCluster;
namespace engine {
class Animator;
class Image;
class Label;
}

// A day on the calendar. Those to come are closed, but for the last one, which everybody may look forward to.
class CalendarRewardItem : public Component {
public:
    // Days count from 0. An unlocked one was collected before.
    void Init(CalendarDayReward dayReward, int day, bool unlocked, bool today);

    // Today's present comes out.
    void PlayCollectionAnim();

    bool isDay7() const { return _day == 7; }

    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    Ref<engine::Animator> MainAnim;
    Ref<SceneObject> CheckMark, RewardGlow, TodayBorder;
    Ref<engine::Image> RewardImage;
    Ref<engine::Label> TitleText, DescriptionText;
    Ref<RewardCluster> RewardsCluster;

private:
    void ShowToday();
    void setGlow();
    void BringLastReward();
    void BringReward();
    Ref<EffectController> CreateAtReward(EffectId effect);

    CalendarDayReward _reward;
    std::string _rewardName;
    Ref<EffectController> _todayHighlightEffect;
    int _day = 0;
};
