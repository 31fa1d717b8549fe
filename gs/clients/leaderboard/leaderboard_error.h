/*
 * Gives each reason of a refusal about a leaderboard a type of its own on top of LeaderboardError,
 * so that callers can tell the reasons apart by type. create turns the number of a code into the
 * matching error, and the aliases at the end name these types.
 */
#pragma once
#include "engine/base/enum.h"
#include "gs/clients/coded_error.h"

// Why the server refuses a request about a board. The text is always the same.

namespace gs::leaderboard {

// The names have no written numbers, yet create gets a code as a number. So the order counts, and
// a new code belongs at the end.
ENGINE_ENUM(LeaderboardErrorCode, INVALID_LEADERBOARD, NOT_STARTED, OVER, NOT_REWARD_TIME, NOT_CALCULATED,
            ALREADY_ACKED, SERVER_SCORE_MISSING, SCORE_MISMATCH, NOT_OVER)

class LeaderboardError : public APIError {
public:
    explicit LeaderboardError(const std::string& message) : APIError(message) {}
    // The parameter has no name because the code does not enter the text.
    explicit LeaderboardError(LeaderboardErrorCode) : APIError("Invalid Leaderboard") {}
    std::string_view TypeName() const override { return "LeaderboardError"; }

    // None for an unknown code.
    static std::unique_ptr<LeaderboardError> create(int code) {
        // NOT_OVER is the last code. Whoever appends one must name the new last code here.
        return MakeCodedError<LeaderboardError, LeaderboardErrorCode::NOT_OVER>(code);
    }
};

using InvalidLeaderboardError = CodedError<LeaderboardError, LeaderboardErrorCode::INVALID_LEADERBOARD>;
using NotStartedError = CodedError<LeaderboardError, LeaderboardErrorCode::NOT_STARTED>;
using OverError = CodedError<LeaderboardError, LeaderboardErrorCode::OVER>;
using NotRewardTimedError = CodedError<LeaderboardError, LeaderboardErrorCode::NOT_REWARD_TIME>;
using NotCalculatedError = CodedError<LeaderboardError, LeaderboardErrorCode::NOT_CALCULATED>;
using AlreadyAckedError = CodedError<LeaderboardError, LeaderboardErrorCode::ALREADY_ACKED>;
using ServerScoreMissingError = CodedError<LeaderboardError, LeaderboardErrorCode::SERVER_SCORE_MISSING>;
using ScoreMismatchError = CodedError<LeaderboardError, LeaderboardErrorCode::SCORE_MISMATCH>;
using NotOverError = CodedError<LeaderboardError, LeaderboardErrorCode::NOT_OVER>;
}
