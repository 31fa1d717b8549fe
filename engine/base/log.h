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
    // the trace is empty when it is switched off for the kind
    std::string_view text, trace;
    // what the line is about, if that was said
    Ref<SceneObject> context = {};
};

// The process's log. Every line goes to the output and to all listeners; what a listener logs reaches the output only.
// Lines may come from any thread; listeners hear them there and then on the main thread, else in the next frame.
class LogBook {
public:
    void Info(std::string_view text) { Write(LogKind::Info, text); }
    void Warning(std::string_view text) { Write(LogKind::Warning, text); }
    void Error(std::string_view text) { Write(LogKind::Error, text); }
    // inside a catch block: logs what is being handled
    void Exception(std::string_view where);
    void Write(LogKind kind, std::string_view text, Ref<SceneObject> context = {});

    // call traces: off at first
    void SetTrace(LogKind kind, bool on) { _trace[int(kind)] = on; }
    // tests that expect errors switch the output off
    void SetOutput(bool on) { _output = on; }

    Handlers<const LogLine&> Listeners;

private:
    void Tell(const LogLine& line);
    std::atomic<bool> _trace[4] = {}, _output = true;
    bool _listening = false;
};
inline constinit Global<LogBook> Log;

// Runs a callback of the game's: a failure ends it, is logged, and nothing else.
template <class F> void Guard(const char* what, F&& function) {
    try {
        function();
    } catch (...) {
        Log->Exception(what);
    }
}
}
