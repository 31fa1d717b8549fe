#pragma once
#include "engine/base/enum.h"
#include <cstdint>
#include <string>

ENGINE_ENUM(PurchaseResultType, Failed, Cancelled, Succeeded, DoesntExist, Initiated)

// How an attempt to buy something for real money has ended.
struct PurchaseResult {
    // Logs a failure.
    PurchaseResult(std::string sku, PurchaseResultType type, std::string transactionId, std::string transactionDetails,
                   std::string receiptData, std::string message, std::int64_t dateUTCTicks, std::string localizedPrice,
                   std::string requestId);

    static PurchaseResult CreateFailure(const std::string& sku, const std::string& error);

    // A text for logs.
    std::string ToString() const;

    // The name of the product.
    std::string Sku;

    PurchaseResultType Type;

    // What the store says of the purchase.
    std::string TransactionId, TransactionDetails, ReceiptData;

    std::string Message;

    // Counted as in gs::data::DateTime.
    std::int64_t DateUTCTicks;

    std::string LocalizedPrice;

    // The id that whoever started the purchase gave it. May be empty.
    std::string RequestId;
};
