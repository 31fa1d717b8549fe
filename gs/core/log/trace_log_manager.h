#pragma once
#include "engine/base/clock.h"
#include "gs/core/debug/debug.h"
#include "gs/core/log/log_level_evaluator.h"
#include "gs/core/log/log_manager.h"

namespace gs::log {

// Writes to the engine's log. The debug flag "gsLogging" says which lines: true means all of them, a number those from
// that level on, and {"gs.store": 0, ".default": 3} sets the level for each logger. Without the flag only errors are
// written.
class TraceLogManager : public di::Service, public LogManager {
public:
    explicit TraceLogManager(debug::Debug& debug);
    void Dispose() override { LetGo(); }
    bool IsLogEnabled(const std::string& name, LogLevel level) override {
        return _logLevelEvaluator.IsLogEnabled(name, level);
    }
    void Log(LogLevel level, const std::string& name, std::string_view format,
             std::span<const data::Value> arguments) override;

protected:
    struct Line {
        LogLevel level;
        const std::string& name;
        std::string_view format;
        std::span<const data::Value> arguments;
        std::int64_t time = engine::Time->WallTime();
        std::exception_ptr error = data::Data::FindError(arguments);
    };
    virtual void Emit(const Line& line);

    // The message of the line with its arguments filled in.
    static std::string TextOf(const Line& line);

private:
    void UpdateConfiguration();
    debug::Debug& _debug;
    LogLevelEvaluator _logLevelEvaluator;
};

// Drops every line.
class NullLogManager : public di::Service, public LogManager {
public:
    bool IsLogEnabled(const std::string&, LogLevel) override { return false; }
    void Log(LogLevel, const std::string&, std::string_view, std::span<const data::Value>) override {}
};
}
