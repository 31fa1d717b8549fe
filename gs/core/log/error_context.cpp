/*
 * Keeps a stack of frames with a current step for each, and adds both to the error lines that
 * Report writes. PushFrame puts an empty step beside the new frame, SetStep replaces the topmost
 * step, and Pop takes one from each stack.
 */
#include "gs/core/log/error_context.h"
#include "gs/core/util/utils.h"
#include "gs/data/errors.h"

namespace gs::log {

std::string ErrorContext::TextOf(std::string_view message, std::initializer_list<data::Value> arguments) {
    return util::Utils::SafeFormat(message, {arguments.begin(), arguments.size()});
}

void ErrorContext::PushFrame(std::string text) {
    _logger.Debug("push() sz={0} frame={1}", _frames.size(), text);
    _frames.push_back(std::move(text));
    _steps.emplace_back();
}

void ErrorContext::SetStep(std::string text) {
    // A step set without a frame gets a place of its own, so _steps can be longer than _frames.
    if (_steps.empty()) _steps.emplace_back();
    _steps.back() = std::move(text);
    _logger.Debug("step() step={0}", _steps.back());
}

void ErrorContext::Pop() {
    _logger.Debug("pop() sz={0}", _frames.size());
    // Comes before the check of the frames, so that a step without a frame is removed too.
    if (!_steps.empty()) _steps.pop_back();
    if (_frames.empty()) return _logger.Error("pop() frames={0}", Frames());
    _frames.pop_back();
}

void ErrorContext::Report(std::string_view message, const std::exception_ptr& error) const {
    if (_steps.empty()) return _logger.Error("report() msg={0} err={1}", message, "no frame for " + FormatError(error));
    _logger.Error("{0},step={1},ctx={2},err={3},info={4}", message, _steps.back(), Frames(), FormatError(error),
                  GenerateAdditionalInfo());
}

std::string ErrorContext::Frames() const {
    std::string joined;
    // The innermost frame comes first: pushing "a" and then "b" gives "b;a".
    for (auto frame = _frames.rbegin(); frame != _frames.rend(); ++frame)
        joined.append(joined.empty() ? "" : ";").append(*frame);
    return joined;
}

// The last place is for a call trace, which errors here don't have.
std::string ErrorContext::FormatError(const std::exception_ptr& error) {
    return error ? "err(" + std::string(TypeName(error)) + "," + MessageOf(error) + ",)" : "null";
}

std::string ErrorContext::GenerateAdditionalInfo() const {
    // The callback may be unset or throw. Report still writes its line, with "n/a" or the
    // callback's error in this place.
    try {
        return _additionalInfo ? _additionalInfo() : "n/a";
    } catch (...) {
        return FormatError(std::current_exception());
    }
}
}
