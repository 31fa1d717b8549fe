#pragma once
#include "gs/core/system/time_service.h"
#include "gs/expr/expression_error.h"
#include "gs/expr/program.h"
#include <optional>

namespace gs::expr {

// Runs a compiled expression: a machine with a stack of values. Programs come from the server, so whatever their bytes
// are, they end soon, in a value or in an error. Jumps lead forwards only, and the work of one evaluation is limited.
class Engine {
public:
    static constexpr std::int32_t Version = Program::Version;

    // Instructions, elements of loops and characters of joined texts together. Longer work counts as several instructions:
    // reading a text, and going on after an error.
    static constexpr int MaxWork = 1'000'000;
    static constexpr int CharactersPerInstruction = 16, InstructionsPerError = 100;

    // How deep loops may be nested.
    static constexpr int MaxDepth = 200;

    // The clock must outlive the engine.
    explicit Engine(const system::TimeService& timeService) : _timeService(timeService) {}

    // Another version, or tables that can't be read, are an ExpressionError.
    void load(Program program);

    // Names are looked up in the local data, then in the global. Both may be none. A loop keeps its variable in the
    // local data while it runs. In strict mode whatever is missing is an error, otherwise it is null.
    data::Value evaluate(const data::Dictionary& globalData, const data::Dictionary& localData, bool strict);

private:
    struct Builtin {
        std::string_view name;
        void (Engine::*run)(const Builtin& self, int arguments);
    };

    // Where the program goes on when something fails.
    struct TryRegion {
        std::size_t handler;
        std::size_t stackSize;
    };

    // engine.cpp: the loop and what moves in it
    void RunAt(std::size_t position);
    bool Step();
    bool EnterHandler();
    void Spend(std::size_t work);
    void SpendOnName(const std::string& name) { Spend(name.size() / CharactersPerInstruction); }
    void SpendOnReading(const data::Value& value) {
        if (value.IsText()) Spend(value.Text().size() / CharactersPerInstruction);
    }
    std::size_t Target();
    void Loop();
    const std::string& Name();
    const data::Value& Constant();
    void Push(data::Value value);
    data::Value Pop();

    // Pushes null, or fails in strict mode.
    template <class... T> void PushMissing(std::string_view message, const T&... arguments) {
        if (_strictLevel <= 0) return Push({});
        (SpendOnReading(arguments), ...);
        throw ExpressionError(message, arguments...);
    }

    // operations.cpp
    void Calculate(Op op);
    void Add();
    void Negate();
    void Variable(const std::string& name, bool globalOnly);
    void Property(const std::string& name);
    void Element();

    // builtins.cpp
    void Call(const std::string& name, int arguments);

    // Takes arguments that are too many off the stack. If there are too few, it pushes the result and answers false.
    bool CheckArguments(std::string_view name, int arguments, int required, const data::Value& otherwise);

    // Pops a list, a map or a single number. If it is none of them, null is pushed already.
    std::optional<std::vector<data::Value>> PopElements(std::string_view name, int arguments);

    void Length(const Builtin& self, int arguments);
    void Fold(const Builtin& self, int arguments);
    void FoldTruth(const Builtin& self, int arguments);
    void TellTime(const Builtin& self, int arguments);
    void PlaceInPeriod(const Builtin& self, int arguments);
    void Defined(const Builtin& self, int arguments);
    static const Builtin builtins[];

    const system::TimeService& _timeService;
    Program _program;
    std::vector<std::string> _names;
    std::vector<data::Value> _constants;

    // The evaluation under way.
    data::Dictionary _global, _local;
    ProgramReader _code;
    std::vector<data::Value> _stack;
    std::vector<TryRegion> _tryRegions;

    // The regions of the loops around the present one come first.
    std::size_t _outerRegions = 0;

    int _strictLevel = 0;
    int _depth = 0;
    std::size_t _work = 0;
};

// Whether it is a number of the kinds that expressions calculate with. Others are only compared and shown.
bool IsNumber(const data::Value& value);

// Whether a value counts as true within an expression.
bool IsTrue(const data::Value& value);

bool AreEqual(const data::Value& a, const data::Value& b);
}
