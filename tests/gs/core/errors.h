#pragma once
#include "gs/data/errors.h"

// The message of the APIError that the call raises, or "none" if it raises nothing.
template <class F> std::string ErrorOf(F&& call) {
    try {
        call();
    } catch (const gs::APIError& error) {
        return error.Message();
    }
    return "none";
}
