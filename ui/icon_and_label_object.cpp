#include "ui/icon_and_label_object.h"

static const Register<IconAndLabelObject> registered("IconAndLabelObject");

void IconAndLabelObject::Describe(Fields& fields) {
    fields("Icon", Icon);
    fields("Label", Label);
}
