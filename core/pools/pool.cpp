/*
 * Logs the warning for a Get that the pool can't serve.
 */
#include "core/pools/pool.h"
#include "core/log/log.h"

void WarnOutOfPoolObjects() { Log::Warning(nullptr, "CorvanePool: out of pool objects."); }
