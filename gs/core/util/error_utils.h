#pragma once
#include "gs/data/value.h"

namespace gs::util {

struct ErrorUtils {
    // {"t": its type, "m": its message}
    static data::Dictionary errorAsData(const std::exception_ptr& error);
};
}
