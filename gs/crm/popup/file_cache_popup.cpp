/*
 * Shows a popup made of pictures and buttons, and fades it in and out. buildAll makes the assets
 * from the description once the files are loaded. show and hide merely set the direction, and Draw
 * moves the opacity that way, frame by frame. Drawing stays registered until the fade-out has
 * reached zero.
 */
#include "gs/crm/popup/file_cache_popup.h"
#include "engine/base/clock.h"
#include "engine/render/texture.h"
#include "gs/crm/popup/popup_factory.h"
#include "gs/crm/promotion_limits.h"
#include "gs/data/data.h"

namespace gs::popup {

using data::Data;

static constexpr float FadeTime = 0.15f;

static const engine::Register<FileCachePopup> registered("gs.popup.FileCachePopup");

namespace asset {

// Works only with a loaded file, which is why assets are made in buildAll and not earlier.
static const engine::Texture& TextureOf(const data::Dictionary& description, const PopupFactory& factory) {
    return *factory.getLoadedFile(Data::Get<std::string>(description, "url"));
}
static std::shared_ptr<engine::Picture> PictureOf(const data::Dictionary& description, const PopupFactory& factory,
                                                  const char* name) {
    auto url = crm::AddressIn(description, name);
    // A look that the description doesn't name has no picture.
    return url.empty() ? nullptr : engine::Picture::From(factory.getLoadedFile(url));
}

Asset::Asset(const data::Dictionary& description, const engine::Texture& texture, double scale)
    : Place(ScaledPlace::From(description)) {
    Place.scale = scale;
    // One missing side is enough to take both from the picture: a width of 50 without a height is
    // dropped.
    if (Place.width >= 0 && Place.height >= 0) return;
    Place.width = texture.Width();
    Place.height = texture.Height();
}

Image::Image(const data::Dictionary& description, const PopupFactory& factory, double scale)
    : Asset(description, TextureOf(description, factory), scale), _picture(PictureOf(description, factory, "url")) {}

bool Image::Draw() const {
    engine::Gui->Image(Place.OnScreen(), _picture);
    return false;
}

Button::Button(const data::Dictionary& description, const PopupFactory& factory, double scale)
    : Asset(description, TextureOf(description, factory), scale), _look{PictureOf(description, factory, "url"),
                                                                        PictureOf(description, factory, "overUrl"),
                                                                        PictureOf(description, factory, "hitUrl")} {
    Id = Data::Get<std::string>(description, "id");
}
}

void FileCachePopup::buildAll() {
    for (const data::Value& value : Data::Get<data::List>(_data, "assets")) {
        auto description = value.AsDictionary();
        if (Data::Get<std::string>(description, "type") == "btn")
            _assets.push_back(std::make_unique<asset::Button>(description, *_factory, scale()));
        else
            _assets.push_back(std::make_unique<asset::Image>(description, *_factory, scale()));
    }
}

void FileCachePopup::SetScale(double scale) {
    // While init fits the popup to the screen, this list is still empty. Those assets get the
    // scale in buildAll.
    for (auto& asset : _assets) asset->Place.scale = scale;
    BasePopup::SetScale(scale);
}

void FileCachePopup::show() {
    _popupVisible = true;
    // Above zero, Draw is still registered from the last time, as when the popup is shown again
    // while it fades out.
    if (_opacity <= 0) engine::Gui->Drawing.Register(this, &FileCachePopup::Draw);
    onPopupShown.Invoke();
}

void FileCachePopup::hide() { _popupVisible = false; }

void FileCachePopup::Dispose() {
    hide();
    if (_opacity <= 0) return BasePopup::Dispose();
    // A full fade-out takes just this long, so the object has to live until then.
    engine::DestroyAfter(&Object(), FadeTime);
}

void FileCachePopup::Draw() {
    // Its pictures are all there is to see of the window, and they may still be on their way.
    if (_assets.empty() && _popupVisible) return;
    constexpr bool isVisible = false;
    float step = engine::Time->UnscaledFrameTime() / FadeTime;
    // A frame of 0.015 seconds makes a step of 0.1, so a whole fade takes ten of them.
    _opacity = std::clamp(_opacity + (_popupVisible ? step : -step), 0.f, 1.f);
    if (_opacity <= 0) return engine::Gui->Drawing.UnRegister(this, &FileCachePopup::Draw);
    engine::Gui->Window(
        _place.OnScreen(), [this] { renderPopup(); }, isVisible, _opacity);
}

void FileCachePopup::renderPopup() {
    // Draw has to come first in the condition: a popup that fades out is still drawn, but its
    // clicks no longer count.
    for (auto& asset : _assets)
        if (asset->Draw() && _popupVisible) click(asset->Id);
}
}
