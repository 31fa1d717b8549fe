#pragma once
#include "core/events/event.h"
#include "services/op.h"

class ChatManagerAccess;
class ClanManagerAccess;
class DeeplinkManager;
class GiftingAccess;
class IChallengeManager;
class IPersistableMap;
class IPlayerIdentityAccess;
struct SocialFriend;

namespace gs {
class APIError;
namespace crm {
class CustomerRelationshipEvent;
}
namespace quest {
class QuestManager;
}
}

// What the server notes about this device. Names are stored.
ENGINE_ENUM(ClientRecordType, store, deviceToken, fbAccessToken, unlockedLevelId, purchasedAt, deviceCount,
            offlineStart)

// The game's way to the game services: the player's state, the configuration, and whatever else the server does. It
// answers little before it has started:
//     ServiceManager::QuboClient().InitService();
// An object of this class itself is the null form, which never starts. Getters of a part that isn't there answer none.
class QuboClientInterface {
public:
    virtual ~QuboClientInterface() = default;

    // ---- What it tells

    // The server or another account has changed the state. The game's own writes never raise it.
    OzmEvent<> StateChangedEvent;

    // The configuration has changed. GameConfig holds it already.
    OzmEvent<> ConfigChangedEvent;

    // Something has happened on the server: its type, and what belongs to it.
    OzmEvent<std::string, gs::data::Dictionary> ServerEvent;

    // The server has taken the player's social id in, or has let go of it.
    OzmEvent<> SocialConnectEvent, SocialDisconnectEvent;

    // ---- The start

    // Begins the start, unless it has begun. The callback comes when the services are there; at once, when they are.
    virtual void InitService(engine::OwnerRef /*owner*/ = engine::Nobody, std::function<void()> /*callback*/ = {}) {}

    // Whether the start has begun, and whether it is over.
    virtual bool IsInitialized() const { return false; }
    virtual bool IsGSInitialized() const { return false; }

    // Calls once the server's time is known.
    virtual void ServerTimeDependentCallback(engine::OwnerRef /*owner*/, std::function<void()> /*callback*/) {}

    // Whether the server's time confirms the device's clock.
    virtual bool IsClockValid() const { return false; }

    // From now on players are warned when their progress can't be written.
    virtual void RegisterForWarnings() {}

    // ---- The player

    // The player's live state, to read and to write. None before the start.
    virtual gs::data::Dictionary State() const { return {}; }

    // Sends what has changed in the state, once at the end of this frame.
    virtual void UpdateServer() {}

    // It never forgets the state. That is up to the server.
    virtual void ResetState() {}

    // What ships and, over it, what the server sends. None before the start.
    virtual gs::data::Dictionary Config() const { return {}; }

    // What stays on this device. None before the start. It reaches the disk after the player's state of the same frame,
    // never before.
    virtual IPersistableMap* Persistence() { return nullptr; }

    // Writes to the device now. False when not all of it could be written, as with a full disk. It is tried again.
    virtual bool Commit() { return false; }

    // ---- Who it is

    // The id of this installation.
    virtual std::string ClientId() const { return {}; }
    virtual std::string AppId() const { return {}; }

    // The id by which the player is known on other devices, too. None disconnects the player from it. Whatever is wrong
    // with a new one is an APIError.
    virtual std::string SocialId() const { return {}; }
    virtual void SetSocialId(const std::optional<std::string>& /*id*/) {}

    // Whether there is a server at all, and whether it sees the player as connected by a social id. It may still have to
    // hear of the present one.
    virtual bool HasServer() const { return false; }
    virtual bool IsSocialConfirmed() const { return false; }

    // When this installation began, in milliseconds: as the server says, or else the device. 0 before the start.
    virtual std::int64_t GetInstallTs() const { return 0; }

    virtual void SetIdentifier(ClientRecordType, std::string_view) {}
    template <class T> T GetIdentifier(std::string_view record) const {
        auto value = Identifier(record);
        return value.IsNull() ? T() : gs::data::TryConvert<T>(value).value_or(T());
    }

    // Notes whether the very first start was one without a server.
    virtual void CheckFirstPlay() {}

    // Who writes to players on behalf of the game.
    virtual const SocialFriend& Admin() const;
    virtual bool IsAdmin(std::string_view /*id*/) const { return false; }

    // ---- The parts of the game that need a server

    virtual ClanManagerAccess* ClanAccess() { return nullptr; }
    virtual ChatManagerAccess* ChatAccess() { return nullptr; }
    virtual gs::quest::QuestManager* QuestManager() { return nullptr; }
    virtual class GiftingAccess* GiftingAccess() { return nullptr; }
    virtual IPlayerIdentityAccess* PlayerIdAccess() { return nullptr; }
    virtual IChallengeManager* ChallengeManager() { return nullptr; }
    virtual class DeeplinkManager* DeeplinkManager() { return nullptr; }

    // Has the server do something. It is answered once, in a later frame, as long as the owner lives.
    template <class Operation> void AsyncOp(std::shared_ptr<Operation> op, engine::OwnerRef owner,
                                            std::function<void(ResponseCode, typename Operation::Answer)> callback) {
        if (callback)
            Send(OpCall::Make(std::move(op), owner, std::move(callback)));
        else
            WarnOfNullCallback();
    }

    // The matches that players have against each other. Exactly one of the callbacks comes.
    using PVPSuccess = std::function<void(const gs::data::Dictionary&)>;
    using PVPFailure = std::function<void(const gs::APIError&)>;
    virtual void GetPVPEvents(engine::OwnerRef owner, PVPSuccess success, PVPFailure failure);
    virtual void GetPVPGroup(std::string_view eventId, engine::OwnerRef owner, PVPSuccess success, PVPFailure failure);
    virtual void UpdatePVPScore(std::string_view eventId, engine::OwnerRef owner, PVPSuccess success,
                                PVPFailure failure);
    virtual void ClaimPVPReward(std::string_view eventId, engine::OwnerRef owner, PVPSuccess success,
                                PVPFailure failure);
    virtual void CalculatePVPReward(std::string_view eventId, engine::OwnerRef owner, PVPSuccess success,
                                    PVPFailure failure);

    // ---- What the makers of the game learn

    virtual void TrackEvent(std::string_view /*eventId*/, const gs::data::Dictionary& /*values*/) {}

    // A purchase. A value that every purchase needs and that is missing is a DataError.
    virtual void TrackMTX(std::string_view /*productId*/, const gs::data::Dictionary& /*values*/) {}
    virtual void FlushAnalytics() {}

    // Reports something that only a cheat can do.
    virtual void LogCheater(std::string_view) {}

    // Tells the services of a moment of the game, by one of the names in gs::GSEvent.
    virtual void FireEvent(std::string_view /*trigger*/) {}

    // ---- Promotions

    // The promotion that the server has picked for a moment of the game, or none.
    virtual std::shared_ptr<gs::crm::CustomerRelationshipEvent> CheckForCRMEvent(std::string_view /*trigger*/) {
        return nullptr;
    }

    // Whether there would be one.
    virtual bool CrmTriggerValidation(std::string_view /*trigger*/) const { return false; }

    // ---- Levels and pages

    // The text of a level with the server's changes to it.
    virtual std::string OverlayLevelDelta(std::string_view /*deltaName*/, std::string originalLevelJson) {
        return originalLevelJson;
    }

    // Opens the page where players get help, and the page of the app in its store.
    virtual void SupportLink() {}
    virtual void GoToStore() {}

protected:
    // Called when the services are there.
    OzmEvent<> OnInitCallbacks;

    virtual gs::data::Value Identifier(std::string_view /*record*/) const { return {}; }

    // What can't be sent fails in a later frame.
    virtual void Send(OpCall call);
    void WarnOfNullCallback() const;

    // Answers a call about matches that can't be made.
    static void Refuse(engine::OwnerRef owner, PVPFailure failure);
};
