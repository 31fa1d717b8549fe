#pragma once
#include "gs/clients/reply.h"
#include "gs/core/async/async_op_manager.h"

namespace gs::gifting {

// Gifts within a group of players: one asks for something, another one gives it, and the first one accepts it.
class Gifting {
public:
    // Receives what the server answers, or the error. Without a callback the operation is done all the same.
    using Callback = engine::Callback<void(bool success, const data::Dictionary& data)>;

    virtual ~Gifting() = default;

    // The answer names the request as "rid".
    virtual void Request(const std::string& groupId, const std::string& type, const data::Dictionary& params,
                         engine::OwnerRef owner, Callback callback) = 0;

    virtual void Fulfill(const std::string& groupId, const std::string& requestId, engine::OwnerRef owner,
                         Callback callback) = 0;
    virtual void Accept(const std::string& groupId, const std::string& requestId, engine::OwnerRef owner,
                        Callback callback) = 0;
    virtual void GetItems(const std::string& groupId, engine::OwnerRef owner, Callback callback) = 0;
};
inline const di::Register<Gifting> giftingInterface("gs.gifting.Gifting");

class DefaultGifting : public di::Service, public Gifting {
public:
    explicit DefaultGifting(async::AsyncOpManager& manager) : _manager(manager) {}
    void Request(const std::string& groupId, const std::string& type, const data::Dictionary& params,
                 engine::OwnerRef owner, Callback callback) override;
    void Fulfill(const std::string& groupId, const std::string& requestId, engine::OwnerRef owner,
                 Callback callback) override;
    void Accept(const std::string& groupId, const std::string& requestId, engine::OwnerRef owner,
                Callback callback) override;
    void GetItems(const std::string& groupId, engine::OwnerRef owner, Callback callback) override;

private:
    void Send(const char* operation, const data::Dictionary& params, engine::OwnerRef owner, Callback callback);
    async::AsyncOpManager& _manager;
};
}
