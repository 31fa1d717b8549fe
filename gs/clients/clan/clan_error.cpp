#include "gs/clients/clan/clan_error.h"

namespace gs::clan {
namespace {

// In the order of the codes.
constexpr const char* messages[] = {
    "",
    "This user is not connected to this clan",
    "User is already connected to this clan",
    "This user is not authorized to perform this action",
    "This user is not allowed to perform this action",
    "The user has not requested to join this clan",
    "User has already requested to join this clan",
    "This user was not invited to this clan",
    "User is already invited to this clan",
    "This user is not banned from this clan",
    "User is already banned from this clan",
    "This clan is has an invalid join permission for this functionality",
    "This clan has already reached max users",
    "This clan was not found",
    "The specified id is in an invalid format",
    "User is already in a clan",
};
}

ClanError::ClanError(ClanErrorCode code) : APIError(std::string(messages[int(code)])) {}

std::unique_ptr<ClanError> ClanError::create(int code) {
    if (code == int(ClanErrorCode::UNKNOWN)) return nullptr;
    return MakeCodedError<ClanError, ClanErrorCode::ALREADY_IN_CLAN>(code);
}
}
