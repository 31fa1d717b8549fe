#pragma once
#include "core/engine.h"

namespace engine {
class Image;
class Label;
}

// A sentence over the whole screen, in the colours of its template. It closes its menu by itself.
class FullScreenText : public Component {
public:
    // For so many seconds, after it has faded in.
    void Init(std::string_view locKey, float duration);

    void Describe(Fields& fields) override;
    void OnCreated() override;
    Ref<engine::Label> Text;
    Ref<engine::Image> Background;
    float TextFadeDuration = 0.25f, BackgroundFadeDuration = 0.25f;

private:
    Routine CloseLater(float duration);
};
