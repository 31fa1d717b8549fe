#pragma once
#include "gs/core/system/system_services.h"
#include "gs/core/util/exponential_back_off.h"
#include "gs/data/errors.h"
#include "gs/data/log.h"
#include "gs/state/state_manager.h"
#include "gs/state/state_records.h"

namespace gs::connection {
class Connection;
}
namespace gs::environment {
class Environment;
}

namespace gs::state {

// An upload that makes no sense, because the records don't fit together.
class InconsistentStateException : public Error {
public:
    explicit InconsistentStateException(const std::string& message = {}, std::exception_ptr inner = nullptr)
        : Error(message, std::move(inner)) {}
    std::string_view TypeName() const override { return "InconsistentStateException"; }
};

// Keeps the tree on the device and in step with the server. It uploads what differs from the tree that the server knows,
// half a second after the first change. An upload without an answer is sent again, unchanged, until it has one, even
// after a restart. So each change counts once.
//
// On the device lie four records, each in a file of its own. The app can be killed between any two writes, and on a full
// disk only some succeed. So the tree's file also tells what the server knows, and an upload counts only if it was made
// from just that. Before an upload leaves, the tree is written first and then the upload. If the tree's file is the older
// one all the same, the tree is made anew from the upload.
class AbstractStateManager : public di::Service,
                             public StateManager,
                             public persist::Persistable,
                             public di::Lifecycle {
public:
    // Milliseconds from the first change to the upload.
    static constexpr int UPDATE_DELAY = 500;

    // Milliseconds within which an upload must be answered.
    static constexpr int REQ_TIMEOUT = 5000;

    AbstractStateManager(connection::Connection& connection, system::SystemServices& sys, environment::Environment& env,
                         persist::DeviceOnlyPersistence& persistence);
    void Init() override;
    void OnStartup() override;

    void Update() override;

    // Without a tree it is an APIError.
    data::Dictionary UserState() const override;

    std::optional<std::string> SocialId() const override { return _localState->SocialId(); }

    // Another id needs a disconnect first, which is to set none. Breaking that rule is an APIError.
    void SetSocialId(const std::optional<std::string>& id) override;

    bool IsSocialConnected() const override { return bool(_localState->SocialId()); }
    bool IsSocialConfirmed() const override { return _baseState->ServerIsSocialConnected(); }

    // These are APIErrors: the game connects by setting the social id.
    std::string SocialNetwork() const override { Refuse("get SocialNetwork()"); }
    std::string SocialNetworkId() const override { Refuse("get SocialNetworkId()"); }
    void SyncOp(const std::string&, const data::Dictionary&) override { Refuse("SyncOp()"); }
    void AsyncOp(const std::string&, const data::Dictionary&, engine::OwnerRef, engine::Callback<void(bool)>) override {
        Refuse("AsyncOp()");
    }

    std::uint32_t PersistableVersion() const override { return 3; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

    // For a bootstrap that asks the server itself.
    void DisableStateRecovery() { _stateRecoveryCheckCompleted = true; }

    // Such a bootstrap sends what the first function answers; none means that the SDK has ended. The second one takes in
    // what the server makes of it.
    data::Dictionary BeginBootstrap();
    void EndBootstrap(const data::Dictionary& params);

    // Drops all changes that the server doesn't know. During an upload it is an APIError.
    void SetStateToBaseState();

protected:
    // The name of the upload.
    virtual std::string GetProtocolName() const = 0;

    // What an upload says. If it would say nothing, it is an InconsistentStateException.
    virtual data::Dictionary CreateReqParams() = 0;

    // Uploads at the start, if there is a reason to.
    virtual void ScheduleStateUpdateIfNecessary() = 0;

    // Whether the server must hear of the social id in another upload.
    virtual bool ShouldResendStateUpdate() = 0;

    // Begins with the tree of a new player.
    virtual void InitState();

    // Begins with what the server has at that version. Without a tree the own one stays.
    void BeginWith(const std::optional<std::string>& version, const data::Dictionary& tree);

    // Whether the server sees the player as connected to a social network, by what it answers to an upload.
    virtual bool IsConnectedIn(const data::Dictionary& params) const;

    // Hands what has changed to the store. Unless it is forced, the settings may keep it for the background. False if the
    // SDK has ended meanwhile, because the game hears of a full disk within this call.
    bool PersistenceFlush(bool force);

    environment::Environment& Env() const { return _env; }
    LocalState& Local() const { return *_localState; }
    BaseState& Base() const { return *_baseState; }
    ServerUpdateState& ServerUpdate() const { return *_serverUpdateState; }

    // An upload was asked for before anything could be sent.
    bool _updateDuringStateRecovery = false;

private:
    [[noreturn]] static void Refuse(const char* operation);
    void ScheduleServerRequestIfNecessary();
    bool RequestRecovery();
    void OnStateRecovered(const data::Dictionary& answer);
    void InternalUpdate() { ScheduleRequest(_updateDelay); }
    void ScheduleRequest(int delay);
    void ResetTimeouts();
    void Retry(const data::Dictionary& answer, void (AbstractStateManager::*attempt)());
    void TryAgain();
    void RetryUpdate();

    void OnRequestTimer();
    // Makes the next upload. Answers false if an earlier one has to be sent again, which may lack the latest changes.
    bool EvaluateStateDataSending();
    void SendRequest();
    void OnResponse(int requestId, const data::Dictionary& answer);

    // What the answer to an upload has brought about.
    struct Outcome {
        bool isChanged = false;
        data::List keysModified = data::List::New();

        // The server wants the whole tree.
        bool isAskedForAll = false;

        // The answer itself is a reason for another upload.
        bool isScheduled = false;

        // Whether the server sees the player as connected to a social network, before and after.
        bool wasConnected = false, isConnected = false;
    };
    void ProcessResponse(const data::Dictionary& params);
    bool KeepsOwnTree(const data::Dictionary& params);
    void Tell(const Outcome& outcome);
    bool TakeVersion(const data::Dictionary& params);
    void AdvanceBaseState();
    data::List ApplyUpdate(const data::Value& update, bool keepsOwn);
    static std::string GetUpdateType(const data::Value& update);

    // Takes up what was under way at the end of the last run.
    void RecoverUpload();

    void RecoverLegacy(const data::Dictionary& blob);
    void RecoverSingleRecord(const data::Dictionary& blob);

    // Has all that changed written now, and answers like PersistenceFlush.
    bool Commit();

    connection::Connection& _conn;
    system::SystemServices& _sys;
    persist::DeviceOnlyPersistence& _pers;
    environment::Environment& _env;
    const bool _saveOnBackgroundOnly, _allowSendFullUpdate;
    const int _updateDelay;
    util::ExponentialBackOff _exponentialBackOff;

    std::unique_ptr<BaseState> _baseState;
    std::unique_ptr<LocalState> _localState;
    std::unique_ptr<ServerUpdateState> _serverUpdateState;
    std::shared_ptr<persist::PersistenceHandle> _handle;

    // The first look at what there is to do is still to come.
    bool _isStarting = true;

    // An upload is made or under way, or waits for its next attempt.
    bool _processing = false;

    // There were further changes meanwhile.
    bool _requested = false;

    // How many uploads of the whole tree in a row the server has answered by asking for it again.
    int _fruitlessUploads = 0;

    // The state comes from an older app, in this run.
    bool _migrating = false;

    // It is known whether the server keeps a state of this player.
    bool _stateRecoveryCheckCompleted = false;

    // The same, as it stands in the store.
    bool _isCheckStored = false;

    // The next upload can't wait for a frame.
    bool _postImmediately = false;

    // Cancels the upload that is due at this run time.
    system::CancelAction _timer;
    std::int64_t _requestScheduledAt = 0;

    // Cancels the next attempt after a failure. None while no attempt is planned.
    system::CancelAction _serverErrorRetryTimer;
    void (AbstractStateManager::*_nextAttempt)() = nullptr;

    log::Logger _logger = LoggerFactory::GetLogger("gs.state.AbstractStateManager");
};
}
