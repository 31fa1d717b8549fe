#include "gs/clients/definitions.h"
#include "gs/data/data.h"
#include "gs/expr/expression_evaluator.h"
#include "gs/expr/parser.h"

namespace gs {

void Definitions::Refresh(const data::Dictionary& all, std::int64_t now) {
    All = all;
    ConfigChanged = false;
    LastRefresh = now;
}

// After the device's clock was set back, the last refresh lies in the future. Nobody knows how old it is.
bool Definitions::AreFresh(std::int64_t now) const {
    return All && !ConfigChanged && now - MIN_MILLIS_BETWEEN_CONFIG_REFRESH < LastRefresh && LastRefresh <= now;
}

std::optional<std::string> Definitions::ClientExpr(std::string_view id) const {
    const data::Value* found = All ? All.Find(id) : nullptr;
    data::Dictionary definition = found ? found->AsDictionary() : nullptr;
    const data::Value* text = definition ? definition.Find("clientExpr") : nullptr;
    return text && text->IsText() ? std::optional<std::string>(text->Text()) : std::nullopt;
}

std::optional<std::int64_t> ClientScore(expr::Parser& parser, const system::TimeService& time,
                                        std::string_view expression, const data::Dictionary& userState) {
    // The evaluator logs what goes wrong while it works, and answers null.
    data::Value score = expr::ExpressionEvaluator(time, parser.parse(expression)).evaluate(userState, nullptr, false);
    if (score.IsNull()) return std::nullopt;
    return data::Convert(score, data::TypeOf<std::int64_t>).As<std::int64_t>();
}
}
