#pragma once
#include "gs/data/value.h"

namespace gs::util {

struct ErrorUtils {
    // Answers {"t": the type of the error, "m": its message}.
    static data::Dictionary errorAsData(const std::exception_ptr& error);
};
}
