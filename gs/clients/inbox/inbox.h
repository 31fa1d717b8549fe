#pragma once
#include "gs/clients/reply.h"
#include "gs/core/async/async_op_manager.h"

namespace gs::state {
class StateManager;
}

namespace gs::inbox {

// The player's letters, which lie on the server.
class Inbox {
public:
    using Done = engine::Callback<void(bool success)>;

    // Receives none after a failure.
    using Listed = engine::Callback<void(const data::List& messages)>;

    virtual ~Inbox() = default;

    // Sends a letter to one player, named by a text, or to several, named by a list of texts. Anything else is an Error.
    virtual void Send(const data::Value& target, const std::string& type, const std::string& subject,
                      const data::Dictionary& params, engine::OwnerRef owner, Done callback) = 0;

    // Fetches letters, and with `clear` takes them out of the box. After a failure some may come again, under the same ids. A
    // maximum below 1 means all of them. A missing callback is an Error.
    virtual void List(engine::OwnerRef owner, Listed callback, bool clear, int offset, int max) = 0;

    // Deletes one letter or several.
    virtual void Del(const data::Value& ids, engine::OwnerRef owner, Done callback) = 0;
};
inline const di::Register<Inbox> inboxInterface("gs.inbox.Inbox");

class DefaultInbox : public di::Service, public Inbox {
public:
    DefaultInbox(async::AsyncOpManager& manager, state::StateManager& stateManager)
        : _manager(manager), _stateManager(stateManager) {}
    void Send(const data::Value& target, const std::string& type, const std::string& subject,
              const data::Dictionary& params, engine::OwnerRef owner, Done callback) override;
    void List(engine::OwnerRef owner, Listed callback, bool clear, int offset, int max) override;
    void Del(const data::Value& ids, engine::OwnerRef owner, Done callback) override;

private:
    void Delete(const data::List& letters);
    async::AsyncOpManager& _manager;
    state::StateManager& _stateManager;
};
}
