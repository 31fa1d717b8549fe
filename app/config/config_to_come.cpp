/*
 * Names no fields, so records that inherit this Describe pass none on.
 */
#include "app/config/config_to_come.h"

void ConfigToCome::Describe(engine::Fields&) {}
