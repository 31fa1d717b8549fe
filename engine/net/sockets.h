#pragma once
#include <memory>
#include <optional>
#include <string>
#include <utility>

// Plain sockets, for links between programs of one developer. Nothing here ever waits: whoever uses a socket asks it in each
// frame what has come. What can't be done is a std::runtime_error with the system's reason.

namespace engine {

// A socket of the system, which is closed with this.
class Socket {
public:
    explicit Socket(int handle = -1) : _handle(handle) {}
    Socket(Socket&& other) noexcept : _handle(std::exchange(other._handle, -1)) {}
    Socket& operator=(Socket&& other) noexcept {
        std::swap(_handle, other._handle);
        return *this;
    }
    ~Socket();
    int Handle() const { return _handle; }

private:
    int _handle;
};

struct Datagram {
    std::string Bytes;

    // Who has sent it, such as "192.168.0.7".
    std::string Address;
};

class UdpSocket {
public:
    // Takes a port, which other programs may have too, on one address of this machine. "0.0.0.0" means all of them.
    explicit UdpSocket(int port, const std::string& address = "0.0.0.0");

    // The next one that has arrived, or none.
    std::optional<Datagram> Receive();

    void Send(const std::string& bytes, const std::string& address, int port);

private:
    Socket _socket;
};

class TcpConnection {
public:
    // Begins to connect. What is sent meanwhile waits.
    TcpConnection(const std::string& address, int port);

    // What has arrived since the last call. None once the other side has closed the connection.
    std::optional<std::string> Receive();

    void Send(const std::string& bytes);

    // Whether the other side has answered.
    bool IsConnected() const { return _isConnected; }

private:
    friend class TcpListener;
    TcpConnection(Socket socket, bool isConnected);

    // Sends what waits, as far as that goes now.
    void Flush();

    Socket _socket;
    bool _isConnected;
    std::string _leaving;
};

// Waits for connections.
class TcpListener {
public:
    // Any free port of the address.
    explicit TcpListener(const std::string& address);
    int Port() const { return _port; }

    // The next one who wants to connect, or null.
    std::unique_ptr<TcpConnection> Accept();

private:
    Socket _socket;
    int _port = 0;
};
}
