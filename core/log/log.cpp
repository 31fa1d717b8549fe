#include "core/log/log.h"
#include "core/log/log_config.h"
#include "engine/base/log.h"
#include "engine/base/registry.h"
#include "gs/data/errors.h"

std::string_view Log::Sender::ClassName() const { return _type ? engine::ClassName(*_type) : _name; }

bool Log::CanLog(const Sender& sender, LogLevel level) {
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
