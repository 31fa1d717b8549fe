/*
 * Keeps a ground plane under emitters and flat shadows on it. The plane is laid when the effect is
 * enabled and again in each late update, where shadow particles are also pressed to the ground
 * level. PlayEffect first makes every shadow emitter a twin of its partner, so bursts and lives
 * have to be set before it to reach the shadows.
 */
#include "effects/collision_effect.h"
#include "engine/render/particles.h"

// They take their turn after the particles, which have moved by then.
static const Register<CollisionEffectController> registered("CollisionEffectController", 10);
static const Register<WorldRewardEffectController> worldReward("WorldRewardEffectController", 10);

void CollisionEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    ENGINE_FIELDS(GroundPlaneLevel, UseHeight, UseShadows, CollisionParticleSystems, ShadowParticleSystems);
}

// The ground lies in the world, wherever the effect is.
static engine::Vector4 GroundFor(const engine::Emitter& particles, float level) {
    if (particles.WorldSpace) return {0, 1, 0, level};
    auto& toWorld = particles.Object().ToWorld();
    // How much the world height grows along each of the emitter's own axes; together they point up
    // as the emitter sees it.
    Vector3 up(toWorld.Direction({1, 0, 0}).y, toWorld.Direction({0, 1, 0}).y, toWorld.Direction({0, 0, 1}).y);
    // The height difference is divided by the length of up to bring it into the emitter's own
    // measure. With up (0, 2, 0), an emitter at height 4 and level 0 it is -4 / 2 = -2. The small
    // floor prevents a division by 0 when the scale is 0.
    return {up.x, up.y, up.z, (level - particles.Object().Position().y) / std::max(Length(up), 1e-6f)};
}

void CollisionEffectController::LayGround() {
    if (!UseHeight) return;
    for (auto& particles : CollisionParticleSystems)
        if (particles) particles->Planes = {GroundFor(*particles, GroundPlaneLevel)};
}

void CollisionEffectController::PlayEffect() {
    if (UseShadows && UseHeight) setupShadows();
    EffectController::PlayEffect();
}

// With the same chance and the same lives, a shadow does what its particles do.
void CollisionEffectController::setupShadows() {
    // Emitters without a partner in the other list are left out.
    for (std::size_t i = 0; i < std::min(CollisionParticleSystems.size(), ShadowParticleSystems.size()); i++) {
        auto &particles = CollisionParticleSystems[i], &shadow = ShadowParticleSystems[i];
        if (!particles || !shadow) continue;
        shadow->Bursts = particles->Bursts;
        shadow->StartLife = particles->StartLife;
        // A new seed for each play varies the effect, while the pair shares it.
        shadow->Seed = particles->Seed = std::uint32_t(engine::Chance->Range(1, 2147483647));
    }
}

void CollisionEffectController::OnLateUpdate() {
    LayGround();
    if (!UseShadows || !UseHeight) return;
    // Just y is replaced; x and z stay as the shadow's own motion made them.
    for (auto& shadow : ShadowParticleSystems)
        if (shadow)
            for (auto& particle : shadow->Particles()) particle.position.y = GroundPlaneLevel;
}

// ---------------------------------------------------------------------- Rewards of the world

void WorldRewardEffectController::Describe(Fields& fields) {
    CollisionEffectController::Describe(fields);
    ENGINE_FIELDS(emitter);
}

void WorldRewardEffectController::SetBurst(int count) {
    if (emitter && count > 0) emitter->Bursts = {{.time = 0, .count = float(count)}};
}
void WorldRewardEffectController::SetCascadeBurst(int count, float interval) {
    // A count of 5 at 0.1 sends single particles at 0, 0.1, 0.2, 0.3 and 0.4 seconds.
    if (emitter && count > 0) emitter->Bursts = {{.time = 0, .count = 1, .cycles = count, .interval = interval}};
}
void WorldRewardEffectController::SetLifeTime(float min, float max) {
    if (emitter) emitter->StartLife = {min, max};
}
