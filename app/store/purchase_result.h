#pragma once
#include "engine/base/enum.h"
#include <cstdint>
#include <string>

ENGINE_ENUM(PurchaseResultType, Failed, Cancelled, Succeeded, DoesntExist, Initiated)

// How an attempt to buy something for real money has ended.
struct PurchaseResult {
    PurchaseResult(std::string sku, PurchaseResultType type, std::string transactionId, std::string transactionDetails,
                   std::string receiptData,
                   // logs a failure
                   std::string message, std::int64_t dateUTCTicks, std::string localizedPrice, std::string requestId);
    static PurchaseResult CreateFailure(const std::string& sku, const std::string& error);
    // for logs
    std::string ToString() const;

    // the product
    std::string Sku;
    PurchaseResultType Type;
    // of the store
    std::string TransactionId, TransactionDetails, ReceiptData;
    std::string Message;
    // as in gs::data::DateTime
    std::int64_t DateUTCTicks;
    std::string LocalizedPrice;
    // of who started it; may be empty
    std::string RequestId;
};
