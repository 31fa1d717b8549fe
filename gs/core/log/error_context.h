#pragma once
#include "gs/data/log.h"
#include <functional>
#include <vector>

namespace gs::log {

// What was being done when something failed, as one line of the log:
//     _context.Push("writing {0}", file);
//     _context.Step("rename");
//     _context.Report("no file", error);
//     _context.Pop();
class ErrorContext {
public:
    explicit ErrorContext(const Logger& logger, std::function<std::string()> additionalInfo = {})
        : _logger(logger), _additionalInfo(std::move(additionalInfo)) {}

    template <class... T> void Push(std::string_view message, const T&... arguments) {
        PushFrame(TextOf(message, {data::Value(arguments)...}));
    }
    template <class... T> void Step(std::string_view message, const T&... arguments) {
        SetStep(TextOf(message, {data::Value(arguments)...}));
    }

    // Without a frame this logs an error.
    void Pop();

    // Logs the failure at error level.
    void Report(std::string_view message, const std::exception_ptr& error) const;

    static std::string FormatError(const std::exception_ptr& error);
    std::string GenerateAdditionalInfo() const;

private:
    static std::string TextOf(std::string_view message, std::initializer_list<data::Value> arguments);
    void PushFrame(std::string text);
    void SetStep(std::string text);

    // All frames as one text, the innermost first.
    std::string Frames() const;

    Logger _logger;
    std::function<std::string()> _additionalInfo;

    // Each frame has a step, which is empty at first.
    std::vector<std::string> _frames, _steps;
};
}
