/*
 * Sells the mine event's bundle at a price that falls with the player's progress, then shows the
 * goods coming out of a crate. RefreshLayout reads event and bundle at the start and after each
 * MineEventChanged, and ShowPrice leaves the price in _actualCost, which is also what a purchase
 * charges. Claiming or buying ends in TakeRewards, which completes the event and queues the crate
 * through GoOn; a menu left without goods calls GoOn when it is destroyed. MineRewardsMenu must
 * get its goods through InitRewards before the crate is tapped.
 */
#include "events/shops/mine_menus.h"
#include "app/game/game_manager.h"
#include "app/player/player_change.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/tweens.h"
#include "events/event_menu.h"
#include "events/mine_event.h"
#include "ui/base_meter.h"
#include "ui/bobbing.h"
#include "ui/button_animation.h"
#include "ui/event_timer.h"
#include "ui/menu_manager.h"
#include "ui/reward_cluster.h"
#include "ui/steps/common_steps.h"
#include "ui/text_fixer.h"
#include "ui/world_buttons.h"

static const Register<MineMenu> menu("ReziRivOruruzoMenu");
static const Register<MineRewardsMenu> rewardsMenu("ReziRivOruruzoRewardsMenu");

void MineMenu::Describe(Fields& fields) {
    ENGINE_FIELDS(BuyButtonText, OriginalCost, ActualCost, GoalImage, CostImage, ActualCostImage, Meter, PriceSlashObj,
                  RewardCluster, DiscountBubbleClone, MeterParent, MeterLength, CloseButtonObj);
    fields("ForceFreePurchase", &MineMenu::ForceFreePurchase);
    fields("BuyPressed", &MineMenu::BuyPressed);
    fields("ClosePressed", &MineMenu::Close);
}

// The layer that the effect brings lies behind the menu.
static void Sparkle(const Ref<engine::Image>& coin) {
    auto place = coin ? Ref<SceneObject>(&coin->Object()) : nullptr;
    auto light = place ? ParticleManager::Play(EffectId::Coin3DSparkleEffect, {}, {}, -1, place) : nullptr;
    if (!light) return;
    light->ForceSorting("Default", false, 0);
    light->Object().SetLocalPosition({});
    // The effect is scaled by the width of the coin's picture, so one 64 wide gets a scale of 64.
    light->Object().SetLocalScale(place->Find<engine::UIRect>()->Size().x);
}

void MineMenu::OnStart() {
    RefreshLayout();
    // Done here and not in RefreshLayout, which runs again with every change of the event and
    // would add another sparkle to the same coin.
    if (_bundle && _bundle->ResourceType == ResourceType::Coins)
        for (auto& coin : {CostImage, ActualCostImage}) Sparkle(coin);
    GlobalEvent->MineEventChanged.Register(this, &MineMenu::RefreshLayout);
}

// ---------------------------------------------------------------------- What it shows

void MineMenu::RefreshLayout() {
    _event = MineEvent::instance();
    _bundle = _event ? _event->Bundle() : nullptr;
    // Once the goods are taken, the menu keeps what it shows while it fades, even if the event
    // changes.
    if (!_bundle || _gotRewards) return;
    _rewards = RedeemableItem::Create(_bundle->BundleItems);
    if (GoalImage) GoalImage->SetPicture(_event->GetGoalSprite());
    if (Meter) Meter->SetFill(_event->GetCompletionPercentage(), _bundle->GetGoalAmount());
    ShowPrice();
    ShowDiscounts();
    if (RewardCluster) RewardCluster->Init(_rewards);
}

void MineMenu::ShowPrice() {
    // The reduction is cut to a whole number, so the price leans upwards: 25% of 75 is 1875 / 100
    // = 18, which leaves 57. At 100% nothing remains, and a price below 1 is treated as free
    // throughout this menu.
    float discount = _event->GetDiscount();
    // In whole percent: as a float 53% of 100 is a little less than 53.
    _actualCost = int(_bundle->Cost - std::lround(discount * 100) * _bundle->Cost / 100);
    // This reward is built just for its picture of the currency; it isn't given to anyone.
    auto currency = RedeemableItem::Create(engine::NameOf(_bundle->ResourceType), _bundle->Cost)->GetRewardSprite();
    for (auto& image : {CostImage, ActualCostImage})
        if (image) image->SetPicture(currency);
    CGUtil::SetText(OriginalCost, _bundle->Cost);
    // The old price, its coin and the slash make sense next to a lower price, so they appear
    // together or not at all.
    bool isReduced = discount > 0;
    CGUtil::SetActive(PriceSlashObj, isReduced);
    CGUtil::SetActive(OriginalCost, isReduced);
    CGUtil::SetActive(CostImage, isReduced);
    CGUtil::SetActive(ActualCostImage, _actualCost >= 1);
    if (_actualCost >= 1) {
        // Brings the button back if ForceFreePurchase had hidden it, since goods with a price may
        // be declined. The free case below leaves the button as it is.
        CGUtil::SetActive(CloseButtonObj, true);
        return CGUtil::SetText(ActualCost, _actualCost);
    }
    FixedText(ActualCost, Localizer::Key("unstucker_free"));
    FixedText(BuyButtonText, Localizer::Key("button_claim"));
}

void MineMenu::ShowDiscounts() {
    constexpr Color reached{0.376f, 0.7924f, 0, 1};
    // The layout can be refreshed many times, so the bubbles of the last round go first; otherwise
    // they would pile up on the meter.
    for (auto& bubble : std::exchange(_bubbles, {})) engine::Destroy(bubble);
    // Entry i of one list belongs to entry i of the other. If one is longer, its surplus is
    // ignored.
    std::size_t tiers = std::min(_bundle->DiscountTiers.size(), _bundle->ProgressTiers.size());
    for (std::size_t i = 0; DiscountBubbleClone && i < tiers; i++) {
        auto bubble = engine::Copy(DiscountBubbleClone, MeterParent);
        if (!bubble) continue;
        _bubbles.push_back(bubble);
        // Where the tier lies on the meter: 20 pieces of a goal of 40 give 0.5, and on a meter 400
        // long the bubble stands at 200 - 2 = 198. A goal of 0 is raised to 1 to avoid dividing by
        // zero.
        float share = float(_bundle->ProgressTiers[i]) / float(std::max(_bundle->GetGoalAmount(), 1));
        bubble->Find<engine::UIRect>()->SetPosition({share * MeterLength - 2, 10});
        bubble->SetActive(true);
        // Both sides are divided by the same goal, so a tier that is met exactly counts as
        // reached.
        if (_event->GetCompletionPercentage() >= share) {
            if (auto idle = bubble->Find<ButtonAnimation>()) idle->UpdateHasIdle(true);
            if (auto image = bubble->Find<engine::Image>()) image->SetTint(reached);
        }
        // A tier of 100 is shown as the word for free, any other as a minus and its percentage.
        int percent = _bundle->DiscountTiers[i];
        FixedText(bubble->FindBelow<engine::Label>(),
                  percent == 100 ? Localizer::Key("unstucker_free") : "-" + Localizer::Percent(percent));
    }
}

// ---------------------------------------------------------------------- Taking the goods

void MineMenu::ForceFreePurchase() { CGUtil::SetActive(CloseButtonObj, false); }

// Shared by the gift and the purchase, so both are booked under the same reason for a bundle.
static std::string ReasonOf(const MineBundle& bundle) { return "ReziRivOruruzo-" + bundle.Id; }

// The goods can be had at the price that is seen, also when the mine closes meanwhile. From free ones there is no other
// way out.
void MineMenu::BuyPressed() {
    // The menu stays for a moment after the goods are taken, and _gotRewards stops a second press
    // in that time.
    if (!_event || !_bundle || _rewards.empty() || _gotRewards) return;
    // The player has taken them on another device.
    if (_event->IsComplete()) return Close();
    if (_actualCost < 1) {
        PlayerChange gift;
        PlayerState::AddGameBonus(_rewards, ReasonOf(*_bundle), false);
        return TakeRewards();
    }
    // Who can't pay isn't asked first: the exchange in doPurchase fails and leads to the menu for
    // missing coins.
    if (PlayerState::GetCurrencyByType(_bundle->ResourceType) < _actualCost) return doPurchase();
    // Before the answer the next day's goods may come, or another device may take these.
    auto buy = [self = Ref<MineMenu>(this), goods = _bundle, price = _actualCost] {
        // The menu may be gone when the answer comes, which is why the callback holds a Ref and
        // tests it.
        if (!self) return;
        if (self->_event && self->_event->IsComplete()) return self->Close();
        // If goods or price have changed, the answer is dropped and nothing is charged; the player
        // can press again at the new price.
        if (self->_bundle == goods && self->_actualCost == price) self->doPurchase();
    };
    GameManager->PushState(std::make_shared<ActionWarningMenu>(Localizer::Key("mine_title"), Localizer::Key("mine_buy"),
                                                               WarningController::ButtonCategories::ConfirmCancel, buy,
                                                               WarningController::Callback()));
}

void MineMenu::doPurchase() {
    // Checked again because this also runs from the answer to the question, some time after
    // BuyPressed made its checks.
    if (!_event || !_bundle || _rewards.empty() || _gotRewards) return;
    PlayerChange purchase;
    if (PlayerState::Exchange(ReasonOf(*_bundle), _bundle->ResourceType, _actualCost, _rewards)) return TakeRewards();
    MenuManager->PushMenuState(GameConst::Menu_OutOfCoinsMenu, GameStateGroup::WORLD);
}

// The crate comes while this menu fades, so the screen stays dark.
void MineMenu::TakeRewards() {
    // Must be set before CollectReward, which invokes MineEventChanged and so calls RefreshLayout
    // on this very menu. It also tells GoOn to add the crate and keeps OnDestroyed from queueing
    // the way back a second time.
    _gotRewards = true;
    _event->CollectReward();
    GoOn();
    Close();
}

void MineMenu::Close() { MenuManager->PopMenu(&Object(), 0.25f); }

void MineMenu::OnDestroyed() {
    GlobalEvent->MineEventChanged.UnRegister(this, &MineMenu::RefreshLayout);
    if (!_gotRewards) GoOn();
}

void MineMenu::GoOn() {
    if (!GameManager->ActionFSM) return;
    // The crate is chained before the steps to the world, so the HUD returns after it and not over
    // it.
    if (_gotRewards) {
        Chain<ActionSetHUDState>(HUDState::NONE);
        Chain<ActionShowResourcesHUD>(false);
        Chain<ActionVOVRewardsMenu>(_rewards);
    }
    // The win screen leads back to the world by itself.
    if (!EventMenu::IsAroundLevel()) {
        GameManager->SetState(GameState::WORLD);
        Chain<ActionSetHUDState>(HUDState::ALL);
        Chain<ActionShowResourcesHUD>(true);
    }
    // Stands at the end of the chain, so listeners hear of the closing after the crate and the HUD
    // have had their turn.
    Chain<ActionFunction>([] { GlobalEvent->MineMenuClosed.Invoke(); });
    GameManager->ActionFSM->PushChain();
}

// ---------------------------------------------------------------------- The crate

void MineRewardsMenu::Describe(Fields& fields) {
    ENGINE_FIELDS(MainAnim, RewardIcons, Crate, TapObject, ContinueButton);
    fields("CrateTapped", &MineRewardsMenu::CrateTapped);
    fields("ClosePressed", &MineRewardsMenu::Close);
}

void MineRewardsMenu::InitRewards(const RewardsToShow& rewards) {
    // The full number, which may be larger than the number of icons. CrateTapped compares it with
    // the index of an icon, so a surplus does no harm there.
    _rewardAmount = int(rewards.Rewards.size());
    std::size_t count = std::min(rewards.Rewards.size(), RewardIcons.size());
    for (std::size_t i = 0; i < count; i++) {
        if (!RewardIcons[i]) continue;
        RewardIcons[i]->SetPicture(rewards.Rewards[i]->GetRewardSprite());
        // They are hidden until the crate opens.
        CGUtil::SetText(RewardIcons[i]->Object().FindBelow<engine::Label>(engine::Self::Skip, engine::Hidden::Include),
                        rewards.Rewards[i]->AmountToString());
    }
    // count is tested first, as count - 1 would wrap round at zero.
    if (!count || !RewardIcons[0] || !RewardIcons[count - 1]) return;
    // Fewer than there is room for stand in the middle, too.
    Vector3 middle = (RewardIcons[0]->Object().LocalPosition() + RewardIcons[count - 1]->Object().LocalPosition()) / 2;
    // With icons at x = 0, 100, 200 and 300 and two goods, the middle is 50; the parent moves to
    // -50 and the two stand at -50 and 50.
    RewardIcons[0]->Object().Parent()->SetLocalPosition(Vector3(-middle.x, 0, 0));
}

void MineRewardsMenu::CrateTapped() {
    constexpr float untilTheyCome = 0.5f, growing = 0.5f, opening = 2;
    // Reads and sets the flag in one step, so a second tap during the animation returns here.
    // Without a crate the flag isn't touched.
    if (!Crate || std::exchange(_crateOpened, true)) return;
    if (MainAnim) MainAnim->Play("CrateExplode");
    engine::Fade(TapObject, 0, 0.2f);
    for (int i = 0; i < int(RewardIcons.size()); i++) {
        if (!RewardIcons[i]) continue;
        Ref<SceneObject> icon = &RewardIcons[i]->Object();
        icon->SetActive(i < _rewardAmount);
        if (i >= _rewardAmount) continue;
        icon->SetLocalScale(0);
        // Each icon bobs half a unit later than its neighbour, 0 for the first and 1 for the
        // third, so they don't move in step.
        After(untilTheyCome, [icon, offset = 0.5f * float(i)] {
            engine::Scale(icon, 1, growing).With(Ease::OutBack);
            ParticleManager::CreateInterfaceEffect(EffectId::CatwalkRewardIdleEffect, icon->Position(), icon);
            Bob(icon, offset);
        });
    }
    // Waiting and growing take one second together; the other second is left for looking at the
    // goods.
    CallIn(opening, &MineRewardsMenu::FinishAnimation);
}

void MineRewardsMenu::FinishAnimation() {
    engine::FadeIn(ContinueButton, 0.2f);
    // Switched off this late so that the explosion started by the tap can be seen.
    CGUtil::SetActive(Crate, false);
}

void MineRewardsMenu::Close() {
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}

namespace {

// What is left of the day on which the mine is open.
class MineEventTimer : public EventTimer {
    void onTick() override {
        // The event is looked up anew at each tick instead of being kept; while there is none, the
        // label isn't touched.
        if (auto event = MineEvent::instance()) ShowTimeLeft(TimerLabel, Object().Parent(), event->TimeLeft());
    }
};
const Register<MineEventTimer> timer("ReziRivOruruzoEventTimer");
}
