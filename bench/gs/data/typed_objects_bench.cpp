/*
 * Measures writing a list of typed objects to MessagePack and reading it back. The type names its
 * members in one method and is registered under a name, which lets the generic writer and reader
 * handle it. Input is prepared outside the timed runs.
 */
#include "bench/gs/data/measure.h"
#include "gs/data/msgpack/members.h"
#include "gs/data/msgpack/message_pack.h"

// 10,000 objects of ten numbers each, on their way to bytes and back. A number should cost no allocation.

using namespace gs::data;
using namespace gs::data::msgpack;

namespace {
struct Tree {
    // The numbers need different widths in MessagePack: 5 fits into one byte, 70,000 needs more
    // than 16 bits and the time of planting more than 32.
    int height = 70'000, leaves = 5;
    std::int64_t planted = 1'700'000'000'000, felled = 0;
    double x = 0.1, y = 0.2, z = 0.3;
    float age = 12;
    bool isOak = true, isAlive = true;
    void Describe(Members& members) {
        members("height", height);
        members("leaves", leaves);
        members("planted", planted);
        members("felled", felled);
        members("x", x);
        members("y", y);
        members("z", z);
        members("age", age);
        members("isOak", isOak);
        members("isAlive", isAlive);
    }
};
using Forest = std::shared_ptr<std::vector<Tree>>;
}
// A specialization can't stand in the unnamed namespace, which is therefore closed before it and
// opened again after it.
template <> inline constexpr Type gs::data::TypeOf<std::shared_ptr<Tree>> = ClassType<Tree>("bench.Tree");

namespace {
Value TenThousand() { return ToValue(std::make_shared<std::vector<Tree>>(10'000)); }

void WriteObjects(benchmark::State& state) {
    Measure(state, [forest = TenThousand()] { return MessagePack::Global().Write(forest); });
}
void ReadObjects(benchmark::State& state) {
    // The bytes are made once, when the lambda is created, so the runs contain only the reading.
    Measure(state, [bytes = MessagePack::Global().Write(TenThousand())] {
        return MessagePack::Global().ReadAs<Forest>(bytes);
    });
}

BENCHMARK(WriteObjects)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(ReadObjects)->Unit(benchmark::kMillisecond)->UseManualTime();
}
