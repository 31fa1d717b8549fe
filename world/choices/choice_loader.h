#pragma once
#include "core/engine.h"

namespace engine {
class Canvas;
class Image;
}

// Fills up as soon as it is shown, while the looks of a place come in.
class ChoiceLoader : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

private:
    Ref<engine::Image> _fill;
    Ref<engine::Canvas> _canvas;
};
