#pragma once
#include "engine/scene/component.h"
#include "services/persistable_map.h"
#include "services/qubo_client.h"
#include "social/friends/player_identity_access.h"

namespace gs {
class Client;
}

// Stands in for the game services in tests inside the app: it answers at once, from memory, and reaches no server.
class FakeGSClient : public engine::Component, public QuboClientInterface {
public:
    void InitService(engine::OwnerRef owner, std::function<void()> callback) override;
    IPlayerIdentityAccess* PlayerIdAccess() override { return &_identities; }
    bool IsInitialized() const override { return _gsinit; }
    bool IsGSInitialized() const override { return _gsinit; }
    gs::data::Dictionary State() const override { return _fakeState; }
    gs::data::Dictionary Config() const override { return _fakeConfig; }
    IPersistableMap* Persistence() override { return &_persistence; }
    std::string ClientId() const override { return "a1234"; }
    std::string AppId() const override { return "0"; }
    std::string SocialId() const override { return "1234"; }
    bool IsClockValid() const override { return true; }
    void ServerTimeDependentCallback(engine::OwnerRef owner, std::function<void()> callback) override;
    void ResetState() override;
    void TrackEvent(std::string_view eventId, const gs::data::Dictionary& values) override;
    void TrackMTX(std::string_view productId, const gs::data::Dictionary& values) override;
    std::shared_ptr<gs::crm::CustomerRelationshipEvent> CheckForCRMEvent(std::string_view trigger) override;
    bool CrmTriggerValidation(std::string_view trigger) const override;
    void SupportLink() override;
    void GoToStore() override;
    void LogCheater(std::string_view text) override;

protected:
    bool _gsinit = false;

private:
    gs::data::Dictionary _fakeState = gs::data::Dictionary::New(), _fakeConfig = gs::data::Dictionary::New();
    FakePersistableMap _persistence;
    FakePlayerIdentityAccess _identities;
};

// For a game that plays by itself. Beside an SDK that somebody has started with gs::GS::Init, it answers with the state, the
// configuration and the quests of that one. It always has a promotion for the triggers that tests know.
class SoakGSClient : public FakeGSClient {
public:
    void InitService(engine::OwnerRef owner, std::function<void()> callback) override;
    IPlayerIdentityAccess* PlayerIdAccess() override { return nullptr; }
    gs::data::Dictionary State() const override;
    gs::data::Dictionary Config() const override;
    gs::quest::QuestManager* QuestManager() override;
    void FireEvent(std::string_view trigger) override;
    std::shared_ptr<gs::crm::CustomerRelationshipEvent> CheckForCRMEvent(std::string_view trigger) override;
    bool CrmTriggerValidation(std::string_view trigger) const override;

protected:
    gs::data::Value Identifier(std::string_view record) const override;

private:
    // None before the start.
    gs::Client* Facade() const;
};
