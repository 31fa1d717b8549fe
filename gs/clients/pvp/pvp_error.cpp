/*
 * Looks up the text of a refusal by its code, and turns a bare number into an error.
 */
#include "gs/clients/pvp/pvp_error.h"

namespace gs::pvp {
namespace {

// In the order of the codes.
constexpr const char* messages[] = {
    "Unknown error occurred",
    "Event is not over",
    "Event is over",
    "Exceeded max group size",
    "Group assignment is over",
    "Invalid event",
    "Max retries reached",
    "Reward was already calculated",
    "Reward time has not been reached",
    "User already in group",
    "User not in a group",
    "Final reward has not been calculated",
    "Final reward has already been acked",
    "User is not qualified for event",
    "Redis failed to perform action",
    "An event threshold was not met before performing action",
    "Event has not started",
};
}

// The code is the index, so a new code needs its text at the same place in the table.
PvpError::PvpError(PvpErrorCode code) : APIError(std::string(messages[int(code)])) {}

// Names the last code of the enum, so a code appended there has to replace it here.
std::unique_ptr<PvpError> PvpError::create(int code) {
    return MakeCodedError<PvpError, PvpErrorCode::EVENT_NOT_STARTED>(code);
}
}
