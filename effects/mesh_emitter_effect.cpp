/*
 * Turns the emitters in MeshEmitters to a mesh shape and scales how many particles they give off.
 */
#include "effects/mesh_emitter_effect.h"
#include "engine/render/mesh.h"
#include "engine/render/particles.h"

static const Register<MeshEmitterEffectController> registered("MeshEmitterEffectController");

void MeshEmitterEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    ENGINE_FIELDS(MeshEmitters, ParticleCountMultiplier);
}

void MeshEmitterEffectController::SetEmitterMesh(std::shared_ptr<const engine::Mesh> mesh) {
    if (!mesh) return;
    for (auto& emitter : MeshEmitters) {
        if (!emitter) continue;
        emitter->Shape = engine::EmitterShape::Mesh;
        emitter->ShapeMesh = mesh;
        if (ParticleCountMultiplier == 1) continue;
        // The new rate comes from the lower end of the old: 10 at a factor of 2 gives 20. Bursts
        // scale both ends, the upper one only if set.
        emitter->Rate = emitter->Rate.from * ParticleCountMultiplier;
        for (auto& burst : emitter->Bursts) {
            burst.count *= ParticleCountMultiplier;
            if (burst.countTo) *burst.countTo *= ParticleCountMultiplier;
        }
    }
}
