/*
 * Shows the animal's answer in a speech bubble and reports back when it is over. SetupSpeechBubble
 * fills the views and keeps the callback; a plain line then fades in a routine, while a reward
 * waits for the button that sends its icon along an arc. Both ways end in OnInteractionComplete,
 * which uses the callback up. InitSpeechBubble has to come before the first setup, because the
 * place is reckoned from what it stored. A second component raises dust where a companion stamps.
 */
#include "board/powers/pokes/board_animal_speech_bubble.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/base/clock.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "ui/text_fixer.h"
#include <numbers>

static const Register<BoardAnimalSpeechBubbleController> bubble("BoardAnimalSpeechBubbleController");
static const Register<BoardCompanionAnimationEvent> companion("BoardCompanionAnimationEvent");

void BoardAnimalSpeechBubbleController::Describe(Fields& fields) {
    ENGINE_FIELDS(exclamationMark, tip, descriptionText, receivedAmount, collectButton, rewardIcon, canvasGroup,
                  layoutGroup, fadeOutAnimDuration, collectAnimDuration, collectAnimDelay);
    fields("AnimatePokeReward", static_cast<void (BoardAnimalSpeechBubbleController::*)()>(
                                    &BoardAnimalSpeechBubbleController::AnimatePokeReward));
}

void BoardAnimalSpeechBubbleController::OnStart() {
    // The flight moves the icon away, so its resting place is kept to put it back for the next
    // reward.
    if (rewardIcon) defaultRewardPos = rewardIcon->Object().LocalPosition();
}

void BoardAnimalSpeechBubbleController::LandReward() {
    // The flag stays set after a landing until the next setup. Another call then finds the
    // callback gone and does nothing.
    if (_isFlying) OnInteractionComplete();
}

void BoardAnimalSpeechBubbleController::SetupSpeechBubble(const BoardAnimalSpeechBubbleConfig& config) {
    constexpr Vector3 belowFace{0, -222, 0};
    Object().SetLocalPosition(_usualPlace + (config.isBelowFace ? belowFace : Vector3()));
    CGUtil::SetActive(tip, !config.isBelowFace);
    // Indexed by the number of the state, so the order has to follow AnimalPokeState, and a new
    // state needs its line here.
    constexpr const char* lines[] = {"poke_tutorial", "poke_cooldown", "poke_fail", "poke_success"};
    bool hasReward = config.state == AnimalPokeState::Success;
    CGUtil::SetText(receivedAmount, std::to_string(config.rewardAmount));
    if (rewardIcon) rewardIcon->SetPicture(config.rewardIcon);
    onCollect = config.onCollect;
    endRewardPos = config.endAnimationPosition;
    _isFlying = false;
    CGUtil::SetActive(exclamationMark, false);
    CGUtil::SetActive(descriptionText, true);
    CGUtil::SetActive(collectButton, hasReward);
    if (descriptionText) FixedText(descriptionText, Localizer::Key(lines[int(config.state)]));
    if (canvasGroup) canvasGroup->Alpha = 1;
    if (layoutGroup) layoutGroup->LayOut();
    // A fade left over from the answer before would dim the new one and use up its callback too
    // early.
    StopRoutines();
    if (!hasReward) Start(&BoardAnimalSpeechBubbleController::Fade);
}

Routine BoardAnimalSpeechBubbleController::Fade() {
    co_await engine::Seconds(1);
    // The opacity is the time left, capped at 1. With a duration of 2 the line stays full for one
    // more second and dims during the last one.
    for (float left = fadeOutAnimDuration; left >= 0; left -= engine::Time->FrameTime()) {
        if (canvasGroup) canvasGroup->Alpha = std::min(left, 1.f);
        co_await engine::NextFrame();
    }
    OnInteractionComplete();
}

void BoardAnimalSpeechBubbleController::OnInteractionComplete() {
    // The callback is taken out before it runs, so a call that comes back here from inside it, or
    // later, finds nothing to do.
    if (auto call = std::exchange(onCollect, {})) call();
}

// ---------------------------------------------------------------------- The reward

void BoardAnimalSpeechBubbleController::AnimatePokeReward() {
    constexpr float arcHeight = 3;
    // The tests run in this order so that the flag is set only when there is an icon and a
    // callback waiting. A second press finds it set and returns.
    if (!rewardIcon || !onCollect || std::exchange(_isFlying, true)) return;
    auto& icon = rewardIcon->Object();
    AnimatePokeReward(&icon, collectAnimDuration, icon.Position(), endRewardPos, arcHeight, true, collectAnimDelay);
}

void BoardAnimalSpeechBubbleController::AnimatePokeReward(const Ref<SceneObject>& object, float duration, Vector3 start,
                                                          Vector3 end, float arcHeight, bool spins, float delay) {
    auto fly = [object, start, end, arcHeight, spins](float share) {
        if (!object) return;
        constexpr float half = std::numbers::pi_v<float>;
        // At a share of 0.5 the icon is 71 percent of the way across, halfway between the heights
        // and a full arcHeight above that. At 1 both up and sway are 0, so it lands exactly on the
        // end, unscaled and after one whole turn if it spins.
        float ahead = std::sin(share * half / 2), up = std::sin(share * half), sway = std::sin(2 * share * half);
        object->SetPosition({start.x + ahead * (end.x - start.x), start.y + (end.y - start.y) * share + up * arcHeight,
                             object->Position().z});
        object->SetLocalScale({1 - 0.12f * std::abs(sway), 1 + 0.2f * std::abs(sway), 1});
        object->SetLocalAngles({2 * sway, 0, spins ? share * 360 : 8 * sway});
    };
    // With a duration of 1 and a delay of 0.2 the reward lands after 0.95 seconds. The callback
    // comes before the icon is put back, so that the bubble is already hidden when the icon jumps.
    engine::Schedule->Value(object, 0.f, 1.f, duration * 0.75f, fly).With(Ease::InQuad).Delay(delay).Then(this, [this] {
        OnInteractionComplete();
        if (rewardIcon) rewardIcon->Object().SetLocalPosition(defaultRewardPos);
    });
}

void BoardCompanionAnimationEvent::Describe(Fields& fields) {
    ENGINE_FIELDS(StompDustLocator);
    fields("OnStompDust", &BoardCompanionAnimationEvent::OnStompDust);
}
void BoardCompanionAnimationEvent::OnStompDust() {
    auto& place = StompDustLocator ? *StompDustLocator : Object();
    ParticleManager::Play(EffectId::DialogSceneDustCloudEffect, place.Position(), place.Rotation());
}
