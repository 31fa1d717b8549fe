/*
 * Names the reasons for which an account operation can be refused, and gives each its own type, so
 * that callers can catch or compare a single reason. The same types serve for refusals made on the
 * device and for those that MapErrorCode builds from a server's code.
 */
#pragma once
#include "engine/base/enum.h"
#include "gs/clients/coded_error.h"

// Why something can't be done with an account.

namespace gs::id {

// The position is the number that is compared with the server's code: NONE is 0,
// ALREADY_AUTHORIZED is 1, EMAIL_SEND is 10. New codes go at the end, and MapErrorCode has to name
// the last one.
ENGINE_ENUM(IdentityErrorCode, NONE, ALREADY_AUTHORIZED, NOT_PENDING, NOT_AUTHORIZED, NO_ACTIVE_ACCOUNT, IS_ACTIVE,
            ACCOUNT_BLACKLISTED, INVALID_AUTH_CODE, TOO_MANY_AUTH_REQUESTS, INVALID_EMAIL_FORMAT, EMAIL_SEND)

class AsyncOpIdentityError : public APIError {
public:
    // The code also picks the message.
    explicit AsyncOpIdentityError(IdentityErrorCode code);
    std::string_view TypeName() const override { return "AsyncOpIdentityError"; }

    // An unknown code gives a plain APIError.
    static std::unique_ptr<APIError> MapErrorCode(const async::AsyncOpError& error);
};

using AlreadyAuthorizedError = CodedError<AsyncOpIdentityError, IdentityErrorCode::ALREADY_AUTHORIZED>;
using NotPendingError = CodedError<AsyncOpIdentityError, IdentityErrorCode::NOT_PENDING>;
using NotAuthorizedError = CodedError<AsyncOpIdentityError, IdentityErrorCode::NOT_AUTHORIZED>;
using NoActiveAccountError = CodedError<AsyncOpIdentityError, IdentityErrorCode::NO_ACTIVE_ACCOUNT>;
using IsActiveError = CodedError<AsyncOpIdentityError, IdentityErrorCode::IS_ACTIVE>;
using AccountBlacklistedError = CodedError<AsyncOpIdentityError, IdentityErrorCode::ACCOUNT_BLACKLISTED>;
using InvalidAuthCodeError = CodedError<AsyncOpIdentityError, IdentityErrorCode::INVALID_AUTH_CODE>;
using TooManyAuthRequestsError = CodedError<AsyncOpIdentityError, IdentityErrorCode::TOO_MANY_AUTH_REQUESTS>;
using InvalidEmailFormatError = CodedError<AsyncOpIdentityError, IdentityErrorCode::INVALID_EMAIL_FORMAT>;
using EmailSendError = CodedError<AsyncOpIdentityError, IdentityErrorCode::EMAIL_SEND>;
}
