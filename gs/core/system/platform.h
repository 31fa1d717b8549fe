#pragma once
#include "engine/base/enum.h"

namespace gs::system {
ENGINE_ENUM(Platform, Undefined, iOS, Android, Web, StandaloneWindows, StandaloneOSX, StandaloneLinux)
}
