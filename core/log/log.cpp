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

void Log::Write(std::string_view text, LogLevel level, const Context& context) {
    using engine::LogKind;
    engine::Log->Write(level == LogLevel::Warning ? LogKind::Warning
                       : level == LogLevel::Error ? LogKind::Error
                                                  : LogKind::Info,
                       text, context);
}

void Log::Exception(const std::exception& exception, const Context& context) {
    engine::Log->Write(engine::LogKind::Exception, exception.what(), context);
}
void Log::Exception(const std::exception_ptr& exception, const Context& context) {
    engine::Log->Write(engine::LogKind::Exception, gs::MessageOf(exception), context);
}
