/*
 * Logs the warning of a pool that has nothing to hand out.
 */
#include "core/pool.h"
#include "core/log.h"

void WarnOutOfPoolObjects() { Log::Warning(nullptr, "CorvanePool: out of pool objects."); }
