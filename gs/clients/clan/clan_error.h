#pragma once
#include "engine/base/enum.h"
#include "gs/clients/coded_error.h"

// Why something can't be done with a clan.

namespace gs::clan {

ENGINE_ENUM(ClanErrorCode, UNKNOWN, NOT_CONNECTED, ALREADY_CONNECTED, NOT_AUTHORIZED, NOT_ALLOWED, NOT_REQUESTED,
            ALREADY_REQUESTED, NOT_INVITED, ALREADY_INVITED, NOT_BANNED, ALREADY_BANNED, INVALID_JOIN_PERMISSION,
            CLAN_FULL, NOT_FOUND, INVALID_ID, ALREADY_IN_CLAN)

class ClanError : public APIError {
public:
    explicit ClanError(const std::string& message) : APIError(message) {}
    explicit ClanError(ClanErrorCode code);
    std::string_view TypeName() const override { return "ClanError"; }

    // None for an unknown code, and for UNKNOWN.
    static std::unique_ptr<ClanError> create(int code);
};

using NotConnectedError = CodedError<ClanError, ClanErrorCode::NOT_CONNECTED>;
using AlreadyConnectedError = CodedError<ClanError, ClanErrorCode::ALREADY_CONNECTED>;
using NotAuthorizedError = CodedError<ClanError, ClanErrorCode::NOT_AUTHORIZED>;
using NotAllowedError = CodedError<ClanError, ClanErrorCode::NOT_ALLOWED>;
using NotRequestedError = CodedError<ClanError, ClanErrorCode::NOT_REQUESTED>;
using AlreadyRequestedError = CodedError<ClanError, ClanErrorCode::ALREADY_REQUESTED>;
using NotInvitedError = CodedError<ClanError, ClanErrorCode::NOT_INVITED>;
using AlreadyInvitedError = CodedError<ClanError, ClanErrorCode::ALREADY_INVITED>;
using NotBannedError = CodedError<ClanError, ClanErrorCode::NOT_BANNED>;
using AlreadyBannedError = CodedError<ClanError, ClanErrorCode::ALREADY_BANNED>;
using InvalidJoinPermissionError = CodedError<ClanError, ClanErrorCode::INVALID_JOIN_PERMISSION>;
using ClanFullError = CodedError<ClanError, ClanErrorCode::CLAN_FULL>;
using NotFoundError = CodedError<ClanError, ClanErrorCode::NOT_FOUND>;
using InvalidIdError = CodedError<ClanError, ClanErrorCode::INVALID_ID>;
using AlreadyInClanError = CodedError<ClanError, ClanErrorCode::ALREADY_IN_CLAN>;

// Only the device itself raises this one.
class CurrentlySyncingError : public ClanError {
public:
    CurrentlySyncingError() : ClanError("You cannot perform this action while user is syncing") {}
};
}
