#include "engine/base/log.h"
#include "engine/base/work.h"
#include <backtrace.h>
#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <exception>
#include <memory>

namespace engine {

namespace {
// A function's name as it stands in the source.
std::string Readable(const char* function) {
    int failed = 0;
    char* name = abi::__cxa_demangle(function, nullptr, nullptr, &failed);
    std::unique_ptr<char, decltype(&std::free)> plain(name, &std::free);
    return plain ? plain.get() : function;
}

// The callers, each on a line such as "Hud::Open(int) hud.cpp:31". Those without a known source are left out.
std::string CallTrace() {
    static backtrace_state* program = backtrace_create_state(nullptr, 1, nullptr, nullptr);
    std::string trace;
    auto add = [](void* trace, std::uintptr_t, const char* file, int line, const char* function) {
        if (!file || !function) return 0;
        std::string_view name = file;
        name.remove_prefix(name.rfind('/') + 1);
        if (name != "log.cpp" && name != "log.h")
            *static_cast<std::string*>(trace) +=
                "    " + Readable(function) + " " + std::string(name) + ":" + std::to_string(line) + "\n";
        return 0;
    };
    auto ignoreError = [](void*, const char*, int) {};
    backtrace_full(program, 1, add, ignoreError, &trace);
    return trace;
}

std::string Describe(std::exception_ptr failure) {
    try {
        std::rethrow_exception(failure);
    } catch (const std::exception& known) {
        return known.what();
    } catch (...) {
        return "a failure of an unknown kind";
    }
}
}

void LogBook::Exception(std::string_view where) {
    auto failure = std::current_exception();
    Write(LogKind::Exception, std::string(where) + ": " + (failure ? Describe(failure) : "no failure"));
}

void LogBook::Write(LogKind kind, std::string_view text, Ref<SceneObject> context) {
    std::string trace = _trace[int(kind)] ? CallTrace() : std::string();
    if (_output) {
        constexpr const char* names[] = {"", "Warning: ", "Error: ", "Exception: "};
        std::string line = names[int(kind)] + std::string(text) + "\n" + trace;
        // It is written in one piece, so that lines of several threads don't mix.
        std::fwrite(line.data(), 1, line.size(), stderr);
    }
    if (OnMainThread()) return Tell({kind, text, trace, context});

    // Listeners live on the main thread. They hear copies of the texts in the next frame.
    struct Kept {
        LogKind kind;
        std::string text, trace;
        Ref<SceneObject> context;
    };
    Post(Nobody, [kept = std::make_unique<Kept>(kind, std::string(text), std::move(trace), context)] {
        Log->Tell({kept->kind, kept->text, kept->trace, kept->context});
    });
}

void LogBook::Tell(const LogLine& line) {
    if (_listening) return;
    _listening = true;
    Listeners.Invoke(line);
    _listening = false;
}
}
