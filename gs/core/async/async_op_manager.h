#pragma once
#include "gs/core/di/service.h"
#include "gs/core/gs.h"
#include <memory>

namespace gs {

// An operation that this device does itself, in place of the server. It is named by the descriptor's "asyncOps".
class AsyncOp {
public:
    virtual ~AsyncOp() = default;
    virtual data::Dictionary execute(const data::Dictionary& parameters) = 0;
};
inline const di::Register<AsyncOp> asyncOpInterface("gs.AsyncOp");
}

namespace gs::async {

// An operation that was started.
class AsyncOpHandler {
public:
    virtual ~AsyncOpHandler() = default;

    // Stops it, so that its callback isn't called any more. An operation of the server that has its answer, or was
    // stopped before, is an APIError.
    virtual void Cancel() = 0;

    virtual std::string ToString() const = 0;
};

// Starts operations of the server.
class AsyncOpManager {
public:
    virtual ~AsyncOpManager() = default;

    // The callback is called once, in a later frame. A key "_error" in its answer means failure. Answers none if the
    // operation is refused from the start.
    virtual std::unique_ptr<AsyncOpHandler> AsyncOp(const std::string& name, const data::Dictionary& data,
                                                    engine::OwnerRef owner, AsyncOpCallback callback) = 0;
};
inline const di::Register<AsyncOpManager> asyncOpManagerInterface("gs.async.AsyncOpManager");
}
