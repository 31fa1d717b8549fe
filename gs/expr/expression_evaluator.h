#pragma once
#include "gs/data/log.h"
#include "gs/expr/engine.h"

namespace gs::expr {

// Evaluates one expression, any number of times. Failures are logged and answer null.
//     ExpressionEvaluator("coins >= 5 && len(animals) > 1").evaluateBoolean(state, nullptr, false)
class ExpressionEvaluator {
public:
    // Without a clock, the device's own one serves. A program that can't be loaded is an ExpressionError, a text that
    // can't be compiled is logged.
    explicit ExpressionEvaluator(Program program);
    explicit ExpressionEvaluator(std::string_view expression);
    ExpressionEvaluator(const system::TimeService& timeService, Program program);
    ExpressionEvaluator(const system::TimeService& timeService, std::string_view expression);

    // See Engine::evaluate.
    data::Value evaluate(const data::Dictionary& globalData, const data::Dictionary& localData, bool strict);

    // The texts "false", "False", "0", "no", "No" and "undefined" are false, all others true. Within an expression
    // other texts are false.
    bool evaluateBoolean(const data::Dictionary& globalData, const data::Dictionary& localData, bool strict);

private:
    log::Logger _logger = LoggerFactory::GetLogger("gs.expr.ExpressionEvaluator");
    Engine _engine;
};
}
