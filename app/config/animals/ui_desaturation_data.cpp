/*
 * Keeps the look of locked pictures and announces its changes through one event shared by all
 * instances.
 */
#include "app/config/animals/ui_desaturation_data.h"
#include "engine/base/registry.h"

OzmEvent<>& UIDesaturationData::SettingsChangedEvent() {
    static constinit engine::Global<OzmEvent<>> changed;
    return *changed;
}
void UIDesaturationData::Set(float& setting, float value) {
    // The value is stored before the event, so listeners read the new one; an equal value raises
    // nothing.
    if (std::exchange(setting, value) != value) SettingsChangedEvent().Invoke();
}
void UIDesaturationData::Describe(engine::Fields& fields) {
    fields("DisabledSaturation", _disabledSaturation);
    fields("DisabledBrightness", _disabledBrightness);
    fields("DisabledContrast", _disabledContrast);
}
