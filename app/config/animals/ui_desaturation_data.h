#pragma once
#include "core/events/event.h"
#include "engine/base/math.h"

namespace engine {
class Fields;
}

// How the picture of a locked outfit or hat looks: what is left of its colour, light and contrast.
class UIDesaturationData {
public:
    // For screens that show such pictures while somebody tunes them.
    static OzmEvent<>& SettingsChangedEvent();

    float DisabledSaturation() const { return _disabledSaturation; }
    float DisabledBrightness() const { return _disabledBrightness; }
    float DisabledContrast() const { return _disabledContrast; }
    void SetDisabledSaturation(float saturation) { Set(_disabledSaturation, saturation); }
    void SetDisabledBrightness(float brightness) { Set(_disabledBrightness, brightness); }
    void SetDisabledContrast(float contrast) { Set(_disabledContrast, contrast); }

    // The tint by which the material for greyed pictures knows it.
    engine::Color GetDesaturationColor() const {
        return {_disabledSaturation, (_disabledBrightness + 1) * 0.25f, _disabledContrast * 0.5f, 1};
    }
    void Describe(engine::Fields& fields);

private:
    static void Set(float& setting, float value);
    float _disabledSaturation = 0, _disabledBrightness = 0, _disabledContrast = 1;
};
