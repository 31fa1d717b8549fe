// The lion roars three times. Each roar breaks an area farther away from him.
#include "app/config/quality_config.h"
#include "board/model/board_config.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/basic_roarburst_ability.h"
#include "board/powers/animals/basic_roarburst_hint.h"
#include "board/rules/specials/rockets.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "core/constants/sfx_names.h"
#include "effects/camera_shake.h"
#include "effects/particle_manager.h"
#include "effects/screen_filter.h"
#include "services/sound_manager.h"

namespace {
// Breaking, shaking and effects all read the delays in _breaks, which keeps each roar's parts
// together.
class LionRoarburstAbility : public BasicRoarburstAbility {
public:
    void Init(std::string_view animalName) override {
        // Filled before the base runs its Init, so that whatever it sets going already finds the
        // areas.
        _breaks = Visuals().Breaks;
        BasicRoarburstAbility::Init(animalName);
    }

private:
    void executeAbility() override {
        SoundManager::PlaySFX(SFXNames::ROARBURST_LIAM, 0.3f);
        if (!_bm || !_bv) return;
        // How long each roar is seen after its last piece, beside the time that all of them take.
        constexpr float extra[] = {0.25f, 0.275f, 0.35f}, settling = 1.5f, cascade = 0.05f;
        float end = settling;
        for (std::size_t i = 0; i < _breaks.size(); i++) {
            BreakAreaWithSource(_breaks[i], {-1, -1}, cascade);
            // Overwritten in each pass, so the last roar decides. If the third has a Delay of 2,
            // the end is 2 + 0.35 + 1.5 = 3.85 seconds. Any roar after the third also takes 0.35,
            // and without roars only the settling time is left.
            end = _breaks[i].Delay + extra[std::min(i, std::size(extra) - 1)] + settling;
        }
        // Once for all roars, after every area has been handed over.
        _bm->Rockets.FirePendingRockets();
        switchState(end);
    }

    void animate() override {
        // The shakes and impacts below are set by hand for exactly three roars. With another
        // number they are left out, while the breaks and the effects at the head still follow the
        // list.
        if (_breaks.size() != 3) return;
        float first = _breaks[0].Delay, second = _breaks[1].Delay, third = _breaks[2].Delay;
        auto& config = BoardConfig::instance();
        if (auto* camera = BoardScene::BoardCameraShake()) {
            camera->ShakeTumble(-0.05f, -0.075f, 0.5f, 0.25f, config.SmallCameraShakeCurve, first);
            camera->ShakeTumble(0.1f, 0.1f, -0.75f, 0.5f, config.MediumCameraShakeCurve, second);
            camera->ShakeTumble(-0.15f, 0.12f, 1, 1, config.LargeCameraShakeCurve, third);
        }
        if (!_bv) return;
        constexpr float cascade = 0.005f;
        // Left of column 0, so all three impacts spread from the lion's side, each with a larger
        // amount, duration and range.
        Vector2 lion(-3, 0);
        _bv->OnBoardImpact(lion, {.amount = 0.15f, .duration = 0.25f, .range = 5, .cascade = cascade, .delay = first});
        _bv->OnBoardImpact(lion, {.amount = 0.3f, .duration = 0.45f, .range = 10, .cascade = cascade, .delay = second});
        _bv->OnBoardImpact(lion, {.amount = 0.5f, .duration = 0.75f, .range = 15, .cascade = cascade, .delay = third});
    }

    void doEffects() override {
        if (!_animal || !_animal->Head()) return;
        // Asked once, so that all roars of one burst look alike.
        bool isFiltered = ScreenFilter::AreAllowed();
        for (std::size_t i = 0; i < _breaks.size(); i++)
            After(_breaks[i].Delay, [=, this] { isFiltered ? BendPicture(int(i)) : ShowRing(int(i)); });
    }

    // Each roar reaches farther than the one before.
    void BendPicture(int roar) {
        // Looked up again when the roar is due, because the animal may have gone since the timer
        // was set.
        auto head = _animal ? _animal->Head() : nullptr;
        if (!head || !_bv) return;
        constexpr float speed = 1.5f, blur = 0.15f;
        // Roars 0, 1 and 2 get a radius of 0.5, 0.75 and 1, and a blur of 0.2, 0.3 and 0.4
        // seconds.
        float radius = 0.5f + 0.25f * float(roar), blurSeconds = 0.2f + 0.1f * float(roar);
        ShockWave{.radius = engine::Curve::Line(0, 0, 1, radius),
                  .amplitude = Visuals().LionRoarShockWaveAmplitudeAnimationCurve,
                  .size = Visuals().LionRoarShockWaveWaveSizeAnimationCurve,
                  .seconds = 1 / speed}
            .Play(_bv, head->Position());
        ScreenFilter::Blur(_bv, head->Position(), blur, blurSeconds, Visuals().LionRoarRadialEaseCurve);
    }
    void ShowRing(int roar) {
        auto head = _animal ? _animal->Head() : nullptr;
        auto ring = head ? ParticleManager::Play(EffectId::LionRoarburstShockWaveEffect, head->Position()) : nullptr;
        // The ring's scale is 1, then 1.4, then 1.96.
        if (ring) ring->Object().SetLocalScale(std::pow(1.4f, float(roar)));
    }

    std::vector<RoarburstBreak> _breaks;
};
const Register<LionRoarburstAbility> ability("LionRoarburstAbility");

class LionRoarburstHint : public BasicRoarburstHint {
    void StartHint() override {
        // Reads the same areas that the ability copies in Init, so the hint and the power agree.
        if (auto config = RoarburstVisualConfig::instance()) ShowAreas(config->Breaks);
    }
};
const Register<LionRoarburstHint> hint("LionRoarburstHint");
}
