/*
 * Shows a daily gift and redeems it when the menu is closed, not when it opens. Init has to come
 * before the press, since ClosePressed redeems the stored gift. Coins then fly for a moment before
 * Close; other gifts, and a failed redemption, go on to Close without a flight.
 */
#include "ui/rewards/reward_success_menu_controller.h"
#include "app/store/redeemable_item.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "effects/point_attractor.h"
#include "engine/animation/animator.h"
#include "engine/base/text.h"
#include "engine/render/particles.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"

static const Register<RewardSuccessMenuController> registered("RewardSuccessMenuController");

void RewardSuccessMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainCanvas, MainAnim, Icon, AmountLabel);
    fields("ClosePressed", &RewardSuccessMenuController::ClosePressed);
}

void RewardSuccessMenuController::OnStart() {
    if (MainCanvas) MainCanvas->Viewer = CameraManager->GetUICamera();
}

void RewardSuccessMenuController::Init(const DailyGiftItem& gift) {
    _gift = gift;
    if (Icon) Icon->SetPicture(gift.Icon);
    if (auto item = gift.GetRedeemableItem()) CGUtil::SetText(AmountLabel, item->AmountToString());
}

void RewardSuccessMenuController::ClosePressed() {
    // A second press during the flight must not redeem the gift again.
    if (std::exchange(_isClosing, true)) return;
    auto item = _gift ? _gift->GetRedeemableItem() : nullptr;
    bool isCoins = item && engine::ToLower(item->Type()) == "coins";
    if (isCoins) {
        // The counter waits for the first of them.
        constexpr float firstArrives = 0.4f;
        // Has to happen before RedeemItem, or the counter could jump before a coin has arrived.
        ResourcesHUD::PauseCoinUpdateFor(firstArrives);
    }
    if (!item || !StoreDailyGift::RedeemItem(*_gift)) return Close();
    After(isCoins ? FlyCoins(item->Amount()) : 0, [this] { Close(); });
}

float RewardSuccessMenuController::FlyCoins(int amount) {
    constexpr int most = 10;
    constexpr float allOnTheirWay = 0.75f;
    // It belongs to the menu, which is drawn in a space of its own.
    auto effect =
        Icon ? ParticleManager::Play(EffectId::StoreCoinFlyEffect, Icon->Object().Position(), {}, -1, &Object())
             : nullptr;
    if (!effect) return 0;
    float seconds = 0.3f;
    if (auto coins = effect->Object().FindBelow<engine::Emitter>()) {
        // At least 1, as the interval is divided by it. 25 coins fly as 10, one every 0.075
        // seconds; 3 coins fly one every 0.25 seconds.
        int count = std::clamp(amount, 1, most);
        float interval = allOnTheirWay / float(count);
        // The last coin starts after count - 1 intervals, so its life ends 1 second after the
        // first began: 3 coins live 1 - 0.5 = 0.5 seconds.
        coins->StartLife = 1 - interval * float(count - 1);
        if (coins->Bursts.size() == 1) {
            coins->Bursts[0].cycles = count;
            coins->Bursts[0].interval = interval;
        } else {
            Log::Warning(this, "Leaf fly particle system should just have one burst {0}", int(coins->Bursts.size()));
        }
        seconds = 1.3f;
    }
    if (auto pull = effect->Object().FindBelow<ParticleGravitateToPoint3D>())
        pull->setDestination(Purse ? Purse->Position() : ResourcesHUD::GetGoldPosition());
    // Plays last, when bursts, life and destination are set.
    effect->PlayEffect();
    return seconds;
}

void RewardSuccessMenuController::Close() {
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}
