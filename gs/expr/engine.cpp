#include "gs/expr/engine.h"

namespace gs::expr {

void Engine::load(Program program) {
    _program = std::move(program);
    ProgramReader reader(_program.Bytes);
    if (auto version = reader.Int32(); version != Version)
        throw ExpressionError("Compiled version {0} not {1}", version, Version);
    reader.MoveTo(std::uint32_t(reader.Int32()));
    _names = reader.Names();
    _constants = reader.Constants();
}

data::Value Engine::evaluate(const data::Dictionary& globalData, const data::Dictionary& localData, bool strict) {
    _global = globalData;
    _local = localData;
    _code = ProgramReader(_program.Bytes);
    _stack.clear();
    _tryRegions.clear();
    _strictLevel = strict;
    _work = 0;
    // The trees aren't held any longer than needed.
    struct End {
        Engine& engine;
        ~End() { engine._global = engine._local = nullptr; }
    } end{*this};
    RunAt(Program::CodeStart);
    data::Value result = Pop();
    if (!_stack.empty()) throw ExpressionError("Too many values!");
    return result;
}

void Engine::RunAt(std::size_t position) {
    if (_depth >= MaxDepth) throw ExpressionError("Nested too deeply");
    // The run around this one goes on as before, however this one ends.
    struct Outer {
        Engine& engine;
        std::size_t position = engine._code.Position(), regions = engine._outerRegions;
        ~Outer() {
            engine._code.MoveTo(position);
            engine._tryRegions.resize(engine._outerRegions);
            engine._outerRegions = regions;
            engine._depth--;
        }
    } outer{*this};
    _depth++;
    _outerRegions = _tryRegions.size();
    _code.MoveTo(position);
    for (bool running = true; running;) {
        try {
            running = Step();
        } catch (...) {
            if (!EnterHandler()) throw;
        }
    }
}

bool Engine::EnterHandler() {
    while (_tryRegions.size() > _outerRegions) {
        TryRegion region = _tryRegions.back();
        if (region.handler >= _code.Position()) {
            Spend(InstructionsPerError);
            if (_stack.size() > region.stackSize) _stack.resize(region.stackSize);
            _code.MoveTo(region.handler);
            return true;
        }
        // The program has passed the handler, so it was the handler that failed.
        _tryRegions.pop_back();
    }
    return false;
}

void Engine::Spend(std::size_t work) {
    _work += work;
    if (_work > MaxWork) throw ExpressionError("The evaluation takes too long");
}

bool Engine::Step() {
    Op op = Op(_code.Byte());
    Spend(1);
    switch (op) {
    case Op::END: return false;
    case Op::NOOP: break;

    case Op::PUSH: Push(Constant()); break;
    case Op::POP: Pop(); break;
    case Op::VREF: Variable(Name(), false); break;
    case Op::GREF: Variable(Name(), true); break;
    case Op::PREF: Property(Name()); break;
    case Op::EREF: Element(); break;

    case Op::ADD: Add(); break;
    case Op::SUB:
    case Op::MUL:
    case Op::DIV:
    case Op::MOD:
    case Op::POW:
    case Op::GT:
    case Op::GTEQ:
    case Op::LT:
    case Op::LTEQ: Calculate(op); break;
    case Op::NEG: Negate(); break;
    case Op::EQ:
    case Op::NE: {
        data::Value b = Pop(), a = Pop();
        SpendOnReading(a);
        Push(AreEqual(a, b) == (op == Op::EQ));
        break;
    }
    case Op::LOGAND: {
        bool b = IsTrue(Pop()), a = IsTrue(Pop());
        Push(a && b);
        break;
    }
    case Op::LOGOR: {
        bool b = IsTrue(Pop()), a = IsTrue(Pop());
        Push(a || b);
        break;
    }
    case Op::LOGNOT: Push(!IsTrue(Pop())); break;

    case Op::JUMP: _code.MoveTo(Target()); break;
    case Op::COND: {
        std::size_t otherwise = Target();
        if (!IsTrue(Pop())) _code.MoveTo(otherwise);
        break;
    }
    case Op::ITER: Loop(); break;
    case Op::FUNC: {
        const std::string& name = Name();
        Call(name, _code.Int32());
        break;
    }

    case Op::TRY: _tryRegions.push_back({Target(), _stack.size()}); break;
    case Op::ENDTRY:
        if (_tryRegions.size() == _outerRegions) throw ExpressionError("Try-catch stack underflow");
        _tryRegions.pop_back();
        break;
    case Op::CATCH: {
        std::int32_t type = _code.Int32(), offset = _code.Int32();
        if (type != -1)
            throw ExpressionError("Catch for specific types not implemented yet. index:{0} offset: {1}", type, offset);
        break;
    }
    case Op::STRICT: _strictLevel++; break;
    case Op::NONSTRICT: _strictLevel--; break;

    // The language has no signs for these yet.
    case Op::AND: throw ExpressionError("Bitwise-and not implemented yet");
    case Op::OR: throw ExpressionError("Bitwise-or not implemented yet");
    case Op::XOR: throw ExpressionError("Bitwise-xor not implemented yet");
    case Op::NOT: throw ExpressionError("Bitwise-not not implemented yet");
    case Op::SHL: throw ExpressionError("Shift-left not implemented yet");
    case Op::SHR: throw ExpressionError("Shift-right not implemented yet");
    case Op::SET: throw ExpressionError("Assignment not implemented yet");
    default: throw ExpressionError("Unknown instruction {0}", int(op));
    }
    return true;
}

std::size_t Engine::Target() {
    std::int32_t length = _code.Int32();
    if (length < 0) throw ExpressionError("A jump leads backwards");
    if (std::size_t(length) >= _code.Left()) throw ExpressionError("A jump leads out of the program");
    return _code.Position() + std::size_t(length);
}

void Engine::Loop() {
    const std::string& name = Name();
    std::size_t end = Target();
    if (!_local) _local = data::Dictionary::New();
    if (_local.Has(name)) throw ExpressionError("For: Name {0} already exists", name);
    if (auto elements = PopElements("for", 1)) {
        // Read-only data refuses the variable here, where that is an error like others.
        _local.Set(name, {});
        // The local data belongs to the caller, so the variable leaves it again, also when the body fails.
        struct Variable {
            data::Dictionary local;
            const std::string& name;
            ~Variable() { local.Remove(name); }
        } variable{_local, name};
        data::List results = data::List::New(elements->size());
        for (auto& element : *elements) {
            SpendOnName(name);
            _local.Set(name, element);
            RunAt(_code.Position());
            results.Add(Pop());
        }
        Push(results);
    }
    _code.MoveTo(end);
}

const std::string& Engine::Name() {
    std::size_t index = std::uint32_t(_code.Int32());
    if (index >= _names.size()) throw ExpressionError("Unknown name");
    SpendOnName(_names[index]);
    return _names[index];
}

const data::Value& Engine::Constant() {
    std::size_t index = std::uint32_t(_code.Int32());
    if (index >= _constants.size()) throw ExpressionError("Unknown constant");
    return _constants[index];
}

void Engine::Push(data::Value value) {
    // From the device's files large whole numbers, such as times, come back unsigned.
    if (value.Is<std::uint64_t>() && std::in_range<std::int64_t>(value.Unsigned()))
        value = std::int64_t(value.Unsigned());
    _stack.push_back(std::move(value));
}

data::Value Engine::Pop() {
    if (_stack.empty()) throw ExpressionError("Stack underflow!");
    data::Value value = std::move(_stack.back());
    _stack.pop_back();
    return value;
}
}
