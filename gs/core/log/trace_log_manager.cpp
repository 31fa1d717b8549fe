#include "gs/core/log/trace_log_manager.h"
#include "engine/base/log.h"
#include "gs/core/debug/default_debug.h"
#include "gs/core/gs.h"
#include "gs/core/log/log_formatter.h"
#include "gs/core/util/date_time_extensions.h"
#include "gs/core/util/utils.h"
#include "gs/data/format.h"

namespace gs::log {
namespace {
const di::Register<TraceLogManager, debug::Debug> registered("gs.log.TraceLogManager");
const di::Register<NullLogManager> registeredNull("gs.log.NullLogManager");

// Writes the lines that are logged while no instance runs. It follows the flags of the process.
struct Fallback {
    TraceLogManager manager{**GS::Debug(debug::DefaultDebug::SELF, nullptr).Held<debug::Debug*>()};
};
constinit engine::Global<Fallback> fallback;
[[maybe_unused]] const bool hasFallback = LoggerFactory::SetFallback([]() -> LogManager& { return fallback->manager; });

engine::LogKind KindOf(LogLevel level) {
    if (level == LogLevel::Warn) return engine::LogKind::Warning;
    return level == LogLevel::Error ? engine::LogKind::Error : engine::LogKind::Info;
}

// Writes a time in the form 2024-02-29 07:05:00.000.
std::string LocalTime(std::int64_t milliseconds) {
    std::string text = data::Format(
        "{0}", data::DateTime{util::DateTimeExtensions::epoch0Ticks + engine::ToLocalTime(milliseconds) * 10'000});
    text[10] = ' ';
    return text.substr(0, 23);
}
}

TraceLogManager::TraceLogManager(debug::Debug& debug) : _debug(debug) {
    debug.OnChange.Register(this, &TraceLogManager::UpdateConfiguration);
    UpdateConfiguration();
}

void TraceLogManager::UpdateConfiguration() {
    data::Value wanted = _debug.GetDebug(debug::DebugFlags::LOGGING);
    // Either boolean means every line.
    if (wanted.Kind() == data::ValueKind::Boolean) wanted = int(LogLevel::Debug);
    _logLevelEvaluator.SetConfiguration(wanted.IsDictionary() ? wanted.AsDictionary()
                                                              : data::Data::Obj(LogLevelEvaluator::DEFAULT, wanted));
}

void TraceLogManager::Log(LogLevel level, const std::string& name, std::string_view format,
                          std::span<const data::Value> arguments) {
    if (IsLogEnabled(name, level)) Emit({level, name, format, arguments});
}

void TraceLogManager::Emit(const Line& line) {
    std::string text = LocalTime(line.time);
    text.append(" ").append(NameOf(line.level)).append(" ").append(line.name).append(" ").append(TextOf(line));
    engine::Log->Write(KindOf(line.level), text);
}

std::string TraceLogManager::TextOf(const Line& line) {
    return util::Utils::SafeFormat(line.format, line.arguments, LogFormatter::Format);
}
}
