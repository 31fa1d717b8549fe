/*
 * Reads the server's answers and gives the client its behaviour where no derived class replaces
 * it. Parse turns an answer into a status, data and an error text. Operations and match calls that
 * end here fail through a timer bound to their owner, so a callback doesn't run inside the call
 * that caused it.
 */
#include "services/qubo_client.h"
#include "app/player/social_friend.h"
#include "core/log/log.h"
#include "engine/base/scheduler.h"

using gs::data::Data;

const SocialFriend& QuboClientInterface::Admin() const {
    // Static, because a reference to it is returned and has to outlive the call.
    static const SocialFriend nobody;
    return nobody;
}

// With the key "items", an answer of {"status": true, "r": {"status": "ok", "items": [1]}} gives
// Ok and the list as Data, if fits accepts it. Without a key fits is never called, and Data stays
// as it was made.
IntermediateOpResponse IntermediateOpResponse::Parse(const gs::data::Dictionary& answer,
                                                     const std::optional<std::string>& dataKey,
                                                     bool (*fits)(const gs::data::Value&)) {
    IntermediateOpResponse response;
    // A missing tree or key reads as a null value, so lookups can be nested without checks between
    // them.
    auto at = [](const gs::data::Dictionary& tree, std::string_view key) {
        const gs::data::Value* value = tree ? tree.Find(key) : nullptr;
        return value ? *value : gs::data::Value();
    };
    auto result = at(answer, "r").AsDictionary();
    auto status = at(answer, "status");
    if (result && status.Is<bool>()) {
        // A true outer status isn't enough: the result must also bear a status of its own, as
        // text.
        if (!status.As<bool>() || !at(result, "status").IsText()) {
            response.ErrorDetails = "Error in gs response " + std::string(engine::NameOf(ResponseCode::Failed));
        } else if (dataKey && (at(result, *dataKey).IsNull() || !fits(at(result, *dataKey)))) {
            response.ErrorDetails = "Error parsing gs data object with key \"" + *dataKey + "\"";
        } else {
            response.Status = ResponseCode::Ok;
            if (dataKey) response.Data = at(result, *dataKey);
        }
    }
    // The server's own message replaces any text set above, but leaves the status alone.
    if (auto message = at(at(answer, "_error").AsDictionary(), "message"); message.IsText())
        response.ErrorDetails = message.Text();
    return response;
}

void QuboClientInterface::WarnOfNullCallback() const {
    Log::Warning("QuboClient", "Executing an async op with a null callback, probably unintended.");
}
void QuboClientInterface::Send(OpCall call) {
    // The call ends with this function, so its finish is moved into the timer.
    engine::Schedule->Timer(call.Owner, 0, -1, [finish = std::move(call.Finish)] { finish(ResponseCode::Failed); });
}

void QuboClientInterface::Refuse(engine::OwnerRef owner, PVPFailure failure) {
    // Without a failure callback there is nobody to tell, and no timer is set.
    if (!failure) return;
    engine::Schedule->Timer(owner, 0, -1,
                            [failure = std::move(failure)] { failure(gs::APIError("There are no matches")); });
}
// This and the match calls below drop the success callback unused, so only the failure can come.
void QuboClientInterface::GetPVPEvents(engine::OwnerRef owner, PVPSuccess, PVPFailure failure) {
    Refuse(owner, std::move(failure));
}
void QuboClientInterface::GetPVPGroup(std::string_view, engine::OwnerRef owner, PVPSuccess, PVPFailure failure) {
    Refuse(owner, std::move(failure));
}
void QuboClientInterface::UpdatePVPScore(std::string_view, engine::OwnerRef owner, PVPSuccess, PVPFailure failure) {
    Refuse(owner, std::move(failure));
}
void QuboClientInterface::ClaimPVPReward(std::string_view, engine::OwnerRef owner, PVPSuccess, PVPFailure failure) {
    Refuse(owner, std::move(failure));
}
void QuboClientInterface::CalculatePVPReward(std::string_view, engine::OwnerRef owner, PVPSuccess, PVPFailure failure) {
    Refuse(owner, std::move(failure));
}
