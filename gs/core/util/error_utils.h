#pragma once
#include "gs/data/value.h"

namespace gs::util {

struct ErrorUtils {
    static data::Dictionary errorAsData(const std::exception_ptr& error); // {"t": its type, "m": its message}
};
}
