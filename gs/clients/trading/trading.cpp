/*
 * Sends the trading operations and keeps the counters that come back with the answers. The public
 * calls build their parameters and go through Send, which lets ErrorIn judge the answer. On
 * success, Send reads the result under "r", takes the counters and then calls back. Counters lie
 * beside "r" and not in it, so a success callback finds them through Counters().
 */
#include "gs/clients/trading/trading.h"
#include "gs/clients/ids.h"
#include "gs/clients/reply.h"
#include "gs/data/data.h"
#include "gs/data/text.h"

namespace gs::trading {

using data::Data;

namespace {
const di::Register<DefaultTrading, async::AsyncOpManager> registered("gs.trading.DefaultTrading");

constexpr std::size_t IdLength = 12;

// The text of a failure below the server's operation.
std::string TextOf(const data::Value& error) {
    // The error is either the text itself or a dictionary with a message.
    return error.IsText() ? std::string(error.Text()) : Data::Opt<std::string>(error, "message");
}

// None if the operation was done. The server gives a number as its reason, or says it in words.
std::optional<APIError> ErrorIn(const data::Dictionary& answer) {
    // Comes first, so an _error outweighs even an r.success in the same answer.
    if (const data::Value* error = answer.Find("_error")) return APIError(TextOf(*error));
    if (Data::Opt<bool>(answer, "r.success")) return {};
    if (async::IsRefusal(answer) && answer.Has("m")) return APIError(Data::Opt<std::string>(answer, "m"));
    auto reason = Data::Opt<data::Value>(answer, "r.error");
    // Prefers the longer words and falls back on the reason: "busy" with the message "Try later"
    // gives "Try later", and without a message "busy".
    if (reason.IsText()) return APIError(Data::Opt<std::string>(answer, "r.message", std::string(reason.Text())));
    // A reason that isn't text is read as a number and becomes the code of the error.
    return APIError(Data::Opt<int>(answer, "r.error"));
}
}

void DefaultTrading::PutItem(const std::string& itemId, const std::string& itemTypeId, engine::OwnerRef owner,
                             Success success, Failure failure) {
    // Throws at once instead of calling failure, and nothing is sent. The length counts UTF-16
    // units, so a character outside the basic plane, such as an emoji, counts as two.
    if (data::LengthInUtf16(itemId) != IdLength)
        throw ArgumentError("Item id must be a randomly generated id with length 12.");
    Send("trading.putItem", Data::Obj("itemId", itemId, "itemTypeId", itemTypeId), owner, std::move(success),
         std::move(failure));
}
void DefaultTrading::ClaimItem(const std::string& itemId, engine::OwnerRef owner, Success success, Failure failure) {
    Send("trading.claimItem", Data::Obj("itemId", itemId), owner, std::move(success), std::move(failure));
}
void DefaultTrading::ClaimPrize(engine::OwnerRef owner, Success success, Failure failure) {
    Send("trading.claimPrize", Data::Obj(), owner, std::move(success), std::move(failure));
}
void DefaultTrading::CancelItem(const std::string& itemId, engine::OwnerRef owner, Success success, Failure failure) {
    Send("trading.cancelItem", Data::Obj("itemId", itemId), owner, std::move(success), std::move(failure));
}
void DefaultTrading::GetItems(const std::vector<std::string>& friendIds, engine::OwnerRef owner, Success success,
                              Failure failure) {
    // An empty list of friends is sent as well.
    Send("trading.getItems", Data::Obj("friends", ListOf(friendIds)), owner, std::move(success), std::move(failure));
}
void DefaultTrading::GetPostCount(engine::OwnerRef owner, Success success, Failure failure) {
    Send("trading.getPostCount", Data::Obj(), owner, std::move(success), std::move(failure));
}

void DefaultTrading::Send(const char* operation, const data::Dictionary& params, engine::OwnerRef owner,
                          Success success, Failure failure) {
    // Nobody wants to know, so the answer counts for nothing.
    if (!success && !failure) {
        // The empty callback also means that the counters stay as they are, even if the operation
        // succeeds.
        _manager.AsyncOp(operation, params, this, {});
        return;
    }
    // One of the two may be missing here, and calling its Reply then does nothing.
    Reply<const data::Dictionary&> succeed(owner, std::move(success));
    Reply<const APIError&> fail(owner, std::move(failure));
    _manager.AsyncOp(operation, params, this, [=, this](const data::Dictionary& answer) {
        std::optional<APIError> error;
        data::Dictionary result;
        try {
            error = ErrorIn(answer);
            if (!error) {
                // Read before the counters, so that an answer without a readable "r" fails without
                // changing them.
                result = Data::Get<data::Dictionary>(answer, "r");
                // Happens before the callback, which therefore sees the new counters, and also
                // when the owner is gone.
                TakeCounters(answer);
            }
        } catch (const Error& unreadable) {
            error = APIError(unreadable.Message());
        }
        // The callbacks run outside the try block. Otherwise an Error from the success callback
        // would lead to a call of failure as well.
        if (error) return fail(*error);
        succeed(result);
    });
}

void DefaultTrading::TakeCounters(const data::Dictionary& answer) {
    // Works on a copy. If reading a later key throws, the counters taken before it are dropped too
    // and the old set stays whole.
    auto counters = _counters;
    // The present value is the default, so a PostCount of 3 stays 3 when the answer has no
    // postCount.
    auto take = [&]<class T>(const char* key, T& counter) { counter = Data::Opt<T>(answer, key, counter); };
    take("postCount", counters.PostCount);
    take("lastClaimedPrizeDate", counters.LastClaimedPrizeDate);
    take("friendItems", counters.FriendItems);
    take("randomItems", counters.RandomItems);
    take("missedClaimsItems", counters.MissedClaimsItems);
    take("claimableItems", counters.ClaimableItems);
    take("nextClaimableItemsReset", counters.NextClaimableItemsReset);
    take("maxDailyClaims", counters.MaxDailyClaims);
    take("maxItemClaims", counters.MaxItemClaims);
    _counters = counters;
}
}
