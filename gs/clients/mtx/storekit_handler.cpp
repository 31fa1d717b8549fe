/*
 * Registers the store that never opens as a service by name.
 */
#include "gs/clients/mtx/storekit_handler.h"

static const gs::di::Register<gs::mtx::NullStorekitHandler> registered("gs.mtx.NullStorekitHandler");
