/*
 * Registers small clip behaviours under the names that timelines use for them. The base calls
 * StartClipAction once per pass; those that act in every frame also override OnFrame and call the
 * inherited one first, since that sets _go and runs the start. Behaviours derived from
 * BoundBehaviour act on their track's object, while the others find their target by name or need
 * none.
 */
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/hat_config.h"
#include "app/player/player_animals.h"
#include "app/player/player_settings.h"
#include "core/util/objects.h"
#include "effects/blob_shadow.h"
#include "engine/animation/animator.h"
#include "engine/animation/clip_player.h"
#include "engine/platform/services.h"
#include "engine/render/renderer.h"
#include "engine/scene/frame.h"
#include "services/sound_manager.h"
#include "story/cutscene_effect_locator.h"
#include "story/cutscenes/base_timeline_behaviour.h"

// Clips that act on what is in a cutscene, or let the player hear and feel it.

namespace {

// Plays a sound from the start of the clip. The clip's end doesn't cut it off; it is stopped when
// the behaviour is destroyed.
class SFXBehaviour : public BaseTimelineBehaviour {
public:
    std::string SFXName;
    void Describe(Fields& fields) override { ENGINE_FIELDS(SFXName); }
    void OnDestroyed() override {
        if (!SFXName.empty()) SoundManager::StopSFX(SFXName);
    }

protected:
    void StartClipAction() override {
        if (!SFXName.empty()) SoundManager::PlaySFX(SFXName);
    }
};
const Register<SFXBehaviour> sfx("SFXBehaviour");

class VibrationBehaviour : public BaseTimelineBehaviour {
protected:
    void StartClipAction() override {
        // The player's setting is asked at each start, so a change counts from the next clip on.
        if (PlayerState::UseVibration()) engine::Services->Haptics->Vibrate();
    }
};
const Register<VibrationBehaviour> vibration("VibrationBehaviour");

// ---------------------------------------------------------------------- Animals

// Who talks in the box isn't seen twice: the figure fades out when the clip begins, and is back at its end.
class AwayBehaviour : public BoundBehaviour {
public:
    void OnFrame(float weight, Ref<SceneObject> object) override {
        constexpr double fading = 0.25;
        BoundBehaviour::OnFrame(weight, object);
        double since = Player().Time() - ClipStart();
        // The nearer edge of the clip decides. In a clip of 2 seconds, 0.1 after the start gives
        // 0.1 / 0.25 = 0.4 and a share of 0.6. In one under 0.5 seconds the two fades meet before
        // the figure is gone: with 0.4 seconds the lowest share is 0.2.
        Show(float(1 - std::clamp(std::min(since, ClipLength() - since) / fading, 0., 1.)));
    }

protected:
    // The last frame can fall before the clip's end, so full alpha is set once more.
    void EndClipAction() override { Show(1); }

private:
    void Show(float share) {
        if (!_go) return;
        for (auto& part : _go->FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include)) {
            auto known = std::ranges::find(_parts, part, [](auto& each) { return each.first; });
            // The alpha is noted when a part is first met, before it is changed. Multiplying the
            // current one frame by frame would sink it towards 0.
            if (known == _parts.end()) known = _parts.emplace(known, part, part->Alpha());
            part->SetAlpha(known->second * share);
        }
    }

    // Each with the alpha that it has by itself.
    std::vector<std::pair<Ref<engine::Renderer>, float>> _parts;
};
const Register<AwayBehaviour> away("AwayBehaviour");

// An animal gets clean before the viewer's eyes.
class CleanAnimalBehavior : public BoundBehaviour {
protected:
    void StartClipAction() override {
        auto animal = _go ? _go->FindBelow<AnimalBase>() : nullptr;
        // Without data there is no name under which the player's animal could be cleaned.
        if (animal && animal->Data())
            PlayerState::CleanAnimal(animal->Data()->Name, AnimalConfig::instance(), true, true, float(ClipLength()));
    }
};
const Register<CleanAnimalBehavior> cleanAnimal("CleanAnimalBehavior");

// An animal puts on a hat.
class AddHatBehaviour : public BaseTimelineBehaviour {
public:
    std::string HatName, AnimalName;
    void Describe(Fields& fields) override { ENGINE_FIELDS(HatName, AnimalName); }

protected:
    void StartClipAction() override {
        auto hats = HatConfig::instance();
        auto* hat = hats ? hats->GetHat(HatName) : nullptr;
        if (!hat) Log::Error(this, "HatConfig has no hat " + HatName);
        // The animal is looked for by name below the timeline's own object, since no track is
        // bound here.
        auto animal = Player().Object().Child(AnimalName);
        auto figure = hat && animal ? animal->FindBelow<AnimalBase>(Self::Include) : nullptr;
        if (figure) figure->AddAccessory(hat->PrefabName);
    }
};
const Register<AddHatBehaviour> addHat("AddHatBehaviour");

// Sets how a figure's shadow shows while the clip runs. The settings are written again in each
// frame and the clip's end doesn't put them back, so they stay until something else changes them.
class BlobShadowBehavior : public BoundBehaviour {
public:
    bool ShowBlobShadow = false, UseWorldHeight = false;
    float WorldHeight = 0;
    void Describe(Fields& fields) override { ENGINE_FIELDS(ShowBlobShadow, UseWorldHeight, WorldHeight); }
    void OnFrame(float weight, Ref<SceneObject> object) override {
        BoundBehaviour::OnFrame(weight, object);
        CGUtil::SetActive(_drawnShadow, ShowBlobShadow);
        if (!_blobShadow) return;
        _blobShadow->EnableBlobShadow(ShowBlobShadow);
        _blobShadow->UseWorldHeight = UseWorldHeight;
        _blobShadow->WorldHeight = WorldHeight;
    }

protected:
    void StartClipAction() override {
        // A later pass keeps the shadow that was found before.
        if (!_go || _blobShadow) return;
        _drawnShadow = CGUtil::FindChildRecursive(_go, "Shadow");
        // Just the direct children are looked at, and if several have a shadow, the last one
        // counts.
        for (auto& child : _go->Children())
            if (auto shadow = child->Find<BlobShadow>()) _blobShadow = shadow;
    }

private:
    Ref<BlobShadow> _blobShadow;
    Ref<SceneObject> _drawnShadow;
};
const Register<BlobShadowBehavior> blobShadow("BlobShadowBehavior");

// ---------------------------------------------------------------------- Things

// A value of some materials goes from its start to its end.
class ShaderValueBehaviour : public BoundBehaviour {
public:
    std::string ShaderProperty;
    std::vector<std::string> MaterialNames;
    float StartValue = 0, EndValue = 0;
    void Describe(Fields& fields) override { ENGINE_FIELDS(ShaderProperty, MaterialNames, StartValue, EndValue); }
    void OnFrame(float weight, Ref<SceneObject> object) override {
        BoundBehaviour::OnFrame(weight, object);
        // With a clip that starts at 4 and lasts 2, time 5 gives 0.5; between 0.2 and 1 the value
        // is then 0.6.
        float share = float((Player().Time() - ClipStart()) / ClipLength());
        Show(StartValue + (EndValue - StartValue) * share);
    }

protected:
    // Frames seldom hit the end exactly, so the final value is set here.
    void EndClipAction() override { Show(EndValue); }

private:
    void Show(float value) {
        if (!_go) return;
        for (auto& drawn : _go->FindAllBelow<engine::Renderer>())
            if (IsMeant(*drawn)) drawn->OwnMaterial().SetFloat(ShaderProperty, value);
    }
    bool IsMeant(const engine::Renderer& drawn) const {
        constexpr std::string_view copied = " (Instance)";
        auto& material = drawn.SharedMaterial();
        if (!material) return false;
        std::string_view name = material->Name();
        // A material's name may carry this suffix, and "Stone (Instance)" has to match "Stone" in
        // MaterialNames. Upper and lower case must agree.
        if (name.ends_with(copied)) name.remove_suffix(copied.size());
        return std::ranges::find(MaterialNames, name) != MaterialNames.end();
    }
};
const Register<ShaderValueBehaviour> shaderValue("ShaderValueBehaviour");

ENGINE_ENUM(EffectClipAction, Play, Destroy)

// The object of its track is the place of an effect.
class CutsceneEffectBehavior : public BoundBehaviour {
public:
    EffectClipAction Action = EffectClipAction::Play;
    void Describe(Fields& fields) override { ENGINE_FIELDS(Action); }

protected:
    void StartClipAction() override {
        auto locator = Locator();
        if (!locator) return;
        if (Action == EffectClipAction::Play)
            locator->Play();
        else
            locator->Destroy();
    }
    void EndClipAction() override {
        auto locator = Locator();
        // A clip that destroys its effect has nothing left to stop.
        if (locator && Action == EffectClipAction::Play) locator->Stop();
    }

private:
    // Looked up at each call because _go is set anew in every frame.
    Ref<CutsceneEffectLocator> Locator() const { return _go ? _go->Find<CutsceneEffectLocator>() : nullptr; }
};
const Register<CutsceneEffectBehavior> cutsceneEffect("CutsceneEffectBehavior");

// Any object of the scene plays an animation. A legacy one has clips only, no states.
class AnimateObjectBehaviour : public BaseTimelineBehaviour {
public:
    std::string ObjectName, AnimName;
    bool Legacy = false;
    void Describe(Fields& fields) override { ENGINE_FIELDS(ObjectName, AnimName, Legacy); }

protected:
    void StartClipAction() override {
        // Searches by name without a track, so the object needn't be bound to the timeline. With
        // either name empty the clip does nothing.
        auto object = ObjectName.empty() || AnimName.empty() ? nullptr : engine::FindObject(ObjectName);
        if (!object) return;
        if (Legacy) {
            if (auto player = object->FindBelow<engine::ClipPlayer>()) player->Play(AnimName);
        } else if (auto animator = object->FindBelow<engine::Animator>()) {
            animator->Play(AnimName);
        }
    }
};
const Register<AnimateObjectBehaviour> animateObject("AnimateObjectBehaviour");
}
