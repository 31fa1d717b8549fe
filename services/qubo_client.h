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

    // Begins the start. InitializedEvent tells when it is done.
    virtual void InitService() {}

    virtual bool IsGSInitialized() const { return false; }

    // The player's live state, to read and to write. None before the start.
    virtual gs::data::Dictionary State() const { return {}; }

    // What ships and, over it, what the server sends. None before the start.
    virtual gs::data::Dictionary Config() const { return {}; }

    // What stays on this device. None before the start. It reaches the disk after the player's state of the same frame,
    // never before.
    virtual IPersistableMap* Persistence() { return nullptr; }

    // The id of this installation.
    virtual std::string ClientId() const { return {}; }

    // Whether the server's time confirms the device's clock.
    virtual bool IsClockValid() const { return false; }

    // Sends what has changed in the state, once at the end of this frame.
    virtual void UpdateServer() {}

    // Writes to the device now.
    virtual void Commit() {}

    virtual void SetIdentifier(ClientRecordType, std::string_view) {}

    // The text of a level with the server's changes to it.
    virtual std::string OverlayLevelDelta(std::string_view /*levelFile*/, std::string json) { return json; }

    // Opens the page of the app in its store.
    virtual void GoToStore() {}

    // Reports something that only a cheat can do.
    virtual void LogCheater(std::string_view) {}

    OzmEvent<> InitializedEvent;

    // The server or another account has changed the state. The game's own writes never raise it.
    OzmEvent<> StateChangedEvent;

    // The configuration has changed. GameConfig holds it already.
    OzmEvent<> ConfigChangedEvent;
};
