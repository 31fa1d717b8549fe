#pragma once
#include "core/constants/item_kinds.h"
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// Tells where every coin and gift came from, and where it went.
class IAuditLogger {
public:
    virtual ~IAuditLogger() = default;

    // Purchases for real money.
    virtual void AuditPurchaseIntent(std::string_view /*productId*/) {}
    virtual void AuditTransaction(std::string_view /*eventType*/, std::string_view /*vendor*/,
                                  std::string_view /*productId*/, std::string_view /*transactionId*/,
                                  std::int64_t /*transactionDate*/, std::string_view /*error*/) {}

    virtual void AuditEarnedCurrency(ResourceType /*type*/, int /*oldBalance*/, int /*amount*/, int /*newBalance*/,
                                     std::string_view /*typeId*/) {}
    virtual void AuditGiftFulfilled(std::string_view /*giftType*/, std::string_view /*fromFriend*/,
                                    int /*balanceBefore*/, int /*balanceAfter*/) {}
    virtual void AuditGiftSent(std::string_view /*giftType*/, std::span<const std::string> /*friendIds*/) {}
    virtual void AuditCurrencySpent(ResourceType /*currency*/, std::string_view /*itemType*/, int /*oldItemCount*/,
                                    int /*oldBalance*/, int /*itemCount*/, int /*totalCost*/, int /*newItemCount*/,
                                    int /*newBalance*/) {}
    virtual void AuditConsume(int /*purchasedBalance*/, int /*purchasedToConsume*/, int /*freeBalance*/,
                              int /*freeToConsume*/, ResourceType /*rType*/) {}

    // What was to be spent, and wasn't there.
    virtual void AuditCurrencyLeak(int /*total*/, int /*leakAmount*/, ResourceType /*rType*/) {}
};
