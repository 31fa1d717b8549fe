#include "engine/base/log.h"
#include "engine/base/work.h"
#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <exception>
#include <execinfo.h>
#include <memory>

namespace engine {

namespace {
std::string Readable(std::string_view frame) { // "program(_ZN3Hud4OpenEv+0x1f) [0x55...]"
    auto open = frame.find('('), plus = frame.find('+', open);
    if (plus == frame.npos) return std::string(frame);
    std::string name(frame.substr(open + 1, plus - open - 1));
    int failed = 0;
    std::unique_ptr<char, decltype(&std::free)> plain(abi::__cxa_demangle(name.c_str(), nullptr, nullptr, &failed), &std::free);
    return plain ? plain.get() : name.empty() ? std::string(frame) : name;
}

std::string CallTrace() {
    void* frames[64];
    int count = backtrace(frames, 64);
    std::unique_ptr<char*, decltype(&std::free)> names(backtrace_symbols(frames, count), &std::free);
    std::string trace;
    for (int i = 2; names && i < count; i++) trace += "    " + Readable(names.get()[i]) + "\n"; // without the log's own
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

void LogBook::Write(LogKind kind, std::string_view text) {
    std::string trace = _trace[int(kind)] ? CallTrace() : std::string();
    if (_output) {
        constexpr const char* names[] = {"", "Warning: ", "Error: ", "Exception: "};
        std::string line = names[int(kind)] + std::string(text) + "\n" + trace;
        std::fwrite(line.data(), 1, line.size(), stderr); // in one piece, so that lines of several threads don't mix
    }
    if (OnMainThread()) return Tell({kind, text, trace});
    struct Kept {
        LogKind kind;
        std::string text, trace;
    };
    Post(Nobody, [kept = std::make_unique<Kept>(kind, std::string(text), std::move(trace))] { Log->Tell({kept->kind, kept->text, kept->trace}); });
}

void LogBook::Tell(const LogLine& line) {
    if (_listening) return;
    _listening = true;
    Listeners.Invoke(line);
    _listening = false;
}
}
