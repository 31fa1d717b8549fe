/*
 * Downloads promotion pictures over HTTP, holds them as textures while popups use them, and hands
 * their bytes to the cache manager after a random delay. The map of files by address carries the
 * state that the steps share. updateFileCache starts a download for a file the cache lacks; Load
 * asks the cache for one it has, and the answer arrives through the handlers that init registers.
 * Both ways end in loadAsset, which sets the status and then raises the event.
 */
#include "gs/crm/popup/kivo_popup_factory.h"
#include "engine/net/http_request.h"
#include "engine/render/texture.h"
#include "gs/core/system/system_services.h"
#include "gs/crm/promotion_limits.h"
#include "gs/data/data.h"
#include "gs/state/cache/cache_manager.h"

namespace gs::popup {

using data::Data;

static const engine::Register<KivoPopupFactory> registered("gs.popup.KivoPopupFactory");

PopupFactory& KivoPopupFactory::init(system::SystemServices& sys, cache::CacheManager& cache, dlc::DLC&,
                                     net::Network&) {
    _sys = &sys;
    _cache = {&cache, dynamic_cast<engine::Owner&>(cache).GetLife()};
    cache.AssetFound.Register(this, &KivoPopupFactory::OnAssetFound);
    cache.AssetMissing.Register(this, &KivoPopupFactory::OnAssetMissing);
    cache.AssetCacheSuccess.Register(this, &KivoPopupFactory::OnAssetCached);
    return *this;
}

std::string KivoPopupFactory::KeyOf(const std::string& url) {
    for (std::string_view scheme : {"http://", "https://"})
        if (url.starts_with(scheme)) return url.substr(scheme.size());
    return url;
}
std::string KivoPopupFactory::UrlOf(const std::string& key) const {
    for (auto& [url, file] : _files)
        if (KeyOf(url) == key) return url;
    return {};
}

void KivoPopupFactory::updateFileCache(const Files& files) {
    for (auto& url : files) {
        auto known = _files.find(url);
        // A known file is left alone unless it failed, so a repeated list starts no second
        // download. A failed one keeps its entry and with it the count of uses.
        if (known != _files.end() && known->second.status != Status::Error) continue;
        File& file = _files[url];
        file.status = _cache->HasAsset(KeyOf(url)) ? Status::Cached : Status::Loading;
        if (file.status == Status::Loading) Start(&KivoPopupFactory::Download, url);
    }
}

bool KivoPopupFactory::filesFetched(const Files& files) const {
    return std::ranges::all_of(files, [&](auto& url) {
        auto file = _files.find(url);
        return file != _files.end() && file->second.status != Status::Loading;
    });
}
bool KivoPopupFactory::filesValid(const Files& files) const {
    // A file that is still loading counts as valid, so a popup can be built before its pictures
    // have arrived.
    return std::ranges::all_of(files, [&](auto& url) {
        auto file = _files.find(url);
        return file != _files.end() && file->second.status != Status::Error;
    });
}
bool KivoPopupFactory::filesLoaded(const Files& files) const {
    return std::ranges::all_of(files, [&](auto& url) {
        auto file = _files.find(url);
        return file != _files.end() && file->second.status == Status::Ok;
    });
}

void KivoPopupFactory::Load(const std::string& url) {
    File& file = _files[url];
    file.uses++;
    // A file in memory needs nothing more, and one under way reaches loadAsset by itself. What the
    // cache finds comes back through OnAssetFound.
    if (file.status == Status::Cached) _cache->GetAsset(KeyOf(url));
}

// The address is taken by value, because the routine goes on after the caller has returned and a
// reference might not last that long.
engine::Routine KivoPopupFactory::Download(std::string url) {
    constexpr float patience = 20;
    auto request = engine::HttpRequest::Get(url);
    request->SetLimit(crm::Limits::PictureBytes);
    request->SetCautious();
    co_await request->Finish(patience);
    if (request->Failed() || request->Status() != 200) {
        std::string why = request->Failed() ? request->Error() : "status " + std::to_string(request->Status());
        _logger.Info("Error while fetching {0} - {1}", url, why);
        _files[url].status = Status::Error;
        AssetLoadFailed.Invoke({Data::Obj("asset", url)});
        co_return;
    }
    // Stored before loadAsset, which clears the bytes again if the picture is broken. Afterwards
    // they would stay in memory for nothing.
    _files[url].bytes = request->Body();
    loadAsset(url, request->Body());
    if (_files[url].status == Status::Ok) KeepLater(url);
}

void KivoPopupFactory::loadAsset(const std::string& url, const std::string& bytes) {
    File& file = _files[url];
    file.texture = crm::ReadPicture(bytes);
    file.status = file.texture ? Status::Ok : Status::Error;
    if (file.texture) return AssetLoaded.Invoke({Data::Obj("asset", url)});
    // A broken copy is not used again.
    file.bytes.clear();
    if (_cache->HasAsset(KeyOf(url))) _cache->DeleteAsset(KeyOf(url));
    _logger.Info("Error while loading {0}", url);
    AssetLoadFailed.Invoke({Data::Obj("asset", url)});
}

void KivoPopupFactory::KeepLater(const std::string& url) {
    auto keep = [this, url] {
        // Taking the bytes out leaves the entry empty, so another run stores nothing and memory no
        // longer holds the encoded copy.
        if (auto& file = _files[url]; !file.bytes.empty()) _cache->Cache(KeyOf(url), std::exchange(file.bytes, {}));
    };
    _sys->DelayedExecution(this, _sys->randomInt(LeastDelay, MostDelay), keep);
}

void KivoPopupFactory::OnAssetCached(const cache::CacheEventArgs& cached) {
    auto url = UrlOf(cached.Key);
    // A picture that no popup uses has stayed in memory only for lack of a cached copy. Now
    // unloadFile can let go of it.
    if (!url.empty() && _files[url].uses < 1) unloadFile(url);
}

void KivoPopupFactory::OnAssetFound(const cache::CacheEventArgs& found) {
    auto url = UrlOf(found.Key);
    // Two uses may ask the cache twice; the second answer finds the status Ok and is ignored. The
    // empty address is tested first, as looking it up would add an entry.
    if (url.empty() || _files[url].status != Status::Cached) return;
    // An answer without data becomes empty bytes, which ReadPicture refuses, so the file ends as
    // an error and its cached copy is deleted.
    loadAsset(url, found.Asset ? found.Asset->Data() : "");
}

void KivoPopupFactory::OnAssetMissing(const cache::CacheEventArgs& missing) {
    auto url = UrlOf(missing.Key);
    if (!url.empty() && _files[url].status == Status::Cached) Start(&KivoPopupFactory::Download, url);
}

std::shared_ptr<engine::Texture> KivoPopupFactory::getLoadedFile(const std::string& url) const {
    auto file = _files.find(url);
    return file == _files.end() ? nullptr : file->second.texture;
}

void KivoPopupFactory::unloadFile(const std::string& url) {
    auto found = _files.find(url);
    if (found == _files.end()) return;
    File& file = found->second;
    file.uses = std::max(0, file.uses - 1);
    // Without a copy in the cache, this is the only one.
    if (file.uses > 0 || file.status != Status::Ok || !_cache || !_cache->HasAsset(KeyOf(url))) return;
    file.status = Status::Cached;
    file.texture = nullptr;
}
}
