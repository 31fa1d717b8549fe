#include "engine/base/clock.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "gs/core/client.h"
#include "gs/core/connection/connection.h"
#include "gs/core/gs.h"
#include "gs/data/data.h"
#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>
#include <filesystem>
#include <unistd.h>

using namespace gs;
using data::Data;

namespace {

// A server without a network. It takes every upload and answers when it is told to.
class Server : public di::Service, public connection::Connection {
public:
    std::optional<std::string> ClientId() const override { return {}; }
    std::uint32_t post(const std::string&, const data::Dictionary& parameters, engine::OwnerRef,
                       connection::ConnectionCallback callback, int, bool, bool) override {
        // Without changes the version stays, or both sides would answer each other for ever.
        if (parameters.Has("u")) version++;
        waiting = std::move(callback);
        return 0;
    }
    void cancel(std::uint32_t) override {}
    static void Answer() {
        auto params = Data::Obj("s", true, "v", std::to_string(version));
        std::exchange(waiting, nullptr)(Data::Obj("success", true, "params", params));
    }
    inline static connection::ConnectionCallback waiting;
    inline static int version = 0;
};
const di::Register<Server> server("bench.Server");

// Milliseconds that the call takes.
double TimeOf(auto&& call) {
    auto start = std::chrono::steady_clock::now();
    call();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// What a single change in a tree of so many values costs the main thread: the longest frame up to the upload, with the
// comparison and the records on the device, then the answer, and then the longest frame until its records are written.
void OneChange(benchmark::State& state) {
    std::string folder = std::filesystem::temp_directory_path() / ("state_bench_" + std::to_string(getpid()));
    engine::Files->SetFolders(folder, folder + "/kept", folder + "/temporary");
    data::Dictionary tree = data::Dictionary::New();
    for (int i = 0; i < state.range(0); i++)
        Data::Set(tree, "group" + std::to_string(i / 100) + ".value" + std::to_string(i % 100), i);
    auto own = Data::Obj("gs.configurationv2.ConfigurationV2", "gs.configurationv2.NullConfigurationV2",
                         "gs.connection.Connection", "bench.Server");
    engine::Time->SetStepped(true);
    GS::Init(Data::Obj("gameId", "garden", "version", 2, "platform", "android", "appVersion", "1.0", "locale", "en",
                       "store", "android", "state0", tree, "di", own),
             engine::Nobody, [] {});
    auto settle = [] {
        double longest = 0;
        for (int i = 0; i < 200; i++) {
            longest = std::max(longest, TimeOf([] { engine::RunFrames(1); }));
            if (Server::waiting) Server::Answer();
        }
        return longest;
    };
    settle();

    double upload = 0, answer = 0, records = 0;
    int value = 0;
    for (auto _ : state) {
        Data::Set(GS::Api().State(), "group7.value7", --value);
        GS::Api().Update();
        double longest = 0;
        while (!Server::waiting) longest = std::max(longest, TimeOf([] { engine::RunFrames(1); }));
        double last = TimeOf([] { Server::Answer(); });
        double later = settle();
        state.SetIterationTime((longest + last + later) / 1000);
        upload += longest;
        answer += last;
        records += later;
    }
    auto mean = benchmark::Counter::kAvgIterations;
    state.counters["upload ms"] = benchmark::Counter(upload, mean);
    state.counters["answer ms"] = benchmark::Counter(answer, mean);
    state.counters["records ms"] = benchmark::Counter(records, mean);
    GS::Reset();
    engine::ResetEngine();
    std::filesystem::remove_all(folder);
}
BENCHMARK(OneChange)->Arg(2000)->Arg(20000)->UseManualTime()->Iterations(20)->Unit(benchmark::kMillisecond);
}
