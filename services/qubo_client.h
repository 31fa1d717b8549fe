#pragma once
#include "core/events/event.h"
#include "gs/data/value.h"

class IPersistableMap;

// What the server notes about this device. Names are stored.
ENGINE_ENUM(ClientRecordType, store, deviceToken, fbAccessToken, unlockedLevelId, purchasedAt, deviceCount,
            offlineStart)

// The game's way to the game services, which keep the player's state and the configuration. It answers little before it
// has started:
//     ServiceManager::QuboClient().InitService();
// An object of this class itself is the null form, which never starts.
class QuboClientInterface {
public:
    virtual ~QuboClientInterface() = default;
    // begins the start; calls InitializedEvent when it's done
    virtual void InitService() {}
    virtual bool IsGSInitialized() const { return false; }

    // the player's live state, to read and to write; none before the start
    virtual gs::data::Dictionary State() const { return {}; }
    // what ships and, over it, what the server sends; none before the start
    virtual gs::data::Dictionary Config() const { return {}; }
    // what stays on this device; none before the start
    virtual IPersistableMap* Persistence() { return nullptr; }
    // of this installation
    virtual std::string ClientId() const { return {}; }
    // whether the server's time confirms the device's clock
    virtual bool IsClockValid() const { return false; }

    // sends what has changed in the state, once at the end of this frame
    virtual void UpdateServer() {}
    // writes to the device now
    virtual void Commit() {}
    virtual void SetIdentifier(ClientRecordType, std::string_view) {}
    // a report of something that only a cheat can do
    virtual void LogCheater(std::string_view) {}

    OzmEvent<> InitializedEvent;
    // by the server or another account; never by the game's own writes
    OzmEvent<> StateChangedEvent;
    // GameConfig holds it already
    OzmEvent<> ConfigChangedEvent;
};
