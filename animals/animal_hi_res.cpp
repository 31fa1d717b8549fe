/*
 * Makes AnimalHiRes known to the engine under that name.
 */
#include "animals/animal_hi_res.h"

static const Register<AnimalHiRes> registered("AnimalHiRes");
