#pragma once
#include "gs/core/bootstrap/bootstrap.h"
#include "gs/core/util/exponential_back_off.h"
#include "gs/state/store/abstract_store.h"

namespace gs::connection {
class Connection;
}

namespace gs::store {

// Keeps nothing on the device. The values come from the server when the SDK starts, and what changes is sent there.
//
// Keys with dots have short names of four characters there. Which ones these are stands in the store itself, under "k":
//     {"k": {"gs": {"quests": "5e0a"}}, "5e0a": {...}}
class RemoteStore : public AbstractStore, public bootstrap::Bootstrappable {
public:
    // Milliseconds from the first change to the upload, and from an answer to its confirmation.
    static constexpr int DEFAULT_FLUSH_DELAY = 500;
    static constexpr int DEFAULT_CONFIRMATION_DELAY = 500;

    // Without a social id in the descriptor it is an APIError.
    RemoteStore(environment::Environment& env, system::SystemServices& sys, connection::Connection& connection,
                debug::Debug& debug);

    std::string BootstrapKey() const override { return "p"; }
    data::Dictionary BootstrapRequest() override;
    void OnBootstrap(const data::Dictionary& answer) override;

    // A value that can't be sent stays out, with an error in the log: it would keep all others from the server.
    void SetValue(const std::string& name, const data::Value& value, engine::Callback<void(bool)> done = {}) override;
    void Commit() override { CheckPersistData(0); }

protected:
    std::optional<std::string> MapKey(const std::string& key, bool write) override;
    void DidUpdateStore(const std::string*) override { CheckPersistData(DEFAULT_FLUSH_DELAY); }

private:
    // A short name that no other key has, or an APIError.
    static std::string CreateNewKey(const std::string& key, const data::Dictionary& keyMap);

    // Sends what differs from the server's values, after a delay in milliseconds. If that is due already, nothing changes.
    void CheckPersistData(int delay);
    void SendChanges();

    // The data is a list of changes, all values, or null for a mere sign of life.
    void SendRequest(const data::Value& data);
    void OnResponse(const data::Dictionary& answer);
    void ProcessUpdateResponse(const data::Dictionary& params);
    void ApplyDelta(const data::List& delta);

    // Plans what the server hears while nothing changes: that its new version has come, and then signs of life.
    void KeepInTouch();

    // Sends something later, unless something else is sent before.
    void After(int milliseconds, engine::Callback<void()> send);

    connection::Connection& _conn;
    const std::string _remoteKey;
    std::string _agentId, _storeVersion;

    // The values that the server is known to have.
    data::Dictionary _storePersisted;

    // The values that are on their way there, or none.
    data::Dictionary _storeForFlush;

    // Only one request is under way at a time.
    bool _isSending = false;

    // The last request has no answer, so nobody knows whether it counts.
    bool _isUncertain = false;

    // The server has told a new version, and no request has named it yet.
    bool _isUnconfirmed = false;

    // Since the last answer with a version.
    bool _hasSentAll = false;

    // Changes are due to be sent.
    bool _isFlushScheduled = false;

    // Cancels what is due.
    system::CancelAction _next;

    // Milliseconds. At 0 the server wants no signs of life.
    int _pingPeriod = 0;

    int _confirmationDelay = DEFAULT_CONFIRMATION_DELAY;
    util::ExponentialBackOff _backOff;
    log::Logger _logger = LoggerFactory::GetLogger("gs.store.RemoteStore");
};
}
