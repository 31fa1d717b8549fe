#pragma once
#include "core/engine.h"

namespace engine {
class Camera;
class Material;
}

// Covers all that the camera beside it has drawn with one colour, while that is switched on.
class Qv_Fade : public Component {
public:
    struct Settings {
        bool FadeEnabled = false;
        Color FadeColor{0, 0, 0, 0};
    };
    static inline constinit Global<Settings> Now;

    void Describe(Fields& fields) override { ENGINE_FIELDS(FadeMat); }
    void OnCreated() override;
    std::shared_ptr<engine::Material> FadeMat;

private:
    void Cover(engine::Camera& camera) const;
};
