#pragma once
#include "gs/data/value.h"
#include <string>

namespace gs::analytics {

// A purchase, as the store has reported it. An empty text means that there is none.
class MTXTrackingData {
public:
    explicit MTXTrackingData(std::string productId) : _productId(std::move(productId)) {}
    const std::string& ProductId() const { return _productId; }

    // What the store says about the product.
    data::Dictionary ProductDetails;

    // On iOS the response is the receipt, in Base64.
    std::string ResponseCode, StoreTransactionId, MarketId;

    // The price where the player lives: country, currency and amount.
    std::string LoccountryCd, LoccurrCd, LoccurrVal;

    int Quantity() const { return _quantity; }
    void SetQuantity(int quantity) { _quantity = quantity < 2 ? 1 : quantity; }

    // Whoever sends the record fills these in. The time is in seconds since 1970.
    std::string AppId, SessionId, Tavik;
    double UserDttm = 0;

    // Further fields of the request. Those of the record itself win over them.
    void AddExtraValues(const data::Dictionary& values);

    // A key that is there already is a DuplicateKeyError.
    void AddExtraValue(std::string_view key, const data::Value& value) { _extraValues.Add(key, value); }
    void RemoveExtraValue(std::string_view key) { _extraValues.Remove(key); }

    // Whether it can be sent. The log says what is missing.
    bool IsValid() const;

    // The fields that the tracking service gets.
    data::Dictionary GenerateRequestParams() const;

private:
    std::string _productId;
    int _quantity = 1;
    data::Dictionary _extraValues = data::Dictionary::New();
};
}
