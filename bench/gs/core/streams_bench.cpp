/*
 * Compares ways to stream data: a download of 50 MB through the network layer or plain libcurl,
 * and a transfer between two threads through the library's pipe or the system's. The download
 * server runs in a forked process, so its processor time and memory stay out of the figures, which
 * are read for this process alone. Each download is loaded once without being measured and then
 * repeated under measurement. The two pipes share one loop and differ only in the functions that
 * write and read.
 */
#include "backend/http_server.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "gs/core/connection/connection_checker.h"
#include "gs/core/environment/default_environment.h"
#include "gs/core/net/kivo_network.h"
#include "gs/core/system/null_system_services.h"
#include "gs/core/util/pipeline_stream.h"
#include "gs/data/data.h"
#include <benchmark/benchmark.h>
#include <csignal>
#include <curl/curl.h>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace gs;

namespace {

constexpr std::size_t Megabyte = 1'000'000, Size = 50 * Megabyte;

// Seconds that the processor has worked for this process.
double WorkTime() {
    rusage usage;
    // RUSAGE_SELF adds up all threads of this process, so work moved to a worker still counts.
    // User and system time are summed.
    getrusage(RUSAGE_SELF, &usage);
    auto seconds = [](const timeval& time) { return double(time.tv_sec) + double(time.tv_usec) / 1e6; };
    return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

// The most memory that this process has had since the last call, in megabytes.
double PeakMemory() {
    std::ifstream status("/proc/self/status");
    std::string word;
    double kilobytes = 0;
    while (status >> word)
        if (word == "VmHWM:") status >> kilobytes;
    // On Linux, writing 5 here sets the peak back to the memory that is resident now, so the next
    // call sees only what came after.
    std::ofstream("/proc/self/clear_refs") << 5;
    // The kernel's kB are 1024 bytes while a megabyte here is a million: 100,000 kB give 102.4.
    return kilobytes * 1024 / Megabyte;
}

// Serves 50 MB in a process of its own.
class Server {
public:
    Server() {
        auto answer = [](const backend::HttpQuestion&) { return backend::HttpAnswer{.body = std::string(Size, 'x')}; };
        // The server is made before the fork, so that the parent can read the port that the child
        // goes on to serve.
        backend::HttpServer server(
            0, [] { return std::int64_t(0); }, answer);
        url = "http://127.0.0.1:" + std::to_string(server.Port()) + "/";
        _process = fork();
        // The parent leaves the constructor here, and the child never does: it serves until its
        // parent is gone and process 1 has adopted it.
        if (_process) return;
        while (getppid() != 1) server.Step(1000);
        // Ends the child without running the exit handlers and static destructors it copied from
        // the parent.
        _exit(0);
    }
    ~Server() {
        kill(_process, SIGKILL);
        // Collects the killed child, which would otherwise stay behind as a zombie.
        waitpid(_process, nullptr, 0);
    }
    std::string url;

private:
    pid_t _process;
};

void LoadWithSDK(const std::string& url, const std::string& path, bool isAsync) {
    environment::DefaultEnvironment env;
    system::NullSystemServices sys;
    connection::checker::NullConnectionChecker checker;
    env.Init(data::Data::Obj());
    net::KivoNetwork network(sys, env, checker);
    auto request = std::make_shared<net::NetworkRequest>(url);
    request->DownloadStream = std::make_shared<std::ofstream>(path);
    request->StreamUseAsync = isAsync;
    request->IgnoreConnectivity = true;
    bool isOver = false;
    // The callback writes to a local variable, so this function must not return before it has been
    // called.
    request->Callback = [&](const net::NetworkResponse&) { isOver = true; };
    network.Load(request);
    while (!isOver) {
        // Short frames with a short sleep between them notice the end quickly without keeping the
        // processor busy, which would spoil the work time.
        engine::RunFrame(0.0005f);
        usleep(100);
    }
    network.Dispose();
}

void LoadWithLibrary(const std::string& url, const std::string& path) {
    CURL* easy = curl_easy_init();
    std::FILE* file = std::fopen(path.c_str(), "wb");
    curl_easy_setopt(easy, CURLOPT_URL, url.c_str());
    curl_easy_setopt(easy, CURLOPT_PROXY, "");
    // Without a write function of its own, libcurl writes to this FILE with fwrite.
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, file);
    curl_easy_perform(easy);
    curl_easy_cleanup(easy);
    // Closing flushes the last buffered bytes, which the caller's check of the file size needs.
    std::fclose(file);
}

// 50 MB into a file: 0 in the frame, 1 on a worker, 2 by libcurl itself.
void Download(benchmark::State& state) {
    std::string folder = std::filesystem::temp_directory_path() / ("stream_bench_" + std::to_string(getpid()));
    engine::Files->SetFolders(folder, folder + "/kept", folder + "/temporary");
    Server server;
    std::string path = folder + "/kept/file";
    engine::Files->Write(path, "");
    auto load = [&] {
        if (state.range(0) == 2)
            LoadWithLibrary(server.url, path);
        else
            LoadWithSDK(server.url, path, state.range(0) == 1);
    };
    // The first one also pays for threads and libraries.
    load();
    double work = 0, memory = 0;
    for (auto _ : state) {
        // The first call only resets the peak. The second then reads roughly the memory in use
        // now, and that is the base for the growth during the load.
        PeakMemory();
        double before = PeakMemory(), start = WorkTime();
        load();
        work += WorkTime() - start;
        // Keeps the largest growth of all iterations, whereas the work time is averaged.
        memory = std::max(memory, PeakMemory() - before);
        // A download that breaks off would look fast, so the length is compared with the full
        // 50,000,000 bytes.
        if (engine::Files->Size(path) != std::int64_t(Size)) state.SkipWithError("The file isn't whole");
    }
    state.counters["work ms"] = {work * 1000, benchmark::Counter::kAvgIterations};
    state.counters["memory MB"] = memory;
    engine::ResetEngine();
    std::filesystem::remove_all(folder);
}
BENCHMARK(Download)->DenseRange(0, 2)->Unit(benchmark::kMillisecond)->UseRealTime();

// 5 MB between two threads, through 4096 bytes.
template <class Write, class Read> void Carry(benchmark::State& state, Write write, Read read) {
    constexpr std::size_t size = 5 * Megabyte;
    char piece[1000] = {};
    for (auto _ : state) {
        std::thread writer([&] {
            // 5,000 pieces of 1000 bytes make exactly 5 MB. Four of them fit into 4096 bytes, so
            // the threads have to wait for each other again and again.
            for (std::size_t sent = 0; sent < size; sent += sizeof piece) write(piece, sizeof piece);
        });
        char room[1000];
        // A read may return less than the room it is given, so the loop adds up what arrived and
        // doesn't count calls.
        for (std::size_t received = 0; received < size;) received += read(room, sizeof room);
        writer.join();
    }
    state.SetBytesProcessed(std::int64_t(state.iterations() * size));
}

void OwnPipe(benchmark::State& state) {
    util::PipelineStream pipe(4096);
    Carry(
        state,
        [&](char* bytes, std::size_t count) {
            pipe.Write({bytes, count});
        },
        [&](char* room, std::size_t count) {
            return pipe.Read({room, count});
        });
}
BENCHMARK(OwnPipe)->Unit(benchmark::kMillisecond)->UseRealTime();

void SystemPipe(benchmark::State& state) {
    int ends[2];
    if (pipe(ends)) return state.SkipWithError("There is no pipe");
    // A Linux pipe usually holds 64 KiB. It is cut down to the size of the library's pipe so that
    // both threads wait under like conditions.
    fcntl(ends[1], F_SETPIPE_SZ, 4096);
    Carry(
        state, [&](char* bytes, std::size_t count) { benchmark::DoNotOptimize(write(ends[1], bytes, count)); },
        [&](char* room, std::size_t count) { return std::size_t(read(ends[0], room, count)); });
    close(ends[0]);
    close(ends[1]);
}
BENCHMARK(SystemPipe)->Unit(benchmark::kMillisecond)->UseRealTime();
}
