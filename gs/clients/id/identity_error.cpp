/*
 * Gives each identity error its message and turns server errors into these types. The code is the
 * index into the table, so a new code needs its message at the same place.
 */
#include "gs/clients/id/identity_error.h"

namespace gs::id {
namespace {

// In the order of the codes.
constexpr const char* messages[] = {
    "",
    "Account already authorized",
    "Account is not pending",
    "Account is not authorized",
    "Account is not active",
    "Account is currently active",
    "Account is blacklisted",
    "Auth code specified is invalid",
    "Account has received too many auth requests",
    "Email is in an invalid format",
    "Error during email send",
};
}

AsyncOpIdentityError::AsyncOpIdentityError(IdentityErrorCode code) : APIError(int(code), messages[int(code)]) {}

std::unique_ptr<APIError> AsyncOpIdentityError::MapErrorCode(const async::AsyncOpError& error) {
    auto known = MakeCodedError<AsyncOpIdentityError, IdentityErrorCode::EMAIL_SEND>(error.Code);
    // Zero is NONE, whose message is empty, so it becomes a plain APIError that keeps the server's
    // details.
    if (known && error.Code != int(IdentityErrorCode::NONE)) return known;
    auto text = data::Format("Unexpected error: {0} {1} {2}", error.CodeString, error.Class, error.Message);
    return std::make_unique<APIError>(error.Code, text);
}
}
