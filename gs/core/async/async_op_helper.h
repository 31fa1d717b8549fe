#pragma once
#include "gs/core/async/async_op_manager.h"
#include "gs/data/errors.h"
#include <functional>

namespace gs::async {

// What an operation of the server refused.
struct AsyncOpError {
    explicit AsyncOpError(const data::Dictionary& record);

    // -1 if the server names its errors instead of numbering them.
    int Code;

    std::string CodeString;

    // Empty if the server doesn't say.
    std::string Message, Class;
};

// Whether an answer says that the server hasn't done the operation. Why it hasn't stands under "m".
bool IsRefusal(const data::Dictionary& answer);
std::string ReasonIn(const data::Dictionary& refusal);

// Calls one operation of the server and tells success from failure. One of its two callbacks is called, and only once.
// If their owner is gone by then, the handler still learns what the server has answered.
//     auto helper = std::make_shared<AsyncOpHelper>(client, this, [this](auto& result) { ... }, [](auto& error) { ... });
//     helper->CallAsyncOp("id.name", Data::Obj("n", "Anna"));
// It must be held by a shared pointer, and lives at least until the answer has come.
class AsyncOpHelper : public std::enable_shared_from_this<AsyncOpHelper> {
public:
    using Success = engine::Callback<void(const data::Dictionary& payload)>;
    using Failure = engine::Callback<void(const APIError& error)>;

    // Makes a result of what the server sent. None counts as an empty one.
    using Handler = std::function<data::Dictionary(const data::Dictionary& payload)>;

    // A missing callback is an APIError.
    AsyncOpHelper(AsyncOpManager& client, engine::OwnerRef owner, Success success, Failure failure);
    virtual ~AsyncOpHelper() = default;

    // Does nothing if the answer to an earlier call has come.
    virtual void CallAsyncOp(const std::string& name, const data::Dictionary& arguments = nullptr,
                             Handler handler = nullptr);

    // Ends the operation without the server.
    void CallSuccess(const data::Dictionary& payload);
    void CallFailure(const APIError& error);

protected:
    // A subclass can turn errors that it knows into classes of its own, by which callers tell them apart.
    virtual std::unique_ptr<APIError> MapErrorCode(const AsyncOpError& error) const;

private:
    void HandleAnswer(const std::string& name, const Handler& handler, const data::Dictionary& data);
    AsyncOpManager& _client;
    const engine::OwnerRef _owner;
    Success _success;
    Failure _failure;
    bool _callbackCalled = false;
};
}
