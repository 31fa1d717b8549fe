/*
 * Judges requirements against the tree of the state, either through an expression or by looking
 * for named things in it. ParseAndEvalReq picks the way, and EvalReqs supplies the time and
 * session and turns the result into yes or no. Evaluators are kept by their text, so a text is
 * compiled once until ForgetCompiled, which also ends the references handed out.
 */
#include "gs/quest/requirements.h"
#include "gs/data/data.h"

namespace gs::quest {

using data::Data;
using data::Value;

expr::ExpressionEvaluator& Requirements::Compiled(const std::string& text) {
    auto& evaluator = _compiled[text];
    // If parsing throws, the entry stays null, so the next call with this text tries again.
    if (!evaluator) evaluator = std::make_unique<expr::ExpressionEvaluator>(_time, _parser.parse(text));
    return *evaluator;
}

expr::ExpressionEvaluator* Requirements::ParseRequirement(const std::string& text) {
    try {
        return &Compiled(text);
    } catch (...) {
        LoggerFactory::GetLogger("gs.quest.DefaultQuestManager")
            .Warn("Error in parsing expression: {0} - {1}", text, std::current_exception());
        return nullptr;
    }
}

bool Requirements::DEBUG_ParseAndEvaluateExpression(const std::string& text, data::Dictionary globalData,
                                                    data::Dictionary locals) {
    if (!globalData) globalData = data::Dictionary::New();
    return EvalReqs(data::Dictionary::New(), text.empty() ? nullptr : &Compiled(text), globalData, std::move(locals));
}

bool Requirements::ParseAndEvalReq(const data::Dictionary& requirement, const data::Dictionary& globalData,
                                   const data::Dictionary& locals) {
    auto eval = Data::GetProperty<std::string>(requirement, "eval");
    // Answered before compiling, so this word is never read as an expression.
    if (eval == "installed") return bool(globalData);
    return EvalReqs(requirement, eval ? &Compiled(*eval) : nullptr, globalData, locals);
}

bool Requirements::EvalReqs(const data::Dictionary& requirement, expr::ExpressionEvaluator* evaluator,
                            const data::Dictionary& globalData, data::Dictionary locals) {
    if (!locals) locals = data::Dictionary::New();
    locals.Set("ts", Now());
    if (!evaluator) return Contains(Data::Opt<data::Dictionary>(requirement, "contains"), globalData);

    if (SessionStore) locals.Set("session", SessionStore);
    Value result = evaluator->evaluate(globalData, locals, false);
    locals.Remove("session");
    if (result.Is<bool>()) return result.As<bool>();
    if (!expr::IsNumber(result)) return false;
    // The same counter has other widths after a restart, so all of them count alike.
    std::int32_t target = 1;
    // A missing target is 1, and so is one that can't be converted. A target of null counts as 0.
    if (const Value* written = requirement.Find("target"))
        if (written->IsNull() || data::TryConvert<std::int32_t>(*written))
            target = data::TryConvert<std::int32_t>(*written).value_or(0);
    // Whole numbers are compared as such, others as fractions: 2.5 doesn't reach a target of 3.
    return result.IsInteger() ? result.Signed() >= target : *data::TryConvert<double>(result) >= target;
}

bool Requirements::Contains(const data::Dictionary& things, const data::Dictionary& globalData) {
    // Asking for nothing doesn't hold, so a requirement with neither "eval" nor "contains" fails.
    if (!things || !things.Count() || !globalData) return false;
    for (auto [place, thing] : things) {
        auto found = Data::Opt<Value>(globalData, place).AsDictionary();
        if (!found || !Data::Has(found, thing.Text())) return false;
    }
    return true;
}

data::Dictionary Requirements::ParseComparator(const data::Dictionary& requirement) {
    auto eval = Data::GetProperty<std::string>(requirement, "eval");
    if (!eval) return nullptr;
    // The longer signs come first, or "coins>=5" would be split at ">" and leave "=5". Spaces
    // around the sign stay in the parts. Without a sign the result is empty, without "eval" it is
    // null.
    for (std::string_view sign : {">=", "<=", "==", ">", "<"})
        if (std::size_t at = eval->find(sign); at != eval->npos)
            return Data::Obj("value", eval->substr(0, at), "compOp", sign, "compVal", eval->substr(at + sign.size()));
    return data::Dictionary::New();
}
}
