/*
 * Keeps values in dictionaries in memory, reached by dotted names through Data. Nothing has to
 * reach a device, so the plain store reports a write as done at once. The persistent kind takes
 * its dictionary from a table by store id, and only Clear puts one there.
 */
#include "gs/state/store/memory_store.h"
#include "engine/base/global.h"
#include "gs/data/data.h"
#include <map>

namespace gs::store {

using data::Data;

namespace {
const di::Register<MemoryStore> registered("gs.store.MemoryStore");
const di::Register<PersistentMemoryStore, system::SystemServices, environment::Environment, debug::Debug>
    persistent("gs.store.PersistentMemoryStore");
constinit engine::Global<std::map<std::optional<std::string>, data::Dictionary>> stores;
}

bool MemoryStore::HasValue(const std::string& name) { return Data::Has(_store, name); }
data::Value MemoryStore::GetValue(const std::string& name) { return Data::Opt<data::Value>(_store, name); }

void MemoryStore::SetValue(const std::string& name, const data::Value& value, engine::Callback<void(bool)> done) {
    Data::Set(_store, name, value);
    if (done) done(true);
}

void MemoryStore::DelValue(const std::string& name, engine::Callback<void(bool)> done) {
    Data::Del(_store, name);
    if (done) done(true);
}

void PersistentMemoryStore::Init() {
    // A store that was never cleared isn't in the table, so a second one with its id begins empty.
    auto found = stores->find(StoreId());
    InitStore(found == stores->end() ? data::Dictionary::New() : found->second);
}

void PersistentMemoryStore::Clear() {
    AbstractStore::Clear();
    (*stores)[StoreId()] = Store();
}
}
