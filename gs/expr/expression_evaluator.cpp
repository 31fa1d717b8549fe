/*
 * Keeps one program in an Engine and runs it against the data of each call. A text goes through
 * EngineParser first, a finished program straight into the engine. The constructors without a
 * clock pass deviceTime on to those with one. evaluateBoolean builds on evaluate, so a failed
 * evaluation, being null, is false there.
 */
#include "gs/expr/expression_evaluator.h"
#include "gs/core/system/default_time_service.h"
#include "gs/expr/engine_parser.h"

namespace gs::expr {
namespace {
const system::DefaultTimeService deviceTime;
}

ExpressionEvaluator::ExpressionEvaluator(Program program) : ExpressionEvaluator(deviceTime, std::move(program)) {}
ExpressionEvaluator::ExpressionEvaluator(std::string_view expression) : ExpressionEvaluator(deviceTime, expression) {}

ExpressionEvaluator::ExpressionEvaluator(const system::TimeService& timeService, Program program)
    : _engine(timeService) {
    _engine.load(std::move(program));
}

ExpressionEvaluator::ExpressionEvaluator(const system::TimeService& timeService, std::string_view expression)
    : _engine(timeService) {
    // If parsing throws, load is not reached: the object exists, but its engine has no program.
    try {
        _engine.load(EngineParser().parse(expression));
    } catch (...) {
        _logger.Warn("Error during eval", std::current_exception());
    }
}

data::Value ExpressionEvaluator::evaluate(const data::Dictionary& globalData, const data::Dictionary& localData,
                                          bool strict) {
    try {
        return _engine.evaluate(globalData, localData, strict);
    } catch (...) {
        _logger.Warn("Error during eval", std::current_exception());
        return {};
    }
}

bool ExpressionEvaluator::evaluateBoolean(const data::Dictionary& globalData, const data::Dictionary& localData,
                                          bool strict) {
    data::Value result = evaluate(globalData, localData, strict);
    if (result.IsNull() || result.Is<bool>() || IsNumber(result)) return IsTrue(result);
    // Lists, maps and all other objects are true, even when empty.
    if (!result.IsText()) return true;
    constexpr std::string_view falseTexts[] = {"false", "False", "0", "no", "No", "undefined"};
    // The comparison is exact, so "NO" is true here, though IsTrue takes it as false.
    return std::find(std::begin(falseTexts), std::end(falseTexts), result.Text()) == std::end(falseTexts);
}
}
