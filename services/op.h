#pragma once
#include "engine/base/owner.h"
#include "gs/data/data.h"
#include "services/response_code.h"
#include <functional>
#include <memory>

// An operation that the game's own server does, with its parameters. It is built for one call:
//     class CountFriendsOp : public Op<gs::data::List, int> {
//     public:
//         CountFriendsOp() : Op("CountFriendsOp", "friends") { Params.Set("level", 3); }
//         int ProcessSuccessfulResponse(const gs::data::List& friends) override { return int(friends.Count()); }
//     };
//     ServiceManager::QuboClient().AsyncOp(std::make_shared<CountFriendsOp>(), this,
//                                          [this](ResponseCode code, int count) { ... });
// TRaw is what the answer holds under the data key, V what the caller gets.
template <class TRaw, class V> class Op {
public:
    using Raw = TRaw;
    using Answer = V;
    explicit Op(std::string endpoint, std::optional<std::string> dataKey = {})
        : Endpoint(std::move(endpoint)), DataKey(std::move(dataKey)) {}
    virtual ~Op() = default;

    // The name by which the server knows it.
    const std::string Endpoint;

    // Where the result lies in the answer. None when there is no result.
    const std::optional<std::string> DataKey;

    const gs::data::Dictionary Params = gs::data::Dictionary::New();

    virtual V ProcessSuccessfulResponse(const TRaw& raw) = 0;
};

// Both types of an operation without a result.
struct EmptyGSResponse {};

// What an answer says, before it is converted.
struct IntermediateOpResponse {
    ResponseCode Status = ResponseCode::Failed;
    gs::data::Value Data;
    std::string ErrorDetails;

    static IntermediateOpResponse Parse(const gs::data::Dictionary& answer, const std::optional<std::string>& dataKey,
                                        bool (*fits)(const gs::data::Value&));
};

// An operation under way, whatever its types are.
struct OpCall {
    std::string Endpoint;
    gs::data::Dictionary Params;
    engine::OwnerRef Owner;

    // Takes the answer in. Whatever is wrong with it stands in the details.
    std::function<IntermediateOpResponse(const gs::data::Dictionary& answer)> Read;

    // Tells the caller, once.
    std::function<void(ResponseCode code)> Finish;

    template <class Operation>
    static OpCall Make(std::shared_ptr<Operation> op, engine::OwnerRef owner,
                       std::function<void(ResponseCode, typename Operation::Answer)> callback) {
        using TRaw = typename Operation::Raw;
        using V = typename Operation::Answer;
        auto value = std::make_shared<V>();
        auto read = [op, value](const gs::data::Dictionary& answer) {
            auto fits = [](const gs::data::Value& data) {
                if constexpr (std::is_same_v<TRaw, EmptyGSResponse>)
                    return true;
                else
                    return bool(gs::data::TryConvert<TRaw>(data));
            };
            auto response = IntermediateOpResponse::Parse(answer, op->DataKey, fits);
            if (response.Status != ResponseCode::Ok) return response;
            if constexpr (std::is_same_v<TRaw, EmptyGSResponse>)
                *value = op->ProcessSuccessfulResponse({});
            else
                *value = op->ProcessSuccessfulResponse(gs::data::TryConvert<TRaw>(response.Data).value_or(TRaw()));
            return response;
        };
        auto finish = [callback = std::move(callback), value](ResponseCode code) {
            callback(code, code == ResponseCode::Ok ? std::move(*value) : V());
        };
        return {op->Endpoint, op->Params, owner, read, finish};
    }
};
