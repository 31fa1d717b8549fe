/*
 * Registers the pair of icon and label, and describes both fields.
 */
#include "ui/icon_and_label_object.h"

static const Register<IconAndLabelObject> registered("IconAndLabelObject");

void IconAndLabelObject::Describe(Fields& fields) { ENGINE_FIELDS(Icon, Label); }
