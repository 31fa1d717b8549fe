#pragma once
#include "engine/base/ordered_map.h"
#include "gs/core/metrics/metrics_service.h"
#include "gs/core/util/ring_buffer.h"

namespace gs::companion {
class CompanionTimeoutService;
}
namespace gs::environment {
class Environment;
}
namespace gs::system {
class SystemServices;
}

namespace gs::metrics {

// Measures how long something takes.
class MetricsUtils {
public:
    explicit MetricsUtils(const system::SystemServices& system) : _system(system) {}
    void StartBenchmark(const std::string& name);
    std::int64_t EndBenchmark(const std::string& name);

private:
    const system::SystemServices& _system;

    // When each benchmark has started, in milliseconds since 1970.
    engine::OrderedMap<std::int64_t> _outstandingBenchmarks;
};

// Keeps the records of as many frames as the descriptor's "metrics.maxHistorySize" says. It rests in the background, and
// when no companion wants to see them.
class DefaultMetricsService : public di::Service, public MetricsService {
public:
    static constexpr int DEFAULT_MAX_HISTORY_SIZE = 1000;

    DefaultMetricsService(system::SystemServices& system, environment::Environment& env,
                          companion::CompanionTimeoutService& timeoutService);

    void Gauge(const std::string& name, const data::Value& value) override;
    void Counter(const std::string& name, float inc) override;
    void Start() override;
    void Stop() override;
    void Clear() override { _history.reset(); }
    data::List Summary() override;
    void StartBenchmark(const std::string& name) override { _metricsUtils.StartBenchmark(name); }
    std::int64_t EndBenchmark(const std::string& name) override { return _metricsUtils.EndBenchmark(name); }
    bool Running() const { return _running; }

private:
    struct Frame {
        int id = 0;
        double memory = 0, time = 0, rate = 0;

        // What the game has put in, by the places of the names in _names. A frame that is used again needs no new memory.
        std::vector<std::pair<std::size_t, data::Value>> gauges;
    };

    void OnEnterFrame();

    // The place of a gauge in the newest frame. Null if there is no frame.
    data::Value* Find(const std::string& name);

    system::SystemServices& _system;
    util::RingBuffer<std::shared_ptr<Frame>> _history;

    // The names of all gauges so far.
    std::vector<std::string> _names;

    // When the last frame was, in milliseconds since 1970.
    std::int64_t _lastTimestamp = 0;

    bool _running = false;
    int _frameId = 0;
    MetricsUtils _metricsUtils;
};
}
