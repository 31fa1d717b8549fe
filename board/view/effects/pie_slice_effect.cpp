/*
 * Passes a tint and a starting width and height on to each particle emitter in its list, skipping
 * entries that are empty.
 */
#include "board/view/effects/pie_slice_effect.h"
#include "engine/render/particles.h"

static const Register<ColorPieSliceEffectController> registered("ColorPieSliceEffectController");

void ColorPieSliceEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    ENGINE_FIELDS(systems);
}

void ColorPieSliceEffectController::TintColor(Color newColor) {
    for (auto& system : systems)
        if (system) system->SetTint(newColor);
}

// What is flat has no depth.
void ColorPieSliceEffectController::SetStartSize(float x, float y, float) {
    for (auto& system : systems) {
        if (!system) continue;
        // Sets the value instead of multiplying it, so repeated calls don't add up.
        system->StartWidth = x;
        system->StartHeight = y;
    }
}
