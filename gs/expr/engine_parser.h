#pragma once
#include "gs/expr/parser.h"
#include <iosfwd>

namespace gs::expr {

// The compiler of the expressions that the server sends: conditions of quests, scores, links. The language has numbers,
// texts, lists and maps, the usual operators, "a ? b : c", and a few things of its own:
//     coins / 2 + ::bonus              a name is looked up in the local, then in the global data; ::name only there
//     state.items[0].count             what is missing is null
//     defined(state.items)             whether it is there
//     sum(for x in items : x.count)    a loop makes a list
// It compiles both sides of && and ||. A missing operand or an unknown function shows only when the program runs.
class EngineParser : public di::Service, public Parser {
public:
    // How deep brackets, signs and all else may be nested.
    static constexpr int MaxDepth = 200;

    Program parse(std::string_view expression) override;

    // Compiles UTF-8 text as it stands, without the spaces that the other form puts around operators.
    Program parse(std::istream& input);
};
}
