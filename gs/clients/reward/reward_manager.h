/*
 * Declares the claim of a reward by its id, as an interface and as a service that sends it through
 * an AsyncOpManager. The answer comes back through one of two callbacks, and create builds the
 * error for a refusal from its number.
 */
#pragma once
#include "engine/base/enum.h"
#include "gs/core/async/async_op_helper.h"
#include "gs/core/di/service.h"

namespace gs::reward {

// The server has refused a reward. The code says why.
class RewardError : public APIError {
public:
    ENGINE_INNER_ENUM(SkirmishErrorCode, BAD_REWARD = 1)
    using APIError::APIError;
    std::string_view TypeName() const override { return "RewardError"; }
    // Makes an error for any number, even one without a name such as 7, so the result isn't null.
    // It needs the constructors taken over from APIError.
    static std::unique_ptr<RewardError> create(int code) { return std::make_unique<RewardError>(code); }
};

// Claims rewards by their ids.
class RewardManager {
public:
    using Success = async::AsyncOpHelper::Success;
    using Failure = async::AsyncOpHelper::Failure;

    virtual ~RewardManager() = default;
    virtual void getReward(const std::string& rewardId, engine::OwnerRef owner, Success success, Failure failure) = 0;
};
// Being inline, this is one object however many source files include the header.
inline const di::Register<RewardManager> rewardManagerInterface("gs.reward.RewardManager");

class AsyncOpRewardManager : public di::Service, public RewardManager {
public:
    explicit AsyncOpRewardManager(async::AsyncOpManager& manager) : _manager(manager) {}
    void getReward(const std::string& rewardId, engine::OwnerRef owner, Success success, Failure failure) override;

private:
    async::AsyncOpManager& _manager;
};
}
