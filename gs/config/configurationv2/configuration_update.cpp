#include "gs/config/configurationv2/abstract_configuration_v2.h"
#include "gs/config/configurationv2/config_cache.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

// How the configuration by segments fulfils what the server wishes. One update runs at a time.

namespace gs::configurationv2 {

using Code = ConfigResult::Code;

struct AbstractConfigurationV2::Update {
    Wishes wishes;
    PollCallback callback;
    int timeout;

    // Neither needs to come.
    Arrived xforms, whitelist;
};

void AbstractConfigurationV2::Tell(PollCallback& callback, const ConfigResult& result) const {
    if (!callback) return;
    // The callee may end the SDK.
    log::Logger logger = _logger;
    try {
        callback(result);
    } catch (...) {
        logger.Error("ExecCallback(2): Callback threw an exception: ", std::current_exception());
    }
}

bool AbstractConfigurationV2::RefuseWhileBusy(PollCallback& callback) const {
    if (!_isBusy) return false;
    _logger.Warn("Redeem already in progress");
    Tell(callback, {Code::Busy, ConfigError::NONE, 0, "Redeem already in progress"});
    return true;
}

void AbstractConfigurationV2::redeem(Wishes wishes, PollCallback callback, int timeout) {
    _logger.Debug("redeem: token={0} ({1}), whitelist={2} ({3}), baseFP={4} ({5}), isBusy={6}",
                  wishes.token.value_or(""), _cachedToken.value_or(""), wishes.whitelist.value_or(""),
                  _cachedWhitelist.value_or(""), _baseFP, _cachedBaseFP, _isBusy);
    if (!_baseFP) {
        _logger.Warn("Redeem with invalid embedded base");
        return Tell(callback, {Code::RedeemError, ConfigError::NONE, 0, "Redeem with invalid embedded base"});
    }
    if (RefuseWhileBusy(callback)) return;
    for (auto* name : {&wishes.token, &wishes.whitelist}) {
        if (*name && (*name)->empty()) name->reset();
        if (!*name || *name == ZERO_FPNAME || *name == _cachedToken || *name == _cachedWhitelist) continue;
        if (IsUsable(**name)) continue;
        _logger.Error("The server sends a name that can't be used: {0}", **name);
        return Tell(callback, {Code::RedeemError, ConfigError::NONE, 0, "The name can't be used: " + **name});
    }

    bool hasNewBase = _baseFP != _cachedBaseFP;
    bool hasNewToken = wishes.token && (hasNewBase || wishes.token != _cachedToken);
    bool hasNewWhitelist = wishes.whitelist && wishes.whitelist != _cachedWhitelist;
    if (!hasNewBase && !hasNewToken && !hasNewWhitelist) {
        if (wishes.token || wishes.whitelist)
            setAck();
        else
            setIdle();
        return Tell(callback, {Code::Unchanged});
    }
    setBusy();
    int usedTimeout = timeout < 0 ? DEFAULT_TIMEOUT : timeout;
    auto update = std::make_shared<Update>(Update{std::move(wishes), std::move(callback), usedTimeout, {}, {}});
    if (hasNewToken)
        DownloadToken(update);
    else if (hasNewBase || update->wishes.whitelist == ZERO_FPNAME)
        // A whitelist for the old base would be of no use to the new one.
        CheckBase(update);
    else
        DownloadWhitelist(update, cachedBasePath(), _cachedToken.value_or(""));
}

void AbstractConfigurationV2::DownloadToken(const UpdatePtr& update) {
    const std::string& token = *update->wishes.token;
    update->xforms.name = basePath() + token;
    auto& whitelist = update->wishes.whitelist;
    bool needsWhitelist = whitelist && whitelist != _cachedWhitelist && whitelist != ZERO_FPNAME;
    DownloadArchive(update, &Update::xforms,
                    data::Format("{0}games/{1}/xforms/{2}/{3}", _redeemURL, _gameId, basePath(), token),
                    "redeeming token", [this, update, needsWhitelist] {
                        if (needsWhitelist)
                            DownloadWhitelist(update, basePath(), *update->wishes.token);
                        else
                            CheckBase(update);
                    });
}

void AbstractConfigurationV2::DownloadWhitelist(const UpdatePtr& update, const std::string& base,
                                                const std::string& token) {
    update->whitelist.name = *update->wishes.whitelist;
    DownloadArchive(
        update, &Update::whitelist,
        data::Format("{0}games/{1}/xforms/{2}/{3}/wl/{4}", _redeemURL, _gameId, base, token, update->whitelist.name),
        "redeeming whitelist xforms", [this, update] { CheckBase(update); });
}

void AbstractConfigurationV2::DownloadArchive(const UpdatePtr& update, Arrived Update::*place, const std::string& url,
                                              const char* operation, std::function<void()> next) {
    Arrived& arrived = (*update).*place;
    if (_redeemURL.empty())
        return Abandon(*update, {Code::RedeemError, ConfigError::NONE, 0, "There is no address for archives"});
    auto answer = [this, update, &arrived, operation, next](ConfigResult result, const net::NetworkResponse*) {
        if (result.HTTPStatus) result = _download.handleDownloadError(result.HTTPStatus, arrived.name, operation);
        if (!result.IsSuccess()) {
            // Somebody else is writing this entry, so it must stay.
            if (result.IsBusy()) arrived.name.clear();
            return Abandon(*update, result);
        }
        try {
            arrived.archive = OpenArchive(arrived.name);
        } catch (const Error& error) {
            _logger.Error("Error opening zip stream {0}: {1}", arrived.name, error.Message());
            return Abandon(*update, {Code::RedeemError, ConfigError::NONE, 0, error.Message()});
        }
        next();
    };
    _download.Fetch({url, arrived.name, operation, update->timeout}, answer);
}

void AbstractConfigurationV2::CheckBase(const UpdatePtr& update) {
    _logger.Debug("checkCachedBaseAndUpdate: baseFP={0}, cachedBaseFP={1}", _baseFP, _cachedBaseFP);
    if (_baseFP == _cachedBaseFP) return Apply(*update);
    cacheEmbeddedBase([this, update](bool isCached) {
        std::unique_ptr<ZipArchive> base;
        try {
            if (isCached) base = OpenArchive(basePath());
        } catch (const Error& error) {
            _logger.Error("Error opening zip stream {0}: {1}", basePath(), error.Message());
        }
        if (!base) {
            _logger.Debug("doUpdate: cachedOK == false, cleaning up");
            auto text = data::Format("Error caching embedded base config {0} ({1})", _baseFP, basePath());
            return Abandon(*update, {Code::RedeemError, ConfigError::ERROR, 0, text});
        }
        // The deltas were made for the old one.
        Forget();
        _archives.Base = std::move(base);
        _cachedBaseFP = _baseFP;
        Apply(*update);
    });
}

void AbstractConfigurationV2::Apply(Update& update) {
    _logger.Debug("doUpdate: baseFP={0}, cachedBaseFP={1}", _baseFP, _cachedBaseFP);
    if (update.xforms.archive) {
        auto labels = update.wishes.labels ? std::vector<std::string>() : _cachedLabels;
        DropXforms();
        _cachedToken = update.wishes.token;
        _cachedXformPath = update.xforms.name;
        _archives.Xforms = std::move(update.xforms.archive);
        if (update.wishes.labels)
            for (const data::Value& label : update.wishes.labels)
                if (!label.IsNull()) labels.push_back(data::Format("{0}", label));
        _cachedLabels = std::move(labels);
    }
    if (update.whitelist.archive || update.wishes.whitelist == ZERO_FPNAME) DropWhitelist();
    if (update.whitelist.archive) {
        _cachedWhitelist = update.whitelist.name;
        _archives.Whitelist = std::move(update.whitelist.archive);
    }
    notifyUpdate(update.callback);
}

void AbstractConfigurationV2::notifyUpdate(PollCallback& callback) {
    setAck();
    if (!Save()) return;
    engine::Ref<AbstractConfigurationV2> self(this);
    onConfigurationChange();
    if (self) Tell(callback, {Code::Changed});
}

// What was applied before stays in place.
void AbstractConfigurationV2::Abandon(Update& update, const ConfigResult& result) {
    for (Arrived* arrived : {&update.xforms, &update.whitelist}) {
        arrived->archive.reset();
        safeDelete(arrived->name);
    }
    setIdle();
    Tell(update.callback, result);
}
}
