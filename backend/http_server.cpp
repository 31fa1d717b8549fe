/*
 * Serves HTTP over nonblocking sockets, driven by repeated calls of Step. A Step first hands out
 * answers that have become ready, then polls, reads what has arrived, passes complete questions to
 * the handler and writes what the sockets take. Bytes wait in each connection's arrived and
 * leaving, so a question or an answer may spread over many Steps. While isHeld is set, no further
 * question is taken; isClosing ends the connection once leaving is empty.
 */
#include "backend/http_server.h"
#include <algorithm>
#include <arpa/inet.h>
#include <cerrno>
#include <charconv>
#include <cstring>
#include <fcntl.h>
#include <linux/sockios.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <stdexcept>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

namespace backend {
namespace {

// Beyond either limit the connection ends without an answer. The head's limit is checked only as
// long as its end hasn't arrived.
constexpr std::size_t LongestHead = 64 << 10;
constexpr std::size_t LongestBody = 64 << 20;

std::string_view Trimmed(std::string_view text) {
    std::size_t first = text.find_first_not_of(" \t");
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(" \t") - first + 1);
}

// The length of the body, or more than is allowed if it isn't told properly.
std::size_t LengthOf(const HttpQuestion& question) {
    std::string text = question.Header("content-length");
    // Chunked bodies aren't read. A transfer encoding without a length gives a value over the
    // limit, which makes TakeQuestion close the connection.
    if (text.empty()) return question.Header("transfer-encoding").empty() ? 0 : LongestBody + 1;
    std::size_t length = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), length);
    // The whole text must be a number: for "12x" the parsing stops at the x, and the result is
    // over the limit.
    return error == std::errc() && end == text.data() + text.size() ? length : LongestBody + 1;
}

// An interrupted call counts as one that would wait; a later Step tries again.
bool WouldWait() { return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR; }
}

std::string Lower(std::string_view text) {
    std::string lower(text);
    for (char& letter : lower)
        if (letter >= 'A' && letter <= 'Z') letter = char(letter | 32);
    return lower;
}

std::string HttpQuestion::Header(std::string_view name) const {
    for (auto& [each, value] : headers)
        if (each == name) return value;
    return {};
}

std::string HttpQuestion::Cookie(std::string_view name) const {
    // The "; " in front of both makes only whole names match: in "mysid=1; sid=2", the name "sid"
    // finds 2 and not the end of "mysid".
    std::string all = "; " + Header("cookie"), wanted = "; " + std::string(name) + "=";
    std::size_t start = all.find(wanted);
    if (start == all.npos) return {};
    start += wanted.size();
    return all.substr(start, all.find(';', start) - start);
}

HttpServer::HttpServer(int port, Clock clock, Handler handler)
    : _clock(std::move(clock)), _handler(std::move(handler)) {
    _listener = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    int on = 1;
    setsockopt(_listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(std::uint16_t(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    auto* plain = reinterpret_cast<sockaddr*>(&address);
    // getsockname overwrites the address with the real one, which tells the port that the system
    // chose for port 0.
    if (bind(_listener, plain, size) || listen(_listener, 1024) || getsockname(_listener, plain, &size)) {
        // The destructor doesn't run when a constructor throws, so the socket is closed here.
        close(_listener);
        throw std::runtime_error("Port " + std::to_string(port) + " can't be used: " + std::strerror(errno));
    }
    _port = ntohs(address.sin_port);
}

HttpServer::~HttpServer() {
    for (auto& connection : _connections) close(connection.socket);
    close(_listener);
}

void HttpServer::Step(int waitMilliseconds) {
    AnswerLater();
    std::vector<pollfd> sockets = {{_listener, POLLIN, 0}};
    for (auto& connection : _connections) {
        bool isSlow = connection.bytesPerSecond > 0;
        // A slow answer doesn't ask for POLLOUT: its socket usually has room, so poll would return
        // at once and Step would spin.
        auto events = short(POLLIN | (connection.leaving.empty() || isSlow ? 0 : POLLOUT));
        sockets.push_back({connection.socket, events, 0});
        // A slow answer goes on as the clock does.
        if (isSlow) waitMilliseconds = std::min(waitMilliseconds, 50);
    }
    poll(sockets.data(), sockets.size(), waitMilliseconds);
    // Place 0 is the listener's, and the connections follow in the order of the list. Accept comes
    // after the loop because a connection added before it would have no entry in sockets.
    std::size_t i = 1;
    for (auto connection = _connections.begin(); connection != _connections.end(); i++) {
        bool isOpen = !(sockets[i].revents & (POLLIN | POLLHUP | POLLERR)) || Read(*connection);
        // Needed even if nothing has arrived now: questions that came during a held answer still
        // wait in the buffer.
        if (isOpen) AnswerAll(*connection);
        if (isOpen && Write(*connection)) {
            ++connection;
        } else {
            close(connection->socket);
            connection = _connections.erase(connection);
        }
    }
    if (sockets[0].revents) Accept();
}

void HttpServer::Accept() {
    while (true) {
        int socket = accept4(_listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (socket < 0) return;
        int on = 1;
        setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        _connections.push_back({socket, {}});
    }
}

bool HttpServer::Read(Connection& connection) {
    char bytes[16384];
    while (true) {
        ssize_t count = recv(connection.socket, bytes, sizeof bytes, 0);
        if (count > 0)
            connection.arrived.append(bytes, std::size_t(count));
        else
            return count < 0 && WouldWait();
    }
}

bool HttpServer::Write(Connection& connection) {
    while (!connection.leaving.empty()) {
        std::size_t due = connection.leaving.size();
        if (connection.bytesPerSecond > 0) {
            // With 100 unlimited bytes and 1000 bytes per second, 150 may be out after 50 ms. If
            // 100 are sent, 50 are due. If none are, the connection waits for a later Step.
            auto allowed =
                connection.unlimited + std::size_t((_clock() - connection.since) * connection.bytesPerSecond / 1000);
            due = std::min(due, allowed - std::min(allowed, connection.sent));
            if (!due) return true;
        }
        // Without MSG_NOSIGNAL, a client that has gone away would raise SIGPIPE, which ends the
        // process by default.
        ssize_t count = send(connection.socket, connection.leaving.data(), due, MSG_NOSIGNAL);
        if (count < 0) return WouldWait();
        connection.leaving.erase(0, std::size_t(count));
        connection.sent += std::size_t(count);
    }
    if (connection.bytesPerSecond > 0) {
        // The slow answer is through, so the next Step may take the questions behind it.
        connection.bytesPerSecond = 0;
        connection.isHeld = false;
    }
    return !connection.isClosing;
}

void HttpServer::AnswerAll(Connection& connection) {
    HttpQuestion question;
    while (!connection.isHeld && !connection.isClosing && TakeQuestion(connection, question))
        Answer(connection, question);
}

bool HttpServer::TakeQuestion(Connection& connection, HttpQuestion& question) {
    std::string_view arrived = connection.arrived;
    std::size_t headEnd = arrived.find("\r\n\r\n");
    if (headEnd == arrived.npos) {
        connection.isClosing = arrived.size() > LongestHead;
        return false;
    }
    question = {};
    std::string_view head = arrived.substr(0, headEnd);
    std::string_view first = head.substr(0, head.find("\r\n"));
    question.method = first.substr(0, first.find(' '));
    first.remove_prefix(std::min(first.size(), question.method.size() + 1));
    question.target = first.substr(0, first.find(' '));
    // Here "at" is the line break before a header. The last header has none behind it, and substr
    // then cuts the huge length to what is left. A line without a colon becomes a name with an
    // empty value.
    for (std::size_t at = head.find("\r\n"); at != head.npos; at = head.find("\r\n", at + 2)) {
        std::string_view line = head.substr(at + 2, head.find("\r\n", at + 2) - at - 2);
        std::size_t colon = std::min(line.find(':'), line.size());
        question.headers.emplace_back(Lower(line.substr(0, colon)),
                                      Trimmed(line.substr(std::min(colon + 1, line.size()))));
    }
    std::size_t length = LengthOf(question);
    if (length > LongestBody) {
        connection.isClosing = true;
        return false;
    }
    std::size_t bodyStart = headEnd + 4;
    // Nothing is taken out of the buffer yet, so the head is parsed again when more has arrived.
    // isContinued keeps the interim answer to one per question.
    if (arrived.size() - bodyStart < length) {
        if (!question.Header("expect").empty() && !std::exchange(connection.isContinued, true))
            connection.leaving += "HTTP/1.1 100 Continue\r\n\r\n";
        return false;
    }
    question.body = arrived.substr(bodyStart, length);
    // Must come after the last use of head and body, which are views into this buffer. What stays
    // is the start of the next question.
    connection.arrived.erase(0, bodyStart + length);
    connection.isContinued = false;
    return true;
}

void HttpServer::Answer(Connection& connection, const HttpQuestion& question) {
    Give(connection, _handler(question), question.method != "HEAD");
}

void HttpServer::Give(Connection& connection, HttpAnswer answer, bool hasBody) {
    // Replaces the function that has just answered, so AnswerLater doesn't call it again. An
    // answer with a "later" of its own keeps the client waiting.
    connection.later = answer.later;
    connection.isHeld = bool(answer.later);
    if (answer.later) return;
    // Write releases a Slow connection at its end. A Silent one stays held until the client leaves
    // or the server is destroyed.
    connection.isHeld = answer.manner == HttpAnswer::Silent || answer.manner == HttpAnswer::Slow;
    connection.isClosing = answer.manner == HttpAnswer::Lost || answer.manner == HttpAnswer::Half;
    if (answer.manner == HttpAnswer::Silent || answer.manner == HttpAnswer::Lost) return;

    std::string& out = connection.leaving;
    out += "HTTP/1.1 " + std::to_string(answer.status) + " " + (answer.status == 200 ? "OK" : "Answer") + "\r\n";
    if (!answer.type.empty()) out += "Content-Type: " + answer.type + "\r\n";
    for (auto& [name, value] : answer.headers) out += name + ": " + value + "\r\n";
    out += "Content-Length: " + std::to_string(answer.body.size()) + "\r\n\r\n";
    // All that is in the buffer by now may leave at once, including earlier answers that haven't
    // gone out.
    connection.unlimited = out.size();
    // The length above is already told in full: of 100 bytes announced, 50 are sent before the
    // connection closes.
    if (answer.manner == HttpAnswer::Half) answer.body.resize(answer.body.size() / 2);
    if (hasBody) out += answer.body;
    if (answer.manner == HttpAnswer::Slow) {
        connection.bytesPerSecond = std::max(1, answer.bytesPerSecond);
        connection.since = _clock();
        connection.sent = 0;
    }
}

void HttpServer::AnswerLater() {
    for (auto& connection : _connections) {
        if (!connection.later) continue;
        if (auto answer = connection.later()) Give(connection, std::move(*answer), true);
    }
}

int HttpServer::Withheld() const {
    int held = 0;
    for (auto& connection : _connections) {
        int undelivered = 0;
        ioctl(connection.socket, SIOCOUTQ, &undelivered);
        // Held connections may have bytes in leaving, since a slow answer moves only with the
        // clock. Bytes still in a socket's send queue count as on their way for both kinds.
        if (undelivered || (!connection.isHeld && !connection.leaving.empty())) return -1;
        held += connection.isHeld;
    }
    return held;
}
}
