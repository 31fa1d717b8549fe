/*
 * Holds the outcome of a purchase and logs it on construction if it failed.
 */
#include "app/store/purchase_result.h"
#include "core/log/log.h"

PurchaseResult::PurchaseResult(std::string sku, PurchaseResultType type, std::string transactionId,
                               std::string transactionDetails, std::string receiptData, std::string message,
                               std::int64_t dateUTCTicks, std::string localizedPrice, std::string requestId)
    : Sku(std::move(sku)), Type(type), TransactionId(std::move(transactionId)),
      TransactionDetails(std::move(transactionDetails)), ReceiptData(std::move(receiptData)),
      Message(std::move(message)), DateUTCTicks(dateUTCTicks), LocalizedPrice(std::move(localizedPrice)),
      RequestId(std::move(requestId)) {
    // Reads the members, because the parameters of the same meaning have been moved from by now.
    // Cancelled and DoesntExist are not logged.
    if (Type == PurchaseResultType::Failed) Log::Warning("PurchaseResult", "Purchase failure [{0}]: {1}", Sku, Message);
}

// Goes through the constructor, so calling this already logs the error. The transaction texts stay
// empty and the date is 0.
PurchaseResult PurchaseResult::CreateFailure(const std::string& sku, const std::string& error) {
    return {sku, PurchaseResultType::Failed, "", "", "", error, 0, "", ""};
}

std::string PurchaseResult::ToString() const {
    return gs::data::Format("{0}: {1} {2} {3}", Sku, TransactionId, engine::NameOf(Type), Message);
}
