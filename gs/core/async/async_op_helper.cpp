/*
 * Sends an operation through the manager and sorts its answer into success or failure. CallAsyncOp
 * starts it, HandleAnswer looks for errors from the outside of the answer inwards, and both
 * outcomes end in CallSuccess or CallFailure. These two share one flag, so the first outcome wins
 * and later ones are dropped.
 */
#include "gs/core/async/async_op_helper.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/log.h"

namespace gs::async {

using data::Data;

namespace {
std::string TextAt(const data::Dictionary& tree, const char* key) {
    const data::Value* value = tree.Find(key);
    return value ? data::Format("{0}", *value) : "";
}
const data::Value* ErrorIn(const data::Dictionary& tree) { return tree.Find("_error"); }
APIError ErrorOf(const data::Value& error) {
    auto record = error.AsDictionary();
    return APIError(record ? TextAt(record, "message") : "");
}
}

bool IsRefusal(const data::Dictionary& answer) {
    const data::Value* status = answer.Find("status");
    return status && status->Is<bool>() && !status->As<bool>();
}

std::string ReasonIn(const data::Dictionary& refusal) { return TextAt(refusal, "m"); }

// A number 17 gives Code 17 and CodeString "17", a text "full" gives -1 and "full", and a number
// that can't be converted to int gives -1 and "-1". With no error in the record, the defaults -1
// and "0" stay.
AsyncOpError::AsyncOpError(const data::Dictionary& record)
    : Code(-1), CodeString("0"), Message(TextAt(record, "message")), Class(TextAt(record, "cls")) {
    const data::Value* error = record.Find("error");
    if (!error || error->IsNull()) return;
    if (error->IsNumber()) Code = data::TryConvert<int>(*error).value_or(-1);
    CodeString = error->IsText() ? std::string(error->Text()) : std::to_string(Code);
}

AsyncOpHelper::AsyncOpHelper(AsyncOpManager& client, engine::OwnerRef owner, Success success, Failure failure)
    : _client(client), _owner(owner), _success(std::move(success)), _failure(std::move(failure)) {
    if (!_success) throw APIError("Missing success callback");
    if (!_failure) throw APIError("Missing failure callback");
}

void AsyncOpHelper::CallAsyncOp(const std::string& name, const data::Dictionary& arguments, Handler handler) {
    if (_callbackCalled) return;
    auto self = shared_from_this();
    auto answer = std::make_shared<std::function<void(const data::Dictionary&)>>(
        [=](const data::Dictionary& data) { self->HandleAnswer(name, handler, data); });
    // Nobody is the owner here, so the answer arrives and the handler runs even when the real
    // owner is gone; that one is checked just before its callback. The captured self keeps the
    // helper alive until then.
    _client.AsyncOp(name, arguments ? arguments : data::Dictionary::New(), engine::Nobody,
                    [answer](const data::Dictionary& data) { (*answer)(data); });
}

void AsyncOpHelper::HandleAnswer(const std::string& name, const Handler& handler, const data::Dictionary& data) {
    if (const data::Value* error = ErrorIn(data)) return CallFailure(ErrorOf(*error));
    const data::Value* result = data.Find("r");
    data::Dictionary payload = result ? result->AsDictionary() : nullptr;
    // A refusal counts only without a payload: {"status": false, "m": "full"} fails with "full",
    // but with a dictionary under "r" the payload decides.
    if (!payload && IsRefusal(data)) return CallFailure(APIError(ReasonIn(data)));
    if (!payload) return CallSuccess(data::Dictionary::New());
    if (const data::Value* error = ErrorIn(payload)) return CallFailure(ErrorOf(*error));
    if (payload.Has("error")) return CallFailure(*MapErrorCode(AsyncOpError(payload)));
    if (!handler) return CallSuccess(payload);
    data::Dictionary made;
    // Only the handler runs inside the try, so an exception from the success callback isn't taken
    // for a parsing error.
    try {
        made = handler(payload);
    } catch (...) {
        constexpr const char* text = "Error during response parsing on {0}";
        const data::Value arguments[] = {name, std::current_exception()};
        LoggerFactory::GetLogger("gs.async.AsyncOpHelper").Error(text, name, std::current_exception());
        return CallFailure(APIError(text, arguments));
    }
    CallSuccess(made ? made : data::Dictionary::New());
}

std::unique_ptr<APIError> AsyncOpHelper::MapErrorCode(const AsyncOpError& error) const {
    return std::make_unique<APIError>(
        data::Format("Unexpected error: {0} {1} {2}", error.Code, error.Class, error.Message));
}

void AsyncOpHelper::CallSuccess(const data::Dictionary& payload) {
    // The flag is set before the callback runs, so a callback that ends the operation again has no
    // effect. It is set even if the owner is gone.
    if (!std::exchange(_callbackCalled, true) && _owner.Alive()) _success(payload);
}
void AsyncOpHelper::CallFailure(const APIError& error) {
    if (!std::exchange(_callbackCalled, true) && _owner.Alive()) _failure(error);
}
}
