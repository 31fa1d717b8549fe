/*
 * Describes the refusals of race requests with a list of codes, one error class and a CodedError
 * alias for each code. A bare number goes into create, which hands back the matching error as a
 * PvpError pointer. The message of a code comes from a table in the source file, so the list, the
 * table, the aliases and the last code named in create have to change together.
 */
#pragma once
#include "engine/base/enum.h"
#include "gs/clients/coded_error.h"

// Why the server refuses a request about a race.

namespace gs::pvp {

// The order counts, because the value of a code is the index of its message. EVENT_OVER, for one,
// is third here, and "Event is over" is third in the table. A code put in the middle would shift
// the texts of those behind it.
ENGINE_ENUM(PvpErrorCode, UNKNOWN, EVENT_NOT_OVER, EVENT_OVER, EXCEEDED_MAX_GROUP_SIZE, GROUP_ASSIGNMENT_OVER,
            INVALID_EVENT, MAX_RETRIES_REACHED, REWARD_ALREADY_CALCULATED, REWARD_TIME_NOT_REACHED,
            USER_ALREADY_IN_GROUP, USER_NOT_IN_GROUP, FINAL_REWARD_NOT_CALCULATED, FINAL_REWARD_ALREADY_ACKED,
            USER_NOT_QUALIFIED, REDIS_ERROR, THRESHOLD_NOT_MET, EVENT_NOT_STARTED)

class PvpError : public APIError {
public:
    // Takes the text as it is, without a look at the table.
    explicit PvpError(const std::string& message) : APIError(message) {}
    // Picks the text by the code, which has to be one that the enum names.
    explicit PvpError(PvpErrorCode code);
    std::string_view TypeName() const override { return "PvpError"; }

    // None for an unknown code.
    static std::unique_ptr<PvpError> create(int code);
};

using UnknownError = CodedError<PvpError, PvpErrorCode::UNKNOWN>;
using EventNotOverError = CodedError<PvpError, PvpErrorCode::EVENT_NOT_OVER>;
using EventOverError = CodedError<PvpError, PvpErrorCode::EVENT_OVER>;
using ExceededMaxGroupSizeError = CodedError<PvpError, PvpErrorCode::EXCEEDED_MAX_GROUP_SIZE>;
using GroupAssignmentOverError = CodedError<PvpError, PvpErrorCode::GROUP_ASSIGNMENT_OVER>;
using InvalidEventError = CodedError<PvpError, PvpErrorCode::INVALID_EVENT>;
using MaxRetriesReachedError = CodedError<PvpError, PvpErrorCode::MAX_RETRIES_REACHED>;
using RewardAlreadyCalculatedError = CodedError<PvpError, PvpErrorCode::REWARD_ALREADY_CALCULATED>;
using RewardTimeNotReachedError = CodedError<PvpError, PvpErrorCode::REWARD_TIME_NOT_REACHED>;
using UserAlreadyInGroupError = CodedError<PvpError, PvpErrorCode::USER_ALREADY_IN_GROUP>;
using UserNotInGroupError = CodedError<PvpError, PvpErrorCode::USER_NOT_IN_GROUP>;
using FinalRewardNotCalculatedError = CodedError<PvpError, PvpErrorCode::FINAL_REWARD_NOT_CALCULATED>;
using FinalRewardAlreadyAckedError = CodedError<PvpError, PvpErrorCode::FINAL_REWARD_ALREADY_ACKED>;
using UserNotQualifiedError = CodedError<PvpError, PvpErrorCode::USER_NOT_QUALIFIED>;
using RedisError = CodedError<PvpError, PvpErrorCode::REDIS_ERROR>;
using ThresholdNotMetError = CodedError<PvpError, PvpErrorCode::THRESHOLD_NOT_MET>;
using EventNotStartedError = CodedError<PvpError, PvpErrorCode::EVENT_NOT_STARTED>;
}
