#pragma once
#include "gs/core/oob/oob_manager.h"
#include "gs/core/servertime/server_time.h"
#include "gs/core/system/system_services.h"
#include "gs/data/value.h"

namespace gs::environment {
class Environment;
}

namespace gs::servertime {

// Keeps the time that the server put on its last answer, and goes on counting from there. If the descriptor names no
// server, the device's clock counts as the server's.
class DefaultServerTime : public di::Service, public ServerTime, public oob::OOBSource {
public:
    // Milliseconds by which the two clocks may differ.
    static constexpr std::int64_t DEFAULT_TIMESTAMP_TOLERANCE = 43200000;

    static constexpr float DEFAULT_CHECK_INTERVAL_IN_SECONDS = 1;
    static constexpr const char* OOB_TIMESTAMP_KEY = "ts";

    DefaultServerTime(oob::OOBManager& oob, environment::Environment& env, system::SystemServices& sys);
    void Dispose() override;

    // The one that was made last, or null.
    static DefaultServerTime* Instance();

    bool IsClockValid() const override { return _secure; }
    bool Initialized() const override { return !_hasServer || _serverTime > 0; }

    // Seconds since 1970.
    std::int64_t GetServerTime() const { return Milliseconds() / 1000; }

    data::DateTime GetServerDate() const;

    data::Value oobBuildRequest() override { return {}; }
    void oobProcessResponse(const data::Value& part) override;

private:
    // The server's time now.
    std::int64_t Milliseconds() const;

    void CheckClock(std::int64_t serverTime);
    void CheckLocally();
    void OnFixedUpdate(const system::FixedUpdateEventArgs& step);

    oob::OOBManager& _oob;
    system::SystemServices& _sys;
    const bool _hasServer;
    const std::int64_t _timestampTolerance;
    const float _checkIntervalInSeconds;

    // Whether the device's clock is about right.
    bool _secure;

    // What the server told last, and the run time at which that was.
    std::int64_t _serverTime = 0, _serverTimeReceivedAt = 0;

    // Seconds since the last check.
    float _currentTime = 0;
};
}
