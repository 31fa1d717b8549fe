/*
 * Sorts the audit records onto five named loggers, so that purchases, gifts, spending, earnings
 * and the two currency pools can be followed separately. Each method writes a call name and its
 * arguments in a fixed order. The balances are those the caller passes in: nothing is looked up or
 * stored here. At the end the class is registered as a component and as the usual IAuditLogger.
 */
#include "app/store/audit_logger.h"
#include "core/log/log.h"
#include "gs/data/log.h"
#include "services/service_factory.h"

namespace {

// Each record is one line on a logger of the SDK. Ids come from other players: they are always arguments, never part of
// the pattern.
class AuditLogger : public engine::Component, public IAuditLogger {
public:
    void AuditPurchaseIntent(std::string_view productId) override { _iapLogger.Info("requestPayment({0})", productId); }
    void AuditTransaction(std::string_view eventType, std::string_view vendor, std::string_view productId,
                          std::string_view transactionId, std::int64_t transactionDate,
                          std::string_view error) override {
        // Success and failure share this one form. The error is written as the last of six fields
        // in either case.
        _iapLogger.Info("transactionEvent({0}, {1}, {2}, {3}, {4}, {5})", eventType, vendor, productId, transactionId,
                        transactionDate, error);
    }
    void AuditEarnedCurrency(ResourceType type, int oldBalance, int amount, int newBalance,
                             std::string_view typeId) override {
        // The order in the line isn't that of the parameters: typeId comes last in the call but
        // first in the record.
        _earnLogger.Info("earnedItem({0}, {1}, {2}, {3}, {4})", typeId, engine::NameOf(type), oldBalance, amount,
                         newBalance);
    }
    void AuditGiftFulfilled(std::string_view giftType, std::string_view fromFriend, int balanceBefore,
                            int balanceAfter) override {
        _giftLogger.Info("claimGift({0}, {1}, {2}, {3})", giftType, fromFriend, balanceBefore, balanceAfter);
    }
    void AuditGiftSent(std::string_view giftType, std::span<const std::string> friendIds) override {
        std::string ids;
        // Joins the ids with commas, so "a", "b" and "c" become "a,b,c". The first one is told by
        // its address and not by its text, so a repeated id still gets its comma. With no friends
        // the loop doesn't run, and front() isn't called on an empty span.
        for (auto& id : friendIds) ids += (&id == &friendIds.front() ? "" : ",") + id;
        _giftLogger.Info("sendGift({0}, [{1}]", giftType, ids);
    }
    void AuditCurrencySpent(ResourceType currency, std::string_view itemType, int oldItemCount, int oldBalance,
                            int itemCount, int totalCost, int newItemCount, int newBalance) override {
        // Old values come before the purchase, new ones after it. Three items for 90 coins, with 1
        // item and 100 coins at hand, end in 1, 100, 3, 90, 4, 10. Other currencies go to this
        // logger too, which is why the currency is named first.
        _coinLogger.Info("spendCoins({0}, {1}, {2}, {3}, {4}, {5}, {6}, {7})", engine::NameOf(currency), itemType,
                         oldItemCount, oldBalance, itemCount, totalCost, newItemCount, newBalance);
    }
    void AuditConsume(int purchasedBalance, int purchasedToConsume, int freeBalance, int freeToConsume,
                      ResourceType rType) override {
        // Describes one pool as name, balance, amount to take and what remains. The remainder
        // stops at 0: a balance of 30 and an amount of 50 give 30, 50, 0.
        auto part = [&](int balance, int amount) {
            return gs::data::Format("[{0}, {1}, {2}, {3}]", engine::NameOf(rType), balance, amount,
                                    std::max(0, balance - amount));
        };
        // The purchased pool stands first and the free one second. Only this order tells them
        // apart in the line.
        _currencyLogger.Info("consume({0}, {1})", part(purchasedBalance, purchasedToConsume),
                             part(freeBalance, freeToConsume));
    }
    void AuditCurrencyLeak(int total, int leakAmount, ResourceType rType) override {
        // A leak also goes to the game's own log as a warning, besides its audit record.
        Log::Warning(this, "AuditCurrencyLeak");
        _currencyLogger.Info("leak({0}, {1}, {2}", engine::NameOf(rType), total, leakAmount);
    }

private:
    using Factory = gs::LoggerFactory;
    gs::log::Logger _iapLogger = Factory::GetLogger("audit.iap");
    gs::log::Logger _giftLogger = Factory::GetLogger("audit.gift");
    gs::log::Logger _coinLogger = Factory::GetLogger("audit.coin");
    gs::log::Logger _earnLogger = Factory::GetLogger("audit.earn");
    gs::log::Logger _currencyLogger = Factory::GetLogger("audit.currency");
};
const engine::Register<AuditLogger> registered("AuditLogger");
// Uses the name under which the class is registered above, so the two strings belong together.
const DefaultService<IAuditLogger, AuditLogger> usual("AuditLogger");
}
