#include "gs/state/store/abstract_store.h"
#include "engine/base/text.h"
#include "gs/core/device_info.h"
#include "gs/core/log/discreet.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/state/store/service_domains.h"

namespace gs::store {

using data::Data;

namespace {

constexpr const char* BackendUrl = "http.url";
constexpr const char* Device = "deviceIdentifier";

std::optional<std::string> TextAt(const data::Dictionary& tree, const char* path) {
    return Data::Has<std::string>(tree, path) ? Data::GetProperty<std::string>(tree, path) : std::nullopt;
}

std::optional<std::string> HostOf(std::string_view url) {
    std::size_t scheme = url.find("://");
    if (scheme == 0 || scheme == url.npos) return {};
    std::string_view host = url.substr(scheme + 3);
    host = host.substr(0, host.find_first_of("/?#"));
    host = host.substr(host.rfind('@') + 1);
    if (std::size_t port = host.rfind(':'); port != host.npos && host.find(']', port) == host.npos)
        host = host.substr(0, port);
    if (host.empty()) return {};
    return engine::ToLower(host);
}

bool Contains(const std::string& text, const char* part) { return text.find(part) != text.npos; }
}

AbstractStore::AbstractStore(system::SystemServices& sys, environment::Environment& env, debug::Debug& debug)
    : _sys(sys), _env(env), _debug(debug), _storeId(Data::GetProperty<std::string>(env.StartupInfo(), "identifier")) {}

void AbstractStore::InitStore(const data::Dictionary& contents) {
    if (_store) throw APIError("Can't initStore() twice");
    _store = contents;
    DebugChangeHandler();
    _debug.OnChange.Register(this, &AbstractStore::DebugChangeHandler);
    if (const char* reason = ReasonToReset()) {
        _logger.Warn("Resetting store! (Reason: {0})", reason);
        Clear();
        UpdateIdentifiers(_env.StartupInfo());
    }
    OnStorageInitialized.Invoke();
}

const char* AbstractStore::ReasonToReset() {
    data::Dictionary startupInfo = _env.StartupInfo();
    bool isForeign = UpdateIdentifiers(startupInfo);
    if (Data::Opt<bool>(startupInfo, "reset")) return "reset property";
    if (HasValue(RESET_SENTRY)) return "NVM_RESET flag";
    return isForeign ? "identifier mismatch" : nullptr;
}

void AbstractStore::DebugChangeHandler() {
    data::Value flag = _debug.GetDebug(debug::DebugFlags::NVM_RESET);
    if (!flag.Is<bool>() || !flag.As<bool>()) return;
    // In the background the value is written at once, and whoever hears of that may end the SDK.
    engine::Ref<AbstractStore> self(this);
    SetValue(RESET_SENTRY, true);
    if (self) _debug.SetDebug(debug::DebugFlags::NVM_RESET, nullptr);
}

bool AbstractStore::UpdateIdentifiers(const data::Dictionary& startupInfo) {
    data::Dictionary record = GetValue(IDENTIFIERS).AsDictionary();
    if (!record) record = data::Dictionary::New();
    bool isSimulator = Data::Opt<bool>(startupInfo, "isSimulator");
    bool isChanged = false;
    bool isForeign = false;
    auto check = [&](const char* key, const std::optional<std::string>& now) {
        auto before = TextAt(record, key);
        // A start that doesn't know its backend leaves the decision to the next one.
        if (!now || now->empty() || now == before) return;
        Data::Set(record, key, *now);
        isChanged = true;
        if (!before || (key == BackendUrl && isValidUrlMigration(before, now))) return;
        isForeign = true;
        auto shown = [&](const std::string& id) { return key == Device ? log::EndOf(id) : id; };
        _logger.Error("reset store by identifier change. id:{0} ({1} != {2}). isSimulator: {3}", key, shown(*before),
                      shown(*now), isSimulator);
    };
    check(BackendUrl, TextAt(startupInfo, BackendUrl));
    if (isSimulator) check(Device, _sys.DeviceInfo().DeviceIdentifier());
    if (isChanged) SetValue(IDENTIFIERS, record);
    return isForeign;
}

bool AbstractStore::isValidUrlMigration(const std::optional<std::string>& oldUrl,
                                        const std::optional<std::string>& newUrl) {
    if (!oldUrl || !newUrl) return false;
    auto from = HostOf(*oldUrl);
    auto to = HostOf(*newUrl);
    if (!to) throw FormatError(data::Format("Invalid URL: {0}", *newUrl));
    // A recorded URL without a host never led anywhere.
    if (!from || from == to) return true;
    if (Contains(*from, "staging") != Contains(*to, "staging")) return false;
    if (Contains(*from, ServiceDomains::Former) && Contains(*to, ServiceDomains::Current)) return true;
    return Contains(*to, ServiceDomains::Former) && Contains(*from, ServiceDomains::Current);
}

bool AbstractStore::HasValue(const std::string& name) {
    auto key = MapKey(name, false);
    return key && _store.Has(*key);
}

data::Value AbstractStore::GetValue(const std::string& name) {
    if (!HasValue(name)) return {};
    const data::Value& value = *_store.Find(*MapKey(name, false));
    if (value.IsNull() || value.IsDictionary()) return value;
    _logger.Error("The stored value is no dictionary: {0}", name);
    return {};
}

void AbstractStore::SetValue(const std::string& name, const data::Value& value, engine::Callback<void(bool)>) {
    if (auto key = MapKey(name, true)) _store.Set(*key, value);
    DidUpdateStore(&name);
}

void AbstractStore::DelValue(const std::string& name, engine::Callback<void(bool)>) {
    if (auto key = MapKey(name, false)) _store.Remove(*key);
    DidUpdateStore(&name);
}

void AbstractStore::Clear() {
    _store = data::Dictionary::New();
    DidUpdateStore(nullptr);
}
}
