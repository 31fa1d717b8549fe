/*
 * Starts the loads of templates and bundles and tells how far they are. A template passes two
 * stages, the load and the drawing of its pictures, and only the second completes the request.
 * Real web downloads share one counter, which the constructor raises and the destructor lowers.
 */
#include "services/assets/requests.h"
#include "core/log/log.h"
#include "engine/render/draw_ahead.h"

// How many real downloads run.
static constinit Global<int> WWWCount;

void AssetRequest::LoadFrom(const std::string& path) {
    if (path.empty()) {
        _hasFailed = true;
        return;
    }
    _load = engine::Resources->LoadAsync<Template>(path, this, [this](std::shared_ptr<Template> asset) {
        _hasFailed = !asset;
        _asset = std::move(asset);
        // Animals live there, too.
        bool isOfWorld = _asset && (_asset->Path().starts_with("World/") || _asset->Path().starts_with("Figures/"));
        if (_asset) _pictures = engine::DrawAhead({_asset}, {.inPerspective = isOfWorld});
    });
}
// Loading fills the first half: a load at 0.6 shows as 0.3. The value jumps to 1 when the pictures
// are drawn or the request has failed.
float AssetRequest::Progress() const { return IsDone() ? 1 : _load ? _load->Progress() * 0.5f : 0; }

ResourceAssetRequest::ResourceAssetRequest(std::string name, std::uint32_t id) : AssetRequest(std::move(name), id) {
    LoadFrom(Name.substr(0, Name.rfind('.')));
}

BundleAssetRequest::BundleAssetRequest(std::string name, const std::shared_ptr<engine::Bundle>& bundle,
                                       std::uint32_t id)
    : AssetRequest(std::move(name), id) {
    LoadFrom(bundle ? bundle->PathOf(FileOf(Name)) : "");
}
std::string BundleAssetRequest::FileOf(std::string_view asset) {
    // A name without the suffix is kept whole, since rfind then returns npos.
    return std::string(asset.substr(0, asset.rfind(".prefab"))) + ".template";
}

FileBundleRequest::FileBundleRequest(std::string name, const std::string& path, std::uint32_t id)
    : BundleRequest(std::move(name), id) {
    // Without a load the request is an error but never done, so whoever waits must check both.
    if (!path.empty()) _load = engine::BundleLoad::FromFile(path);
}

bool WebBundleRequest::CanDownload() { return *WWWCount < WWWMax; }

WebBundleRequest::WebBundleRequest(std::string name, const std::string& url, const std::string& version,
                                   std::uint32_t crc, std::int64_t size, bool isCached, std::uint32_t id)
    : BundleRequest(std::move(name), id), _isCounted(!url.empty() && !isCached) {
    if (url.empty()) return;
    _load = engine::BundleLoad::FromAddress(url, version, crc, size);
    // CanDownload isn't asked here; the caller has to do that first.
    if (_isCounted) ++*WWWCount;
}
// A counted request gives its slot back when it is destroyed, not when its download ends.
WebBundleRequest::~WebBundleRequest() {
    if (_isCounted && WWWCount.Made() && --*WWWCount < 0) Log::Warning("WebBundleRequest", "WWWCount out of sync.");
}
void WebBundleRequest::Abort() {
    if (_load) _load->Abort();
}
