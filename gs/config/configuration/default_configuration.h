#pragma once
#include "engine/base/callback.h"
#include "gs/config/configuration/calls_in_interval_filter.h"
#include "gs/core/companion/companion_messages_notifier.h"
#include "gs/core/oob/oob_manager.h"
#include "gs/state/persist/persistence.h"
#include <optional>

namespace gs::connection {
class Connection;
}
namespace gs::environment {
class Environment;
}

namespace gs::configuration {

// Begins with the descriptor's "config0". From then on it rides along with all requests: it tells the server which
// version it has, and gets what has changed since, or a whole tree. It keeps all of it on the device.
class DefaultConfiguration : public di::Service,
                             public Configuration,
                             public persist::Persistable,
                             public oob::OOBSource,
                             public companion::CompanionDataReceiver {
public:
    static constexpr const char* OOB_KEY = "c";
    static constexpr const char* POLL_SOURCE = "configV1-poll";

    // Milliseconds.
    static constexpr int DEFAULT_TIMEOUT = 5000;

    struct ConfigResult {
        bool Error = false;
        std::string Message;

        // None if nothing has changed.
        std::optional<ConfigChangeType> ChangeType;
    };

    DefaultConfiguration(environment::Environment& env, persist::Persistence& persistence, oob::OOBManager& oob,
                         companion::CompanionMessagesNotifier& companion, connection::Connection& connection,
                         system::SystemServices& sys)
        : _env(env), _persistence(persistence), _oob(oob), _companion(companion), _connection(connection), _sys(sys) {}
    void Init() override;
    void Dispose() override;

    // Readers may change what they get. The next change of the server takes its place.
    data::Dictionary Data() const override { return _overlay ? _overlayConfig : _publicConfig; }
    std::vector<std::string> Labels() const override { return _labels; }
    data::Dictionary Overlay() const override { return _overlay; }
    void SetOverlay(const data::Dictionary& overlay) override;

    // 0 means that the server has never sent anything.
    int Version() const { return _version; }

    // Asks the server for changes. A time-out below 0 stands for the usual one. Without a change to the tree, an answer
    // of the server may leave the callback out.
    void Poll(engine::OwnerRef owner, engine::Callback<void(const ConfigResult&)> callback,
              int timeoutMilliseconds = -1);

    std::uint32_t PersistableVersion() const override { return 1; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;
    data::Value oobBuildRequest() override;
    void oobProcessResponse(const data::Value& part) override;

    // Takes "update" with an "overlay", which "modifyConfig" makes permanent, and "reset".
    void OnCompanionDataReceived(const std::string& messageType, const data::Dictionary& data) override;

protected:
    // Takes over a whole tree of the server. Answers the change, of which nobody has heard yet.
    ConfigChangedArgs TakeAll(int version, const data::Dictionary& tree);

    // Lays the overlay over the new tree.
    void RenewOverlay();

    // Tells the SDK, then the game.
    void TellChange(const ConfigChangedArgs& change);

private:
    // What the next request tells the server. The numbers are stored.
    enum class OobState {
        // Nothing.
        OOB_IDLE,
        // The version that is here.
        OOB_ACK,
        // That the whole tree is needed.
        OOB_REQUEST_FULL,
        // That there is nothing from the server yet.
        OOB_BOOTSTRAP
    };

    // Somebody who waits for the outcome of a poll.
    struct Waiting {
        engine::OwnerRef owner = engine::Nobody;
        engine::Callback<void(const ConfigResult&)> callback;
        void Tell(const ConfigResult& result);
    };

    // Both take over what the server sends, and answer how the tree has changed, if it has.
    std::optional<ConfigChangedArgs> TakeTree(const data::Value& part);
    std::optional<ConfigChangedArgs> ApplyDelta(int base, int target, const data::List& entries);

    void Replace(const data::Dictionary& config);
    void SetLabels(const data::List& labels);
    void ApplyOverlay(const data::Dictionary& overlay, bool anew);
    void HandlePoll(Waiting poll, const data::Dictionary& answer);

    environment::Environment& _env;
    persist::Persistence& _persistence;
    oob::OOBManager& _oob;
    companion::CompanionMessagesNotifier& _companion;
    connection::Connection& _connection;
    system::SystemServices& _sys;
    std::shared_ptr<persist::PersistenceHandle> _handle;
    log::Logger _logger = LoggerFactory::GetLogger("gs.configuration.DefaultConfiguration");

    // The tree as the server knows it, and the copy that others get.
    data::Dictionary _config = data::Dictionary::New(), _publicConfig = data::Dictionary::New();

    int _version = 0;
    std::vector<std::string> _labels;
    OobState _oobState = OobState::OOB_IDLE;

    // When the whole tree may be asked for, by the run time.
    std::int64_t _nextQuestion = 0;

    // The descriptor wants the tree to stay as it is.
    bool _disableUpdates = false;

    // The overlay, and the tree that it was laid over last.
    data::Dictionary _overlay, _overlayConfig;

    // Made by the first poll.
    std::unique_ptr<util::PollingCallInIntervalFilter> _pollFilter;

    // Waits for the part that comes with the answer being read.
    Waiting _poll;
};
}
