#pragma once
#include "engine/base/callback.h"
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"
#include <optional>
#include <string>

namespace gs {

struct StateEventArgs {
    bool IsSocialConnected = false;

    // What the server has kept of this player. Only OnRecovered tells it.
    data::Dictionary RecoveredState = {};

    // The paths that the server has changed. Only OnChange tells them.
    data::List KeysModified = data::List::New();
};

// Another device of the player has gone on meanwhile, and so has this one. Only one of the two trees can be kept.
struct StateBranchArgs {
    // The tree of this device, the one that the server has, and the last one that both knew.
    data::Dictionary Own, Stored, Common;

    // Set it, and the server gets Own as it is after the call. Otherwise the server's tree takes its place.
    bool KeepsOwn = false;
};

// The server has refused a change.
struct StateExceptionArgs {
    int ErrorCode = 0;

    // Empty if the server gives none.
    std::string ErrorMessage;
};

struct StateExceptionCodes {
    // Another device has gone on from an older state.
    static constexpr int STATE_BRANCHING = 900;
};
}

namespace gs::state {

// Keeps the player's state: one tree, which the game changes in place, and which the server gets to know.
//     Data::Set(manager.UserState(), "coins", 5);
//     manager.Update();
class StateManager {
public:
    virtual ~StateManager() = default;

    // The tree has changed and has to reach the server.
    virtual void Update() = 0;

    // None if this manager keeps no state.
    virtual data::Dictionary UserState() const = 0;

    // The id of the player in a social network. None without one.
    virtual std::optional<std::string> SocialId() const = 0;
    virtual void SetSocialId(const std::optional<std::string>& id) = 0;

    virtual bool IsSocialConnected() const = 0;

    // Whether the server, as far as it has answered, sees the player as connected, too.
    virtual bool IsSocialConfirmed() const { return IsSocialConnected(); }

    virtual std::string SocialNetwork() const = 0;
    virtual std::string SocialNetworkId() const = 0;

    // Does a named operation on the state, at once or with the help of the server.
    virtual void SyncOp(const std::string& name, const data::Dictionary& data) = 0;
    virtual void AsyncOp(const std::string& name, const data::Dictionary& data, engine::OwnerRef owner,
                         engine::Callback<void(bool success)> callback) = 0;

    // The server has changed the tree.
    engine::Handlers<const StateEventArgs&> OnChange;

    // The server has told what it keeps of this player. The tree hasn't changed.
    engine::Handlers<const StateEventArgs&> OnRecovered;

    // The server has the whole state. The second one comes after each question for a kept state, whatever its outcome.
    engine::Handlers<const StateEventArgs&> OnChangeInternal, OnSRCVInternal;

    // The server wants to have the whole tree.
    engine::Handlers<const StateEventArgs&> OnFullUpdateRequested;

    engine::Handlers<const StateExceptionArgs&> OnStateException;

    // Asks which tree goes on.
    engine::Handlers<StateBranchArgs&> OnBranch;

    // The server sees the player as connected to a social network, or no longer.
    engine::Handlers<> OnSocialConnect, OnSocialDisconnect;
};
inline const di::Register<StateManager> stateManagerInterface("gs.state.StateManager");

// Keeps no state.
class NullStateManager : public di::Service, public StateManager {
public:
    void Update() override {}
    data::Dictionary UserState() const override { return {}; }
    std::optional<std::string> SocialId() const override { return {}; }
    void SetSocialId(const std::optional<std::string>&) override {}
    bool IsSocialConnected() const override { return false; }
    std::string SocialNetwork() const override { return {}; }
    std::string SocialNetworkId() const override { return {}; }
    void SyncOp(const std::string&, const data::Dictionary&) override {}
    void AsyncOp(const std::string&, const data::Dictionary&, engine::OwnerRef, engine::Callback<void(bool)>) override {
    }
};
}
