#pragma once
#include "engine/base/callback.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"
#include <functional>
#include <optional>
#include <string>

namespace gs::connection {

// Receives {"params": what the server answered, "networkResult", "statusCode", "success": true}, or {"error": text,
// "networkResult", "statusCode", "networkMessage", "success": false}, or {"timeout": true}.
using ConnectionCallback = engine::Callback<void(const data::Dictionary& answer)>;

// How services of the SDK talk to the game's server.
class Connection {
public:
    virtual ~Connection() = default;

    // The id by which the server knows this player.
    virtual std::optional<std::string> ClientId() const = 0;

    // Sends a request in a later frame, or within this call if it is immediate. It is answered once, unless it is
    // cancelled. The time-out is in milliseconds, and 0 means none. What services exchange along with it reaches them
    // before the callback, or after it if that is deferred. Answers the number of the request.
    virtual std::uint32_t post(const std::string& name, const data::Dictionary& parameters, engine::OwnerRef owner,
                               ConnectionCallback callback, int timeout, bool immediate, bool deferOOB) = 0;

    // Forgets a request without calling back. One that isn't under way is an APIError.
    virtual void cancel(std::uint32_t requestId) = 0;
};
inline const di::Register<Connection> connectionInterface("gs.connection.Connection");

// A request on its way.
struct Request {
    std::string ToString() const;

    std::uint32_t RequestId = 0;

    // The name of the operation, which ends its address.
    std::string Name;

    data::Dictionary Params;
    engine::OwnerRef Owner = engine::Nobody;
    ConnectionCallback Callback;

    // Milliseconds. 0 means that the request waits as long as it takes.
    int Timeout = 0;

    // Whether it still has to be handed to the backend.
    bool Pending = true;

    // Set while the time-out runs.
    std::function<void()> CancelTimer;

    bool DeferOOB = false;

    // Nobody waits for its answer any longer.
    bool IsReleased = false;
};
}
