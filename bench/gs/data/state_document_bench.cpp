#include "bench/gs/data/measure.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"
#include "gs/data/overlay_utils.h"
#include "tests/gs/data/tree_generator.h"
#include <nlohmann/json.hpp>

// What the player's state costs on its way to text, to storage and back: 100,000 leaves, 5 MB of JSON text.

using namespace gs::data;
using namespace gs::data::msgpack;

namespace {
const std::string& Text() {
    static const std::string text = JSON::Stringify(StateDocument());
    return text;
}

// The document as the game has it: read from a text, so that all sides find their trees in the same order in memory.
const Value& Document() {
    static const Value document = JSON::Parse(Text());
    return document;
}

void WriteJson(benchmark::State& state) {
    Measure(state, [] { return JSON::Stringify(Document()); });
}
void WriteJsonNlohmann(benchmark::State& state) {
    auto document = nlohmann::json::parse(Text());
    Measure(state, [&] { return document.dump(); });
}
void ReadJson(benchmark::State& state) {
    Measure(state, [] { return JSON::Parse(Text()); });
}
void ReadJsonNlohmann(benchmark::State& state) {
    Measure(state, [] { return nlohmann::json::parse(Text()); });
}
void WriteMessagePack(benchmark::State& state) {
    Measure(state, [] { return MessagePack::Global().Write(Document(), JSONValueTemplate::InstanceRaw()); });
}
void ReadMessagePack(benchmark::State& state) {
    const auto& raw = JSONValueTemplate::InstanceRaw();
    Measure(state, [&, bytes = MessagePack::Global().Write(Document(), raw)] {
        return MessagePack::Global().Read(bytes, raw);
    });
}

// The argument says how many leaves there are.
void FindOneChangedLeaf(benchmark::State& state) {
    Dictionary before = StateDocument(int(state.range(0))), after = Data::Clone(before);
    Data::Set(after, "levels.level_00007.score", -1);
    Measure(state, [&] { return Data::GetDelta(before, after); });
}

// One changed leaf of 50,000, as an overlay and as a JSON patch. Both answer a text, whose length is shown.
struct OneChange {
    Dictionary before = StateDocument(50'000), after = Data::Clone(before);
    OneChange() { Data::Set(after, "levels.level_00007.score", -1); }
};
void ConstructOverlay(benchmark::State& state) {
    OneChange change;
    std::string overlay;
    Measure(state,
            [&] { return overlay = JSON::Stringify(OverlayUtils::ConstructOverlay(change.before, change.after)); });
    state.counters["length"] = double(overlay.size());
}
void ConstructPatchNlohmann(benchmark::State& state) {
    OneChange change;
    auto before = nlohmann::json::parse(JSON::Stringify(change.before));
    auto after = nlohmann::json::parse(JSON::Stringify(change.after));
    std::string patch;
    Measure(state, [&] { return patch = nlohmann::json::diff(before, after).dump(); });
    state.counters["length"] = double(patch.size());
}

BENCHMARK(WriteJson)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(WriteJsonNlohmann)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(ReadJson)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(ReadJsonNlohmann)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(WriteMessagePack)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(ReadMessagePack)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(FindOneChangedLeaf)->Arg(50'000)->Arg(500'000)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(ConstructOverlay)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(ConstructPatchNlohmann)->Unit(benchmark::kMillisecond)->UseManualTime();
}
