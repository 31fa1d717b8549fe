#pragma once
#include "gs/data/value.h"
#include <string>

namespace gs::eval {

class Evaluator {
public:
    virtual ~Evaluator() = default;
    virtual bool evaluateBoolean() = 0;
};

// Decides whether a condition holds for a data tree, in the older of the SDK's two languages. Offers use it; all else
// is written in that of gs/expr. What the language can say stands in expression_parser.h.
//     DefaultEvaluator("promosSeen.total.news + 0 < 3 && state.coins >= 100", data).evaluateBoolean()
class DefaultEvaluator : public Evaluator {
public:
    DefaultEvaluator(std::string condition, data::Dictionary data)
        : _condition(std::move(condition)), _data(std::move(data)) {}

    // A failure is logged, and then the condition doesn't hold. The tree is never changed.
    bool evaluateBoolean() override;

    // The text that the last evaluation ended in.
    const std::string& expression() const { return _expression; }

private:
    const std::string _condition;
    const data::Dictionary _data;
    std::string _expression = _condition;
};
}
