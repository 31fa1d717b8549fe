#include "gs/state/persist/delayed_store_persistence.h"

namespace gs::persist {
namespace {
const di::Register<DelayedStorePersistence, store::Store, system::SystemServices>
    registered("gs.persist.DelayedStorePersistence");
}

void DelayedStorePersistence::FlushAll() {
    if (_cancelFlush) return;
    _logger.Debug("schedule flush() c={0}", Count());
    for (auto& [key, cancel] : _cancelFlushByName) cancel();
    _cancelFlushByName.Clear();
    _cancelFlush = _sys.DelayedExecution(this, 0, [this] { StoreAll(); });
}

void DelayedStorePersistence::Flush(const std::string& key) {
    Registered(key);
    if (_cancelFlush || _cancelFlushByName.Has(key)) return;
    _logger.Debug("schedule flush({0})", key);
    _cancelFlushByName[key] = _sys.DelayedExecution(this, 0, [this, key] { StoreOne(key); });
}

void DelayedStorePersistence::StoreAll() {
    _cancelFlush = nullptr;
    StorePersistence::FlushAll();
}

void DelayedStorePersistence::StoreOne(const std::string& key) {
    _cancelFlushByName.Remove(key);
    // The source may have gone meanwhile.
    if (IsRegistered(key)) StorePersistence::Flush(key);
}

void DelayedStorePersistence::Dispose() {
    if (_cancelFlush) StoreAll();
    while (!_cancelFlushByName.Empty()) StoreOne(std::string(_cancelFlushByName.begin()->first));
}
}
