#pragma once
#include "engine/base/handlers.h"
#include "gs/core/events.h"
#include "gs/core/oob/oob_manager.h"
#include "gs/state/persist/persistence.h"
#include <vector>

namespace gs::system {
class SystemServices;
}

namespace gs::events {

// Tells what happens on the server's side: changes of a clan, completed purchases and so on.
class ServerEvents {
public:
    virtual ~ServerEvents() = default;
    engine::Handlers<const GSServerEvent&> OnEvent;
};
inline const di::Register<ServerEvents> serverEventsInterface("gs.events.ServerEvents");

// Receives events along with any answer. Their numbers increase, so one that comes again is known, also after a restart.
// The number of the last event that was delivered goes back to the server with the next request.
class OOBServerEvents : public di::Service,
                        public ServerEvents,
                        public oob::OOBSource,
                        public persist::Persistable,
                        public di::Lifecycle {
public:
    static constexpr const char* OOB_KEY = "e";

    OOBServerEvents(oob::OOBManager& oob, persist::MandatoryPersistence& persistence, system::SystemServices& sys)
        : _oob(oob), _persistence(persistence), _sys(sys) {}
    void Init() override;
    void Dispose() override { _oob.Unregister(OOB_KEY); }

    // From now on events are delivered. Those that came before have waited.
    void OnStartup() override;

    std::uint32_t PersistableVersion() const override { return 1; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;
    data::Value oobBuildRequest() override;
    void oobProcessResponse(const data::Value& part) override;

private:
    struct Record {
        int number;
        GSServerEvent event;
    };
    void Flush();
    void RunEvents();

    oob::OOBManager& _oob;
    persist::MandatoryPersistence& _persistence;
    system::SystemServices& _sys;
    std::shared_ptr<persist::PersistenceHandle> _handle;
    bool _bootstrapped = false;

    // What wasn't delivered yet.
    std::vector<Record> _queue;

    // The numbers of the last event that was delivered, that was acknowledged, and that was received.
    int _seqAck = 0, _seqSent = 0, _seqSeen = 0;
};
}
