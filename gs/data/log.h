#pragma once
#include "gs/data/value.h"
#include <span>

// The SDK's own log. Each class keeps a logger under its own name; where the lines go is up to the manager that the running SDK sets.
//     log::Logger _logger = LoggerFactory::GetLogger("gs.store.FileStore");
//     _logger.Warn("{0} of {1} files are lost", lost, all);

namespace gs {

namespace log {

enum class LogLevel { Debug, Info, Warn, Error, Max };

class LogManager {
public:
    virtual ~LogManager(); // loggers let go of it
    virtual bool IsLogEnabled(const std::string& name, LogLevel level) = 0;
    virtual void Log(LogLevel level, const std::string& name, std::string_view format, std::span<const data::Value> arguments) = 0;
};

// Writes to the manager of the moment, also when it was made before that one. Without a manager every line is dropped.
class Logger {
public:
    explicit Logger(std::string name) : _name(std::move(name)) {}
    const std::string& Name() const { return _name; }
    bool IsLevelEnabled(LogLevel level) const;
    bool IsDebugEnabled() const { return IsLevelEnabled(LogLevel::Debug); }

    template <class... T> void Debug(std::string_view format, const T&... arguments) const { Write(LogLevel::Debug, format, arguments...); }
    template <class... T> void Info(std::string_view format, const T&... arguments) const { Write(LogLevel::Info, format, arguments...); }
    template <class... T> void Warn(std::string_view format, const T&... arguments) const { Write(LogLevel::Warn, format, arguments...); }
    template <class... T> void Error(std::string_view format, const T&... arguments) const { Write(LogLevel::Error, format, arguments...); }

    void Log(LogLevel level, std::string_view format, std::span<const data::Value> arguments) const;

private:
    template <class... T> void Write(LogLevel level, std::string_view format, const T&... arguments) const {
        const data::Value values[] = {data::Value(arguments)..., data::Value()};
        Log(level, format, {values, sizeof...(arguments)});
    }
    std::string _name;
};
}

class LoggerFactory {
public:
    static log::Logger GetLogger(std::string_view name) { return log::Logger(std::string(name)); }
    template <class T> static log::Logger GetLogger() { return GetLogger(data::TypeOf<T>.FullName); }
    static void SetManager(log::LogManager* manager); // null: back to dropping every line
};
}
