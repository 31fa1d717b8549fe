#include "ui/menu_property.h"

static const Register<OzmMenuProperty> registered("OzmMenuProperty");

void OzmMenuProperty::Describe(Fields& fields) {
    fields("Resident", Resident);
    fields("NonMaskable", NonMaskable);
    fields("Modal", Modal);
    fields("Passive", Passive);
    fields("DimBackground", DimBackground);
    fields("BlurBackground", BlurBackground);
}
