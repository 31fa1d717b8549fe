/*
 * Sends the claim of a reward, with CodedErrorHelper set up to report refusals as RewardErrors.
 */
#include "gs/clients/reward/reward_manager.h"
#include "gs/clients/coded_error.h"
#include "gs/data/data.h"

namespace gs::reward {
namespace {
const di::Register<AsyncOpRewardManager, async::AsyncOpManager> registered("gs.reward.AsyncOpRewardManager");
}

void AsyncOpRewardManager::getReward(const std::string& rewardId, engine::OwnerRef owner, Success success,
                                     Failure failure) {
    // The helper is made shared, and this function keeps no pointer to it after the call.
    std::make_shared<CodedErrorHelper<RewardError>>(_manager, owner, std::move(success), std::move(failure))
        ->CallAsyncOp("reward.getReward", data::Data::Obj("rewardId", rewardId));
}
}
