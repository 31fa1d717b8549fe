/*
 * Passes the addresses of promotion pictures to the DLC service as one content set, and turns the
 * files it has stored into textures for popups. A file goes from the disk through the network
 * layer to a worker that decodes it, and then into a map of textures by file name, where uses are
 * counted. Names that fail on the way are remembered and make their files invalid until
 * updateFileCache is called again. init comes first, since listing and loading go through the
 * service and the network that it keeps.
 */
#include "gs/crm/popup/kivo_dlc_popup_factory.h"
#include "engine/base/work.h"
#include "engine/net/url.h"
#include "engine/render/texture.h"
#include "gs/core/net/network.h"
#include "gs/crm/promotion_limits.h"
#include "gs/data/data.h"
#include "gs/state/dlc/dlc.h"

namespace gs::popup {

using data::Data;

static const engine::Register<KivoDLCPopupFactory> registered("gs.popup.KivoDLCPopupFactory");

PopupFactory& KivoDLCPopupFactory::init(system::SystemServices&, cache::CacheManager&, dlc::DLC& dlc,
                                        net::Network& network) {
    _dlc = {&dlc, dynamic_cast<engine::Owner&>(dlc).GetLife()};
    _network = &network;
    return *this;
}

void KivoDLCPopupFactory::updateFileCache(const Files& files) {
    _unread.clear();
    auto listed = data::List::New();
    for (auto& url : files) {
        // An address without a usable name is left out here, and filesValid later refuses it
        // because PathOf answers an empty name with an empty path.
        auto name = crm::FileNameOf(url);
        if (!name.empty()) listed.Add(Data::Obj("urlname", url, "name", name));
    }
    auto limits = Data::Obj("file", crm::Limits::PictureBytes, "all", crm::Limits::AllPictureBytes);
    auto manifest = Data::Obj("dlc", Data::Obj("contentUrl", "", "files", listed, "limits", limits));
    _dlc->Start("crm", manifest, 1, true);
}

std::string KivoDLCPopupFactory::PathOf(const std::string& name) const {
    if (!_dlc || name.empty() || _unread.contains(name)) return {};
    auto path = _dlc->ResolvePath(name, true);
    return crm::IsInPlace(path, name) ? path : "";
}

bool KivoDLCPopupFactory::filesValid(const Files& files) const {
    return std::ranges::none_of(files, [&](auto& url) { return PathOf(crm::FileNameOf(url)).empty(); });
}

bool KivoDLCPopupFactory::filesLoaded(const Files& files) const {
    return filesValid(files) && std::ranges::all_of(files, [&](auto& url) { return bool(getLoadedFile(url)); });
}

void KivoDLCPopupFactory::Load(const std::string& url) {
    auto name = crm::FileNameOf(url);
    // The entry must exist before the request starts, as LoadAsset drops a picture without one. A
    // second use raises the count to 2 and reads the file again.
    _cachedTextures[name].references++;
    auto source =
        std::make_shared<const Source>(Source{name, "file://" + engine::PercentEncoded(PathOf(name), "-._~/")});
    auto request = std::make_shared<net::NetworkRequest>(source->uri);
    request->AnswerLimit = crm::Limits::PictureBytes;
    request->Owner = this;
    request->Callback = [this, source](const net::NetworkResponse& response) {
        if (response.Result == net::NetworkResult::Success) return Decode(source, response.Body);
        _logger.Info("Error while fetching {0} - {1}", source->uri, response.ErrorMessage);
        // Noted before the event goes out, so that a listener who asks filesValid already gets
        // false.
        _unread.insert(source->name);
        Fail(*source);
    };
    _network->Load(request);
}

// A large picture takes longer than several frames have.
void KivoDLCPopupFactory::Decode(const std::shared_ptr<const Source>& source, const std::string& bytes) {
    auto texture = std::make_shared<std::shared_ptr<engine::Texture>>();
    auto decode = [texture, bytes] { *texture = crm::ReadPicture(bytes); };
    engine::RunOnWorker(this, decode, [this, source, texture] { LoadAsset(*source, *texture); });
}

void KivoDLCPopupFactory::LoadAsset(const Source& source, std::shared_ptr<engine::Texture> texture) {
    // Whoever wanted it may be gone.
    auto found = _cachedTextures.find(source.name);
    if (found == _cachedTextures.end()) return;
    if (!texture) {
        _logger.Info("Error while loading asset {0}", source.uri);
        // The file has to go before its name is noted, because PathOf answers with an empty path
        // for a noted name and nothing would be deleted.
        crm::DropPicture(PathOf(source.name));
        _unread.insert(source.name);
        return Fail(source);
    }
    found->second.texture = std::move(texture);
    AssetLoaded.Invoke({Data::Obj("asset", source.uri)});
}

void KivoDLCPopupFactory::Fail(const Source& source) { AssetLoadFailed.Invoke({Data::Obj("asset", source.uri)}); }

std::shared_ptr<engine::Texture> KivoDLCPopupFactory::getLoadedFile(const std::string& url) const {
    auto found = _cachedTextures.find(crm::FileNameOf(url));
    return found == _cachedTextures.end() ? nullptr : found->second.texture;
}

void KivoDLCPopupFactory::unloadFile(const std::string& url) {
    auto found = _cachedTextures.find(crm::FileNameOf(url));
    // With two uses the first call leaves 1 and the texture stays; the second reaches 0 and drops
    // the entry.
    if (found != _cachedTextures.end() && --found->second.references < 1) _cachedTextures.erase(found);
}
}
