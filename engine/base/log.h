#pragma once
#include "engine/base/global.h"
#include "engine/base/handlers.h"
#include <string>
#include <string_view>

namespace engine {

class SceneObject;

enum class LogKind { Info, Warning, Error, Exception };

struct LogLine {
    LogKind kind;

    // The trace is empty while traces are off for this kind.
    std::string_view text, trace;

    // The object that the line is about, if it is about one.
    Ref<SceneObject> context = {};
};

// The process's log. Every line goes to the output and to all listeners; what a listener logs reaches the output only.
// Lines may come from any thread; listeners hear them there and then on the main thread, else in the next frame.
class LogBook {
public:
    void Info(std::string_view text) { Write(LogKind::Info, text); }
    void Warning(std::string_view text) { Write(LogKind::Warning, text); }
    void Error(std::string_view text) { Write(LogKind::Error, text); }

    // Called in a catch block: logs the exception that is being handled.
    void Exception(std::string_view where);

    void Write(LogKind kind, std::string_view text, Ref<SceneObject> context = {});

    // Adds call traces to lines of a kind. They are off at first.
    void SetTrace(LogKind kind, bool on) { _trace[int(kind)] = on; }

    // Tests that expect errors switch the output off.
    void SetOutput(bool on) { _output = on; }

    Handlers<const LogLine&> Listeners;

private:
    void Tell(const LogLine& line);

    // One flag for each kind.
    std::atomic<bool> _trace[4] = {};
    std::atomic<bool> _output = true;
    bool _listening = false;
};
inline constinit Global<LogBook> Log;

// Runs a callback of the game's. What it throws is logged and goes no further.
template <class F> void Guard(const char* what, F&& function) {
    try {
        function();
    } catch (...) {
        Log->Exception(what);
    }
}
}
