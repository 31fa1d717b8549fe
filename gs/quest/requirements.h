#pragma once
#include "gs/expr/expression_evaluator.h"
#include "gs/expr/parser.h"
#include <memory>
#include <unordered_map>

namespace gs::quest {

// Decides whether a requirement of a quest holds. It is written in one of these forms:
//     {"eval": "basket.apple", "target": 3}         the number is at least the target; without one, at least 1
//     {"eval": "coins > 5 && level > 2"}            it is true
//     {"eval": "installed"}                         there is a state at all
//     {"contains": {"basket": "apple"}}             the state has these things in these places
class Requirements {
public:
    Requirements(const system::TimeService& time, expr::Parser& parser) : _time(time), _parser(parser) {}

    // What expressions read as "session". None at first. It is never stored.
    data::Dictionary SessionStore;

    // Compiles a text, or finds out that it was compiled before. Null for one that can't be compiled, which is logged.
    expr::ExpressionEvaluator* ParseRequirement(const std::string& text);

    // Judges an expression as a requirement. Both trees may be none.
    bool DEBUG_ParseAndEvaluateExpression(const std::string& text, data::Dictionary globalData,
                                          data::Dictionary locals);

protected:
    // The locals get the present time as "ts". What can't be compiled is an ExpressionError.
    bool ParseAndEvalReq(const data::Dictionary& requirement, const data::Dictionary& globalData,
                         const data::Dictionary& locals);
    bool EvalReqs(const data::Dictionary& requirement, expr::ExpressionEvaluator* evaluator,
                  const data::Dictionary& globalData, data::Dictionary locals);

    // Splits the text of "eval" at its comparison, into {"value", "compOp", "compVal"}.
    static data::Dictionary ParseComparator(const data::Dictionary& requirement);

    // The compiled form of a text. What can't be compiled is an ExpressionError.
    expr::ExpressionEvaluator& Compiled(const std::string& text);
    void ForgetCompiled() { _compiled.clear(); }

    std::int64_t Now() const { return _time.EpochMilliseconds(); }

private:
    static bool Contains(const data::Dictionary& things, const data::Dictionary& globalData);

    const system::TimeService& _time;
    expr::Parser& _parser;

    // The checks run at every change in the world, and compiling takes far longer than evaluating.
    std::unordered_map<std::string, std::unique_ptr<expr::ExpressionEvaluator>> _compiled;
};
}
