#pragma once
#include "gs/data/value.h"

namespace gs::data {

// The result of an asynchronous operation.
struct AsyncOpResponse {
    AsyncOpResponse(bool status, bool cached, std::int32_t time, Dictionary args)
        : ok(status), isCached(cached), age(time), result(std::move(args)) {}
    const bool ok;

    // The answer came from a cache, not from the server.
    const bool isCached;

    const std::int32_t age;
    const Dictionary result;
};
}
