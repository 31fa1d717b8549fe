/*
 * Plays and stops the emitters below an object, dresses it from catalogue data and ends its life.
 * EffectLook remembers the template's look once and puts each new dress on top of that.
 * EffectPoolObject notes sorting, speed and delay at creation, restores them at each spawn, and
 * hands the copy back to the pool when the time given to Init is over. KillParticleWhenComplete
 * destroys its object instead.
 */
#include "effects/effect_controller.h"
#include "effects/effect_catalogue.h"
#include "effects/particle_manager.h"
#include "engine/render/particles.h"

static const Register<EffectController> effectController("EffectController");
static const Register<EffectLook> effectLook("EffectLook");
static const Register<EffectSelfDestruct> effectSelfDestruct("EffectSelfDestruct");
static const Register<EffectPoolObject> effectPoolObject("EffectPoolObject");
static const Register<KillParticleWhenComplete> killParticleWhenComplete("KillParticleWhenComplete");

void EffectController::Describe(Fields& fields) {
    ENGINE_FIELDS(OveralDuration, Persistent);
    // PlayEffect is overloaded, and the cast picks the one without a speed.
    fields("PlayEffect", static_cast<void (EffectController::*)()>(&EffectController::PlayEffect));
    fields("StopEffect", &EffectController::StopEffect);
}

const std::vector<Ref<engine::Emitter>>& EffectController::ParticleSystems() {
    // The search runs once, on first use. Emitters added later are not found, and those destroyed
    // since leave empty entries, hence the tests in the loops.
    if (!std::exchange(_isGathered, true)) _particleSystems = Object().FindAllBelow<engine::Emitter>();
    return _particleSystems;
}

// A speed of -1 means unscaled, since just speeds above 0 count.
void EffectController::PlayEffect() { SetEffectPlaying(true, -1, true); }
void EffectController::PlayEffect(float speedScale) { SetEffectPlaying(true, speedScale, true); }
void EffectController::StopEffect() { SetEffectPlaying(false, -1, true); }

void EffectController::SetEffectPlaying(bool value, float speedScale, bool scaleDelayOnly) {
    for (auto& particles : ParticleSystems()) {
        if (!particles) continue;
        if (!value) {
            particles->Stop();
            continue;
        }
        // An emitter that is already playing keeps its timing.
        bool isScaled = speedScale > 0 && !particles->Playing();
        // At speed 2 a delay of 0.4 becomes 0.2. The change stays in the emitter until something
        // sets the delay anew, as EffectPoolObject does at a spawn.
        if (isScaled && scaleDelayOnly) particles->StartDelay /= speedScale;
        if (isScaled && !scaleDelayOnly) particles->SimulationSpeed *= speedScale;
        particles->Play();
    }
}

void EffectController::DelayStopEffect(float time) {
    if (time <= 0) return StopEffect();
    engine::After(&Object(), time, [this] { StopEffect(); });
}

void EffectController::FadeOut(float time) {
    StopEffect();
    engine::After(&Object(), time, [this] { Object().SetActive(false); });
}

void EffectController::ForceSorting(std::string_view layer, bool setOrder, int order) {
    for (auto& particles : ParticleSystems()) {
        if (!particles) continue;
        particles->SetSortingLayer(layer);
        if (setOrder) particles->SetSortingOrder(order);
    }
}

void EffectController::SetSimulationSpeed(float speed) {
    for (auto& particles : ParticleSystems())
        if (particles) particles->SimulationSpeed = speed;
}

// ---------------------------------------------------------------------- How it looks

void EffectLook::Describe(Fields& fields) { ENGINE_FIELDS(Lights, Colored, Pictured, Variety); }

// The colours of one renderer: an emitter has several to choose from.
static std::vector<Color> ColorsOf(const Ref<engine::Renderer>& part) {
    // An emitter is a renderer too, so the cast decides whether there is a list of colours or a
    // single tint.
    if (auto* emitter = dynamic_cast<engine::Emitter*>(part.Get())) return emitter->StartColors;
    return {part->Tint()};
}
// A plain renderer takes the first colour but keeps its own alpha; an empty list leaves its tint
// alone.
static void SetColors(const Ref<engine::Renderer>& part, const std::vector<Color>& colors) {
    if (auto* emitter = dynamic_cast<engine::Emitter*>(part.Get()))
        emitter->StartColors = colors;
    else if (!colors.empty())
        part->SetTint(colors[0].WithAlpha(part->Alpha()));
}

// Below something hidden it is dressed before it is created.
void EffectLook::Remember() {
    // A second call must not run on, or it would take the current dress for the template's look.
    if (std::exchange(_isRemembered, true)) return;
    _scale = Object().LocalScale();
    // Missing parts get a blank entry as well, so that an index means the same part in both lists.
    for (auto& part : Lights) _lights.push_back(part ? part->Tint() : Color());
    for (auto& part : Colored) _colors.push_back(part ? ColorsOf(part) : std::vector<Color>());
    for (auto& part : Pictured) _pictures.push_back(part ? part->Images : decltype(part->Images)());
}

void EffectLook::Wear(const EffectData& data) {
    Remember();
    // Starts from the remembered scale, so a copy that wears size 2 twice is still twice as big
    // and not four times.
    Vector3 scale = _scale * data.Size;
    if (Variety > 0) {
        if (engine::Chance->Range(0, 2)) scale.x = -scale.x;
        float lean = engine::Chance->Range(-Variety, Variety);
        // The lean is added to the rotation of this moment. Whoever sets the rotation has to do it
        // before Wear, or the lean is lost.
        Object().SetLocalRotation(Object().LocalRotation() * engine::FromAngles({0, 0, lean}));
    }
    Object().SetLocalScale(scale);
    // Without a known palette this is null, and the template's colours return, also on a copy that
    // wore others before.
    WearColors(EffectCatalogue::ColorsOf(data.Colors));
    for (std::size_t i = 0; i < Pictured.size(); i++)
        if (Pictured[i]) Pictured[i]->Images = data.Pictures.empty() ? _pictures[i] : data.Pictures;
}

void EffectLook::WearColors(const EffectColors* colors) {
    // A palette gives the tone, the template the transparency: a light remembered at alpha 0.3
    // stays at 0.3.
    for (std::size_t i = 0; i < Lights.size(); i++)
        if (Lights[i]) Lights[i]->SetTint(colors ? colors->Light.WithAlpha(_lights[i].a) : _lights[i]);
    for (std::size_t i = 0; i < Colored.size(); i++)
        if (Colored[i]) SetColors(Colored[i], colors ? colors->Bits : _colors[i]);
}

// ---------------------------------------------------------------------- How it ends

void EffectPoolObject::Describe(Fields& fields) {
    fields("OnSpawned", &EffectPoolObject::OnSpawned);
    fields("OnDespawned", &EffectPoolObject::OnDespawned);
}

void EffectPoolObject::OnCreated() {
    // Hidden parts are included, as they may be shown later and would otherwise keep changes from
    // an earlier use.
    for (auto& part : Object().FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include)) {
        auto* particles = dynamic_cast<engine::Emitter*>(part.Get());
        _parts.push_back({part, particles, part->SortingLayer(), part->SortingOrder(),
                          particles ? particles->SimulationSpeed : 1, particles ? particles->StartDelay : 0});
    }
}

void EffectPoolObject::Init(float seconds) {
    _isSpawned = true;
    // A timer left from an earlier Init would send the copy back too soon.
    _timer.Cancel();
    _timer = After(seconds, [this] { DespawnEffect(); });
}

// Undoes what ForceSorting, SetSimulationSpeed and scaled plays left in the emitters. It doesn't
// start the timer; until Init is called, DespawnEffect does nothing.
void EffectPoolObject::OnSpawned() {
    for (auto& part : _parts) {
        if (!part.renderer) continue;
        part.renderer->SetSortingLayer(part.layer);
        part.renderer->SetSortingOrder(part.order);
        if (!part.particles) continue;
        part.particles->SimulationSpeed = part.speed;
        part.particles->StartDelay = part.delay;
    }
}

void EffectPoolObject::OnDespawned() {
    // With the flag down, a later DespawnEffect can't hand the same copy back twice.
    _isSpawned = false;
    _timer.Cancel();
}

void EffectPoolObject::DespawnEffect() {
    auto manager = ParticleManager::instance();
    if (_isSpawned && manager && manager->ParticlesPool) manager->ParticlesPool->Despawn(&Object(), &manager->Object());
}

void KillParticleWhenComplete::OnStart() {
    // The duration is read once, at the start; changes made to the emitters afterwards don't move
    // the end.
    After(engine::EffectDuration(&Object()), [this] { engine::Destroy(&Object()); });
}
