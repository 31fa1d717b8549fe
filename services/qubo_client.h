#pragma once
#include "core/event.h"
#include "gs/data/value.h"

class IPersistableMap;

// What the server notes about this device. Names are stored.
ENGINE_ENUM(ClientRecordType, store, deviceToken, fbAccessToken, unlockedLevelId, purchasedAt, deviceCount, offlineStart)

// The game's way to the game services, which keep the player's state and the configuration. It answers little before it has started:
//     ServiceManager::QuboClient().InitService();
// An object of this class itself is the null form, which never starts.
class QuboClientInterface {
public:
    virtual ~QuboClientInterface() = default;
    virtual void InitService() {} // begins the start; calls InitializedEvent when it's done
    virtual bool IsGSInitialized() const { return false; }

    virtual gs::data::Dictionary State() const { return {}; }  // the player's live state, to read and to write; none before the start
    virtual gs::data::Dictionary Config() const { return {}; } // what ships and, over it, what the server sends; none before the start
    virtual IPersistableMap* Persistence() { return nullptr; } // what stays on this device; none before the start
    virtual std::string ClientId() const { return {}; }        // of this installation
    virtual bool IsClockValid() const { return false; }        // whether the server's time confirms the device's clock

    virtual void UpdateServer() {} // sends what has changed in the state, once at the end of this frame
    virtual void Commit() {}       // writes to the device now
    virtual void SetIdentifier(ClientRecordType, std::string_view) {}
    virtual void LogCheater(std::string_view) {} // a report of something that only a cheat can do

    OzmEvent<> InitializedEvent;
    OzmEvent<> StateChangedEvent;  // by the server or another account; never by the game's own writes
    OzmEvent<> ConfigChangedEvent; // GameConfig holds it already
};
