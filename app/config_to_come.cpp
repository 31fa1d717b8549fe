/*
 * Describes no fields, so the types derived from it hold none.
 */
#include "app/config_to_come.h"

void ConfigToCome::Describe(engine::Fields&) {}
