/*
 * Drives blur and ripple on the screen through global shader values, and asks the particle manager
 * for a pass while a filter is on. A filter asks at its first Set, and when destroyed it puts its
 * value back to 0 and withdraws the request. Blur and Play keep their filter inside the function
 * they schedule, so it ends once that function is let go.
 */
#include "effects/screen_filter.h"
#include "app/config/quality_config.h"
#include "board/model/board_config.h"
#include "core/constants/shader_values.h"
#include "core/util/board_cameras.h"
#include "effects/particle_manager.h"
#include "engine/render/camera.h"

using engine::GlobalValues;

bool ScreenFilter::AreAllowed() {
    return BoardConfig::instance().EnableImageEffect && !QualityConfig::Current().DisablePostScreenEffects;
}

static void NeedPass(bool isNeeded) {
    if (auto effects = ParticleManager::instance()) effects->NeedPass(isNeeded);
}

void ScreenFilter::Set(float strength) {
    // One request per filter, however often Set runs, to match the single release in the
    // destructor.
    if (!std::exchange(_isOn, true)) NeedPass(true);
    GlobalValues->SetFloat(_value, strength);
}

ScreenFilter::~ScreenFilter() {
    if (!_isOn) return;
    GlobalValues->SetFloat(_value, 0);
    NeedPass(false);
}

Tween ScreenFilter::Blur(engine::OwnerRef owner, Vector3 place, float strength, float seconds,
                         const engine::Curve& curve) {
    auto show = [blur = std::make_shared<ScreenFilter>(GameConst::SG_FLOAT_BLUR_INTENSITY), place](float now) {
        GlobalValues->SetVector(GameConst::SG_VECT_BLUR_POS, {place.x, place.y, place.z, 0});
        blur->Set(now);
    };
    return engine::Schedule->Value(owner, 0.f, strength, seconds, show).With(curve);
}

void ShockWave::Play(engine::OwnerRef owner, Vector3 place) const {
    auto* camera = BoardCameras::Board();
    if (!camera) return;
    auto ring = std::make_shared<ScreenFilter>(GameConst::SG_FLOAT_RIPPLE_HEIGHT);
    // The wave is copied, so this ShockWave may go while it runs. Its curves are shares of height,
    // which is fixed at the start: with a camera size of 5, a radius of 0.5 gives 5.
    auto run = [ring, place, height = 2 * camera->Size, wave = std::make_shared<const ShockWave>(*this)](float time) {
        GlobalValues->SetVector(GameConst::SG_VECT_RIPPLE_POS, {place.x, place.y, place.z, 0});
        GlobalValues->SetFloat(GameConst::SG_FLOAT_RIPPLE_RADIUS, height * wave->radius.At(time));
        GlobalValues->SetFloat(GameConst::SG_FLOAT_RIPPLE_WIDTH, height * wave->size.At(time));
        ring->Set(height * wave->amplitude.At(time));
    };
    engine::Schedule->Value(owner, 0.f, 1.f, seconds, run);
}
