/*
 * Animates one reward through chained tweens on its own object. AnimateReward waits, then
 * MoveReward flies it in an arc and hands over to Arrive, which leaves it bobbing. ClaimReward and
 * DismissReward end that state: the first leaves the object at size 0, the second destroys it.
 * Init has to come before DismissReward, whose delay depends on the index.
 */
#include "ui/chest_reward_controller.h"
#include "app/store/redeemable_item.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/sound_manager.h"
#include <numbers>

static const Register<ChestRewardController> registered("ChestRewardController");

void ChestRewardController::Describe(Fields& fields) { ENGINE_FIELDS(RewardLabel, RewardImage, IdleEffect); }

// The claim effect is an object of its own, so its tweens and the object itself are ended here.
void ChestRewardController::OnDestroyed() {
    if (!_claimedEffect) return;
    engine::CancelTweens(&_claimedEffect->Object());
    engine::Destroy(&_claimedEffect->Object());
}

void ChestRewardController::Init(const std::shared_ptr<RedeemableItem>& item, int index) {
    _rewardIndex = index;
    CGUtil::SetText(RewardLabel, item->AmountToString());
    if (RewardImage) RewardImage->SetPicture(item->GetRewardSprite());
}

// ---------------------------------------------------------------------- Out of the chest

void ChestRewardController::AnimateReward(Vector3 start, Vector3 end, float endScale, float delay) {
    engine::After(&Object(), delay, [this, start, end, endScale] {
        Object().SetActive(true);
        MoveReward(start, end, endScale);
    });
}

void ChestRewardController::MoveReward(Vector3 start, Vector3 end, float endScale) {
    constexpr float flying = 0.25f;
    engine::Scale(&Object(), endScale, flying);
    auto fly = [this, start, end](float share) {
        // The sine lifts the path by 0.5 at half the way and by nothing at either end, so the
        // reward starts and lands exactly on the given places.
        float height = 0.5f * std::sin(share * std::numbers::pi_v<float>);
        Object().SetPosition(start + (end - start) * std::clamp(share, 0.f, 1.f) + Vector3(0, height, 0));
    };
    engine::Schedule->Value(&Object(), 0.f, 1.f, flying, fly).With(Ease::InSine).Then(this, [this] { Arrive(); });
}

void ChestRewardController::Arrive() {
    constexpr float squashing = 0.1f, settling = 0.05f, bobbing = 2, height = 3;
    // The flight and its scaling both last 0.25 seconds, so this is the size to settle back to. A
    // size of 2 is squashed to 2.2 by 1.9 first, and the delay keeps the two scalings apart.
    Vector3 size = Object().LocalScale();
    engine::Scale(&Object(), {1.1f * size.x, 0.95f * size.y, 1}, squashing);
    engine::Scale(&Object(), size, settling).Delay(squashing).With(Ease::OutElastic);
    engine::MoveLocalY(&Object(), Object().LocalPosition().y + height, bobbing).With(Ease::InOutQuad).PingPong(-1);
    if (IdleEffect) IdleEffect->PlayEffect();
}

// ---------------------------------------------------------------------- And away

void ChestRewardController::ClaimReward(float delay) {
    engine::After(&Object(), delay, [this] { Claim(); });
}

void ChestRewardController::Claim() {
    constexpr float hopping = 0.2f, waiting = 0.25f, shrinking = 1, fading = 0.25f;
    auto* object = &Object();
    // Ends the bobbing, which would otherwise move the local height at the same time as the hops
    // below.
    engine::CancelTweens(object);
    _claimedEffect =
        ParticleManager::Play(EffectId::StarChestRewardCollectionEffect, object->Position(), object->Rotation());
    if (_claimedEffect) {
        _claimedEffect->Object().SetLocalScale(1);
        _claimedEffect->PlayEffect();
    }
    engine::MoveLocalY(object, object->LocalPosition().y + 1, hopping).With(Ease::InOutQuad).PingPong(4);
    // The shrinking ends 1.25 seconds after the claim. Only then do the sound and the closing
    // effect come, while the first effect fades by scaling.
    engine::Scale(object, 0, shrinking).Delay(waiting).With(Ease::InElastic).Then(this, [this] {
        SoundManager::PlaySFX(SFXNames::ADD_MOVE);
        if (_claimedEffect) {
            _claimedEffect->StopEffect();
            engine::Scale(&_claimedEffect->Object(), 0, fading);
        }
        ParticleManager::Play(EffectId::StarChestRewardCollectionEndEffect, Object().Position(), Object().Rotation());
    });
}

void ChestRewardController::DismissReward() {
    constexpr float each = 0.05f;
    engine::CancelTweens(&Object());
    // The reward with index 3 waits 0.15 seconds and shrinks for 0.05, so each vanishes just as
    // the next one begins.
    engine::After(&Object(), each * float(_rewardIndex), [this] {
        SoundManager::PlaySFX(SFXNames::DISMISS_REWARD);
        engine::Scale(&Object(), 0, each).Then(this, [this] { engine::Destroy(&Object()); });
    });
}

void ChestRewardController::ResetReward() {
    engine::CancelTweens(&Object());
    // MoveReward scales from the present size, so the reward grows out of nothing when it flies
    // again.
    Object().SetLocalScale(0);
    if (IdleEffect) IdleEffect->StopEffect();
}
