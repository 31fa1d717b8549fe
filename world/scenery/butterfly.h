#pragma once
#include "world/scenery/animated_object_controller.h"

namespace engine {
class Emitter;
class Material;
class Renderer;
class Texture;
}

// A glowing butterfly of two colours. A while after it has come it begins one of its flights.
class ButterflyController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;

    Color ColorLight{1, 1, 1, 1}, ColorDark{1, 1, 1, 1};
    Ref<engine::Renderer> Mesh;

    // Which of its three flights.
    int IdleAnimIndex = 0;

    Ref<engine::Animator> Anim;
    Ref<engine::Emitter> GlowParticle;
};

// Colours at even distances, and what lies between them.
struct ColorScheme {
    std::vector<Color> Colors;
    Color At(float share) const;
    void Describe(Fields& fields) { ENGINE_FIELDS(Colors); }
};

// A butterfly whose wings have one of several colour schemes. It circles around the place where it was put.
class ButterflyCritterController : public AnimatedObjectController {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void PlayWanderAnimation() override;

    std::vector<ColorScheme> Gradients;

    // -1: any of them.
    int GradientID = -1;

    Ref<engine::Renderer> MeshRenderer;

private:
    static std::shared_ptr<engine::Texture> createTexture(const ColorScheme& gradient, int size);
};
