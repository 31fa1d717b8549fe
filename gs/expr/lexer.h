#pragma once
#include "gs/data/value.h"
#include <string>
#include <string_view>

namespace gs::expr {

// A word of an expression.
struct Token {
    // One of "end", "error", "integer", "float", "string", "keyword", "identifier" and "for", or the operator itself.
    std::string_view Type;

    // What was read: the number, the text, the keyword's value, the identifier's name or the error.
    data::Value Value;
};

// Reads an expression's text word by word. The text must outlive it.
class Lexer {
public:
    explicit Lexer(std::string_view text) : _text(text) {}
    Token Next();

    // Where the last word ends.
    std::size_t Position() const { return _position; }

private:
    char At(std::size_t position) const { return position < _text.size() ? _text[position] : '\0'; }
    bool StartsNumber() const;
    std::string_view Operator() const;
    Token Number();
    Token HexNumber(std::size_t start);
    Token String();
    char32_t Escape();
    Token Word();

    std::string_view _text;
    std::size_t _position = 0;
};

// Puts spaces around all operators, because a sign directly before a digit belongs to the number: a-1 becomes a - 1.
// The spaces also come into quoted texts. A text with a number such as 1e-5 stays as it is.
std::string addWhitespace(std::string_view expression);
}
