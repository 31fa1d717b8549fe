#include "gs/data/log.h"
#include "gs/data/errors.h"
#include "gs/data/format.h"
#include "gs/data/text.h"

namespace gs {
namespace {
constinit log::LogManager* newest = nullptr;
using Fallback = log::LogManager& (*)();
constinit Fallback fallback = nullptr;
}

void LoggerFactory::SetManager(log::LogManager* next) {
    if (next) {
        // The manager may be set already.
        next->LetGo();
        next->_older = newest;
        newest = next;
    } else {
        while (newest) newest->LetGo();
    }
}

bool LoggerFactory::SetFallback(Fallback find) noexcept {
    fallback = find;
    return true;
}

namespace log {

void LogManager::LetGo() {
    for (LogManager** at = &newest; *at; at = &(*at)->_older)
        if (*at == this) {
            *at = std::exchange(_older, nullptr);
            return;
        }
}

LogManager* Logger::Manager() const {
    for (LogManager* set = newest; set; set = set->_older)
        if (set == _manager) return set;
    _manager = newest;
    if (!newest && fallback) return &fallback();
    return newest;
}

bool Logger::IsLevelEnabled(LogLevel level) const {
    LogManager* to = Manager();
    return to && to->IsLogEnabled(_name, level);
}

void Logger::Log(LogLevel level, std::string_view format, std::span<const data::Value> arguments) const {
    LogManager* to = Manager();
    if (!to || !to->IsLogEnabled(_name, level)) return;
    if (arguments.empty() || format.find("{0}") == format.npos) return to->Log(level, _name, format, arguments);
    std::string text;
    try {
        text = data::FormatValues(format.substr(0, data::AssignedLength(format)), arguments);
    } catch (const gs::Error&) {
        // The manager shows what can't be formatted.
        return to->Log(level, _name, format, arguments);
    }
    to->Log(level, _name, text, {});
}
}
}
