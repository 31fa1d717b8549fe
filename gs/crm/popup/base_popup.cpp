/*
 * Takes a popup from its description to the moment when its pictures are there and it can be
 * built. After init has fitted it to the screen, it either builds at once or waits for the
 * factory's events. PopupLoaded comes after buildAll, so listeners find the finished popup. When
 * the object is destroyed, its files go back to the factory.
 */
#include "gs/crm/popup/base_popup.h"
#include "engine/render/screen.h"
#include "gs/crm/popup/popup_factory.h"
#include "gs/crm/promotion_limits.h"
#include "gs/data/data.h"

namespace gs::popup {

using data::Data;

static const engine::Register<SocialPanelPopup> registered("gs.popup.SocialPanelPopup");

// A missing size stays -1, which an asset takes as a request for its picture's own size.
ScaledPlace ScaledPlace::From(const data::Dictionary& description) {
    return {.x = Data::Opt<int>(description, "x"),
            .y = Data::Opt<int>(description, "y"),
            .width = Data::Opt<int>(description, "width", -1),
            .height = Data::Opt<int>(description, "height", -1)};
}

void BasePopup::init(engine::Ref<PopupFactory> factory, const std::string&, const data::Dictionary& description,
                     const Files& files) {
    _factory = factory;
    _data = description;
    // From here on they are given back, whatever happens.
    _files = files;
    crm::CheckPopup(description, files);
    _place = ScaledPlace::From(description);
    FitScreen();
    if (isLoaded()) {
        buildAll();
        return PopupLoaded.Invoke({});
    }
    factory->AssetLoaded.Register(this, &BasePopup::OnAssetLoaded);
    factory->AssetLoadFailed.Register(this, &BasePopup::OnAssetLoadFailed);
}

void BasePopup::FitScreen() {
    auto isTooLarge = [this] { return engine::Screen->Width() < width() || engine::Screen->Height() < height(); };
    // Tries 0.9, 0.8 and so on until both sides fit. A popup 1000 wide on a screen of 750 ends at
    // 0.7, with 700. At 0 it has no size left.
    for (int tenths = 9; tenths >= 0 && isTooLarge(); tenths--) SetScale(tenths / 10.);
}

bool BasePopup::isLoaded() const { return _factory && _factory->filesLoaded(_files); }

std::map<std::string, std::shared_ptr<engine::Texture>> BasePopup::assets() const {
    std::map<std::string, std::shared_ptr<engine::Texture>> textures;
    // All or nothing: the map is empty until the last file is there.
    if (isLoaded())
        for (auto& file : _files) textures[file] = _factory->getLoadedFile(file);
    return textures;
}

void BasePopup::OnAssetLoaded(const PopupEventArgs& loaded) {
    // Meanwhile the service may have taken a picture away.
    if (!isLoaded()) return OnAssetLoadFailed(loaded);
    StopListening();
    buildAll();
    PopupLoaded.Invoke({});
}

void BasePopup::OnAssetLoadFailed(const PopupEventArgs& failure) {
    // The event may concern another popup's file, so this one gives up only if its own files are
    // no longer valid.
    if (_factory->filesValid(_files)) return;
    StopListening();
    PopupLoadFailed.Invoke(failure);
}

void BasePopup::StopListening() {
    // There is no factory before init, and nothing to take back then.
    if (!_factory) return;
    _factory->AssetLoaded.UnRegister(this, &BasePopup::OnAssetLoaded);
    _factory->AssetLoadFailed.UnRegister(this, &BasePopup::OnAssetLoadFailed);
}

void BasePopup::OnDestroyed() {
    StopListening();
    if (_factory)
        for (auto& file : _files) _factory->unloadFile(file);
}
}
