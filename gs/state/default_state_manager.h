#pragma once
#include "gs/core/system/system_services.h"
#include "gs/core/util/exponential_back_off.h"
#include "gs/data/log.h"
#include "gs/state/class_factory.h"
#include "gs/state/op_services.h"
#include "gs/state/persist/persistence.h"
#include "gs/state/state_manager.h"

namespace gs::connection {
class Connection;
}

namespace gs::state {

// Keeps the player's state by operations with names, which the descriptor lists under "syncOps". The game never changes
// the tree itself:
//     manager.SyncOp("PickFruit", Data::Obj("fruit", "apple"));
// Such an operation runs at once, on a copy of the tree, and counts as one version. The server gets to know the changes and
// how many operations they stand for. Others are the server's own: AsyncOp has it do one, and it answers what that changes.
//
// An upload without an answer may have counted or not. The next one begins at the same version and takes its place, so
// nothing counts twice. That needs the record of that version on the device before an upload leaves.
//
// A device that knows no version asks first what the server keeps of the player, and goes on from that. A game that wants
// something else does an operation on its own tree while OnRecovered tells it.
class DefaultStateManager : public di::Service, public StateManager, public persist::Persistable, public di::Lifecycle {
public:
    DefaultStateManager(environment::Environment& env, system::SystemServices& sys, persist::Persistence& persistence,
                        connection::Connection& connection);
    void Init() override;
    void OnStartup() override { ScheduleServerRequestIfNecessary(); }

    // An operation that fails leaves the tree as it was, and its error goes to the caller.
    void SyncOp(const std::string& name, const data::Dictionary& parameters) override;

    // While one is under way, another one is an APIError.
    void AsyncOp(const std::string& name, const data::Dictionary& data, engine::OwnerRef owner,
                 engine::Callback<void(bool success)> callback) override;

    data::Dictionary UserState() const override;

    // The user's tree is "u" in it.
    data::Dictionary State() const;

    std::optional<std::string> SocialId() const override;
    bool IsSocialConnected() const override;
    std::string SocialNetwork() const override;
    std::string SocialNetworkId() const override;

    // These are APIErrors: there are operations for that.
    void Update() override;
    void SetSocialId(const std::optional<std::string>& id) override;

    // For the log.
    std::string ToString() const;

    std::uint32_t PersistableVersion() const override { return 1; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

protected:
    // Begins with a tree that the server knows.
    void InternalInit(int version, const data::Dictionary& tree);

private:
    // An operation that the server does.
    struct Order {
        std::string name;

        // None without parameters.
        data::Dictionary parameters;

        engine::OwnerRef owner;
        engine::Callback<void(bool success)> callback;
    };

    // What was sent and isn't answered yet.
    struct Sent {
        data::Dictionary state;
        int syncOpCount = 0;
        bool hasAsyncOp = false;
    };

    void InitState();
    void BeginWith(int version, const data::Dictionary& tree);
    void ValidateReentrancy() const;
    void VerifyIntegrity() const;
    data::Dictionary ExecuteSyncOp(const std::string& name, const data::Dictionary& parameters);

    void ScheduleServerRequestIfNecessary();
    void SendStateRecovery();
    void OnRecoveryResponse(const data::Dictionary& answer);
    bool IsDecidedByGame(const data::Dictionary& stored);
    void UpdateServer();
    data::Dictionary CreateReqParams() const;
    void OnServerCallback(const data::Dictionary& answer);

    // What an answer has brought about.
    struct Outcome {
        // The server has done its operation.
        bool isDone = false;

        bool isAskedForAll = false;
        data::List keysModified = data::List::New();
    };
    Outcome ProcessServerResponse(const data::Dictionary& answer);
    void Tell(const Outcome& outcome, std::shared_ptr<Order> answered);

    // The next request has to wait.
    void HoldBack();

    // Has the record written now. False if the SDK has ended meanwhile.
    bool Commit();

    environment::Environment& _env;
    system::SystemServices& _sys;
    persist::Persistence& _persistence;
    connection::Connection& _conn;
    ClassFactory<gs::SyncOp> _opFactory;
    util::ExponentialBackOff _exponentialBackOff;

    // The tree and its version.
    data::Dictionary _state;
    int _currentVersion = 0;

    // The tree that the server knows, as long as it is another one, and its version.
    data::Dictionary _baseState;
    int _baseVersion = 0;

    // How many operations lie between the two.
    int _syncOpCount = 0;

    // Null if there is none.
    std::shared_ptr<Order> _pendingAsyncOp;

    Sent _sent;
    bool _waitingForServerResponse = false;

    // Cancels the request that is to be sent next.
    system::CancelAction _pendingExecution;

    bool _executingSyncOp = false;

    // The run time before which nothing is sent.
    std::int64_t _nextAllowedRetry = 0;

    // The next upload carries the whole tree.
    bool _sendFullState = false;

    // It is known whether the server keeps a state of this player.
    bool _stateRecoveryCheckCompleted = false;

    std::shared_ptr<persist::PersistenceHandle> _handle;
    log::Logger _logger = LoggerFactory::GetLogger("gs.state.DefaultStateManager");
};
}
