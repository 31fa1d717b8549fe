#include "backend/http_server.h"
#include "engine/base/clock.h"
#include "engine/base/work.h"
#include "gs/core/connection/connection_checker.h"
#include "gs/core/net/download_handler_stream.h"
#include "gs/core/net/kivo_network.h"
#include "tests/gs/core/system/system_test.h"
#include "tests/support/allocations.h"
#include <csignal>
#include <fstream>
#include <sstream>
#include <sys/prctl.h>

using namespace gs;

namespace {

// A file on a disk that is full after so many bytes.
class FullDisk : public std::filebuf {
public:
    FullDisk(const std::string& path, std::int64_t room) : _room(room) { open(path, std::ios::out | std::ios::binary); }

private:
    std::streamsize xsputn(const char* bytes, std::streamsize count) override {
        _room -= count;
        return _room < 0 ? 0 : std::filebuf::xsputn(bytes, count);
    }
    std::int64_t _room;
};

// A web server in a process of its own, whose answers are so many bytes long as their address says.
class DownloadTest : public SystemTest {
protected:
    DownloadTest() {
        auto now = [] { return std::int64_t(0); };
        backend::HttpServer server(0, now, [](const backend::HttpQuestion& question) {
            return backend::HttpAnswer{.body = BodyOf(std::stoul(question.target.substr(1)))};
        });
        url = "http://127.0.0.1:" + std::to_string(server.Port()) + "/";
        _process = Launch([&] {
            // It ends with the test, however long that takes on a busy machine.
            alarm(0);
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            while (true) server.Step(1000);
        });
        StartSystem();
        network.emplace(*sys, *env, checker);
    }
    ~DownloadTest() override {
        network->Dispose();
        kill(_process, SIGKILL);
        Await(_process);
    }
    // No block of it is like another one.
    static std::string BodyOf(std::size_t size) {
        std::string body(size, 0);
        for (std::size_t i = 0; i < size; i++) body[i] = char(i * 7 + i / 1000);
        return body;
    }
    // Answers the result of a download into a stream.
    net::NetworkResult Load(std::size_t size, std::shared_ptr<std::ostream> stream, bool isAsync) {
        auto request = std::make_shared<net::NetworkRequest>(url + std::to_string(size));
        request->DownloadStream = std::move(stream);
        request->StreamUseAsync = isAsync;
        request->IgnoreConnectivity = true;
        std::optional<net::NetworkResult> result;
        request->Callback = [&](const net::NetworkResponse& response) { result = response.Result; };
        network->Load(request);
        // The server needs real time, and on a busy machine much of it, so the frames are short.
        while (!result) {
            engine::RunFrame(0.00002f);
            usleep(200);
        }
        return *result;
    }

    std::string url;
    connection::checker::NullConnectionChecker checker;
    std::optional<net::KivoNetwork> network;

private:
    pid_t _process;
};

TEST_F(DownloadTest, ALongAnswerGoesIntoAFileAndNotIntoTheMemory) {
    constexpr std::size_t size = 50'000'000;
    std::string path = folder + "/kept/download";
    for (bool isAsync : {false, true}) {
        Load(1'000'000, std::make_shared<std::ofstream>(path), isAsync);
        allocations::ResetPeak();
        std::int64_t before = allocations::PeakBytes();
        EXPECT_EQ(Load(size, std::make_shared<std::ofstream>(path), isAsync), net::NetworkResult::Success);
        EXPECT_LT(allocations::PeakBytes() - before, 1'000'000);
        EXPECT_TRUE(engine::Files->Read(path) == BodyOf(size)) << isAsync;
    }
}

TEST_F(DownloadTest, AFullDiskEndsItAndAnEmptyFileIsOne) {
    for (bool isAsync : {false, true}) {
        FullDisk disk(folder + "/download", 20'000'000);
        EXPECT_EQ(Load(50'000'000, std::make_shared<std::ostream>(&disk), isAsync), net::NetworkResult::Unknown);
        engine::FinishWorkers();
        double start = engine::Time->RealTime();
        EXPECT_EQ(Load(0, std::make_shared<std::ostringstream>(), isAsync), net::NetworkResult::Success);
        EXPECT_LT(engine::Time->RealTime() - start, 1);
    }
}

// Fails with its last byte.
TEST_F(DownloadTest, EvenTheLastWriteCounts) {
    for (bool isAsync : {false, true}) {
        FullDisk disk(folder + "/download", 99'999);
        EXPECT_EQ(Load(100'000, std::make_shared<std::ostream>(&disk), isAsync), net::NetworkResult::Unknown);
        engine::FinishWorkers();
    }
}
}
