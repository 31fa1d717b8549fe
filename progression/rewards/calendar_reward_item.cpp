/*
 * Draws one day of the login calendar and plays its present being collected. Init must come first:
 * it sets the day number that isDay7 reads, fills the reward cluster and keeps the reward's name
 * for later. For today's tile it goes on to ShowToday, which hides the reward by shrinking it.
 * PlayCollectionAnim then lets it grow back through BringReward, while the seventh day, in view
 * from the start, gets its check mark through BringLastReward instead.
 */
#include "progression/rewards/calendar_reward_item.h"
#include "app/store/redeemable_item.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/render/tweens.h"
#include "engine/scene/tweens.h"
#include "engine/ui/image.h"
#include "services/sound_manager.h"
#include "ui/reward_cluster.h"
#include "ui/reward_view.h"
#include "ui/text_fixer.h"

static const Register<CalendarRewardItem> registered("CalendarRewardItem");

constexpr auto CALENDAR_GIFT_IDLE_TODAY = "idle_today";
constexpr auto CALENDAR_GIFT_OPEN = "open";

void CalendarRewardItem::Describe(Fields& fields) {
    ENGINE_FIELDS(MainAnim, CheckMark, RewardGlow, TodayBorder, RewardImage, TitleText, DescriptionText,
                  RewardsCluster);
}

void CalendarRewardItem::Init(CalendarDayReward dayReward, int day, bool unlocked, bool today) {
    // Must be set before isDay7 is asked, which compares it with 7: a day of 6 becomes 7, the last
    // one.
    _day = day + 1;
    _reward = std::move(dayReward);
    auto items = RedeemableItem::Create(_reward.Rewards);
    // Past this point the cluster, the animator and the first item are used unchecked, in
    // ShowToday as well. A tile that stops here has its day number but no reward name.
    if (!RewardsCluster || !MainAnim || items.empty()) return;
    RewardsCluster->Init(items);
    RewardsCluster->Object().SetActive(unlocked || isDay7());
    MainAnim->SetEnabled(today || isDay7());
    FixedText(TitleText, Localizer::Key("calendar_day_num", {std::to_string(_day)}));
    // What is still closed stays a surprise.
    _rewardName = items.front()->GetLocalization();
    // Today's tile isn't unlocked yet, so it stays blank too, until BringReward writes the name.
    CGUtil::SetText(DescriptionText, unlocked || isDay7() ? _rewardName : "");
    CGUtil::SetActive(CheckMark, unlocked);
    CGUtil::SetActive(TodayBorder, today);
    CGUtil::SetActive(RewardGlow, today || isDay7());
    if (RewardImage) RewardImage->Object().SetActive(!unlocked && !isDay7());
    if (today) ShowToday();
}

void CalendarRewardItem::ShowToday() {
    FixedText(TitleText, Localizer::Key("today", {std::to_string(_day)}));
    setGlow();
    RewardsCluster->Object().SetActive(true);
    // Active but at scale 0, so that BringReward can let it grow to 1.
    if (!isDay7()) RewardsCluster->Object().SetLocalScale(0);
    MainAnim->Play(CALENDAR_GIFT_IDLE_TODAY);
    engine::After(&Object(), isDay7() ? 1.f : 0.f, [this] {
        _todayHighlightEffect =
            CreateAtReward(isDay7() ? EffectId::TodayRewardBigHighlightEffect : EffectId::TodayRewardHighlightEffect);
    });
}

void CalendarRewardItem::setGlow() {
    if (!RewardGlow) return;
    RewardGlow->SetActive(true);
    engine::TurnAroundLocal(RewardGlow, {0, 0, 1}, 360, 20).Repeat(-1);
    auto image = RewardGlow->Find<engine::Image>();
    if (!image) return;
    Color tint = image->Tint();
    tint.a = 0.4f;
    image->SetTint(tint);
    // Starts from the 0.4 set above and swings between that and 0.6 without end.
    engine::Fade(image, 0.6f, 2).PingPong(-1);
}

// Effects lie beside the reward, which may still be small.
Ref<EffectController> CalendarRewardItem::CreateAtReward(EffectId effect) {
    if (!RewardsCluster) return {};
    return ParticleManager::CreateInterfaceEffect(effect, RewardsCluster->Object().Position(), &Object());
}

// ---------------------------------------------------------------------- It is collected

void CalendarRewardItem::PlayCollectionAnim() {
    if (_todayHighlightEffect) _todayHighlightEffect->StopEffect();
    // The seventh reward was never shrunk, so it needs no opening and no growth.
    if (isDay7()) return BringLastReward();
    // It comes closer, over the other days.
    Object().SetSiblingIndex(int(Object().Parent()->Children().size()) - 1);
    if (MainAnim) MainAnim->Play(CALENDAR_GIFT_OPEN);
    engine::After(&Object(), 0.5f, [this] { BringReward(); });
}

void CalendarRewardItem::BringLastReward() {
    SoundManager::PlaySFX("animal_booster_meter_full");
    CreateAtReward(EffectId::TodayRewardBigAnticipationEffect);
    CreateAtReward(EffectId::TodayRewardCollectionBigEffect);
    FixedText(DescriptionText, Localizer::Key("button_claimed"));
    if (!CheckMark) return;
    CheckMark->SetActive(true);
    CheckMark->SetLocalScale(0);
    engine::Scale(CheckMark, 1, 0.5f).With(Ease::OutBack);
}

void CalendarRewardItem::BringReward() {
    CGUtil::SetText(DescriptionText, _rewardName);
    SoundManager::PlaySFX("animal_booster_meter_full");
    CreateAtReward(EffectId::TodayRewardCollectionEffect);
    // With the wait of 0.5 before this call, full size is reached 0.5 + 0.25 + 0.75 = 1.5 after
    // the collection starts, well before the menu closes at 3.5.
    if (RewardsCluster) engine::Scale(&RewardsCluster->Object(), 1, 0.75f).Delay(0.25f).With(Ease::OutElastic);
}

void CalendarRewardItem::OnDestroyed() {
    if (_todayHighlightEffect) engine::Destroy(&_todayHighlightEffect->Object());
}
