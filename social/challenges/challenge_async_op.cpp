/*
 * Sorts a server's answer into a payload or an error. The tests run from the outside in, and the
 * first one that fails decides which error is told.
 */
#include "social/challenges/challenge_async_op.h"
#include "gs/data/data.h"

using gs::data::Data, gs::data::Dictionary;

void ChallengeAsyncOp::HandleAsyncResponse(const Dictionary& result, const Success& success, const Failure& failure) {
    if (!result) return failure(ChallengeError::Unknown);
    auto isText = [&](const char* key) {
        auto* value = result.Find(key);
        return value && value->IsText();
    };
    if (isText("error") || isText("_error")) return failure(ChallengeError::InvalidState);
    auto* answer = result.Find("r");
    auto payload = answer ? answer->AsDictionary() : nullptr;
    if (!payload) return failure(ChallengeError::NotConnected);
    // Inside the payload any value under this key counts as an error, not just a text.
    if (payload.Has("error")) return failure(ChallengeError::InvalidState);
    success(payload);
}
