/*
 * Compares how long two file stores take to commit one changed value, and how many bytes they
 * write for it. Each store is wrapped in a subclass that counts the bytes on their way to the
 * file. The same template sets up the services, fills the store, commits, and then changes and
 * commits a single key in the loop.
 */
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "gs/core/debug/default_debug.h"
#include "gs/core/environment/default_environment.h"
#include "gs/core/system/default_system_services.h"
#include "gs/core/system/kivo_system_adapter.h"
#include "gs/data/data.h"
#include "gs/state/file/kivo_file_system.h"
#include "gs/state/store/file_store.h"
#include "gs/state/store/file_store_v1.h"
#include <benchmark/benchmark.h>
#include <filesystem>
#include <unistd.h>

using namespace gs;
using data::Data;

namespace {

// Shared by both wrappers, so each benchmark has to set it back before it measures.
std::size_t written = 0;

class Counted : public store::FileStore {
public:
    using FileStore::FileStore;
    // Adds the length and then lets the base class write, so the store does its real work and the
    // time includes the file.
    void WriteToFile(const std::string& path, std::string_view bytes) override {
        written += bytes.size();
        FileStore::WriteToFile(path, bytes);
    }
};
class CountedV1 : public store::FileStoreV1 {
public:
    using FileStoreV1::FileStoreV1;
    // Here the text comes first and the path second, the reverse of the other store.
    void WriteFile(const std::string& text, const std::string& path) override {
        written += text.size();
        FileStoreV1::WriteFile(text, path);
    }
};

// One change among 200 values of a hundred bytes or so.
template <class Store> void OneValue(benchmark::State& state) {
    std::string folder = std::filesystem::temp_directory_path() / ("store_bench_" + std::to_string(getpid()));
    engine::Files->SetFolders(folder, folder + "/kept", folder + "/temporary");
    environment::DefaultEnvironment env;
    env.Init(Data::Obj("deviceIdentifier", "d"));
    system::KivoSystemAdapter adapter;
    system::DefaultSystemServices sys(env, adapter);
    debug::DefaultDebug debug;
    file::KivoFileSystem fileSystem(adapter);
    Store store(sys, env, debug, fileSystem);
    store.Init();
    auto set = [&](int key, int value) {
        store.SetValue("key" + std::to_string(key), Data::Obj("n", value, "text", std::string(80, '.')));
    };
    for (int key = 0; key < 200; key++) set(key, key);
    store.Commit();
    // The first commit writes all 200 values and must not count towards the cost of a single
    // change.
    written = 0;
    int value = 0;
    // The number rises each time, so key 7 always differs from what was last committed and no
    // commit is without a change.
    for (auto _ : state) {
        set(7, ++value);
        store.Commit();
    }
    // Divided by the iterations, this gives the bytes written for one commit.
    state.counters["bytes"] = {double(written), benchmark::Counter::kAvgIterations};
    // The store is disposed of while the engine and the folder still exist, and the folder goes
    // last.
    store.Dispose();
    engine::ResetEngine();
    std::filesystem::remove_all(folder);
}
BENCHMARK(OneValue<Counted>)->Unit(benchmark::kMicrosecond);
BENCHMARK(OneValue<CountedV1>)->Unit(benchmark::kMicrosecond);
}
