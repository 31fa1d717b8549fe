#pragma once
#include "gs/data/value.h"
#include <span>

// The SDK's own log. Each class keeps a logger under its own name. The running SDK sets a manager, which decides where
// the lines go.
//     log::Logger _logger = LoggerFactory::GetLogger("gs.store.FileStore");
//     _logger.Warn("{0} of {1} files are lost", lost, all);
// Use all of it on the main thread only.

namespace gs {

class LoggerFactory;

namespace log {

enum class LogLevel { Debug, Info, Warn, Error, Max };

class LogManager {
public:
    virtual ~LogManager() { LetGo(); }
    virtual bool IsLogEnabled(const std::string& name, LogLevel level) = 0;
    virtual void Log(LogLevel level, const std::string& name, std::string_view format,
                     std::span<const data::Value> arguments) = 0;

protected:
    // From now on no logger writes here. Each one finds the next manager.
    void LetGo();

private:
    friend class gs::LoggerFactory;
    friend class Logger;

    // The manager that was set before this one. It serves again when this one has gone.
    LogManager* _older = nullptr;
};

// A logger takes the manager that was set last when it writes its first line, and stays with it. As long as there is no
// manager, the fallback serves.
class Logger {
public:
    explicit Logger(std::string name) : _name(std::move(name)) {}
    const std::string& Name() const { return _name; }
    bool IsLevelEnabled(LogLevel level) const;
    bool IsDebugEnabled() const { return IsLevelEnabled(LogLevel::Debug); }

    template <class... T> void Debug(std::string_view format, const T&... arguments) const {
        Write(LogLevel::Debug, format, arguments...);
    }
    template <class... T> void Info(std::string_view format, const T&... arguments) const {
        Write(LogLevel::Info, format, arguments...);
    }
    template <class... T> void Warn(std::string_view format, const T&... arguments) const {
        Write(LogLevel::Warn, format, arguments...);
    }
    template <class... T> void Error(std::string_view format, const T&... arguments) const {
        Write(LogLevel::Error, format, arguments...);
    }

    // Without arguments the format is written as it stands, whatever it contains.
    void Log(LogLevel level, std::string_view format, std::span<const data::Value> arguments) const;

private:
    // Where the lines go now. Null means that they are dropped.
    LogManager* Manager() const;

    template <class... T> void Write(LogLevel level, std::string_view format, const T&... arguments) const {
        // A line that nobody wants must not cost the conversion of its arguments.
        if (!IsLevelEnabled(level)) return;
        const data::Value values[] = {data::Value(arguments)..., data::Value()};
        Log(level, format, {values, sizeof...(arguments)});
    }
    std::string _name;

    // Only compared with the managers that are set, never followed, because it may be gone.
    mutable LogManager* _manager = nullptr;
};
}

class LoggerFactory {
public:
    static log::Logger GetLogger(std::string_view name) { return log::Logger(std::string(name)); }
    template <class T> static log::Logger GetLogger() { return GetLogger(data::TypeOf<T>.FullName); }

    // Gives a manager to the loggers that have none yet. Null takes the managers away from all loggers.
    static void SetManager(log::LogManager* manager);

    // Serves the loggers that find no manager. The layer above sets it when the program loads.
    static bool SetFallback(log::LogManager& (*fallback)()) noexcept;
};
}
