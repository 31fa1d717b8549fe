#pragma once
#include "engine/base/callback.h"
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"
#include <memory>
#include <optional>
#include <string>

namespace engine {
class CookieJar;
}
namespace gs::connection {
struct Request;
}

namespace gs::backend {

// Takes what the backend has to tell.
class BackendDelegate {
public:
    virtual ~BackendDelegate() = default;

    // Receives the server's answer to a request, or what went wrong as "_error". The network's own result stands beside
    // it as "_networkResult", "_statusCode" and "_networkMessage".
    virtual void onResponse(std::uint32_t requestId, const data::Dictionary& parameters) = 0;

    virtual void onDisconnect() = 0;
};

// Carries requests to the game's server.
class Backend {
public:
    virtual ~Backend() = default;

    // The id that the server gave this player. None before the first answer.
    virtual std::optional<std::string> ClientId() const = 0;

    // The secrets by which the server knows this session, for all requests that speak in the player's name.
    virtual std::shared_ptr<engine::CookieJar> Cookies() const { return nullptr; }

    virtual void SetDelegate(BackendDelegate* delegate) = 0;
    virtual bool isConnected() const = 0;
    virtual void connect(engine::Callback<void()> success,
                         engine::Callback<void(const std::string& message)> error) = 0;
    virtual void sendRequest(std::shared_ptr<connection::Request> request) = 0;
    virtual void cancelRequest(std::uint32_t requestId) = 0;

    engine::Handlers<> OnClientIdChange;
};
inline const di::Register<Backend> backendInterface("gs.backend.Backend");

// Never connects, so nothing is ever sent.
class NullBackend : public di::Service, public Backend {
public:
    std::optional<std::string> ClientId() const override { return {}; }
    void SetDelegate(BackendDelegate*) override {}
    bool isConnected() const override { return false; }
    void connect(engine::Callback<void()>, engine::Callback<void(const std::string&)>) override {}
    void sendRequest(std::shared_ptr<connection::Request>) override {}
    void cancelRequest(std::uint32_t) override {}
};
}
