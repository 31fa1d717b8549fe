#pragma once
#include "app/player/social_friend.h"
#include "engine/scene/component.h"
#include "gs/core/events.h"
#include "services/qubo_client.h"

class PersistableState;
namespace gs {
class Client;
namespace pvp {
class PVPEventManager;
}
}

// The game services through the SDK. Without a server, everything stays on the device.
//     states: made -> InitService has started the SDK -> the SDK has started all its services
class QuboClient : public engine::Component, public QuboClientInterface {
public:
    QuboClient();
    ~QuboClient() override;
    void OnCreated() override;

    void InitService(engine::OwnerRef owner, std::function<void()> callback) override;
    bool IsInitialized() const override { return _isInitialized; }
    bool IsGSInitialized() const override { return _isGSInitialized; }
    void ServerTimeDependentCallback(engine::OwnerRef owner, std::function<void()> callback) override;
    bool IsClockValid() const override;
    void RegisterForWarnings() override;

    gs::data::Dictionary State() const override;
    void UpdateServer() override;
    gs::data::Dictionary Config() const override;
    IPersistableMap* Persistence() override;
    bool Commit() override;

    std::string ClientId() const override;
    std::string AppId() const override { return "3098"; }
    std::string SocialId() const override;
    void SetSocialId(const std::optional<std::string>& id) override;
    bool HasServer() const override { return _hasServer; }
    bool IsSocialConfirmed() const override;
    std::int64_t GetInstallTs() const override;
    void SetIdentifier(ClientRecordType type, std::string_view value) override;
    void CheckFirstPlay() override;
    const SocialFriend& Admin() const override { return _admin; }
    bool IsAdmin(std::string_view id) const override { return id == _admin.Id; }

    gs::quest::QuestManager* QuestManager() override;
    ClanManagerAccess* ClanAccess() override { return _clans.get(); }
    ChatManagerAccess* ChatAccess() override { return _chat.get(); }
    IChallengeManager* ChallengeManager() override;
    class GiftingAccess* GiftingAccess() override {
        return _hasServer ? _gifts.get() : nullptr;
    }
    IPlayerIdentityAccess* PlayerIdAccess() override { return _hasServer ? _identities.get() : nullptr; }
    class DeeplinkManager* DeeplinkManager() override {
        return _links.get();
    }

    void GetPVPEvents(engine::OwnerRef owner, PVPSuccess success, PVPFailure failure) override;
    void GetPVPGroup(std::string_view eventId, engine::OwnerRef owner, PVPSuccess success, PVPFailure failure) override;
    void UpdatePVPScore(std::string_view eventId, engine::OwnerRef owner, PVPSuccess success,
                        PVPFailure failure) override;
    void ClaimPVPReward(std::string_view eventId, engine::OwnerRef owner, PVPSuccess success,
                        PVPFailure failure) override;
    void CalculatePVPReward(std::string_view eventId, engine::OwnerRef owner, PVPSuccess success,
                            PVPFailure failure) override;

    void TrackEvent(std::string_view eventId, const gs::data::Dictionary& values) override;
    void TrackMTX(std::string_view productId, const gs::data::Dictionary& values) override;
    void FlushAnalytics() override;
    void LogCheater(std::string_view text) override;
    void FireEvent(std::string_view trigger) override;
    std::shared_ptr<gs::crm::CustomerRelationshipEvent> CheckForCRMEvent(std::string_view trigger) override;
    bool CrmTriggerValidation(std::string_view trigger) const override;

    std::string OverlayLevelDelta(std::string_view deltaName, std::string originalLevelJson) override;
    void SupportLink() override;

    // Changes of a document, as the remote configuration sends them and the level editor makes them. A change that
    // doesn't fit leaves the document as it is.
    static std::string OverlayDeltaFromDictionary(const gs::data::Dictionary& dictionary, std::string_view deltaPath,
                                                  const std::string& originalJson);

    // Empty for a text that is no document.
    static std::string OverlayDeltaFromRawObject(const gs::data::List& delta, const std::string& originalJson);

    // None when one of the texts is no document.
    static gs::data::List GenerateDelta(const std::string& originalJson, const std::string& newJson);

    // All paths begin with the name of the part.
    static gs::data::List GenerateDeltaFromSubDir(const std::string& subDir, const std::string& originalJson,
                                                  const std::string& newJson);
    static gs::data::Dictionary getFileDelta(const std::string& subDir, const std::string& json);

protected:
    gs::data::Value Identifier(std::string_view record) const override;
    void Send(OpCall call) override;

private:
    void init();
    gs::data::Dictionary Descriptor() const;
    void setGSEndpoint(const gs::data::Dictionary& descriptor) const;
    void setDeviceIdentifier(const gs::data::Dictionary& descriptor) const;
    void OnStarted();
    void HookEvents(gs::Client& api);

    void HandleOnConfigChange();
    void HandleServerTimeReady();
    void HandleStorageFailure();
    void HandleStorageAvailable() { _didWarnOnStorageFailure = false; }
    void ReadOpAnswer(const OpCall& call, const gs::data::Dictionary& answer);

    // Null before the start. Then the caller hears of a failure.
    gs::pvp::PVPEventManager* Races(engine::OwnerRef owner, PVPFailure& failure);

    engine::Routine Upload();

    // The SDK's client, from the start of the SDK on; or only once all its services run.
    static gs::Client* Facade();
    gs::Client* Started() const { return _isGSInitialized ? Facade() : nullptr; }

    // Hands the player's state and that of the device to the SDK's store, in this order.
    void Keep();

    std::unique_ptr<PersistableState> _persistence;
    std::unique_ptr<ClanManagerAccess> _clans;
    std::unique_ptr<ChatManagerAccess> _chat;
    std::unique_ptr<class AsyncOpChallengeManager> _challenges;
    std::unique_ptr<class GiftingAccess> _gifts;
    std::unique_ptr<IPlayerIdentityAccess> _identities;
    std::unique_ptr<class DeeplinkManager> _links;
    SocialFriend _admin;
    OzmEvent<> _serverTimeReadyCallbacks;

    // Lives as long as the memory of this object, while the component counts as gone after its own last hook.
    engine::Owner _listener;

    // The end of this frame uploads the state.
    engine::RoutineHandle _updateServerRoutine;
    bool _updateServer = false;

    // What stays on the device has changed since it was last stored.
    bool _isDeviceStateNew = false;

    bool _isInitialized = false, _isGSInitialized = false, _serverTimeReady = false, _hasServer = false;
    bool _didWarnOnStorageFailure = false;

    // The last write has failed.
    bool _isStorageFailing = false;
};
