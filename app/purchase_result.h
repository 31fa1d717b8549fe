#pragma once
#include "engine/base/enum.h"
#include <cstdint>
#include <string>

ENGINE_ENUM(PurchaseResultType, Failed, Cancelled, Succeeded, DoesntExist, Initiated)

// How an attempt to buy something for real money has ended.
struct PurchaseResult {
    PurchaseResult(std::string sku, PurchaseResultType type, std::string transactionId, std::string transactionDetails, std::string receiptData,
                   std::string message, std::int64_t dateUTCTicks, std::string localizedPrice, std::string requestId); // logs a failure
    static PurchaseResult CreateFailure(const std::string& sku, const std::string& error);
    std::string ToString() const; // for logs

    std::string Sku; // the product
    PurchaseResultType Type;
    std::string TransactionId, TransactionDetails, ReceiptData; // of the store
    std::string Message;
    std::int64_t DateUTCTicks; // as in gs::data::DateTime
    std::string LocalizedPrice;
    std::string RequestId; // of who started it; may be empty
};
