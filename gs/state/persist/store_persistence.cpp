#include "gs/state/persist/store_persistence.h"
#include "engine/base/text.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

namespace gs::persist {

using data::Data;
using data::Format;

namespace {

const di::Register<StorePersistence, store::Store> registered("gs.persist.StorePersistence");

std::string NameOf(const Persistable& source) {
    std::string name(engine::ClassName(typeid(source)));
    if (name.empty()) throw APIError("A source without a key needs a class that is registered");
    return name;
}

struct Entry {
    std::optional<std::uint32_t> version;
    data::Dictionary data;
    bool IsCorrupt() const { return !version || !data; }
};

Entry Read(const data::Value& stored) {
    data::Dictionary entry = stored.AsDictionary();
    if (!entry) return {};
    const data::Value* version = entry.Find("v");
    const data::Value* data = entry.Find("d");
    return {version ? data::TryConvert<std::uint32_t>(*version) : std::nullopt, data ? data->AsDictionary() : nullptr};
}
}

std::string Handle::ToString(std::string_view format) const {
    std::string_view form = engine::Trimmed(format);
    if (form.empty() || form == "F" || form == "f") return Format("Handle[Key={0},Ok={1}]", _key, _ok);
    if (form == "K" || form == "k") return _key;
    throw FormatError(Format("The '{0}' format string is not supported.", format));
}

Handle::~Handle() {
    if (_persistence) _persistence->Unregister(*this);
}

void Handle::Check(const char* operation) const {
    if (!_persistence)
        throw APIError(Format("{0}(): Called on invalid (already unregistered) persistence handle", operation));
}

void Handle::Persist(engine::Callback<void(bool)> done) {
    Check("flush");
    SaveEntry(std::move(done));
}

void Handle::Unregister() {
    Check("unregister");
    std::exchange(_persistence, nullptr)->Unregister(*this);
}

void Handle::Recover(const data::Value& stored) {
    Entry entry = Read(stored);
    try {
        if (!entry.IsCorrupt()) _source.recover(_key, *entry.version, Data::Clone(entry.data));
        _logger.Debug("recover(): k={0} v={1} corrupt={2}", _key, entry.version.value_or(0), entry.IsCorrupt());
        if (_persistence && (entry.IsCorrupt() || entry.version != _source.PersistableVersion())) SaveEntry({});
    } catch (...) {
        _ok = false;
        _logger.Error("recover(): k={0} v={1}", _key, entry.version.value_or(0), std::current_exception());
    }
}

void Handle::SaveEntry(engine::Callback<void(bool)> done) {
    // The source may let go of its handle, and may end the SDK.
    auto self = shared_from_this();
    try {
        std::uint32_t version = _source.PersistableVersion();
        auto entry = Data::Obj("v", version, "d", Data::Clone(_source.persist(_key)));
        _logger.Debug("saveEntry(): k={0} v={1}", _key, version);
        if (_persistence)
            _persistence->Store(*this, entry, std::move(done));
        else if (done)
            done(false);
    } catch (...) {
        _ok = false;
        _logger.Error("saveEntry(): k={0}", _key, std::current_exception());
        if (done) done(false);
    }
}

StorePersistence::StorePersistence(store::Store& store) : _store(store) {
    if (!store.Initialized()) store.OnStorageInitialized.Register(this, &StorePersistence::RecoverAll);
}

StorePersistence::~StorePersistence() {
    ForEach([](Handle& handle) { handle.Invalidate(); });
}

void StorePersistence::ForEach(const std::function<void(Handle&)>& call) const {
    std::vector<std::weak_ptr<Handle>> handles;
    for (auto& [key, handle] : _registry) handles.push_back(handle);
    for (auto& each : handles)
        if (auto handle = each.lock(); handle && handle->IsRegistered()) call(*handle);
}

void StorePersistence::RecoverAll() {
    _store.OnStorageInitialized.UnRegister(this, &StorePersistence::RecoverAll);
    ForEach([this](Handle& handle) { handle.Recover(_store.GetValue(handle.Key())); });
}

std::shared_ptr<PersistenceHandle> StorePersistence::Register(Persistable& source,
                                                              const std::optional<std::string>& key) {
    _logger.Debug("register() k={0} s={1}", key.value_or(""), engine::ClassName(typeid(source)));
    std::string name = key ? *key : NameOf(source);
    if (_registry.Has(name)) throw APIError(Format("key {0} is already registered", name));
    auto handle = std::make_shared<Handle>(*this, name, source);
    // The handle is registered first, because some sources store again while they recover.
    _registry[name] = handle;
    if (_store.Initialized()) handle->Recover(_store.GetValue(name));
    return handle;
}

void StorePersistence::Unregister(const PersistenceHandle& handle) {
    _logger.Debug("unregister({0})", handle.Key());
    _registry.Remove(handle.Key());
}

void StorePersistence::Store(const PersistenceHandle& handle, const data::Dictionary& data,
                             engine::Callback<void(bool)> done) {
    // The log shows the version only, because the data may be private.
    _logger.Debug("store({0}, {1})", handle.Key(), *data.Find("v"));
    _store.SetValue(handle.Key(), data, std::move(done));
}

std::shared_ptr<Handle> StorePersistence::Registered(const std::string& key) const {
    if (auto* handle = _registry.Find(key)) return handle->lock();
    throw APIError(Format("key {0} is not registered", key));
}

void StorePersistence::Flush(const std::string& key) {
    _logger.Debug("flush({0})", key);
    Registered(key)->Persist();
}

void StorePersistence::Flush(Persistable* source) {
    if (source)
        Flush(NameOf(*source));
    else
        FlushAll();
}

void StorePersistence::FlushAll() {
    _logger.Debug("flush() c={0}", Count());
    ForEach([](Handle& handle) { handle.Persist(); });
}
}
