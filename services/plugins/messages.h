#pragma once
#include "engine/base/enum.h"
#include <cstdint>
#include <string>

namespace engine {
class Fields;
}

// What the phone's plugins write to the game, each as a JSON text. The names of the fields are theirs.

struct PluginMessage {
    std::string Message;

    // The JSON text of what the message carries. Empty for none.
    std::string Data;
    void Describe(engine::Fields& fields);
};

// Answers whoever has registered for the id.
struct PluginCallback : PluginMessage {
    std::int64_t CallbackId = 0;
    void Describe(engine::Fields& fields);
};

struct PluginEvent : PluginMessage {
    std::string Event;
    void Describe(engine::Fields& fields);
};

// As the phone's own log counts them.
struct LogSeverity {
    enum : int { VERBOSE = 2, DEBUG, INFO, WARNING, ERROR, ASSERT };
};

struct PluginLog : PluginMessage {
    int Severity = 0;
    std::string Exception, StackTrace;
    void Describe(engine::Fields& fields);
};
