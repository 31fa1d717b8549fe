/*
 * Measures computing and applying a binary delta between two serialized documents, with a plain
 * file copy, a fingerprint and zlib's CRC-32 for comparison. A generated tree is serialized, one
 * leaf is changed, and the tree is serialized again to give the two sides. All benchmarks pass
 * their work to Measure, which times each run itself, so they are registered with manual time.
 */
#include "bench/gs/data/measure.h"
#include "gs/data/data.h"
#include "gs/data/fingerprint.h"
#include "gs/data/jxform/jxform.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"
#include "tests/gs/data/tree_generator.h"
#include <filesystem>
#include <fstream>
#include <zlib.h>

// A document with one changed leaf, made from the old one in a file and written to another. The memory should not
// depend on the length of the document. What it costs to copy the bytes stands beside it.

using namespace gs::data;
using namespace gs::data::jxform;

namespace {
std::string Document(const Dictionary& tree) {
    return msgpack::MessagePack::Global().Write(tree, msgpack::JSONValueTemplate::Instance());
}

// 25,000 leaves make 1.2 MB.
Dictionary Tree(benchmark::State& state) { return StateDocument(int(state.range(0)) * 25'000); }

struct Files {
    // The folder must be declared before the two paths, because members are initialized in order
    // and both paths are built from it.
    std::filesystem::path folder = std::filesystem::temp_directory_path() / "jxform_bench";
    std::string source = folder / "source";
    std::string result = folder / "result";
    explicit Files(const std::string& bytes) {
        std::filesystem::create_directory(folder);
        // The temporary stream closes at the end of the statement, so the whole document is on
        // disk before the first run reads it.
        std::ofstream(source, std::ios::binary) << bytes;
    }
    ~Files() { std::filesystem::remove_all(folder); }
};

void ApplyDelta(benchmark::State& state) {
    Dictionary tree = Tree(state);
    std::string base = Document(tree);
    // The old bytes are already taken in base, so changing the tree in place is enough to get the
    // new side.
    Data::Set(tree, "levels.level_00007.score", -1);
    std::string delta = JXform(base, Document(tree)).ToByteArray();
    Files files(base);
    Measure(state, [&] {
        // The streams belong to the run, so opening, flushing and closing the files is part of the
        // time.
        std::ifstream source(files.source, std::ios::binary);
        std::ofstream result(files.result, std::ios::binary);
        std::istringstream changes(delta);
        return JXform::Transform(source, changes, result);
    });
    state.counters["megabytes"] = double(base.size()) / 1e6;
    // Both sizes are plain values, not means: the length of the document and of its delta in
    // bytes.
    state.counters["delta"] = double(delta.size());
}
void CopyFile(benchmark::State& state) {
    Files files(Document(Tree(state)));
    Measure(state, [&] {
        std::ifstream source(files.source, std::ios::binary);
        std::ofstream result(files.result, std::ios::binary);
        result << source.rdbuf();
        // Measure keeps the result of a run in a variable, so the run has to return something.
        return 0;
    });
}

void ComputeDelta(benchmark::State& state) {
    Dictionary tree = Tree(state);
    std::string base = Document(tree);
    Data::Set(tree, "levels.level_00007.score", -1);
    // The new document is serialized once, when the lambda is made and after the leaf has changed.
    // Only the comparison is timed.
    Measure(state, [&, output = Document(tree)] { return JXform(base, output); });
}

const std::string TenMegabytes(10'000'000, 'x');
void ComputeFingerprint(benchmark::State& state) {
    Measure(state, [] { return Fingerprint(TenMegabytes).ToLong(); });
}
void ComputeCrc32Zlib(benchmark::State& state) {
    Measure(state,
            [] { return crc32(0, reinterpret_cast<const Bytef*>(TenMegabytes.data()), uInt(TenMegabytes.size())); });
}

// Argument 10 means 250,000 leaves, about 12 MB. If memory is independent of length, the
// allocations should hardly differ from those of argument 1.
BENCHMARK(ApplyDelta)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(CopyFile)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(ComputeDelta)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(ComputeFingerprint)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(ComputeCrc32Zlib)->Unit(benchmark::kMillisecond)->UseManualTime();
}
