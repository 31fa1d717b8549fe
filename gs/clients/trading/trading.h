#pragma once
#include "engine/base/enum.h"
#include "gs/core/async/async_op_helper.h"
#include "gs/core/di/service.h"

namespace gs::trading {

namespace error {
// The codes of the server's refusals.
ENGINE_ENUM(TradingError, INVALID_ITEM_ID, ITEM_ID_NOT_FOUND, ITEM_MAX_CLAIMS_EXCEEDED, ITEM_ALREADY_CLAIMED_BY_USER,
            ITEM_NOT_IN_STATE, MAX_DAILY_CLAIMS_EXCEEDED, MAX_DAILY_POSTS_EXCEEDED)
}

// What the server last said about the player's trades.
struct TradingCounters {
    int PostCount = 0;
    std::int64_t LastClaimedPrizeDate = 0;
    data::Dictionary FriendItems, RandomItems, MissedClaimsItems;
    int ClaimableItems = 0;
    std::int64_t NextClaimableItemsReset = 0;
    int MaxDailyClaims = 0, MaxItemClaims = 0;
};

// Things that players put up for others to take. A refusal is an APIError with a code of TradingError.
class Trading {
public:
    using Success = async::AsyncOpHelper::Success;
    using Failure = async::AsyncOpHelper::Failure;

    virtual ~Trading() = default;
    virtual const TradingCounters& Counters() const = 0;

    // Puts up an item under an id of 12 characters, which the game makes up at random. Any other length is an
    // ArgumentError.
    virtual void PutItem(const std::string& itemId, const std::string& itemTypeId, engine::OwnerRef owner,
                         Success success, Failure failure) = 0;

    virtual void ClaimItem(const std::string& itemId, engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void ClaimPrize(engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void CancelItem(const std::string& itemId, engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void GetItems(const std::vector<std::string>& friendIds, engine::OwnerRef owner, Success success,
                          Failure failure) = 0;
    virtual void GetPostCount(engine::OwnerRef owner, Success success, Failure failure) = 0;
};
inline const di::Register<Trading> tradingInterface("gs.trading.Trading");

class DefaultTrading : public di::Service, public Trading {
public:
    explicit DefaultTrading(async::AsyncOpManager& manager) : _manager(manager) {}
    const TradingCounters& Counters() const override { return _counters; }
    void SetCounters(const TradingCounters& counters) { _counters = counters; }
    void PutItem(const std::string& itemId, const std::string& itemTypeId, engine::OwnerRef owner, Success success,
                 Failure failure) override;
    void ClaimItem(const std::string& itemId, engine::OwnerRef owner, Success success, Failure failure) override;
    void ClaimPrize(engine::OwnerRef owner, Success success, Failure failure) override;
    void CancelItem(const std::string& itemId, engine::OwnerRef owner, Success success, Failure failure) override;
    void GetItems(const std::vector<std::string>& friendIds, engine::OwnerRef owner, Success success,
                  Failure failure) override;
    void GetPostCount(engine::OwnerRef owner, Success success, Failure failure) override;

private:
    void Send(const char* operation, const data::Dictionary& params, engine::OwnerRef owner, Success success,
              Failure failure);

    // Only what the answer names changes.
    void TakeCounters(const data::Dictionary& answer);

    async::AsyncOpManager& _manager;
    TradingCounters _counters;
};
}
