/*
 * Drops a gift box, chest or crate onto the screen, opens it and shows the rewards page by page.
 * Its stage goes from Loading through Dropping and Ready to Revealing; then Turning and Revealing
 * alternate while rewards are left, until Finished and Leaving. Taps and skips are judged by that
 * stage. The pending step is kept in _next, so that skipAnimation can cancel or hurry it.
 */
#include "ui/rewards_menu.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/spawn.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/scene/tweens.h"
#include "engine/ui/canvas.h"
#include "engine/ui/tweens.h"
#include "services/assets/asset_loader.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/reward_cluster.h"
#include "ui/reward_view.h"
#include "ui/rewards/giftbox.h"
#include "ui/rewards/reward_idle.h"
#include "ui/text_fixer.h"
#include "ui/world_buttons.h"

static const Register<RewardsMenu> registered("RewardsMenu");

// Seconds. A page stays long enough to be read.
constexpr float crateLands = 1.25f, pageStays = 2, dismissalTakes = 1.25f, betweenDismissals = 0.1f, hintFades = 0.2f;

constexpr auto CONTAINER_LANDS = "Land";
constexpr auto CRATE_EXPLODES = "CrateExplode";
constexpr auto CHEST_IDLE = "Idle";
constexpr auto CHEST_OPEN = "Chest_Open";

void RewardsToShow::Add(const std::vector<std::shared_ptr<RedeemableItem>>& rewards) {
    for (auto& reward : rewards) {
        // One entry for a type: 50 coins and then 30 coins become a single 80 in the place of the
        // first. The sum is a new item, so the one that the caller shares keeps its amount.
        auto same = std::ranges::find(Rewards, reward->Type(), &RedeemableItem::Type);
        if (same == Rewards.end())
            Rewards.push_back(reward);
        else
            *same = RedeemableItem::Create(reward->Type(), (*same)->Amount() + reward->Amount());
    }
}

void RewardsMenu::Describe(Fields& fields) {
    ENGINE_FIELDS(MainCanvas, MainAnim, TitleText, SubText, BelowText, RewardCluster, UpsellCluster, ContainerLocator,
                  Crate3DParent, CrateObj, UpsellContent, CollectButton, TapScreen, SkipButton);
    fields("Tap", &RewardsMenu::Tap);
    fields("CollectButtonPressed", &RewardsMenu::CollectButtonPressed);
    fields("skipAnimation", &RewardsMenu::skipAnimation);
}

void RewardsMenu::OnStart() {
    if (MainCanvas) MainCanvas->Viewer = CameraManager->GetUICamera();
    SoundManager::PlaySFX(SFXNames::OPEN_CHEST_MENU);
    if (auto hud = WorldButtons::instance()) hud->ShowNewTask();
}

// ---------------------------------------------------------------------- What drops onto the screen

void RewardsMenu::InitGiftBox(GiftBoxType type, RewardsToShow rewards) {
    Init(std::move(rewards));
    auto box = CGUtil::SpawnFromPrefab("Prefabs/GiftBox", Crate3DParent);
    if (auto gift = box ? box->Find<Giftbox>() : nullptr) gift->SetType(type);
    SetContainer(box, 75);
}
void RewardsMenu::InitChest(std::string chestName, RewardsToShow rewards) {
    Init(std::move(rewards));
    SpawnChest(chestName);
}
void RewardsMenu::InitCrate(RewardsToShow rewards) {
    Init(std::move(rewards));
    CGUtil::SetActive(CrateObj, !_shown.AreFound);
    // What is found doesn't fall, and raises no dust.
    if (_shown.AreFound && MainAnim) MainAnim->Play("Gone");
    // With the crate hidden there is nothing to drop, and this goes straight to the rewards.
    animateIn();
}

void RewardsMenu::Init(RewardsToShow rewards) {
    _shown = std::move(rewards);
    // The banner is there in any case.
    if (_shown.Title.empty()) _shown.Title = Localizer::Key("congratulations");
    setRewardsCluster();
    for (auto& [label, text] : {std::pair(TitleText, _shown.Title), {SubText, _shown.Subtitle}}) {
        FixedText(label, text);
        CGUtil::SetActive(label, !text.empty());
    }
    // An upsell needs the flag, rewards and a cluster to show them. Only then do the container and
    // the rewards move to make room.
    if (!_shown.Upsell || _shown.UpsellRewards.empty() || !UpsellCluster) return;
    UpsellCluster->Init(_shown.UpsellRewards);
    _rewardYDelta = 100;
    if (ContainerLocator) ContainerLocator->SetLocalPosition({0, 35});
    // There has to be room for both.
    if (!RewardCluster) return;
    RewardCluster->Object().SetLocalPosition({0, 42});
    RewardCluster->Object().SetLocalScale(0.6f);
}

void RewardsMenu::SpawnChest(const std::string& chestName) {
    // The chest may arrive after a skip has moved the stage on. It is too late to drop it then, so
    // it is given back.
    AssetLoader::Spawn<AssetLoader>(&Object(), chestName, [this, chestName](Ref<SceneObject> chest) {
        // The player didn't want to wait for it.
        if (_stage != Stage::Loading) return AssetLoader::Despawn(&Object(), chest);
        _chestAnimator = chest ? chest->FindBelow<engine::Animator>() : nullptr;
        // Stays off during the fall; OnLanded turns it on.
        if (_chestAnimator) _chestAnimator->SetEnabled(false);
        SetContainer(chest, chestName == "PfChestHigh.prefab" ? 55 : 60);
    });
}

// Also takes an empty container, as when a prefab fails to load: the crate is hidden all the same,
// and animateIn then shows the rewards without a drop.
void RewardsMenu::SetContainer(const Ref<SceneObject>& container, float scale) {
    constexpr float height = 350;
    CGUtil::SetActive(CrateObj, false);
    _containerObj = Crate3DParent ? container : nullptr;
    if (_containerObj) {
        _containerObj->SetParent(Crate3DParent);
        CGUtil::ResetTransformLocal(_containerObj);
        _containerObj->SetLocalPosition({0, height});
        _containerObj->SetLocalScale(0);
        CGUtil::SetLayerAll(_containerObj, "UI");
        _chestScale = scale;
        if (MainAnim) MainAnim->Play(CONTAINER_LANDS);
    }
    // It falls together with that animation, which waits until the menu shows.
    Start([this]() -> Routine {
        co_await engine::UntilSeen(&Object());
        // A skip may have come while this waited. Without the check the opened container would
        // drop a second time.
        if (_stage == Stage::Loading) animateIn();
    });
}

void RewardsMenu::animateIn() {
    bool hasCrate = CrateObj && CrateObj->Active();
    if (!_containerObj && !hasCrate) return animateRewards(0);
    _stage = Stage::Dropping;
    // The crate has no tween here to wait for, so a timer of 1.25 seconds stands for its landing.
    if (!_containerObj) {
        SoundManager::PlaySFX("chest_drop");
        _next = engine::After(this, crateLands, [this] { OnLanded(); });
        return;
    }
    // Grown after 1 second, while the fall takes 1.5, so it has its full size when it lands.
    engine::Scale(_containerObj, _chestScale, 0.5f).Delay(0.5f);
    SoundManager::PlaySFX("chest_drop", 1, _containerObj);
    _next = engine::MoveLocal(_containerObj, {}, 1.5f).With(Ease::OutBounce).Then(this, [this] { OnLanded(); });
}

// Says what can be done next.
static void ShowHint(const Ref<engine::Label>& label, const char* term) {
    FixedText(label, Localizer::Key(term));
    engine::FadeIn(&label->Object(), hintFades);
}

void RewardsMenu::OnLanded() {
    // From here on Tap opens it; a tap during the fall does nothing.
    _stage = Stage::Ready;
    ShowHint(BelowText, "tap_open_box");
    if (!_chestAnimator) return;
    _chestAnimator->SetEnabled(true);
    _chestAnimator->Play(CHEST_IDLE);
}

// ---------------------------------------------------------------------- It opens

void RewardsMenu::Tap() {
    if (_stage == Stage::Ready)
        animateOpen();
    else if (_stage == Stage::Finished)
        animateOut();
}
void RewardsMenu::CollectButtonPressed() {
    if (_stage == Stage::Finished) animateOut();
}

void RewardsMenu::animateOpen() {
    engine::FadeOut(&BelowText->Object(), hintFades);
    OpenContainer(false);
    SoundManager::PlaySFX(SFXNames::CHEST_OPEN_COMMON);
    animateRewards(_containerObj ? 0.8f : 0.5f);
}

void RewardsMenu::OpenContainer(bool atOnce) {
    auto gift = _containerObj ? _containerObj->Find<Giftbox>() : nullptr;
    if (gift) gift->Open();
    if (gift && atOnce) gift->Skip();
    if (!_containerObj && MainAnim && CrateObj && CrateObj->Active()) MainAnim->Play(CRATE_EXPLODES);
    // What has shown its rewards makes room for them.
    constexpr float vanishing = 0.5f;
    // Seconds before the container starts to vanish. An opened chest stays 1.5 and shrinks for
    // 0.5, so it is gone after 2, while its rewards begin to appear after 0.8. A skip cuts the
    // wait to 0.2.
    float stays = atOnce ? 0.2f : _chestAnimator ? 1.5f : 0.9f;
    if (_chestAnimator) {
        _chestAnimator->SetEnabled(true);
        _chestAnimator->CrossFadeSeconds(CHEST_OPEN, 0.1f, 0, 0.3f);
        engine::TurnAroundLocal(_containerObj, {0, 1, 0}, 360, vanishing).Delay(stays).With(Ease::InBack);
    }
    if (_containerObj) engine::Scale(_containerObj, 0, vanishing).Delay(stays).With(Ease::InBack);
}

void RewardsMenu::skipAnimation() {
    switch (_stage) {
    case Stage::Loading:
    case Stage::Dropping:
    case Stage::Ready:
        // Otherwise the landing would still come and set the stage back to Ready, after the
        // rewards had begun to show.
        _next.Cancel();
        if (_containerObj) {
            // A canceled fall leaves the container in midair and half grown, so it gets the place
            // and size it would have landed with.
            engine::CancelTweens(_containerObj);
            _containerObj->SetLocalPosition({});
            _containerObj->SetLocalScale(_chestScale);
        }
        engine::FadeOut(&BelowText->Object(), hintFades);
        OpenContainer(true);
        return animateRewards(0.5f);
    // Drops just the wait: the rewards still grow, and finishAnimation follows as usual.
    case Stage::Revealing: _next.SkipDelay(); return;
    // Cancels the reading time or the dismissal, whichever _next holds, and turns the page now.
    case Stage::Turning: _next.Cancel(); return transitionRewards();
    default: return;
    }
}

// ---------------------------------------------------------------------- The rewards

void RewardsMenu::setRewardsCluster() {
    if (!RewardCluster) return;
    // The count of rewards shown so far is also the offset of the next page. With 8 rewards it
    // goes from 0 to 6 and then to 8.
    _shownRewards += RewardCluster->Init(_shown.Rewards, _shownRewards);
    // The page waits at size 0 until animateRewards lets it grow.
    if (auto layout = RewardCluster->ActiveLayout()) layout->SetLocalScale(0);
}

static bool Show(const Ref<RewardCluster>& cluster) {
    if (!cluster || !cluster->ActiveLayout()) return false;
    cluster->Object().SetActive(true);
    float offset = 0;
    for (auto& view : cluster->ActiveRewards()) {
        RewardIdle::Start(view, offset);
        offset += 0.5f;
    }
    return true;
}

void RewardsMenu::animateRewards(float delay) {
    _stage = Stage::Revealing;
    bool hasUpsell = _shown.Upsell && Show(UpsellCluster);
    if (hasUpsell) {
        UpsellCluster->ActiveLayout()->SetLocalScale(0);
        engine::Scale(UpsellCluster->ActiveLayout(), 1, 0.75f).Delay(3).With(Ease::OutBack);
    }
    // Without a layout there is nothing to wait for, so the menu goes on to its end and can still
    // be closed.
    if (!Show(RewardCluster)) return finishAnimation();
    auto layout = RewardCluster->ActiveLayout();
    // Rewards leap out of a chest; from a gift box or crate they just grow.
    bool jumps = bool(_chestAnimator);
    _next = engine::Scale(layout, 1, jumps ? 0.5f : 0.75f).Delay(delay).With(jumps ? Ease::Linear : Ease::OutBack);
    _next.Then(this, [this] { finishAnimation(); });
    if (!jumps) return;
    float height = layout->LocalPosition().y;
    engine::MoveLocalY(layout, height + _rewardYDelta, 0.25f).Delay(delay).With(Ease::OutSine).PingPong(2);
}

// One after the other. Answers when the last one begins.
static float Dismiss(const Ref<RewardCluster>& cluster) {
    float delay = 0;
    if (!cluster) return delay;
    for (auto& view : cluster->ActiveRewards()) {
        RewardIdle::Stop(view);
        view->DismissReward(delay);
        delay += betweenDismissals;
    }
    // The loop adds one step too many: three views begin at 0, 0.1 and 0.2, and the answer is 0.2.
    // Without views it would be negative, hence the 0.
    return std::max(delay - betweenDismissals, 0.f);
}

void RewardsMenu::finishAnimation() {
    // Asks for a layout as well, since a page that can't be shown must not be turned.
    bool hasMore = RewardCluster && RewardCluster->ActiveLayout() && _shownRewards < int(_shown.Rewards.size());
    if (hasMore) {
        _stage = Stage::Turning;
        _next = engine::After(this, pageStays, [this] {
            // Replaces _next from within its own callback, so that a skip during the dismissal
            // finds the timer that is running now.
            _next = engine::After(this, Dismiss(RewardCluster) + dismissalTakes, [this] { transitionRewards(); });
        });
        return;
    }
    _stage = Stage::Finished;
    ShowHint(BelowText, "tap_continue");
    engine::FadeOut(SkipButton, hintFades);
    // With an upsell the player has to use the button; without one the tap area takes over.
    CGUtil::SetActive(CollectButton, _shown.Upsell);
    CGUtil::SetActive(UpsellContent, _shown.Upsell);
    CGUtil::SetActive(TapScreen, !_shown.Upsell);
}

void RewardsMenu::transitionRewards() {
    if (auto layout = RewardCluster->ActiveLayout()) layout->SetActive(false);
    // Two pages of the same size share their views. The dismissed ones get their size back in
    // RewardView::InitFromReward.
    setRewardsCluster();
    animateRewards(0.1f);
}

// ---------------------------------------------------------------------- The end

void RewardsMenu::animateOut() {
    // Set first, so that further taps, presses and skips do nothing while the rewards leave.
    _stage = Stage::Leaving;
    engine::FadeOut(&BelowText->Object(), hintFades);
    // Counted from when the last reward begins to leave. That one takes 1.25 seconds, so 0.4
    // remain before the menu closes.
    _next = engine::After(this, Dismiss(RewardCluster) + 1.65f, [this] { close(); });
}
void RewardsMenu::close() {
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(GameConst::Menu_RewardsMenu, FADE_SECONDS);
}
