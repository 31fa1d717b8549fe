#include "gs/config/configurationv2/abstract_configuration_v2.h"
#include "engine/base/record.h"
#include "engine/scene/resources.h"
#include "gs/config/configurationv2/config_cache.h"
#include "gs/core/environment/environment.h"
#include "gs/core/log/discreet.h"
#include "gs/core/net/network_response.h"
#include "gs/core/system/system_services.h"
#include "gs/core/util/optional_text.h"
#include "gs/core/util/pipeline_stream.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "gs/data/msgpack/errors.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"
#include "gs/data/numeric_utils.h"
#include "gs/state/file/file_system.h"

namespace gs::configurationv2 {

using data::Data;
using data::msgpack::JSONValueTemplate;
using data::msgpack::MessagePack;
using util::NumericUtils;

namespace {

// A base on its way, whose name isn't known yet.
constexpr const char* Current = "current";

std::string WithSlash(std::string address) {
    if (!address.empty() && !address.ends_with('/')) address += '/';
    return address;
}

std::string ServerIn(const data::Dictionary& settings, const std::string& usual) {
    return Data::Opt<std::string>(settings, "config.url",
                                  Data::Opt<std::string>(settings, "config.getTokenUrl", usual));
}
}

std::string AbstractConfigurationV2::NameOf(std::int64_t fingerprint) {
    return NumericUtils::ToBase64URLSafe(fingerprint);
}

void AbstractConfigurationV2::Init() {
    data::Dictionary info = _env.StartupInfo();
    auto base = Data::Opt<std::string>(info, "config.baseID", ZERO_FPNAME);
    if (base == ZERO_FPNAME) throw APIError("Missing or invalid config.baseID in API descriptor");
    _baseFP = NumericUtils::ToLongFromBase64URLSafe(base);
    _redeemURL = WithSlash(Data::Get<std::string>(info, "config.redeemUrl"));
    _serverURL = WithSlash(ServerIn(info, ""));
    _gameId = Data::Get<std::string>(info, "gameId");
    _allowOverride = Data::Opt<bool>(info, "config.allowOverride");
    _handle = _persistence.Register(*this);
    _sys.OnQuit.Register(this, &AbstractConfigurationV2::CloseStreams);
}

// The record on the device.

data::Dictionary AbstractConfigurationV2::persist(const std::string&) {
    data::List labels = data::List::New();
    for (auto& label : _cachedLabels) labels.Add(label);
    return Data::Obj("b", _cachedBaseFP, "t", ValueOf(_cachedToken), "w", ValueOf(_cachedWhitelist), "l", labels);
}

void AbstractConfigurationV2::recover(const std::string&, std::uint32_t storedVersion, const data::Dictionary& blob) {
    if (storedVersion == 0) return;
    _cachedBaseFP = Data::Opt<std::int64_t>(blob, "b");
    _cachedToken = Data::GetProperty<std::string>(blob, "t");
    _cachedWhitelist = Data::GetProperty<std::string>(blob, "w");
    _cachedLabels.clear();
    for (const data::Value& label : Data::Opt<data::List>(blob, "l", data::List::New()))
        _cachedLabels.push_back(label.As<std::string>());
}

bool AbstractConfigurationV2::Save() {
    engine::Ref<AbstractConfigurationV2> self(this);
    // With a full disk the record still names the old entries, and the next start needs them.
    _handle->Persist([self](bool isStored) {
        if (self && isStored) self->DeleteOutdated();
    });
    if (self) _persistence.Commit();
    if (self && !_persistence.IsSupported()) DeleteOutdated();
    return bool(self);
}

void AbstractConfigurationV2::DeleteOutdated() {
    for (auto& name : std::exchange(_outdated, {}))
        if (!IsInUse(name)) safeDelete(name);
}

void AbstractConfigurationV2::safeDelete(const std::string& name) const {
    _logger.Debug("safeDelete: {0}", name);
    if (name.empty()) return;
    _cache.Delete(name);
    if (_cache.Exists(name)) _logger.Error("Failed to delete {0}", name);
}

bool AbstractConfigurationV2::IsInUse(const std::string& name) const {
    return name == cachedBasePath() || name == _cachedXformPath || name == _cachedWhitelist;
}

// The start.

void AbstractConfigurationV2::Bootstrap(engine::Callback<void(bool success)> done) {
    engine::Ref<AbstractConfigurationV2> self(this);
    if (_cachedBaseFP && _cache.Exists(cachedBasePath()) && OpenCached()) {
        onConfigurationChange();
        return done(true);
    }
    // What the record names may be damaged, or lost with the memory. Then the app begins as if it were new.
    if (_cachedBaseFP) Forget();
    auto shared = std::make_shared<engine::Callback<void(bool success)>>(std::move(done));
    cacheEmbeddedBase([self, shared](bool isCached) {
        if (isCached) {
            self->_logger.Debug("onCachedCB: Flushing...");
            self->_cachedBaseFP = self->_baseFP;
            isCached = self->Save() && self->OpenCached();
        }
        if (!self) return;
        if (isCached) self->onConfigurationChange();
        (*shared)(isCached);
    });
}

std::unique_ptr<ZipArchive> AbstractConfigurationV2::OpenArchive(const std::string& name) const {
    _logger.Debug("onCachedCB: Opening {0}", name);
    return std::make_unique<ZipArchive>(_cache.OpenRead(name, true));
}

bool AbstractConfigurationV2::OpenCached() {
    try {
        _archives.Base = OpenArchive(cachedBasePath());
        if (_cachedToken) {
            FindXforms();
            _archives.Xforms = OpenArchive(_cachedXformPath);
        }
        if (_cachedWhitelist && *_cachedWhitelist != ZERO_FPNAME) _archives.Whitelist = OpenArchive(*_cachedWhitelist);
        return true;
    } catch (const Error& error) {
        _logger.Error("Error caching base config: {0}", error.Message());
        CloseStreams();
        return false;
    }
}

// Older versions have named the deltas by their token alone.
void AbstractConfigurationV2::FindXforms() {
    _cachedXformPath = cachedBasePath() + *_cachedToken;
    if (_cache.Exists(_cachedXformPath) || !_cache.Exists(*_cachedToken)) return;
    _logger.Info("onCachedCB: Moving {0} to {1}", *_cachedToken, _cachedXformPath);
    _cache.Move(*_cachedToken, _cachedXformPath, false);
}

void AbstractConfigurationV2::Forget() {
    _outdated.push_back(cachedBasePath());
    DropXforms();
    DropWhitelist();
    _cachedBaseFP = 0;
    OnForgotten();
}

void AbstractConfigurationV2::DropXforms() {
    _outdated.push_back(std::exchange(_cachedXformPath, {}));
    _archives.Xforms.reset();
    _cachedToken.reset();
    _cachedLabels.clear();
}

void AbstractConfigurationV2::DropWhitelist() {
    _outdated.push_back(_cachedWhitelist.value_or(""));
    _archives.Whitelist.reset();
    _cachedWhitelist.reset();
}

// The base.

std::string AbstractConfigurationV2::getEmbeddedBaseSourcePath() const {
    if (IsWeb()) return _redeemURL + "bases/" + basePath();
    auto folder = Data::Opt<std::string>(_env.StartupInfo(), "config.baseSubDir", DEFAULT_BASE_SUBDIR);
    return data::Format("{0}/{1}/{2}.zip", _sys.StreamingAssetsPath(), folder, basePath());
}

void AbstractConfigurationV2::cacheEmbeddedBase(const Done& done) {
    std::string source = getEmbeddedBaseSourcePath();
    _logger.Debug("cacheEmbeddedBase: from {0} to {1}", source, basePath());
    if (source.find("://") != source.npos) return FetchBase(source, done);
    bool isCopied = false;
    try {
        CopyBase(source);
        isCopied = true;
    } catch (const Error& error) {
        _cache.Delete(basePath());
        _logger.Error("Error caching embedded base config {0}: {1}", basePath(), error.Message());
    }
    done(isCopied);
}

void AbstractConfigurationV2::CopyBase(const std::string& source) {
    auto from = _fs.OpenRead(source, true);
    auto to = _cache.OpenWrite(basePath(), true);
    if (!from || !to) throw IOError("There are no files");
    util::StreamExtensions::CopyTo(*from, *to);
    if (from->bad() || !*to) throw IOError("The base can't be copied");
    _cache.CloseWrite(basePath(), to);
    _logger.Debug("Copied {0} to {1}", source, basePath());
}

void AbstractConfigurationV2::FetchBase(const std::string& url, const Done& done) {
    auto answer = [this, done](const ConfigResult& result, const net::NetworkResponse*) {
        if (result.HTTPStatus) _download.handleDownloadError(result.HTTPStatus, basePath(), "caching embedded base");
        if (result.HTTPStatus == 404 && IsWeb()) return cacheEmbeddedBaseFromResyncURL(done);
        done(result.IsSuccess());
    };
    _download.Fetch({url, basePath(), "downloading embedded base", DEFAULT_TIMEOUT, true, !IsWeb()}, answer);
}

// The server no longer has the base that this app wants. It has a newer one.
void AbstractConfigurationV2::cacheEmbeddedBaseFromResyncURL(const Done& done) {
    if (_serverURL.empty()) {
        _logger.Error("Attempting to resync embedded base but url not configured");
        return done(false);
    }
    // Until it is there, there is nothing to update.
    _baseFP = 0;
    auto answer = [this, done](const ConfigResult& result, const net::NetworkResponse* response) {
        if (result.HTTPStatus) _download.handleDownloadError(result.HTTPStatus, Current, "caching current base");
        done(result.IsSuccess() && TakeCurrentBase(*response));
    };
    std::string url = data::Format("{0}games/{1}/bases/current", _serverURL, _gameId);
    _download.Fetch({url, Current, "downloading current base", DEFAULT_TIMEOUT, true, !IsWeb()}, answer);
}

bool AbstractConfigurationV2::TakeCurrentBase(const net::NetworkResponse& response) {
    try {
        auto name = response.Header("x-gs-fingerprint");
        if (!name) throw FormatError("No X-GS-Fingerprint header found when downloading current base");
        std::int64_t fingerprint = NumericUtils::ToLongFromBase64URLSafe(*name);
        // An earlier error may have left something under this name.
        _cache.Move(Current, NameOf(fingerprint), true);
        _baseFP = fingerprint;
        return true;
    } catch (const Error& error) {
        _logger.Error("{0}", error.Message());
        return false;
    }
}

// Reading.

data::Value AbstractConfigurationV2::GetConfig(const std::string& root, const data::Value& instance,
                                               const data::msgpack::Template& with) {
    if (auto replaced = loadOverrideConfig(root, instance, with)) return *replaced;
    data::Value value;
    auto decode = [&](std::istream& document) { value = MessagePack::Global().Read(document, with, instance); };
    try {
        if (_archives.Base && !_archives.Read(root, !IsWeb(), decode))
            _logger.Warn("Cannot find config root {0}", root);
    } catch (const data::msgpack::MessagePackException& error) {
        throw data::msgpack::MessagePackException(data::Format("Root {0}: {1}", root, error.Message()),
                                                  std::current_exception());
    }
    return value;
}

data::Dictionary AbstractConfigurationV2::GetConfig(const std::string& root) {
    return GetConfig(root, JSONValueTemplate::Instance()).AsDictionary();
}

std::shared_ptr<engine::Asset> AbstractConfigurationV2::GetScriptableConfig(const std::string& root,
                                                                            std::shared_ptr<engine::Asset> instance) {
    if (!_archives.Base) return nullptr;
    if (!instance) throw ArgumentNullError("instance");
    engine::Asset& target = *instance;
    const engine::Type* type = engine::Type::Of(typeid(target));
    if (!type) throw APIError("The class of the settings has no registered fields");
    auto decode = [&](std::istream& document) {
        data::Value tree = MessagePack::Global().Read(document, JSONValueTemplate::Instance());
        auto json = engine::Json::Parse(data::JSON::Stringify(tree), root);
        for (std::size_t i = 0; i < json.keys.size(); i++)
            if (auto* field = type->FindField(json.keys[i]))
                engine::ReadValue(field->In(&target), *field->kind, json.items[i], root);
    };
    if (!_archives.Read(root, !IsWeb(), decode)) _logger.Warn("Cannot find config root {0}", root);
    return instance;
}

// Replaced roots. They stand in the cache under their own names.

std::optional<data::Value> AbstractConfigurationV2::loadOverrideConfig(const std::string& root,
                                                                       const data::Value& instance,
                                                                       const data::msgpack::Template& with) {
    if (!_allowOverride || !IsUsable(root) || !_cache.Exists(root)) return {};
    try {
        return MessagePack::Global().Read(*_cache.OpenRead(root, true), with, instance);
    } catch (const Error& error) {
        _logger.Warn("Error loading override config {0}: {1}", root, error.Message());
        return {};
    }
}

void AbstractConfigurationV2::SetConfig(const std::string& root, const data::Dictionary& config) {
    static const data::msgpack::JSONObjectTemplate with(JSONValueTemplate::Instance());
    SetConfig(root, data::Value(config), with);
}

void AbstractConfigurationV2::SetConfig(const std::string& root, const data::Value& value,
                                        const data::msgpack::Template& with) {
    if (!_allowOverride) throw APIError("config.allowOverride is not enabled");
    if (!IsUsable(root)) throw APIError("This root can't be replaced: " + root);
    if (value.IsNull()) {
        _cache.Delete(root);
    } else {
        // What can't be written must not cost the last one.
        std::string document = MessagePack::Global().Write(value, with);
        auto stream = _cache.OpenWrite(root, true);
        *stream << document;
        _cache.CloseWrite(root, stream);
    }
    onConfigurationChange();
}

// These names become files beside the player's progress, whose names have dots.
bool AbstractConfigurationV2::IsUsable(const std::string& name) const {
    constexpr std::string_view allowed = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_=";
    bool isPlain = !name.empty() && name.find_first_not_of(allowed) == name.npos;
    bool isOfBase = name.starts_with(basePath()) || name.starts_with(cachedBasePath());
    return isPlain && !isOfBase && name != Current && !IsInUse(name);
}

// Changes.

void AbstractConfigurationV2::onConfigurationChange() {
    try {
        data::Dictionary settings = GetConfig("__gs");
        _gsConfig = settings ? settings : data::Dictionary::New();
    } catch (const Error& error) {
        // The last ones go on. What the server sends next may be better.
        _logger.Error("The settings of the SDK can't be read: {0}", error.Message());
    }
    if (_logger.IsDebugEnabled()) _logger.Debug("gsConfig={0}", log::Discreet(_gsConfig));
    engine::Ref<AbstractConfigurationV2> self(this);
    ConfigChanged.Invoke({});
    if (self) ReadAddresses();
}

void AbstractConfigurationV2::ReadAddresses() {
    data::Dictionary info = _env.StartupInfo();
    try {
        auto redeemURL =
            Data::Opt<std::string>(_gsConfig, "config.redeemUrl", Data::Get<std::string>(info, "config.redeemUrl"));
        auto serverURL = ServerIn(_gsConfig, ServerIn(info, ""));
        _allowOverride =
            Data::Opt<bool>(_gsConfig, "config.allowOverride", Data::Opt<bool>(info, "config.allowOverride"));
        _redeemURL = WithSlash(redeemURL);
        _serverURL = WithSlash(serverURL);
    } catch (const Error& error) {
        _logger.Error("The addresses of the configuration can't be read: {0}", error.Message());
    }
    _logger.Debug("redeemURL={0}", _redeemURL);
    _logger.Debug("serverURL={0}", _serverURL);
}
}
