#pragma once
#include <cstdint>
#include <functional>
#include <list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// A small web server for programs of this machine. It has no thread of its own: whoever owns it calls Step.

namespace backend {

// Knows the letters A to Z only; others stay as they are.
std::string Lower(std::string_view text);

struct HttpQuestion {
    std::string method;

    // The part behind the host, as it was sent.
    std::string target;

    // Names are in lower case.
    std::vector<std::pair<std::string, std::string>> headers;

    std::string body;

    // Empty if there is no such header.
    std::string Header(std::string_view name) const;
    std::string Cookie(std::string_view name) const;
};

struct HttpAnswer {
    // How the answer goes out.
    enum Manner {
        Whole,
        // The connection ends without an answer.
        Lost,
        // The connection stays open without an answer.
        Silent,
        // The connection ends in the middle of the body.
        Half,
        // The headers come at once, and of the body some bytes every second.
        Slow
    };
    int status = 200;
    std::string type = "application/json";
    std::vector<std::pair<std::string, std::string>> headers = {};
    std::string body = {};
    Manner manner = Whole;
    int bytesPerSecond = 0;

    // If set, the client waits until this has an answer. That one goes out in place of this one.
    std::function<std::optional<HttpAnswer>()> later = {};
};

class HttpServer {
public:
    using Handler = std::function<HttpAnswer(const HttpQuestion&)>;

    // Milliseconds on a clock that never goes back.
    using Clock = std::function<std::int64_t()>;

    // Listens on this machine only. Port 0 takes any free one. If the port is taken, it is a std::runtime_error.
    HttpServer(int port, Clock clock, Handler handler);
    ~HttpServer();
    HttpServer(const HttpServer&) = delete;

    int Port() const { return _port; }

    // Does what can be done now. If that is nothing, it waits for at most so long.
    void Step(int waitMilliseconds);

    // For clients in the same process: how many requests get nothing more before the clock moves on. -1 as long as
    // something is still on its way.
    int Withheld() const;

private:
    struct Connection {
        int socket;
        std::string arrived;
        std::string leaving = {};
        bool isClosing = false;
        bool isContinued = false;

        // Set for an answer that is held back. Some come once there is one.
        bool isHeld = false;
        std::function<std::optional<HttpAnswer>()> later = {};

        int bytesPerSecond = 0;
        std::int64_t since = 0;

        // How much of a slow answer has gone out, and how much of it may do so at once.
        std::size_t sent = 0, unlimited = 0;
    };
    void Accept();

    // These answer false when the connection is over.
    bool Read(Connection& connection);
    bool Write(Connection& connection);

    void AnswerAll(Connection& connection);
    bool TakeQuestion(Connection& connection, HttpQuestion& question);
    void Answer(Connection& connection, const HttpQuestion& question);
    void Give(Connection& connection, HttpAnswer answer, bool hasBody);

    // Gives the answers that others have waited for.
    void AnswerLater();

    int _listener = -1;
    int _port = 0;
    Clock _clock;
    Handler _handler;
    std::list<Connection> _connections;
};
}
