/*
 * Lists the shared fields; hats, outfits and player icons call this before adding their own.
 */
#include "app/config/animals/generic_animal_data_object.h"
#include "engine/render/picture.h"

void GenericAnimalDataObject::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, NameLocalizerKey, DescriptionLocalizerKey, ID, Icon, IconDisabledSaturation,
                  IconDisabledBrightness, IconDisabledContrast);
}
