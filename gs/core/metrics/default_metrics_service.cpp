#include "gs/core/metrics/default_metrics_service.h"
#include "gs/core/companion/companion_timeout_service.h"
#include "gs/core/environment/environment.h"
#include "gs/core/profiler/profiler.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include <algorithm>
#include <cmath>

namespace gs::metrics {

using data::Data;

namespace {
const di::Register<DefaultMetricsService, system::SystemServices, environment::Environment,
                   companion::CompanionTimeoutService>
    registered("gs.metrics.DefaultMetricsService");
const di::Register<NullMetricsService> registeredNull("gs.metrics.NullMetricsService");

int HistorySize(const environment::Environment& env) {
    constexpr int usual = DefaultMetricsService::DEFAULT_MAX_HISTORY_SIZE;
    return std::max(1, Data::Opt<int>(env.StartupInfo(), "metrics.maxHistorySize", usual));
}
}

void MetricsUtils::StartBenchmark(const std::string& name) {
    _outstandingBenchmarks[name] = _system.EpochMilliseconds();
}

std::int64_t MetricsUtils::EndBenchmark(const std::string& name) {
    auto* start = _outstandingBenchmarks.Find(name);
    if (!start) return -1;
    std::int64_t elapsed = _system.EpochMilliseconds() - *start;
    _outstandingBenchmarks.Remove(name);
    return elapsed;
}

DefaultMetricsService::DefaultMetricsService(system::SystemServices& system, environment::Environment& env,
                                             companion::CompanionTimeoutService& timeoutService)
    : _system(system), _history(HistorySize(env)), _metricsUtils(system) {
    system.OnForeground.Register(this, &DefaultMetricsService::Start);
    system.OnBackground.Register(this, &DefaultMetricsService::Stop);
    timeoutService.OnTimeout.Register(this, [this] {
        Stop();
        Clear();
    });
}

void DefaultMetricsService::Start() {
    _running = true;
    // Whoever is registered already isn't registered again.
    _system.OnUpdate.Register(this, &DefaultMetricsService::OnEnterFrame);
}

void DefaultMetricsService::Stop() {
    _running = false;
    _system.OnUpdate.UnRegister(this, &DefaultMetricsService::OnEnterFrame);
}

void DefaultMetricsService::OnEnterFrame() {
    std::int64_t now = _system.EpochMilliseconds();
    auto frame = _history.getCurrentElement();
    if (!frame) frame = std::make_shared<Frame>();
    frame->id = ++_frameId;
    frame->memory = profiler::MegabytesInUse();
    frame->time = double(now - _lastTimestamp);
    frame->rate = std::nearbyint(1000 / frame->time);
    frame->gauges.clear();
    _history.push(std::move(frame));
    _lastTimestamp = now;
}

data::Value* DefaultMetricsService::Find(const std::string& name) {
    if (!_running || !_history.Count()) return nullptr;
    auto place = std::size_t(std::ranges::find(_names, name) - _names.begin());
    if (place == _names.size()) _names.push_back(name);
    auto& gauges = _history.getLastElement()->gauges;
    auto found = std::ranges::find(gauges, place, &std::pair<std::size_t, data::Value>::first);
    return found == gauges.end() ? &gauges.emplace_back(place, data::Value()).second : &found->second;
}

void DefaultMetricsService::Gauge(const std::string& name, const data::Value& value) {
    if (data::Value* gauge = Find(name)) *gauge = value;
}

void DefaultMetricsService::Counter(const std::string& name, float inc) {
    if (data::Value* gauge = Find(name)) *gauge = data::TryConvert<float>(*gauge).value_or(0) + inc;
}

data::List DefaultMetricsService::Summary() {
    data::List summary = data::List::New();
    for (auto& frame : _history.elements()) {
        auto record =
            Data::Obj("frame", frame->id, "memory", frame->memory, "frameTime", frame->time, "fps", frame->rate);
        for (auto& [name, value] : frame->gauges) record.Set(_names[name], value);
        summary.Add(record);
    }
    Clear();
    return summary;
}
}
