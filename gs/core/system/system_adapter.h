#pragma once
#include "gs/core/di/service.h"

namespace gs::system {

// What only the platform itself can tell or do.
class SystemAdapter {
public:
    virtual ~SystemAdapter() = default;
};
inline const di::Register<SystemAdapter> systemAdapterInterface("gs.system.SystemAdapter");
}
