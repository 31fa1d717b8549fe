/*
 * Sends requests to a server that the test starts itself, with a function that makes up the
 * answers, and checks what arrives on both sides. Requests are set up first, then sent, and their
 * results are delivered only in a frame; each test has to run frames before it reads them. Other
 * tests hand the body to a receiver in blocks, read files by their URL, or look at what happens on
 * failure, abort and pause.
 */
#include "engine/platform/app.h"
#include "engine/platform/files.h"
#include "tests/engine/net/web_test.h"
#include <fstream>

using namespace engine;
using backend::HttpAnswer;
using backend::HttpQuestion;

namespace {

class HttpRequestTest : public WebTest, public Owner {
protected:
    // Answers with what was asked.
    void StartEcho() {
        StartServer([](const HttpQuestion& question) {
            std::string seen = question.method + " " + question.target;
            // Only these headers are repeated. They are compared in lower case, which is how the
            // names arrive at the server.
            for (auto& [name, value] : question.headers)
                if (name.starts_with("x-") || name == "content-type") seen += "|" + name + "=" + value;
            return HttpAnswer{200, "text/plain", {{"X-Kind", "echo"}}, seen + "|" + question.body};
        });
    }
    static int Threads() {
        int count = 0;
        // Linux keeps one entry here for each thread of the process.
        for ([[maybe_unused]] auto& task : std::filesystem::directory_iterator("/proc/self/task")) count++;
        return count;
    }
};

// Notes what arrives, and refuses to take more than it has room for.
struct Bucket : HttpReceiver {
    void Begin(std::int64_t length) override { told += std::to_string(length) + ":"; }
    bool Receive(std::string_view block) override {
        largest = std::max(largest, block.size());
        // The block is counted before it is refused, so taken may pass room by up to one block.
        taken += block.size();
        return taken <= room;
    }
    void End() override { told += "end"; }
    std::string told;
    // Without a limit of its own a bucket takes everything.
    std::size_t largest = 0, taken = 0, room = SIZE_MAX;
};

TEST_F(HttpRequestTest, SendsWhatItIsGivenAndNothingElse) {
    StartEcho();
    auto get = HttpRequest::Get(Url() + "/a?b=1");
    get->SetHeader("X-Second", "2");
    get->SetHeader("X-First", "");
    // Names are compared without regard to case. This replaces the value of X-Second and leaves it
    // in its place before X-First; the empty value of that one is sent as well.
    get->SetHeader("x-second", "two");
    // A line break would begin a header of its own, and a colon would end the name early. An empty
    // name is refused, too.
    for (auto [name, value] : {std::pair("X-Evil", "a\r\nX-More: b"), {"X-Evil\n", "a"}, {"", "a"}, {"X:Y", "a"}})
        EXPECT_THROW(get->SetHeader(name, value), std::invalid_argument);
    // The length is given because the text has a zero in it, at which a plain literal would end.
    auto post = HttpRequest::Post(Url() + "/p", std::string("a\0b", 3));
    auto form = HttpRequest::PostForm(Url() + "/f", {{"a b", "1&2"}, {"c", "ü"}});
    EXPECT_EQ(post->UploadProgress(), 0);
    for (auto& request : {get, post, form}) request->Send();
    EXPECT_FALSE(get->Done()) << "answers come with a frame";
    RunFrames(2);
    EXPECT_EQ(get->Body(), "GET /a?b=1|x-second=two|x-first=|");
    // 8 characters of the echo and the 3 bytes of the body. No content type is in it, as none was
    // set.
    EXPECT_EQ(post->Body(), std::string("POST /p|a\0b", 11));
    EXPECT_EQ(form->Body(), "POST /f|content-type=application/x-www-form-urlencoded|a%20b=1%262&c=%C3%BC");
    EXPECT_EQ(get->Header("x-KIND"), "echo");
    EXPECT_EQ(get->Status(), 200);
    EXPECT_TRUE(post->Done() && !post->Failed() && post->UploadProgress() == 1 && post->DownloadProgress() == 1);
}

TEST_F(HttpRequestTest, NoProxyStandsBeforeTheOwnMachine) {
    StartEcho();
    // Nothing is expected to answer at port 1, so the request would fail if it went by this proxy.
    // The variable holds for the whole process and is taken away before the result is checked.
    setenv("http_proxy", "http://127.0.0.1:1", 1);
    auto request = HttpRequest::Get(Url() + "/a");
    request->Send();
    RunFrames(2);
    unsetenv("http_proxy");
    EXPECT_EQ(request->Body(), "GET /a|") << request->Error();
}

TEST_F(HttpRequestTest, CookiesGoBackToTheirServerFromTheSameJar) {
    StartServer([](const HttpQuestion& question) {
        return HttpAnswer{.headers = {{"Set-Cookie", "taste=sweet"}}, .body = question.Header("cookie")};
    });
    auto jar = std::make_shared<CookieJar>();
    auto Sent = [](const std::string& url, std::shared_ptr<CookieJar> cookies) {
        auto request = HttpRequest::Post(url);
        request->SetCookies(std::move(cookies));
        request->Send();
        RunFrames(2);
        EXPECT_EQ(request->Status(), 200) << request->Error();
        return request->Body();
    };
    // The cookie comes with the first answer, too late for the request that brought it; the second
    // one carries it.
    EXPECT_EQ(Sent(Url(), jar), "");
    EXPECT_EQ(Sent(Url(), jar), "taste=sweet");
    EXPECT_EQ(Sent(Url(), nullptr), "");
    EXPECT_EQ(Sent(Url(), std::make_shared<CookieJar>()), "");
    // The port is the same, so it is the name of the host that keeps the cookie back.
    EXPECT_EQ(Sent("http://localhost:" + std::to_string(server->Port()), jar), "") << "another server";
}

TEST_F(HttpRequestTest, AHundredAtOnceShareOneThread) {
    StartEcho();
    // This one starts whatever thread is needed, so that the count below already includes it.
    HttpRequest::Get(Url())->Send();
    RunFrames(1);
    int threads = Threads();
    std::vector<std::shared_ptr<HttpRequest>> requests;
    for (int i = 0; i < 100; i++) requests.push_back(HttpRequest::Post(Url() + "/" + std::to_string(i), "x"));
    for (auto& request : requests) request->Send();
    // Counted while the requests are under way, and again after the answers.
    EXPECT_EQ(Threads(), threads);
    RunFrames(2);
    for (int i = 0; i < 100; i++) EXPECT_EQ(requests[i]->Body(), "POST /" + std::to_string(i) + "|x");
    EXPECT_EQ(Threads(), threads);
}

TEST_F(HttpRequestTest, TellsFailuresFromErrorAnswers) {
    int asked = 0;
    StartServer([&](const HttpQuestion& question) {
        asked++;
        HttpAnswer answer{.status = 500, .body = std::string(1000, 'x')};
        if (question.target == "/lost") answer.manner = HttpAnswer::Lost;
        if (question.target == "/half") answer.manner = HttpAnswer::Half;
        if (question.target == "/silent") answer.manner = HttpAnswer::Silent;
        return answer;
    });
    auto Run = [&](const std::string& url) {
        auto request = HttpRequest::Post(url, "payment");
        request->Send();
        RunFrames(2);
        return request;
    };
    auto refused = Run(Url() + "/status");
    // An answer with status 500 is still an answer: it has a body, and the request hasn't failed.
    EXPECT_TRUE(refused->Done() && !refused->Failed());
    EXPECT_EQ(refused->Status(), 500);
    EXPECT_EQ(refused->Body().size(), 1000u);
    // The request before this one was counted as well.
    asked = 0;
    auto lost = Run(Url() + "/lost");
    EXPECT_TRUE(lost->Done() && lost->Failed() && !lost->Error().empty());
    EXPECT_EQ(asked, 1) << "a payment isn't sent twice, though the connection was an old one";
    EXPECT_TRUE(Run(Url() + "/half")->Failed());
    EXPECT_TRUE(Run("ftp://127.0.0.1/x")->Failed());

    auto silent = Run(Url() + "/silent");
    // Two frames have passed without an answer. Abort then makes it fail at once, with no further
    // frame.
    EXPECT_FALSE(silent->Done());
    silent->Abort();
    EXPECT_TRUE(silent->Failed());
    EXPECT_NE(silent->Error().find("user aborted"), std::string::npos);
    auto dropped = Run(Url() + "/silent");
    // The test lets go of the request while its transfer is still open, and nothing may be left of
    // it afterwards.
    dropped.reset();
    RunFrames(2);
    EXPECT_EQ(SettleTransfers(), 0);
    EXPECT_TRUE(Run("http://127.0.0.1:1/")->Failed());
}

TEST_F(HttpRequestTest, ProgressGrowsWhileASlowAnswerArrives) {
    StartServer([](const HttpQuestion&) {
        return HttpAnswer{.body = std::string(200, 'x'), .manner = HttpAnswer::Slow, .bytesPerSecond = 30};
    });
    auto request = HttpRequest::Get(Url());
    // It takes longer than anybody would wait for a server that is silent.
    Start(*this, &HttpRequest::Finish, request.get(), 3.f);
    double before = 0;
    int steps = 0;
    // The bound of 12 ends the loop if the answer doesn't come to an end.
    while (!request->Done() && steps < 12) {
        RunSeconds(1);
        EXPECT_GT(request->DownloadProgress(), before) << steps;
        before = request->DownloadProgress();
        steps++;
    }
    // 200 bytes at 30 a second take 6.7 s, so it is done in the seventh. That is more than twice
    // the 3 s given to Finish, which therefore don't limit the whole transfer.
    EXPECT_EQ(steps, 7);
    EXPECT_EQ(request->Body().size(), 200u);
}

TEST_F(HttpRequestTest, AReceiverTakesTheBodyInBlocks) {
    StartServer([](const HttpQuestion&) { return HttpAnswer{.body = std::string(9 << 20, 'x')}; });
    auto bucket = std::make_shared<Bucket>(), small = std::make_shared<Bucket>();
    // Room for the first block of at most 16384 bytes, but soon not for another.
    small->room = 20000;
    auto all = HttpRequest::Get(Url()), some = HttpRequest::Get(Url());
    all->SetReceiver(bucket);
    some->SetReceiver(small);
    all->Send();
    some->Send();
    // The server has to wait for the receiver now and then.
    EXPECT_TRUE(RunUntil([&] { return all->Done() && some->Done(); }));
    EXPECT_EQ(bucket->told, "9437184:end");
    EXPECT_EQ(bucket->taken, std::size_t(9 << 20));
    EXPECT_LE(bucket->largest, 16384u);
    // A request with a receiver keeps no body itself.
    EXPECT_TRUE(all->Body().empty());
    // A transfer that the receiver refuses fails, and End isn't called.
    EXPECT_EQ(small->told, "9437184:");
    EXPECT_TRUE(some->Failed());
    // Up to 20000 bytes are accepted, and the refused block adds at most 16384, which makes 36384.
    EXPECT_LT(small->taken, 40000u);
}

TEST_F(HttpRequestTest, AnAnswerHasALimit) {
    StartServer([](const HttpQuestion& question) {
        // The path is the size that is asked for, behind its slash.
        return HttpAnswer{.body = std::string(std::stoul(question.target.substr(1)), 'x')};
    });
    struct {
        std::size_t size;
        std::int64_t limit;
        bool isTaken;
    } cases[] = {{5000, 5000, true}, {5001, 5000, false}, {1 << 20, 0, true}, {(32 << 20) + 1, 0, false}};
    // An answer of exactly the limit is taken, and one byte more isn't. A limit of 0 in the table
    // means that none is set; then one byte above 32 MiB is too much.
    for (auto& [size, limit, isTaken] : cases) {
        auto request = HttpRequest::Get(Url() + "/" + std::to_string(size));
        if (limit) request->SetLimit(limit);
        request->Send();
        ASSERT_TRUE(RunUntil([&] { return request->Done(); }));
        EXPECT_EQ(request->Failed(), !isTaken) << size;
        EXPECT_EQ(request->Error(), isTaken ? "" : "The answer is longer than it may be");
    }
}

TEST_F(HttpRequestTest, FilesAnswerOnlyInsideTheAppsFolders) {
    Files->Write(Files->Persistent() + "/a b.txt", "kept");
    // The file has to exist, or the requests for it would fail for the wrong reason.
    std::ofstream(folder + "/secret") << "secret";
    auto Read = [&](const std::string& url) {
        auto request = HttpRequest::Get(url);
        request->Send();
        RunFrames(3);
        EXPECT_TRUE(request->Done());
        return request->Failed() ? "failed" : std::to_string(request->Status()) + " " + request->Body();
    };
    EXPECT_EQ(Read("file://" + Files->Persistent() + "/a%20b.txt"), "200 kept");
    EXPECT_EQ(Read("file://" + Files->Persistent() + "/none"), "failed");
    EXPECT_EQ(Read("file://" + Files->Persistent() + "/../secret"), "failed");
    // The dots are written as escapes here. Since %20 is turned into a space above, a check of the
    // raw text alone would miss them.
    EXPECT_EQ(Read("file://" + Files->Persistent() + "/%2e%2e/secret"), "failed");
    EXPECT_EQ(Read("file://" + folder + "/secret"), "failed");
}

TEST_F(HttpRequestTest, GoesOnWhileTheAppIsPaused) {
    int asked = 0;
    StartServer([&](const HttpQuestion&) {
        asked++;
        return HttpAnswer{.body = "{}"};
    });
    App->SetPaused(true);
    auto request = HttpRequest::Get(Url());
    request->Send();
    // Lets the transfer go on without a frame, so the server is asked while the app is paused.
    Settle();
    EXPECT_EQ(asked, 1);
    EXPECT_FALSE(request->Done()) << "the answer waits for a frame";
    App->SetPaused(false);
    RunFrames(1);
    EXPECT_TRUE(request->Done());
}
}
