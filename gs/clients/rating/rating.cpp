/*
 * Sends votes on stories, asks what is known of them, and sorts the answers into success and
 * failure. Both calls check their arguments first and throw before anything is sent. ErrorIn then
 * judges the answer, and one of two Replies passes the outcome on if the owner is still there.
 */
#include "gs/clients/rating/rating.h"
#include "gs/clients/ids.h"
#include "gs/clients/reply.h"
#include "gs/core/async/async_op_helper.h"
#include "gs/core/rating_vote.h"
#include "gs/data/data.h"

namespace gs::rating {

using data::Data;

namespace {
const di::Register<DefaultRating, async::AsyncOpManager> registered("gs.rating.DefaultRating");

// Both callbacks are required, so a caller can't leave out the failure even if it doesn't care.
template <class Success> void Check(const Success& success, const Rating::Failure& failure) {
    if (!success) throw APIError("Missing success callback");
    if (!failure) throw APIError("Missing failure callback");
}

// Why the server hasn't done it, or none if it has.
std::optional<std::string> ErrorIn(const data::Dictionary& answer) {
    if (async::IsRefusal(answer)) return async::ReasonIn(answer);
    // A status means done, whatever its value, and an _error beside it is then ignored. Without a
    // status the answer is a failure, even if it has no message.
    if (answer.Has("status")) return std::nullopt;
    return Data::Opt<std::string>(answer, "_error.message");
}
}

void DefaultRating::Vote(const RatingVote& vote, engine::OwnerRef owner, Voted success, Failure failure) {
    Check(success, failure);
    // The lambda keeps copies of both Replies, since this call returns before a later answer could
    // use them.
    Reply<> succeed(owner, std::move(success));
    Reply<const std::string&> fail(owner, std::move(failure));
    _manager.AsyncOp("rating.vote", vote.GetParams(), this, [=](const data::Dictionary& answer) {
        if (auto error = ErrorIn(answer)) return fail(*error);
        succeed();
    });
}

void DefaultRating::GetVotes(const std::vector<std::string>& storyIds, engine::OwnerRef owner, Counted success,
                             Failure failure) {
    if (storyIds.empty()) throw APIError("storyIds is empty");
    Check(success, failure);
    Reply<const data::List&> succeed(owner, std::move(success));
    Reply<const std::string&> fail(owner, std::move(failure));
    _manager.AsyncOp("rating.getVotes", Data::Obj("sids", ListOf(storyIds)), this, [=](const data::Dictionary& answer) {
        auto error = ErrorIn(answer);
        data::List stories;
        try {
            // The list has to be there. If reading it throws, an answer that looked like a success
            // becomes a failure.
            if (!error) stories = Data::Get<data::List>(answer, "r.stories");
        } catch (const Error& unreadable) {
            error = unreadable.Message();
        }
        // Stands outside the try block, so an Error thrown by a callback isn't taken for an
        // unreadable answer.
        if (error) return fail(*error);
        succeed(stories);
    });
}
}
