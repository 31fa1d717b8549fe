#pragma once
#include "core/engine.h"
#include "effects/effect_catalogue.h"

// Shows effects side by side, so that they can be judged at a glance. The scene Effects has all those of a level at half
// their life, the scene EffectStrips the most important ones from their beginning to their end:
//     ./play --scene Effects --screenshot effects.png
class EffectSheet : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;

    // By name. Empty: all of a level.
    std::vector<std::string> Names;

    // Above 1, each effect has a row with so many moments of its life.
    int Moments = 1;

    int Columns = 21;

    // The place for all of them, in units.
    Vector2 Area{17.4f, 9.8f};

    // When the picture is taken, in seconds from now.
    float PictureAt = 0.95f;

    // How many units an effect is wide, by its template. Most are 2.
    engine::OrderedMap<float> Widths;

    // What lies below each effect.
    std::shared_ptr<Template> Field;

private:
    void Place(const EffectData& data, Vector2 place, Vector2 size, float share);
    void Show(EffectData data, const Ref<SceneObject>& field);

    // What has to move to be seen, with the time since when.
    std::vector<std::pair<Ref<SceneObject>, double>> _flying;
};
