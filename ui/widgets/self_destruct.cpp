/*
 * Registers the component by its name; its behaviour is all in the header.
 */
#include "ui/widgets/self_destruct.h"

static const Register<SelfDestruct> registered("SelfDestruct");
