/*
 * Passes messages to the engine's log once their level reaches the threshold that LogConfig gives
 * for the sender's class. A sender is resolved to a class name only when a threshold is looked up.
 * Print and the formatting templates ask CanLog first, because Write itself filters nothing.
 */
#include "core/log/log.h"
#include "core/log/log_config.h"
#include "engine/base/log.h"
#include "engine/base/registry.h"
#include "gs/data/errors.h"
#include <set>
#include <typeindex>

// Without a name the configuration can't reach a class, so that is said once for each.
static void TellOfNameless(const std::type_info& type) {
    static constinit engine::Global<std::set<std::type_index>> told;
    if (told->insert(type).second)
        engine::Log->Error(std::string("a class that logs is not registered by name: ") + type.name());
}

std::string_view Log::Sender::ClassName() const {
    if (!_type) return _name;
    auto name = engine::ClassName(*_type);
    if (name.empty()) TellOfNameless(*_type);
    return name;
}

bool Log::CanLog(const Sender& sender, LogLevel level) {
    // Info holds without a sender or a configuration, so a Debug message is then dropped (1 < 2)
    // and a Warning passes (3 >= 2). A threshold of None (5) is above Error (4) and silences a
    // class.
    LogLevel threshold = LogLevel::Info;
    if (sender.Present())
        if (auto config = LogConfig::instance()) threshold = config->GetClassLogLevel(sender.ClassName());
    return level >= threshold;
}

void Log::Print(const Sender& sender, std::string_view message, LogLevel level, const Context& context) {
    if (CanLog(sender, level)) Write(message, level, context);
}

static engine::LogKind KindOf(LogLevel level) {
    if (level == LogLevel::Warning) return engine::LogKind::Warning;
    if (level == LogLevel::Error) return engine::LogKind::Error;
    return engine::LogKind::Info;
}
void Log::Write(std::string_view text, LogLevel level, const Context& context) {
    engine::Log->Write(KindOf(level), text, context);
}

void Log::Exception(const std::exception& exception, const Context& context) {
    engine::Log->Write(engine::LogKind::Exception, exception.what(), context);
}
void Log::Exception(const std::exception_ptr& exception, const Context& context) {
    engine::Log->Write(engine::LogKind::Exception, gs::MessageOf(exception), context);
}
