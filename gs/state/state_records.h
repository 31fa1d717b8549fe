#pragma once
#include "gs/state/persist/persistence.h"

// The records on the device from which a state manager starts again.

namespace gs::state {

// Whether a tree from the server has a place in these records. A deeper one would keep the device from saving anything.
bool CanBeStored(const data::Value& tree);

// An error if a date or an object in the tree would keep it, and all that goes with it, from being stored and sent.
void CheckStorable(const data::Value& tree);

// Whether an upload tells anything but a version.
bool HasChanges(const data::Value& sent);

// An id that remembers whether it was set since somebody last looked.
class IdType {
public:
    const std::optional<std::string>& Id() const { return _id; }
    void SetId(std::optional<std::string> id) {
        _id = std::move(id);
        _dirty = true;
    }
    bool isDirty() const { return _dirty; }
    void clean() { _dirty = false; }

private:
    std::optional<std::string> _id;
    bool _dirty = false;
};

// The part that these records share: they know whether they differ from what is stored.
class StateRecord : public persist::Persistable {
public:
    std::uint32_t PersistableVersion() const override { return 0; }
    data::Dictionary persist(const std::string&) final {
        _isDirty = false;
        return Write();
    }
    bool IsDirty() const { return _isDirty; }
    void SetDirty() { _isDirty = true; }

protected:
    virtual data::Dictionary Write() const = 0;
    std::shared_ptr<persist::PersistenceHandle> _handle;

private:
    bool _isDirty = false;
};

class BaseState;

// The player's tree on this device. Beside it lies how the tree that the server knows differs from it: the file of that one
// can be older or newer after a kill or on a full disk, and would then show the changes of other devices as taken back here.
class LocalState : public StateRecord {
public:
    LocalState(persist::Persistence& persistence, BaseState& base) : _base(base) {
        _handle = persistence.Register(*this);
    }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;

    // None until there is a tree.
    const data::Dictionary& State() const { return _state; }
    void SetState(data::Dictionary state);

    const std::optional<std::string>& SocialId() const { return _sid.Id(); }
    void SetSocialId(std::optional<std::string> id);
    void CleanSocialIdDirtyState() { _sid.clean(); }

    // Whether there is a social id that the server hasn't been told. Asking for it counts as telling it.
    bool ShouldResendStateUpdate();

    // The server's name for the state that it knows. None until it has named one.
    const std::optional<std::string>& StateVersion() const { return _stateVersion; }
    void SetStateVersion(std::optional<std::string> version);

private:
    data::Dictionary Write() const override;
    BaseState& _base;
    IdType _sid;
    data::Dictionary _state;
    std::optional<std::string> _stateVersion;
};

// The tree as the server knows it.
class BaseState : public StateRecord {
public:
    explicit BaseState(persist::Persistence& persistence);
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    const data::Dictionary& State() const { return _state; }
    void SetState(data::Dictionary state);

    // Whether the server sees the player as connected to a social network.
    bool ServerIsSocialConnected() const { return _serverIsSocialConnected; }
    void SetServerIsSocialConnected(bool isConnected);

    // Counts the changes of this record, and the uploads that were made from it.
    int Edition() const { return _edition; }
    void SetEdition(int edition) { _edition = edition; }
    void SetDirty() {
        _edition++;
        StateRecord::SetDirty();
    }

    // Takes the place of what was stored here.
    void Restore(data::Dictionary state, bool isConnected, int edition);

private:
    data::Dictionary Write() const override;
    data::Dictionary _state;
    bool _serverIsSocialConnected = false;
    int _edition = 0;
};

// What is under way to the server.
class ServerUpdateState : public StateRecord {
public:
    explicit ServerUpdateState(persist::Persistence& persistence) { _handle = persistence.Register(*this); }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;

    // The next upload carries the whole tree.
    bool SendFullUpdate() const { return _sendFullUpdate; }
    void SetSendFullUpdate(bool isFull);

    // A list of changes, a whole tree, or null if nothing is under way.
    const data::Value& StateDataSending() const { return _stateDataSending; }
    void SetStateDataSending(data::Value data);

    // Nothing is under way any more. The file may go on telling of it, since the tree's file has a later edition.
    void SetArrived() { _stateDataSending = nullptr; }

    // The edition of the server's tree that has begun with this upload.
    int Edition() const { return _edition; }
    void SetEdition(int edition);

    // The social id of the player whose data is under way.
    const std::optional<std::string>& Sender() const { return _sender; }
    void SetSender(std::optional<std::string> socialId);

    // Tells the answers of one run apart, so a new count alone is no reason to write.
    int RequestCounter() const { return _requestCounter; }
    void SetRequestCounter(int count) { _requestCounter = count; }

private:
    data::Dictionary Write() const override;
    bool _sendFullUpdate = false;
    data::Value _stateDataSending;
    std::optional<std::string> _sender;
    int _edition = 0;
    int _requestCounter = 0;
};
}
