/*
 * Loads a hippo and its frogs and lets clips raise it, shake it and send it down again. Each
 * arrival calls CheckAssetsLoaded, and until that finds everything there, REVEAL, FROG and FADE do
 * nothing. Reveal sets the count of shooed frogs to zero and seats frogs a second later;
 * TriggerFrogs shoos one, and Hide those that remain. That count is also the index of the next
 * frog to go, so the seating and the shooing depend on it together.
 */
#include "story/tutorials/demonstration/ftue_hippo.h"
#include "app/config/animals/animal_config.h"
#include "board/model/board_config.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "effects/effect_controller.h"
#include "engine/render/renderer.h"
#include "services/assets/asset_loader.h"
#include "services/sound_manager.h"
#include "story/tutorials/ftue_anim_board.h"

static const Register<FTUEHippo> registered("FTUEHippo");

using Move = HippoCreature::CreatureAnimations;

static constexpr Vector3 startLocalPos{0.75f, 0.3f, -1}, frogOffset{0, 10, 0};

void FTUEHippo::Describe(Fields& fields) {
    ENGINE_FIELDS(NumFrogs, IdleEffectPrefab, EmergeEffectPrefab, SubmergeEffectPrefab, ShakeEffectPrefab);
}

// ---------------------------------------------------------------------- Loading

void FTUEHippo::OnCreated() {
    // Gathered before anything is loaded, so that sprites of the hippo or frogs can't be among
    // them and lose their picture.
    _standIns = Object().FindAllBelow<engine::Sprite>(Self::Include, Hidden::Include);
    auto config = AnimalConfig::instance();
    if (!config) return;
    FTUEAnimalLoader::Spawn(&Object(), config->GetAnimalPrefabName("hippo", false),
                            [this](Ref<SceneObject> hippo) { OnHippoLoaded(hippo); });
    for (int i = 0; i < NumFrogs; i++)
        FTUEAnimalLoader::Spawn(&Object(), config->GetAnimalPrefabName("frog", false),
                                [this](Ref<SceneObject> frog) { OnFrogLoaded(frog); });
}

template <class T> static Ref<T> FindOrAdd(const Ref<SceneObject>& object) {
    auto found = object->Find<T>();
    return found ? found : object->Add<T>();
}

void FTUEHippo::OnHippoLoaded(const Ref<SceneObject>& hippo) {
    if (!hippo) return;
    _hippoModel = FindOrAdd<HippoCreature>(hippo);
    hippo->SetParent(&Object());
    hippo->SetLocalScale(1.1f);
    hippo->SetAngles({90, 180, 0});
    // Must come before the effects are made, as MakeEffect puts them where the hippo is.
    hippo->SetLocalPosition(startLocalPos);
    for (auto& picture : _standIns)
        if (picture) picture->SetImage(nullptr);
    _idleEffect = MakeEffect(IdleEffectPrefab);
    _emergeEffect = MakeEffect(EmergeEffectPrefab);
    _submergeEffect = MakeEffect(SubmergeEffectPrefab);
    _shakeEffect = MakeEffect(ShakeEffectPrefab);
    // It stays quiet until Reveal starts it.
    if (_idleEffect) _idleEffect->StopEffect();
    CheckAssetsLoaded();
}

Ref<EffectController> FTUEHippo::MakeEffect(const std::shared_ptr<Template>& from) {
    auto made = from ? engine::Instantiate(from, &Object()) : nullptr;
    if (!made) return {};
    made->SetLocalScale(1);
    made->SetPosition(_hippoModel->Object().Position());
    return made->Find<EffectController>();
}

void FTUEHippo::OnFrogLoaded(const Ref<SceneObject>& object) {
    if (!object) return;
    auto frog = FindOrAdd<HippoFrogCreature>(object);
    _frogs.push_back(frog);
    frog->LandingScale = BoardConfig::instance().FrogLandingScale;
    frog->WillAutoDestroy = false;
    // Out of sight until SeatFrogs gives it a place.
    object->SetActive(false);
    CheckAssetsLoaded();
}

void FTUEHippo::CheckAssetsLoaded() {
    // The hippo and frogs may arrive in any order; the last one gets past this line, so the offset
    // below is added once. A load that brings nothing isn't counted, and then the hippo never
    // becomes ready.
    if (!_hippoModel || int(_frogs.size()) < NumFrogs) return;
    for (auto& frog : _frogs) {
        auto& object = frog->Object();
        object.SetParent(&Object());
        object.SetLocalPosition(object.LocalPosition() + frogOffset);
        object.SetLocalAngles({0, 180, 0});
    }
    _areAssetsLoaded = true;
}

// ---------------------------------------------------------------------- What it does

void FTUEHippo::OnClipStarted(const FTUEAnimClip& clip) {
    switch (clip.Type) {
    case AnimationType::FADE: return Hide(clip.Duration);
    case AnimationType::REVEAL: return Reveal();
    case AnimationType::FROG: return TriggerFrogs(clip.Duration);
    case AnimationType::UNDERWATER:
        // Asks for the hippo alone, as the frogs have no part in this.
        if (_hippoModel) _hippoModel->PlayAnimation(Move::SubmergeIdle);
        return;
    default: Log::Debug(this, "No animation handling for state: {0}", engine::NameOf(clip.Type));
    }
}

// Turns lengths in board units into world lengths. Without a board they are taken as they are.
float FTUEHippo::Unit() const {
    auto board = Object().FindAbove<FTUEAnimBoard>();
    return board ? board->Object().WorldScale().y : 1;
}

void FTUEHippo::Reveal() {
    constexpr float riseDelay = 0.66f, riseSeconds = 0.33f, height = -3;
    if (!_areAssetsLoaded) return;
    _hippoModel->PlayAnimation(Move::Reveal);
    SoundManager::PlaySFX(SFXNames::HIPPO_EMERGE, 0.55f, &Object());
    // The rise starts at 0.66 and takes 0.33 seconds, so it is over at 0.99, just before the frogs
    // are seated at 1.
    engine::MoveLocalZ(&_hippoModel->Object(), height, riseSeconds).Delay(riseDelay);
    if (_emergeEffect) _emergeEffect->PlayEffect();
    if (_idleEffect) After(riseDelay, [this] { _idleEffect->PlayEffect(); });
    // Cleared before the wait, not after it, so that a hit within that second counts and SeatFrogs
    // leaves that frog out.
    _numShooedFrogs = 0;
    After(1, [this] { SeatFrogs(); });
}

// They jump onto its back from the right. Whoever was shooed meanwhile stays away.
void FTUEHippo::SeatFrogs() {
    constexpr Vector3 seats[] = {{0.25f, 0.5f, -10}, {1.3f, 0.5f, -10}};
    constexpr float size = 1.7f;
    // Two seats, so of six frogs at most numbers 0 and 1 sit down. If one was shooed during the
    // wait, the loop starts at 1 and the first seat stays empty.
    for (auto i = std::size_t(_numShooedFrogs); i < std::min(_frogs.size(), std::size(seats)); i++) {
        auto& frog = _frogs[i]->Object();
        frog.SetActive(true);
        // One unit to the right of its seat: the frog for 0.25 starts at 1.25.
        frog.SetLocalPosition(seats[i] + Vector3(1, 0, 0));
        frog.SetLocalScale(size);
        _frogs[i]->FlyToHippo(seats[i]);
    }
}

void FTUEHippo::Hide(float duration) {
    if (!_areAssetsLoaded) return;
    _hippoModel->PlayAnimation(Move::Submerge);
    // Back to the depth of -1 that it was loaded at, from the -3 of Reveal.
    engine::MoveLocalZ(&_hippoModel->Object(), startLocalPos.z, duration);
    // The loop after this ends because ShooFrog raises the count even when it moves no frog. It
    // also takes in frogs that never had a seat.
    if (_submergeEffect) _submergeEffect->PlayEffect();
    while (_numShooedFrogs < int(_frogs.size())) ShooFrog(duration);
}

void FTUEHippo::TriggerFrogs(float duration) {
    if (!_areAssetsLoaded) return;
    _hippoModel->PlayAnimation(Move::Shake);
    if (_shakeEffect) _shakeEffect->PlayEffect();
    ShooFrog(duration);
    // The whole group is startled, including the frog that was just sent off.
    for (auto& frog : _frogs)
        if (frog) frog->Startle();
}

void FTUEHippo::ShooFrog(float duration) {
    constexpr float way = 200;
    // Taken and raised before any check. Once the count is past the last frog, further hits find
    // none and do nothing until Reveal starts over.
    int number = _numShooedFrogs++;
    auto frog = number < int(_frogs.size()) ? _frogs[std::size_t(number)] : nullptr;
    if (!frog || !Object().FindAbove<FTUEAnimBoard>()) return;
    // Even numbers hop to the left and odd ones to the right, so the two on the back part ways.
    float side = number % 2 ? 1 : -1;
    // The hop is given in world units: on a board with a scale of 0.01 the way of 200 comes to 2.
    frog->FtueHop(frog->Object().Position() + Vector3(side * way * Unit(), 0, 0));
    // Switched off but kept in the list, so that the next Reveal can seat it again.
    engine::After(&frog->Object(), duration, [frog] { frog->Object().SetActive(false); });
}
