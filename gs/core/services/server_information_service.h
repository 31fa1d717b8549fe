#pragma once
#include "gs/core/oob/oob_manager.h"
#include "gs/core/services/server_information.h"
#include "gs/state/persist/persistence.h"

namespace gs::services {

// Keeps on the device what is known of the player.
class LocalServerInformationService : public di::Service, public ServerInformation, public persist::Persistable {
public:
    explicit LocalServerInformationService(persist::MandatoryPersistence& persistence) : _persistence(persistence) {}
    void Init() override { _handle = _persistence.Register(*this); }

    data::Dictionary Cohort() const override;
    data::Dictionary GetMap() const override;
    void SetIdentifier(const std::string& name, const data::Value& value);

    std::uint32_t PersistableVersion() const override { return 0; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

protected:
    std::shared_ptr<persist::PersistenceHandle> _handle;

    // What the server sent. May be none.
    data::Dictionary _data = data::Dictionary::New();

private:
    persist::MandatoryPersistence& _persistence;
};

// Asks the server for everything with the first request of each run. After that it tells which version it has.
class ServerInformationService : public LocalServerInformationService, public oob::OOBSource {
public:
    static constexpr const char* OOB_KEY = "i";

    ServerInformationService(oob::OOBManager& oob, persist::MandatoryPersistence& persistence)
        : LocalServerInformationService(persistence), _oob(oob) {}
    void Init() override;
    void Dispose() override { _oob.Unregister(OOB_KEY); }

    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;
    data::Value oobBuildRequest() override;
    void oobProcessResponse(const data::Value& part) override;

private:
    oob::OOBManager& _oob;

    // The version of what is kept, and the one that the server knows of. -1 means none.
    int _version = -1, _ackVersion = -1;

    // The server hasn't answered in this run.
    bool _bootstrap = true;
};
}
