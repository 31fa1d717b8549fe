#pragma once
#include "gs/core/di/service.h"
#include "gs/data/log.h"

namespace gs::log {
inline const di::Register<LogManager> logManagerInterface("gs.log.LogManager");
}
