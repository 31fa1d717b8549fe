/*
 * Leads a won star through a whirl, a squash, a pause and a flight. Init starts it all:
 * ScaleAndFly sets the timers and answers their total, which Init both returns and uses to time
 * the end of the object.
 */
#include "effects/flights/star_reward_sequence.h"
#include "board/model/board_config.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/sound_manager.h"

static const Register<StarRewardSequenceController> registered("StarRewardSequenceController");

void StarRewardSequenceController::Describe(Fields& fields) { ENGINE_FIELDS(StarImage, StarText); }

float StarRewardSequenceController::Init(Vector3 destPos, int) {
    constexpr float untilItIsGone = 1;
    // Kept because Fly reads it only when its timer fires.
    _destPos = destPos;
    float seconds = ScaleAndFly();
    SoundManager::PlaySFX(SFXNames::EARN_STAR_INGAME1);
    engine::DestroyAfter(&Object(), seconds + untilItIsGone);
    return seconds;
}

float StarRewardSequenceController::ScaleAndFly() {
    // Without a text or an image nothing moves and the answer is 0, yet Init still plays its sound
    // and destroys the object a second later.
    if (!StarText || !StarImage) return 0;
    auto& config = BoardConfig::instance();
    float intro = config.StarRewardIntroDuration, idle = config.StarRewardIdleDuration,
          fly = config.StarRewardFlyDuration;
    auto& star = StarImage->Object();
    star.SetActive(true);
    CGUtil::ResetTransformLocal(&star);
    StarText->Object().SetLocalScale(0);
    engine::TurnAroundLocal(&star, {0, 0, 1}, 360, intro);
    // Both timers count from now. The squash takes 0.12 + 0.12 + 0.06 = 0.3 seconds, so the idle
    // time must be at least that long, or Fly starts scaling the star before it is at rest.
    After(intro, [this] { Squash(); });
    After(intro + idle, [this, fly] { Fly(fly); });
    return intro + idle + fly;
}

// Wide and flat, narrow and tall, and at rest.
void StarRewardSequenceController::Squash() {
    constexpr float part = 0.12f, last = 0.06f, much = 1.2f, little = 0.8f;
    // The image may have gone since the timer was set.
    if (!StarImage) return;
    auto& star = StarImage->Object();
    SoundManager::PlaySFX(SFXNames::EARN_STAR_INGAME2);
    ParticleManager::Play(EffectId::StarRewardExplosionEffect, star.Position());
    engine::Scale(&star, {much, little, 1}, part);
    engine::Scale(&star, {little, much, 1}, part).Delay(part);
    engine::Scale(&star, 1, last).Delay(2 * part);
}

void StarRewardSequenceController::Fly(float seconds) {
    constexpr float small = 0.2f;
    if (!StarImage) return;
    auto& star = StarImage->Object();
    engine::Scale(&star, small, seconds).With(Ease::InQuad);
    engine::Move(&star, _destPos, seconds).With(Ease::InQuad).Then(this, [this] {
        SoundManager::PlaySFX(SFXNames::EARN_STAR_INGAME3);
        // The object lives on for a second after the landing, so the star is hidden by itself.
        if (StarImage) StarImage->Object().SetActive(false);
    });
}
