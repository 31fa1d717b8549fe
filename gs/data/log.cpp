#include "gs/data/log.h"
#include "gs/data/errors.h"
#include "gs/data/format.h"
#include <atomic>

namespace gs {
namespace {
std::atomic<log::LogManager*> manager = nullptr;
}

void LoggerFactory::SetManager(log::LogManager* next) { manager = next; }

namespace log {

LogManager::~LogManager() {
    LogManager* self = this;
    manager.compare_exchange_strong(self, nullptr);
}

bool Logger::IsLevelEnabled(LogLevel level) const {
    LogManager* to = manager;
    return to && to->IsLogEnabled(_name, level);
}

void Logger::Log(LogLevel level, std::string_view format, std::span<const data::Value> arguments) const {
    LogManager* to = manager;
    if (!to) return;
    if (format.find("{0}") == format.npos) return to->Log(level, _name, format, arguments);
    std::string text;
    try {
        text = data::FormatValues(format, arguments);
    } catch (const gs::Error&) { // a bad format loses its places, not the line
        text = format;
    }
    to->Log(level, _name, text, {});
}
}
}
