/*
 * Measures time, peak memory and threads left over when a root is streamed out of zip archives.
 * Roots are generated as MessagePack maps, zipped into files that lose their names at once, and
 * given to the archives object, either as a base alone or as a base with two deltas. One shared
 * loop then reads the root again and again with a reader that skips the content.
 */
#include "backend/zip.h"
#include "bench/gs/data/measure.h"
#include "gs/config/configurationv2/root_archives.h"
#include "gs/data/jxform/jxform.h"
#include "gs/data/msgpack/packer.h"
#include "gs/data/msgpack/unpacker.h"
#include <filesystem>
#include <fstream>
#include <random>
#include <unistd.h>

// What it costs to read a root of the configuration by segments. Nobody keeps what is read, so the memory is that of the
// way alone.

using namespace gs;
using configurationv2::RootArchives, configurationv2::ZipArchive;

namespace {

constexpr std::size_t Megabyte = 1'000'000;

// A root of about so many bytes. One of its texts is given.
std::string RootOf(std::size_t size, const char* text) {
    data::msgpack::MessagePackBufferPacker packer;
    // An entry is a key of 8 digits and a text of 88 letters, close to 100 bytes with their
    // headers. A size of 1000 gives 10 entries, and entry 5 carries the given text.
    std::size_t count = size / 100;
    packer.WriteMapBegin(count);
    // The fixed seed gives roots of equal size the same letters. They differ only in the middle
    // text, which keeps the deltas between them small. The letters are drawn for that entry too,
    // so those after it still agree.
    std::mt19937 random(7);
    std::string filling(88, 'x');
    for (std::size_t i = 0; i < count; i++) {
        for (char& letter : filling) letter = char('a' + random() % 26);
        packer.Write(std::to_string(10'000'000 + i)).Write(i == count / 2 ? std::string_view(text) : filling);
    }
    packer.WriteMapEnd();
    return packer.ToByteArray();
}

std::unique_ptr<ZipArchive> Keep(const std::string& name, const std::map<std::string, std::string>& entries) {
    std::string path = std::filesystem::temp_directory_path() / ("roots_" + std::to_string(getpid()) + name);
    // The stream is a temporary that is closed at the end of this statement, so the file is
    // complete before it is opened for reading.
    std::ofstream(path, std::ios::binary) << backend::ZipOf(entries);
    auto archive = std::make_unique<ZipArchive>(std::make_unique<std::ifstream>(path, std::ios::binary));
    // On POSIX systems an open file stays readable after its name is removed, and its space is
    // freed when the archive closes it.
    std::filesystem::remove(path);
    return archive;
}

int Threads() {
    std::ifstream status("/proc/self/status");
    std::string word;
    int count = 0;
    while (status >> word)
        if (word == "Threads:") status >> count;
    return count;
}

void ReadOften(benchmark::State& state, RootArchives& archives) {
    // Both starting values are taken before the loop. What the archives already hold is subtracted
    // from the peak, and threads that were running before are not counted as left over.
    int threads = Threads();
    std::int64_t before = allocations::LiveBytes();
    allocations::ResetPeak();
    for (auto _ : state)
        archives.Read("root", true, [](std::istream& document) { data::msgpack::Unpacker(document).Skip(); });
    state.counters["memory MB"] = double(allocations::PeakBytes() - before) / Megabyte;
    state.counters["threads left"] = Threads() - threads;
}

void ASmallRootOfALargeArchive(benchmark::State& state) {
    RootArchives archives;
    // The neighbour is ten thousand times as large as the root that is read, so a reader that went
    // through the whole archive would show in the time.
    archives.Base = Keep("large", {{"root", RootOf(1000, "new")}, {"other", RootOf(10 * Megabyte, "new")}});
    ReadOften(state, archives);
}
BENCHMARK(ASmallRootOfALargeArchive)->Iterations(10'000)->Unit(benchmark::kMicrosecond)->UseRealTime();

void ALargeRootThroughTwoDeltas(benchmark::State& state) {
    RootArchives archives;
    {
        // The three documents take 150 MB and are freed at the end of this block, before the
        // memory is measured.
        std::string first = RootOf(50 * Megabyte, "one"), second = RootOf(50 * Megabyte, "two"),
                    third = RootOf(50 * Megabyte, "three");
        archives.Base = Keep("base", {{"root", first}});
        archives.Xforms = Keep("xform", {{"root", data::jxform::JXform(first, second).ToByteArray()}});
        // This delta starts from the second document, which is what the delta before it produces,
        // so the two fit only in this order.
        archives.Whitelist = Keep("whitelist", {{"root", data::jxform::JXform(second, third).ToByteArray()}});
    }
    ReadOften(state, archives);
}
BENCHMARK(ALargeRootThroughTwoDeltas)->Unit(benchmark::kMillisecond)->UseRealTime();
}
