#pragma once
#include "gs/core/di/service.h"
#include "gs/data/value.h"

namespace gs::metrics {

// Measures frame rate and memory, and whatever else the game wants to have in the record of a frame. It measures only
// while it is started.
class MetricsService {
public:
    virtual ~MetricsService() = default;

    // Puts a value into the record of the newest frame.
    virtual void Gauge(const std::string& name, const data::Value& value) = 0;

    // Adds to a number in that record.
    virtual void Counter(const std::string& name, float inc) = 0;

    virtual void Start() = 0;
    virtual void Stop() = 0;
    virtual void Clear() = 0;

    // Hands out the records of the last frames, the oldest first, and forgets them. Each is a dictionary with "frame",
    // "memory" in megabytes, "frameTime" in milliseconds, "fps", and what the game has put in.
    virtual data::List Summary() = 0;

    virtual void StartBenchmark(const std::string& name) = 0;

    // The milliseconds since the start of the benchmark. -1 if it isn't running.
    virtual std::int64_t EndBenchmark(const std::string& name) = 0;
};
inline const di::Register<MetricsService> metricsServiceInterface("gs.metrics.MetricsService");

class NullMetricsService : public di::Service, public MetricsService {
public:
    void Gauge(const std::string&, const data::Value&) override {}
    void Counter(const std::string&, float) override {}
    void Start() override {}
    void Stop() override {}
    void Clear() override {}
    data::List Summary() override { return data::List::New(); }
    void StartBenchmark(const std::string&) override {}
    std::int64_t EndBenchmark(const std::string&) override { return -1; }
};
}
