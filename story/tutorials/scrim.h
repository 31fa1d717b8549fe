#pragma once
#include "core/engine.h"

namespace engine {
class Image;
}

// The dark layer of a tutorial panel. Its holes are values of a material, eight at most.
class Scrim : public Component {
public:
    static constexpr auto SHADER_NAME = "Corvane/UI/Scrim";

    // What stays light, in pixels of the screen, or in cells of the board. There both ends lie inside.
    struct ScrimMask {
        float Top1 = 0, Left1 = 0, Bottom1 = 0, Right1 = 0;
        bool HasSecondRect = false;
        float Top2 = 0, Left2 = 0, Bottom2 = 0, Right2 = 0;

        // Each as left, bottom, right and top.
        std::vector<engine::Vector4> Extras;

        // The same order.
        void SetFirst(engine::Vector4 edges);
        void SetSecond(engine::Vector4 edges);
    };

    void Describe(Fields& fields) override;
    void OnCreated() override;

    // It fades in within so many seconds.
    void ShowMask(const ScrimMask& pixels, float fadeSeconds);
    void ShowMaskFromTileMask(const ScrimMask& cells, float fadeSeconds);
    void HideMask(float fadeSeconds);

    float Alpha() const;
    void SetAlpha(float alpha);

    Ref<engine::Image> Image;
    Color ScrimColor{0, 0, 0, 0.7f};

    // How far the dark reaches into the light, at a screen height of 720.
    float AttenuationFactor = 16;

private:
    void FadeAlpha(float from, float to, float seconds);
};
