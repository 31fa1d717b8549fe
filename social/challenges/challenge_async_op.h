#pragma once
#include "services/social/challenges.h"

// How the answer to an operation about challenges is read.
struct ChallengeAsyncOp {
    // Calls exactly one of both: with the payload, or with what went wrong.
    using Success = std::function<void(const gs::data::Dictionary& payload)>;
    using Failure = std::function<void(ChallengeError)>;
    static void HandleAsyncResponse(const gs::data::Dictionary& result, const Success& success, const Failure& failure);
};
