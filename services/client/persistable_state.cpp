/*
 * Keeps a map of values that the SDK's store saves and brings back under Key. Changes made by Set
 * and Del go through Changed, which tells OnChange or, if nobody listens, stores at once.
 */
#include "services/client/persistable_state.h"

using gs::data::Data, gs::data::Dictionary, gs::data::Value;

PersistableState::PersistableState(gs::persist::Persistence& persistence) : _persistence(persistence) {
    _handle = persistence.Register(*this, Key);
}
// Copies are made in both directions, so later changes of the map don't reach into the store's
// dictionary, nor the other way round.
void PersistableState::recover(const std::string&, std::uint32_t, const Dictionary& blob) { _data = Data::Clone(blob); }
Dictionary PersistableState::persist(const std::string&) { return Data::Clone(_data); }

Value PersistableState::Get(std::string_view key) const { return Data::Opt<Value>(_data, key); }
void PersistableState::Set(std::string_view key, Value value) {
    Data::Set(_data, key, std::move(value));
    Changed();
}
void PersistableState::Del(std::string_view key) {
    Data::Del(_data, key);
    Changed();
}
void PersistableState::Changed() {
    if (OnChange)
        OnChange();
    else
        Store();
}
