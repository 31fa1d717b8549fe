/*
 * Runs two menus for the current catwalk event. The first draws one of the remaining rewards at
 * random when it starts, long before a tap, so the choice of crate decides nothing but where the
 * animation plays. A tap then goes from CratePicked through Shake to Burst, while the reward is
 * collected at once and a timer brings in the continue button. The second menu sells the remaining
 * rewards together: it fixes items and price at its start, asks for confirmation on a second panel
 * and then exchanges coins for the whole list.
 */
#include "app/game/game_manager.h"
#include "app/player/player_change.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/random.h"
#include "core/util/time.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/tweens.h"
#include "events/catwalk_event.h"
#include "services/device_manager.h"
#include "ui/bobbing.h"
#include "ui/menu_manager.h"
#include "ui/steps/menu_steps.h"
#include "ui/text_fixer.h"

namespace {

// The end of the catwalk: a closed crate for each reward that is left. The player opens one of them.
class CatwalkRewardsMenu : public Component {
public:
    static constexpr auto ANIM_CRATE_EXPLODE = "ZaduduvAzuzodCrateExplode";

    void Describe(Fields& fields) override {
        ENGINE_FIELDS(MainAnim, Crates, TapObject, RewardIcons, ContinueButton);
        fields("CratePicked", &CatwalkRewardsMenu::CratePicked);
        fields("Close", &CatwalkRewardsMenu::Close);
    }
    void OnStart() override;
    void OnDestroyed() override;

    void CratePicked(int index);
    // Reached by the timer after a tap, and straight from OnStart when there is no event, no line
    // or no reward to draw, so the player isn't left in a menu without its button.
    void FinishAnimation() { engine::FadeIn(ContinueButton, 0.2f); }
    void Close() {
        if (MainAnim) MainAnim->Play("Outro");
        MenuManager->PopMenu(&Object(), 0.25f);
    }

    Ref<engine::Animator> MainAnim;

    // The first picture of each is the light that invites to open it, whose animator lets the crate burst. Their rewards
    // come in the same order.
    std::vector<Ref<SceneObject>> Crates;
    std::vector<Ref<engine::Image>> RewardIcons;

    // The hint to tap one.
    Ref<SceneObject> TapObject;

    Ref<SceneObject> ContinueButton;

private:
    void Centre(std::size_t shown);
    void Shake(const Ref<SceneObject>& crate);
    void Burst(const Ref<engine::Image>& light, const Ref<engine::Image>& icon, Vector3 place);
    Ref<CatwalkEvent> _evt;
    // Set by the first tap that is accepted and not cleared again, so further taps on any crate do
    // nothing.
    bool _openedAnyBox = false;

    // What comes out of any of them.
    std::shared_ptr<RedeemableItem> _item;
};
const Register<CatwalkRewardsMenu> rewardsMenu("ZaduduvAzuzodRewardsMenu");

void CatwalkRewardsMenu::OnStart() {
    _evt = CatwalkEvent::instance();
    // _item stays null on this way out, which makes CratePicked refuse taps on crates that are
    // still to be seen.
    if (!_evt || !_evt->Line()) return FinishAnimation();
    auto rewards = _evt->GetAvailableRewards();
    int count = int(rewards.size());
    _item = CGUtil::PickRandom(rewards);
    // With three rewards and five crates, crates 0 to 2 are switched on and 3 and 4 off; the icons
    // below follow the same count.
    for (int i = 0; i < int(Crates.size()); i++) CGUtil::SetActive(Crates[std::size_t(i)], i < count);
    for (int i = 0; i < int(RewardIcons.size()); i++) {
        auto& icon = RewardIcons[std::size_t(i)];
        if (!icon) continue;
        if (_item) icon->SetPicture(_item->GetRewardSprite());
        icon->Object().SetActive(i < count);
    }
    // More rewards may be left than there are crates. Centre reads Crates[shown - 1], so the
    // number is capped at the size of the list.
    Centre(std::min(std::size_t(count), Crates.size()));
    if (_item) return;
    CGUtil::SetActive(TapObject, false);
    // Nothing could be drawn. The event is still told, with null in place of a reward, and the
    // button comes without a crate being opened.
    _evt->CollectReward(nullptr);
    FinishAnimation();
}

// Fewer than there is room for stand in the middle, too. What comes out of them hangs on the same object.
void CatwalkRewardsMenu::Centre(std::size_t shown) {
    // Zero has to be ruled out first: shown is unsigned, so shown - 1 would wrap round to a huge
    // index, and Crates[0] doesn't exist in an empty list.
    if (!shown || !Crates[0] || !Crates[shown - 1]) return;
    // The parent moves against the middle of the first and last crate shown. With crates at x =
    // -200, 0 and 200 and two of them shown, the middle is -100, the parent goes to 100, and the
    // two stand at -100 and 100.
    Vector3 middle = (Crates[0]->LocalPosition() + Crates[shown - 1]->LocalPosition()) / 2;
    Crates[0]->Parent()->SetLocalPosition(Vector3(-middle.x, 0, 0));
}

void CatwalkRewardsMenu::OnDestroyed() {
    // Burst starts the growth on these objects, and the menu may go before it has ended.
    for (auto& icon : RewardIcons)
        if (icon) engine::CancelTweens(&icon->Object());
}

// Refused taps return before _openedAnyBox is set, so after a crate without a light the player can
// still try another one.
void CatwalkRewardsMenu::CratePicked(int index) {
    constexpr float untilItBursts = 0.5f, opening = 2;
    constexpr Color shown{1, 1, 1, 1}, hidden{1, 1, 1, 0};
    if (_openedAnyBox || !_item || !_evt || index < 0 || index >= int(Crates.size())) return;
    // The player has opened one on another device.
    if (!_evt->CanCollectReward()) return Close();
    auto crate = Crates[std::size_t(index)];
    // An image on the crate itself is passed over; the light is looked for among the objects below
    // it.
    auto light = crate ? crate->FindBelow<engine::Image>(Self::Skip) : nullptr;
    if (!light) return;
    _openedAnyBox = true;
    engine::Fade(TapObject, 0, 0.2f);
    light->SetTint(hidden);
    for (int i = 0; i < int(RewardIcons.size()); i++) {
        auto& icon = RewardIcons[std::size_t(i)];
        if (!icon) continue;
        // The icons of the other crates stay active and merely turn transparent.
        icon->SetTint(i == index ? shown : hidden);
        if (i != index) continue;
        // Burst lets it grow from nothing to full size once the shaking is over.
        icon->Object().SetLocalScale(0);
        Shake(crate);
        // The position is read at the tap and kept for the effects that start half a second later.
        After(untilItBursts, [this, light, icon, place = icon->Object().Position()] { Burst(light, icon, place); });
    }
    // Collected in the same call as the tap, also when the crate has no icon to animate. Closing
    // the menu during the animation therefore comes after the reward has been handed over.
    _evt->CollectReward(_item);
    // The burst comes after 0.5 seconds and the growth takes another 0.5, which leaves about one
    // second to look at the reward before the button appears.
    CallIn(opening, &CatwalkRewardsMenu::FinishAnimation);
}

void CatwalkRewardsMenu::Shake(const Ref<SceneObject>& crate) {
    constexpr float seconds = 0.5f, distance = 10, degrees = 5;
    // The running value from 0 to 1 serves as strength, so the shaking swells: at 0.5 the crate is
    // moved by up to 5 units on either axis and turned by up to 2.5 degrees. Each step is measured
    // from the position at the tap, so the random offsets don't add up.
    auto shake = [crate, home = crate->LocalPosition()](float strength) {
        auto any = [strength](float most) { return engine::Chance->Range(-most, most) * strength; };
        crate->SetLocalPosition(home + Vector3(any(distance), any(distance), 0));
        crate->SetLocalAngles({0, 0, any(degrees)});
    };
    engine::Schedule->Value(this, 0.f, 1.f, seconds, shake);
}

void CatwalkRewardsMenu::Burst(const Ref<engine::Image>& light, const Ref<engine::Image>& icon, Vector3 place) {
    constexpr float growing = 0.5f, bobbingOffset = 0.5f;
    // Half a second has passed since CratePicked checked them.
    if (!light || !icon) return;
    Ref<SceneObject> reward = &icon->Object();
    if (auto crate = light->Object().Find<engine::Animator>()) crate->Play(ANIM_CRATE_EXPLODE);
    After(0, [this, place] {
        ParticleManager::CreateInterfaceEffect(EffectId::CatwalkRewardCollectionEffect, place, &Object());
    });
    // OutBack swings a little past full size and returns. The bobbing waits for the end of that,
    // so the two motions don't mix.
    engine::Scale(reward, 1, growing).With(Ease::OutBack).Then(this, [reward] { Bob(reward, bobbingOffset); });
    ParticleManager::CreateInterfaceEffect(EffectId::CatwalkRewardIdleEffect, place, reward);
}

// ---------------------------------------------------------------------- After its time

// What was not won is sold for a while, all at once.
class CatwalkLastChanceMenu : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(MainAnim, MainPanel, ConfirmPanel, CostLabel, ItemIcons, TimerLabel, LineTitleLabel, CloseButton);
        fields("BuyPressed", &CatwalkLastChanceMenu::BuyPressed);
        fields("CancelPressed", &CatwalkLastChanceMenu::CancelPressed);
        fields("ConfirmBuyPressed", &CatwalkLastChanceMenu::ConfirmBuyPressed);
        fields("ClosePressed", &CatwalkLastChanceMenu::ClosePressed);
    }
    void OnStart() override;
    // OnStart registers the timer just when it finds an event; here it is taken off in either
    // case.
    void OnDestroyed() override { GlobalEvent->Tick.UnRegister(this, &CatwalkLastChanceMenu::UpdateTimer); }

    void BuyPressed() {
        ShowConfirmation(true);
        if (_event) _event->SetLastChanceComplete();
    }
    void CancelPressed() { ShowConfirmation(false); }
    void ConfirmBuyPressed();
    void ClosePressed() {
        if (MainAnim) MainAnim->Play("Outro");
        MenuManager->PopMenu(&Object(), 0.25f);
    }

    Ref<engine::Animator> MainAnim;
    Ref<SceneObject> MainPanel, ConfirmPanel, CloseButton;

    // The price of all of them.
    Ref<engine::Label> CostLabel;

    std::vector<Ref<engine::Image>> ItemIcons;
    Ref<engine::Label> TimerLabel, LineTitleLabel;

private:
    void UpdateTimer() {
        if (_event) CGUtil::SetText(TimerLabel, CGUtil::GetTimerString(double(_event->LastChanceTimeLeft())));
    }
    // The close button goes with the main panel, so it is out of reach while the confirmation asks
    // for an answer.
    void ShowConfirmation(bool shows) {
        CGUtil::SetActive(MainPanel, !shows);
        CGUtil::SetActive(ConfirmPanel, shows);
        CGUtil::SetActive(CloseButton, !shows);
    }
    Ref<CatwalkEvent> _event;
    // Set once in OnStart along with _items and passed unchanged to the exchange, so the price on
    // the label is the price that is charged.
    int _cost = 0;
    std::vector<std::shared_ptr<RedeemableItem>> _items;
};
const Register<CatwalkLastChanceMenu> lastChanceMenu("ZaduduvAzuzodLastChanceMenu");

void CatwalkLastChanceMenu::OnStart() {
    _event = CatwalkEvent::instance();
    if (!_event) return;
    if (auto* line = _event->Line()) FixedText(LineTitleLabel, Localizer::Key(line->Name));
    _items = _event->GetAvailableRewards();
    // Three rewards left at 100 each make 300.
    _cost = int(_items.size()) * _event->Config().LastChanceItemCost;
    for (std::size_t i = 0; i < ItemIcons.size(); i++) {
        if (!ItemIcons[i]) continue;
        ItemIcons[i]->Object().SetActive(i < _items.size());
        if (i < _items.size()) ItemIcons[i]->SetPicture(_items[i]->GetRewardSprite());
    }
    CGUtil::SetText(CostLabel, _cost);
    // Fills the label right away; otherwise it would keep its old text until the first tick.
    UpdateTimer();
    GlobalEvent->Tick.Register(this, &CatwalkLastChanceMenu::UpdateTimer);
}

void CatwalkLastChanceMenu::ConfirmBuyPressed() {
    // The menu starts to leave whatever the outcome. A successful exchange then ends the method;
    // after a failed one the connection decides whether another menu or the error with its single
    // button follows.
    ClosePressed();
    PlayerChange purchase;
    if (PlayerState::Exchange("ZaduduvAzuzodLastChance", ResourceType::Coins, _cost, _items)) return;
    if (DeviceManager::IsDeviceConnectedToNetwork())
        return MenuManager->PushMenuState(GameConst::Menu_FashionLastChanceMenu, GameStateGroup::WORLD);
    using Callback = WarningController::Callback;
    MenuManager->PushMenuState(std::make_shared<ActionWarningMenu>(
        Localizer::Key("popup_error_title"), Localizer::Key("popup_no_connection_desc"),
        WarningController::ButtonCategories::Okay, Callback(), Callback()));
}
}
