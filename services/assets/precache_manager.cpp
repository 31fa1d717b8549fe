/*
 * Works through a queue of missing bundles, whose head is the one in download. Init fills and
 * sorts it, CacheNext asks the asset manager for the head, and the answer lands in OnCached, which
 * drops the head and calls CacheNext again. So a run goes on by itself until the queue is empty or
 * Settings refuses the head.
 */
#include "services/assets/precache_manager.h"
#include "app/config/bundle_config.h"
#include "core/log/log.h"
#include "services/asset_manager.h"

void PrecacheManager::Init(IAssetManager& manager) {
    _isCaching = false;
    if (_assetManager) return;
    _assetManager = &manager;
    auto& bundles = BundleConfig::config().bundles;
    if (bundles.empty()) Log::Error("PrecacheManager", "Bundle config not found");
    for (auto& bundle : bundles) {
        bool isMissing = !bundle.resident && manager.IsBundleInManifest(bundle.bundleName) &&
                         !manager.IsBundleCached(bundle.bundleName);
        if (isMissing && bundle.chapter >= 1) _bundleQueue.push_back({bundle.bundleName, bundle.chapter});
    }
    std::ranges::stable_sort(_bundleQueue, {}, &BundleEntry::priority);
}

bool PrecacheManager::MayCache(int priority) {
    return Settings->HasCachePriority && Settings->HasCachePriority(priority);
}

bool PrecacheManager::CacheNext() {
    // Counted only when a run starts. While OnCached chains to the next bundle, _isCaching is
    // still true, so Progress keeps its denominator.
    if (!_isCaching) _numBundlesLeft = GetNumNonCachedBundles();
    std::string report = "CacheNext: ";
    _isCaching = StartNext(report);
    Log::Warning(nullptr, report);
    return _isCaching;
}

bool PrecacheManager::StartNext(std::string& report) {
    if (!_assetManager || !Settings->EnablePrecaching) return false;
    report += "(enabled) ";
    if (_bundleQueue.empty()) return false;
    auto& head = _bundleQueue.front();
    if (head.wasRequested) return true;
    report += head.name;
    if (!MayCache(head.priority)) {
        report += " (rejected)";
        return false;
    }
    // Both marks are set before the call, because an answer from within it runs OnCached, which
    // erases this entry. Afterwards head may dangle, hence the copied name and the returned
    // member.
    head.wasRequested = true;
    _isCaching = true;
    // It answers at once when the bundle is there already. That may start the next one, or end the run.
    _assetManager->CacheBundle(std::string(head.name), false, 0, engine::Nobody,
                               [this](const std::string&) { OnCached(); });
    return _isCaching;
}

void PrecacheManager::OnCached() {
    if (!_bundleQueue.empty()) {
        if (_bundleQueue.front().wasRequested) _bundleQueue.erase(_bundleQueue.begin());
        CacheNext();
    }
    if (_bundleQueue.empty()) _isCaching = false;
}

void PrecacheManager::Reset() {
    // Cleared first, so that CacheNext counts the bundles anew.
    _isCaching = false;
    if (!_assetManager || !Settings->EnablePrecaching) return;
    for (auto& entry : _bundleQueue) entry.wasRequested = false;
    CacheNext();
}

bool PrecacheManager::IsQueued(std::string_view name, int startPosition) const {
    for (std::size_t i = std::size_t(std::max(startPosition, 0)); i < _bundleQueue.size(); i++)
        if (_bundleQueue[i].name == name) return true;
    return false;
}

void PrecacheManager::RaisePriority(std::string_view name) {
    auto found = std::ranges::find(_bundleQueue, name, &BundleEntry::name);
    if (found == _bundleQueue.end() || std::exchange(found->wasRaised, true)) return;
    if (found - _bundleQueue.begin() < 2) return;
    found->priority = 1;
    // A requested head keeps its place, as OnCached erases the front. With A requested, raising D
    // in A B C D gives A D B C.
    auto place = _bundleQueue.begin() + (_bundleQueue.front().wasRequested ? 1 : 0);
    std::rotate(place, found, found + 1);
}

int PrecacheManager::GetNumNonCachedBundles() const {
    return int(std::ranges::count_if(_bundleQueue, MayCache, &BundleEntry::priority));
}

float PrecacheManager::Progress() const {
    if (_numBundlesLeft < 1 || !_assetManager) return 1;
    // The bundle in download still counts as left. With 4 at the start, 3 left and the manager at
    // 0.5, this gives 1/4 + 0.5/4 = 0.375.
    auto all = float(_numBundlesLeft);
    float finished = (all - float(GetNumNonCachedBundles())) / all;
    return std::clamp(finished + _assetManager->Progress() / all, 0.f, 1.f);
}
