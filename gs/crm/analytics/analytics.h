#pragma once
#include "engine/base/callback.h"
#include "gs/core/di/service.h"
#include "gs/crm/analytics/mtx_tracking_data.h"

namespace gs::analytics {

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
