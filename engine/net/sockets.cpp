/*
 * Wraps the system's IPv4 sockets so that no call here blocks: sockets are opened or accepted as
 * non-blocking, and a call that would wait leaves its work for later. Other failures become
 * exceptions through Fail. What a TcpConnection sends gathers in a buffer, which Flush empties as
 * far as the system takes it. Flush runs only inside Send and Receive, so a connection gets
 * established and its rest gets sent only while the owner keeps calling one of them.
 */
#include "engine/net/sockets.h"
#include <arpa/inet.h>
#include <cerrno>
#include <cstring>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

namespace engine {
namespace {

// The length field of UDP has 16 bits, so no datagram is cut off by a buffer of this size.
constexpr std::size_t LongestDatagram = 65535;

[[noreturn]] void Fail(int reason) { throw std::runtime_error(std::strerror(reason)); }
// Wrap the system call itself in this, since any call in between could overwrite errno.
int Checked(int result) {
    if (result < 0) Fail(errno);
    return result;
}

sockaddr_in PlaceOf(const std::string& address, int port) {
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(std::uint16_t(port));
    // inet_pton looks up no names, so "localhost" fails just as port 65536 does, which the cast
    // above has turned into 0.
    if (port < 0 || port > 65535 || inet_pton(AF_INET, address.c_str(), &place.sin_addr) != 1) Fail(EINVAL);
    return place;
}
const sockaddr* Plain(const sockaddr_in& place) { return reinterpret_cast<const sockaddr*>(&place); }

Socket Open(int type) { return Socket(Checked(socket(AF_INET, type | SOCK_NONBLOCK | SOCK_CLOEXEC, 0))); }

void Bind(const Socket& socket, const std::string& address, int port) {
    auto place = PlaceOf(address, port);
    Checked(bind(socket.Handle(), Plain(place), sizeof place));
}

// Reads errno, so it must directly follow the failed call. An interrupted call counts as waiting
// too and is tried again next time.
bool WouldWait() { return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR; }
}

Socket::~Socket() {
    if (_handle >= 0) close(_handle);
}

UdpSocket::UdpSocket(int port, const std::string& address) : _socket(Open(SOCK_DGRAM)) {
    int on = 1;
    // SO_REUSEADDR has an effect only if it is set before Bind. Without SO_BROADCAST the system
    // refuses to send to a broadcast address.
    for (int option : {SO_REUSEADDR, SO_BROADCAST})
        Checked(setsockopt(_socket.Handle(), SOL_SOCKET, option, &on, sizeof on));
    Bind(_socket, address, port);
}

std::optional<Datagram> UdpSocket::Receive() {
    char bytes[LongestDatagram];
    sockaddr_in sender{};
    socklen_t size = sizeof sender;
    ssize_t count = recvfrom(_socket.Handle(), bytes, sizeof bytes, 0, reinterpret_cast<sockaddr*>(&sender), &size);
    // A count of 0 is an empty datagram and is passed on, unlike in TCP, where it means the end.
    if (count < 0 && WouldWait()) return std::nullopt;
    if (count < 0) Fail(errno);
    char address[INET_ADDRSTRLEN] = {};
    inet_ntop(AF_INET, &sender.sin_addr, address, sizeof address);
    return Datagram{std::string(bytes, std::size_t(count)), address};
}

void UdpSocket::Send(const std::string& bytes, const std::string& address, int port) {
    auto place = PlaceOf(address, port);
    Checked(int(sendto(_socket.Handle(), bytes.data(), bytes.size(), MSG_NOSIGNAL, Plain(place), sizeof place)));
}

TcpConnection::TcpConnection(Socket socket, bool isConnected) : _socket(std::move(socket)), _isConnected(isConnected) {
    // Small messages go at once. Otherwise each would wait until the one before it has arrived.
    int on = 1;
    Checked(setsockopt(_socket.Handle(), IPPROTO_TCP, TCP_NODELAY, &on, sizeof on));
}

TcpConnection::TcpConnection(const std::string& address, int port) : TcpConnection(Open(SOCK_STREAM), false) {
    auto place = PlaceOf(address, port);
    // A non-blocking connect normally reports EINPROGRESS. Even if it succeeds at once, it is
    // Flush that notes the connection.
    if (connect(_socket.Handle(), Plain(place), sizeof place) && errno != EINPROGRESS) Fail(errno);
}

void TcpConnection::Flush() {
    if (!_isConnected) {
        pollfd state{_socket.Handle(), POLLOUT, 0};
        // With a timeout of 0 this only looks. A failed attempt also ends the wait, so SO_ERROR
        // must tell whether the connection stands.
        if (poll(&state, 1, 0) < 1) return;
        int reason = 0;
        socklen_t size = sizeof reason;
        Checked(getsockopt(_socket.Handle(), SOL_SOCKET, SO_ERROR, &reason, &size));
        if (reason) Fail(reason);
        _isConnected = true;
    }
    while (!_leaving.empty()) {
        ssize_t count = send(_socket.Handle(), _leaving.data(), _leaving.size(), MSG_NOSIGNAL);
        if (count < 0 && WouldWait()) return;
        if (count < 0) Fail(errno);
        // The system may take only a part: of 100 bytes with 60 taken, 40 stay in front for the
        // next round, in their order.
        _leaving.erase(0, std::size_t(count));
    }
}

void TcpConnection::Send(const std::string& bytes) {
    _leaving += bytes;
    Flush();
}

std::optional<std::string> TcpConnection::Receive() {
    Flush();
    std::string arrived;
    // Empty text means that nothing has come yet. Only nullopt means that the other side has
    // closed.
    if (!_isConnected) return arrived;
    char bytes[65535];
    // What is still to come waits for the next call, so that one that sends without end holds up nobody.
    ssize_t count = recv(_socket.Handle(), bytes, sizeof bytes, 0);
    if (count < 0 && !WouldWait()) Fail(errno);
    if (!count) return std::nullopt;
    if (count > 0) arrived.assign(bytes, std::size_t(count));
    return arrived;
}

TcpListener::TcpListener(const std::string& address) : _socket(Open(SOCK_STREAM)) {
    // Port 0 lets the system choose a free one, which getsockname then tells.
    Bind(_socket, address, 0);
    Checked(listen(_socket.Handle(), 4));
    sockaddr_in place{};
    socklen_t size = sizeof place;
    Checked(getsockname(_socket.Handle(), reinterpret_cast<sockaddr*>(&place), &size));
    _port = ntohs(place.sin_port);
}

std::unique_ptr<TcpConnection> TcpListener::Accept() {
    // On Linux an accepted socket doesn't inherit these flags from the listener, so they are asked
    // for again.
    int handle = accept4(_socket.Handle(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (handle < 0 && !WouldWait()) Fail(errno);
    return handle < 0 ? nullptr : std::unique_ptr<TcpConnection>(new TcpConnection(Socket(handle), true));
}
}
