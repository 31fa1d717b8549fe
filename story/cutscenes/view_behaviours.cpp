#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "engine/animation/animator.h"
#include "engine/render/camera.h"
#include "story/cutscene_manager.h"
#include "story/cutscenes/base_timeline_behaviour.h"
#include "story/steps/presentation_steps.h"
#include "ui/transition_manager.h"
#include "world/fog_manager.h"
#include "world/lighting_manager.h"
#include "world/sky_dome.h"

// Clips that change how a cutscene is seen: bars, covers, shakes, fog and light.

namespace {

// The dark bars above and below come or go.
class LetterBoxBehaviour : public BaseTimelineBehaviour {
public:
    bool In = false;
    void Describe(Fields& fields) override { ENGINE_FIELDS(In); }

protected:
    void StartClipAction() override { GameManager->PushState(std::make_shared<ActionLetterBox>(In)); }
};
const Register<LetterBoxBehaviour> letterBox("LetterBoxBehaviour");

// ---------------------------------------------------------------------- Covers

// The screen takes on a colour, or comes back, over the length of the clip.
class FadeToColorBehaviour : public BaseTimelineBehaviour {
public:
    bool FadeTo = true;
    Color FadeToColor{0, 0, 0, 0};
    void Describe(Fields& fields) override { ENGINE_FIELDS(FadeTo, FadeToColor); }

protected:
    void StartClipAction() override {
        if (TransitionManager::HasTransition())
            TransitionManager::End({}, float(ClipLength()));
        else if (FadeTo)
            TransitionManager::Begin(TransitionType::FADE, float(ClipLength()), {}, FadeToColor);
    }
};
const Register<FadeToColorBehaviour> fadeToColor("FadeToColorBehaviour");

ENGINE_ENUM(TransitionAnimType, IN, OUT)

// The same with any of the game's covers.
class TransitionBehaviour : public BaseTimelineBehaviour {
public:
    TransitionAnimType AnimType = TransitionAnimType::IN;
    ::TransitionType TransitionType = ::TransitionType::LOGO;
    Color FadeToColor{1, 1, 1, 1}, FadeToColorSecondary{0.1654058f, 0.4095485f, 0.5943396f, 1};
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(AnimType, TransitionType, FadeToColor, FadeToColorSecondary);
    }

protected:
    void StartClipAction() override {
        bool isCovered = TransitionManager::HasTransition();
        if (AnimType == TransitionAnimType::IN && !isCovered)
            TransitionManager::Begin(TransitionType, float(ClipLength()), {}, FadeToColor, FadeToColorSecondary);
        if (AnimType == TransitionAnimType::OUT && isCovered) TransitionManager::End({}, float(ClipLength()));
    }
};
const Register<TransitionBehaviour> transition("TransitionBehaviour");

// ---------------------------------------------------------------------- The camera

// The camera nods, less and less, until the clip ends. It does so once in a cutscene.
class CamShakeBehaviour : public engine::TimelineBehaviour {
public:
    float ShakeDistance = 50;

    // Of one nod, in seconds.
    float ShakePeriod = 0.2f;

    void Describe(Fields& fields) override { ENGINE_FIELDS(ShakeDistance, ShakePeriod); }
    void OnBeforeFrame(float weight) override {
        if (weight <= 0 || std::exchange(_clipPlayed, true)) return;
        auto cutscene = Player().Object().Find<CutsceneManager>();
        if (cutscene && cutscene->State() == CutsceneManager::TimelineState::PLAYING)
            Shake(cutscene->GetActiveCamera());
    }

private:
    void Shake(Ref<engine::Camera> camera) {
        if (!camera || ShakePeriod <= 0) return;
        constexpr float degrees = 0.2f;
        auto object = Ref<SceneObject>(&camera->Object());
        auto animator = object->Find<engine::Animator>();
        if (animator) animator->SetEnabled(false);
        auto nod = [object, rest = object->LocalRotation(), most = ShakeDistance * degrees,
                    nods = float(ClipLength()) / ShakePeriod](float share) {
            float angle = most * (1 - Apply(Ease::OutQuad, share)) * Apply(Ease::Shake, std::fmod(share * nods, 1.f));
            object->SetLocalRotation(rest * engine::AngleAxis(angle, {1, 0, 0}));
        };
        engine::Schedule->Value(object, 0.f, 1.f, float(ClipLength()), nod).Then(object, [animator] {
            if (animator) animator->SetEnabled(true);
        });
    }
    bool _clipPlayed = false;
};
const Register<CamShakeBehaviour> camShake("CamShakeBehaviour");

// What is far away takes on a colour, as long as the clip lasts.
class FogBehaviour : public BaseTimelineBehaviour {
public:
    // How much of the world's own fog is seen.
    float FogBias = 0;

    float FogStart = 20, FogEnd = 50;

    // Otherwise it is that of the configuration.
    bool OverrideFogColor = false;
    Color FogColor{0.42f, 0.48f, 0.63f, 1};

    // The fog reaches up to the sky.
    bool HideSkyDome = false;

    void Describe(Fields& fields) override {
        ENGINE_FIELDS(FogBias, FogStart, FogEnd, OverrideFogColor, FogColor, HideSkyDome);
    }
    void OnFrame(float weight, Ref<SceneObject> object) override {
        BaseTimelineBehaviour::OnFrame(weight, object);
        auto cutscene = Cutscene();
        bool isPlaying = cutscene && cutscene->State() == CutsceneManager::TimelineState::PLAYING;
        auto camera = isPlaying && OverrideFogColor ? cutscene->GetActiveCamera() : nullptr;
        if (camera) camera->Background = FogColor;
        ApplyFog();
    }

protected:
    void StartClipAction() override {
        FogManager::EnableKivoFog(true);
        SkyDome::Show(!HideSkyDome);
    }
    void EndClipAction() override {
        FogManager::EnableKivoFog(false);
        FogManager::SetFogBias(1);
        SkyDome::Show(true);
    }

private:
    void ApplyFog() const {
        FogManager::SetKivoFogProperties(
            FogStart, FogEnd, OverrideFogColor ? FogColor : GameConfig::instance().Environment->DistanceFogColor);
        FogManager::SetFogBias(FogBias);
    }
};
const Register<FogBehaviour> fog("FogBehaviour");

// A light of the cutscene's own, as long as the clip lasts, and a sky that fits it.
class CustomLightingBehavior : public BaseTimelineBehaviour {
public:
    std::string CustomLightRig;

    // In degrees.
    float SkyDomeRotation = 0;

    // Its alpha is the strength.
    Color SkyDomeTintColor = Untinted;

    void Describe(Fields& fields) override { ENGINE_FIELDS(CustomLightRig, SkyDomeRotation, SkyDomeTintColor); }
    void OnFrame(float weight, Ref<SceneObject> object) override {
        BaseTimelineBehaviour::OnFrame(weight, object);
        UpdateSkydome(SkyDomeTintColor);
    }

protected:
    void StartClipAction() override {
        Show(true);
        TurnSkydome(SkyDomeRotation);
        UpdateSkydome(SkyDomeTintColor);
    }
    void EndClipAction() override {
        Show(false);
        TurnSkydome(0);
        UpdateSkydome(Untinted);
    }

private:
    static constexpr Color Untinted{1, 1, 1, 0};
    static void UpdateSkydome(Color tint) {
        if (auto dome = SkyDome::instance()) dome->SetTintColor(tint);
    }
    static void TurnSkydome(float degrees) {
        if (auto dome = SkyDome::instance()) dome->Object().SetLocalAngles({0, degrees, 0});
    }
    void Show(bool show) const {
        auto cutscene = Cutscene();
        auto rig = cutscene ? cutscene->GetsCustomLightRig(CustomLightRig) : nullptr;
        if (!rig) return;
        rig->SetActive(show);
        LightingManager::ShowCharacterLights(!show);
    }
};
const Register<CustomLightingBehavior> customLighting("CustomLightingBehavior");

// The land and all that stands there take on another light, as in the evening, and have their own again at the end.
class EveningBehaviour : public BaseTimelineBehaviour {
public:
    Color Light{0.6f, 0.6f, 0.86f, 1};

    // Until it is dark, and again until it is day.
    float Seconds = 2;

    void Describe(Fields& fields) override { ENGINE_FIELDS(Light, Seconds); }
    void OnFrame(float weight, Ref<SceneObject> object) override {
        BaseTimelineBehaviour::OnFrame(weight, object);
        double passed = Player().Time() - ClipStart(), left = ClipLength() - passed;
        float share = std::clamp(float(std::min(passed, left)) / std::max(Seconds, 0.01f), 0.f, 1.f);
        Show(Apply(Ease::InOutSine, share));
    }
    void OnDestroyed() override { EndClipAction(); }

protected:
    void StartClipAction() override {
        auto lighting = LightingManager::instance();
        if (lighting) _day = {lighting->EnvironmentAmbientGroundColor, lighting->EnvironmentAmbientSkyColor};
    }
    void EndClipAction() override {
        Show(0);
        _day.reset();
    }

private:
    void Show(float share) {
        auto lighting = LightingManager::instance();
        if (!lighting || !_day) return;
        lighting->SetEnvironmentAmbientColor(Lerp(_day->ground, Light, share), Lerp(_day->sky, Light, share));
    }
    struct Day {
        Color ground, sky;
    };
    std::optional<Day> _day;
};
const Register<EveningBehaviour> evening("EveningBehaviour");
}
