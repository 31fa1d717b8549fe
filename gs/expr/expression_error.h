/*
 * Gives failures of expressions an APIError type of their own, with messages that begin with
 * "Expression error".
 */
#pragma once
#include "gs/data/errors.h"
#include "gs/data/format.h"

namespace gs::expr {

// An expression that can't be compiled or evaluated.
class ExpressionError : public APIError {
public:
    ExpressionError() : APIError("Expression error") {}
    explicit ExpressionError(std::string_view message) : APIError("Expression error: " + std::string(message)) {}
    // Without arguments the constructor above serves, so braces in a finished message are not
    // taken for placeholders.
    template <class... T>
    requires(sizeof...(T) > 0) ExpressionError(std::string_view format, const T&... arguments)
        : ExpressionError(std::string_view(data::Format(format, arguments...))) {}
    std::string_view TypeName() const override { return "ExpressionError"; }
};
}
