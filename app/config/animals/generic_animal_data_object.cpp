#include "app/config/animals/generic_animal_data_object.h"
#include "engine/render/picture.h"

void GenericAnimalDataObject::Describe(engine::Fields& fields) {
    fields("Name", Name);
    fields("NameLocalizerKey", NameLocalizerKey);
    fields("DescriptionLocalizerKey", DescriptionLocalizerKey);
    fields("ID", ID);
    fields("Icon", Icon);
    fields("IconDisabledSaturation", IconDisabledSaturation);
    fields("IconDisabledBrightness", IconDisabledBrightness);
    fields("IconDisabledContrast", IconDisabledContrast);
}
