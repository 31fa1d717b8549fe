#pragma once
#include "engine/base/callback.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"
#include <string>

namespace gs::analytics {

// A purchase, as the store has reported it.
class MTXTrackingData {
public:
    explicit MTXTrackingData(std::string productId) : _productId(std::move(productId)) {}
    const std::string& ProductId() const { return _productId; }

    // What the store says about the product.
    data::Dictionary ProductDetails;

    std::string ResponseCode, StoreTransactionId, MarketId;

    // The price where the player lives: country, currency and amount.
    std::string LoccountryCd, LoccurrCd, LoccurrVal;

    int Quantity() const { return _quantity; }
    void SetQuantity(int quantity) { _quantity = quantity < 2 ? 1 : quantity; }

private:
    std::string _productId;
    int _quantity = 1;
};

// Tells the makers of a game how it is played and what is bought.
class Analytics {
public:
    virtual ~Analytics() = default;
    virtual void TrackEvent(const std::string& eventId, const data::Dictionary& values) = 0;

    // Calls back with whether the purchase is known to the store.
    virtual void TrackMTX(const MTXTrackingData& purchase, engine::Callback<void(bool)> done = {}) = 0;

    // Sends now what waits.
    virtual void Flush() = 0;
};
inline const di::Register<Analytics> analyticsInterface("gs.analytics.Analytics");

// Tells nobody.
class NullAnalytics : public di::Service, public Analytics {
public:
    void TrackEvent(const std::string&, const data::Dictionary&) override {}
    void TrackMTX(const MTXTrackingData&, engine::Callback<void(bool)>) override {}
    void TrackMTX(const std::string& /*productId*/, const data::Dictionary& /*values*/, engine::Callback<void(bool)>) {}
    void Flush() override {}
};
}
