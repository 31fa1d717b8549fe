#pragma once
#include "effects/effect_controller.h"

namespace engine {
class Mesh;
}

// Lets its particles come out of the surface of a mesh.
class MeshEmitterEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;

    // Once, before it plays: the number of particles is multiplied then.
    void SetEmitterMesh(std::shared_ptr<const engine::Mesh> mesh);

    std::vector<Ref<engine::Emitter>> MeshEmitters;
    float ParticleCountMultiplier = 1;
};
