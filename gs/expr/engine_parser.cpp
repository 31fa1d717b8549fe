#include "gs/expr/engine_parser.h"
#include "gs/expr/expression_error.h"
#include "gs/expr/lexer.h"
#include <istream>
#include <iterator>
#include <map>

namespace gs::expr {
namespace {
const di::Register<EngineParser> registered("gs.expr.EngineParser");

// The names or constants of a program, numbered in the order in which they first came.
class Table {
public:
    std::int32_t IndexOf(const std::string& entry) {
        auto [found, isNew] = _indices.emplace(entry, std::int32_t(_entries.size()));
        if (isNew) _entries.push_back(found->first);
        return found->second;
    }
    const std::vector<std::string_view>& Entries() const { return _entries; }

private:
    std::map<std::string, std::int32_t> _indices;

    // They refer to the keys above, which stay in place.
    std::vector<std::string_view> _entries;
};

// Each function compiles one rule of the grammar, from the lowest precedence to the highest.
class Compiler {
public:
    explicit Compiler(std::string_view text) : _lexer(text) {}

    Program Compile() {
        AppendBytes(_code, Program::Version);
        std::size_t tables = _code.size();
        Write(0);
        Next();
        For();
        if (_token.Type == "error") FailWithToken();
        if (_token.Type != "end") throw ExpressionError("token=" + std::string(_token.Type));
        Write(Op::END);
        PointHere(tables, 0);
        WriteTables();
        return {std::move(_code)};
    }

private:
    // Counts how deep the rules call each other.
    class Level {
    public:
        explicit Level(int& depth) : _depth(depth) {
            if (_depth >= EngineParser::MaxDepth) throw ExpressionError("Nested too deeply");
            _depth++;
        }
        ~Level() { _depth--; }

    private:
        int& _depth;
    };

    using Rule = void (Compiler::*)();
    struct Operator {
        std::string_view type;
        Op op;
    };

    void For() {
        Level level(_depth);
        if (!Accept("for")) return If();
        Expect("identifier");
        std::string name(_accepted.Value.Text());
        Expect("identifier");
        if (_accepted.Value.Text() != "in") throw ExpressionError("Unexpected {0} (expected 'in')", _token.Type);
        If();
        Expect(":");
        Write(Op::ITER, _names.IndexOf(name));
        std::size_t end = Jump();
        If();
        Write(Op::END);
        PointHere(end);
    }

    void If() {
        Or();
        if (!Accept("?")) return;
        Write(Op::COND);
        std::size_t otherwise = Jump();
        Or();
        Expect(":");
        Write(Op::JUMP);
        std::size_t end = Jump();
        PointHere(otherwise);
        For();
        PointHere(end);
    }

    void Or() { Chain(&Compiler::And, {{"||", Op::LOGOR}}); }
    void And() { Chain(&Compiler::Not, {{"&&", Op::LOGAND}}); }
    void Not() {
        if (!Accept("!")) return Equality();
        Level level(_depth);
        Not();
        Write(Op::LOGNOT);
    }
    void Equality() { Chain(&Compiler::Comparison, {{"==", Op::EQ}, {"!=", Op::NE}}); }
    void Comparison() { Chain(&Compiler::Sum, {{">", Op::GT}, {">=", Op::GTEQ}, {"<", Op::LT}, {"<=", Op::LTEQ}}); }
    void Sum() { Chain(&Compiler::Product, {{"+", Op::ADD}, {"-", Op::SUB}}); }
    void Product() { Chain(&Compiler::Sign, {{"*", Op::MUL}, {"/", Op::DIV}, {"%", Op::MOD}}); }

    // Operands with operators between them, which group to the left.
    void Chain(Rule operand, std::initializer_list<Operator> operators) {
        (this->*operand)();
        for (;;) {
            auto taken = std::find_if(operators.begin(), operators.end(),
                                      [&](const Operator& each) { return each.type == _token.Type; });
            if (taken == operators.end()) return;
            Next();
            (this->*operand)();
            Write(taken->op);
        }
    }

    void Sign() {
        if (!Accept("+") && !Accept("-") && !Accept("~")) return Power();
        Level level(_depth);
        std::string_view sign = _accepted.Type;
        Sign();
        if (sign == "-") Write(Op::NEG);
        if (sign == "~") Write(Op::NOT);
    }

    void Power() {
        Primary();
        Trailers();
        if (!Accept("**")) return;
        Level level(_depth);
        Sign();
        Write(Op::POW);
    }

    // A missing operand compiles to nothing.
    void Primary() {
        if (Accept("(")) {
            For();
            Expect(")");
        } else if (Accept("keyword") || Accept("integer") || Accept("float") || Accept("string")) {
            Push(_accepted.Value);
        } else if (Accept("identifier")) {
            Named();
        } else if (Accept("::")) {
            Expect("identifier");
            Write(Op::GREF, NameOfAccepted());
        }
    }

    void Named() {
        std::string name(_accepted.Value.Text());
        if (!Accept("(")) return Write(Op::VREF, _names.IndexOf(name));
        std::int32_t arguments = 0;
        if (!Accept(")")) {
            if (name == "defined") return Defined();
            do {
                For();
                arguments++;
            } while (Accept(","));
            Expect(")");
        }
        Write(Op::FUNC, _names.IndexOf(name));
        Write(arguments);
    }

    // Reads the path strictly, and catches the failure if something on it is missing.
    void Defined() {
        Write(Op::STRICT);
        Write(Op::TRY);
        std::size_t missing = Jump();
        Expect("identifier");
        Write(Op::VREF, NameOfAccepted());
        Trailers();
        Expect(")");
        Write(Op::POP);
        Push(true);
        Write(Op::JUMP);
        std::size_t end = Jump();
        PointHere(missing);
        Write(Op::CATCH, -1);
        Write(0);
        Push(false);
        PointHere(end);
        Write(Op::ENDTRY);
        Write(Op::NONSTRICT);
    }

    void Trailers() {
        for (;;) {
            if (Accept("[")) {
                For();
                Expect("]");
                Write(Op::EREF);
            } else if (Accept(".")) {
                Expect("identifier");
                Write(Op::PREF, NameOfAccepted());
            } else {
                return;
            }
        }
    }

    void Next() { _token = _lexer.Next(); }
    bool Accept(std::string_view type) {
        if (_token.Type != type) return false;
        _accepted = std::move(_token);
        Next();
        return true;
    }
    void Expect(std::string_view type) {
        if (Accept(type)) return;
        if (_token.Type == "error") FailWithToken();
        throw ExpressionError("Unexpected {0} (expected {1})", _token.Type, type);
    }
    [[noreturn]] void FailWithToken() { throw ExpressionError(std::string(_token.Value.Text())); }

    void Write(Op op) { _code += char(op); }
    void Write(std::int32_t operand) { AppendBytes(_code, operand); }
    void Write(Op op, std::int32_t operand) {
        Write(op);
        Write(operand);
    }
    void Push(const data::Value& constant) { Write(Op::PUSH, _constants.IndexOf(EncodeConstant(constant))); }
    std::int32_t NameOfAccepted() { return _names.IndexOf(std::string(_accepted.Value.Text())); }

    // Leaves room for the length of a jump, which PointHere fills in.
    std::size_t Jump() {
        Write(0);
        return _code.size() - 4;
    }
    void PointHere(std::size_t place) { PointHere(place, place + 4); }
    void PointHere(std::size_t place, std::size_t from) {
        std::string length;
        AppendBytes(length, std::int32_t(_code.size() - from));
        _code.replace(place, 4, length);
    }

    void WriteTables() {
        Write(std::int32_t(_names.Entries().size()));
        for (auto name : _names.Entries()) AppendText(_code, name);
        Write(std::int32_t(_constants.Entries().size()));
        if (!_constants.Entries().empty()) AppendConstants(_code, _constants.Entries());
    }

    Lexer _lexer;
    Token _token, _accepted;
    std::string _code;
    Table _names, _constants;
    int _depth = 0;
};
}

Program EngineParser::parse(std::string_view expression) {
    std::string text = addWhitespace(expression);
    return Compiler(text).Compile();
}

Program EngineParser::parse(std::istream& input) {
    std::string text(std::istreambuf_iterator<char>(input), {});
    constexpr std::string_view mark = "\xEF\xBB\xBF";
    return Compiler(std::string_view(text).substr(text.starts_with(mark) ? mark.size() : 0)).Compile();
}
}
