#pragma once
#include "gs/core/system/system_services.h"
#include "gs/state/persist/store_persistence.h"

namespace gs::persist {

// Stores data in a later frame. However often it is asked to until then, it stores once.
class DelayedStorePersistence : public StorePersistence {
public:
    DelayedStorePersistence(store::Store& store, system::SystemServices& sys) : StorePersistence(store), _sys(sys) {}
    void Dispose() override;
    using StorePersistence::Flush;
    void Flush(const std::string& key) override;

protected:
    void FlushAll() override;

private:
    void StoreAll();
    void StoreOne(const std::string& key);
    system::SystemServices& _sys;

    // Cancels the waiting storage of all data. None while there is none.
    system::CancelAction _cancelFlush;

    engine::OrderedMap<system::CancelAction> _cancelFlushByName;
    log::Logger _logger = LoggerFactory::GetLogger("gs.persist.DelayedStorePersistence");
};
}
