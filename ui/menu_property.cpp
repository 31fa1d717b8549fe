/*
 * Registers the component and lists the flags that MenuStack::UpdateMenus reads from it.
 */
#include "ui/menu_property.h"

static const Register<OzmMenuProperty> registered("OzmMenuProperty");

void OzmMenuProperty::Describe(Fields& fields) {
    ENGINE_FIELDS(Resident, NonMaskable, Modal, Passive, DimBackground, BlurBackground);
}
