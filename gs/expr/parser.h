#pragma once
#include "gs/core/di/service.h"
#include "gs/expr/program.h"

namespace gs::expr {

// Turns the text of an expression into a program for the Engine.
class Parser {
public:
    virtual ~Parser() = default;

    // What can't be compiled is an ExpressionError.
    virtual Program parse(std::string_view expression) = 0;
};
inline const di::Register<Parser> parserInterface("gs.expr.Parser");
}
