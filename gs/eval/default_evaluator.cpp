/*
 * Reduces the condition to a text over a copy of the data, then reads that text as a boolean.
 */
#include "gs/eval/default_evaluator.h"
#include "gs/data/data.h"
#include "gs/eval/expression_parser.h"

namespace gs::eval {

bool DefaultEvaluator::evaluateBoolean() {
    try {
        // If this throws, _expression keeps its previous text.
        _expression = parser::ExpressionParser(_condition, data::Data::Clone(_data)).parse();
        return parser::ExpressionParser::convertToBoolean(_expression);
    } catch (...) {
        LoggerFactory::GetLogger("gs.eval.DefaultEvaluator").Warn("Error during eval", std::current_exception());
        return false;
    }
}
}
