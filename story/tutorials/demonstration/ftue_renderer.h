#pragma once
#include "core/engine.h"

namespace engine {
class Camera;
class RawImage;
class RenderTexture;
}

// Films the boards of a demonstration into a picture of its panel.
class FTUERenderer : public Component {
public:
    static constexpr int RT_WIDTH = 512, RT_HEIGHT = 512;
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

private:
    Ref<engine::Camera> _renderCamera;
    Ref<engine::RawImage> _image;
    std::shared_ptr<engine::RenderTexture> _renderTexture;
};
