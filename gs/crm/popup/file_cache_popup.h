#pragma once
#include "engine/ui/gui.h"
#include "gs/crm/popup/base_popup.h"

namespace gs::popup::asset {

// A part of a popup, which can be drawn. Its place counts from the corner of the popup.
class Asset {
public:
    // Without a size it is as large as its picture.
    Asset(const gs::data::Dictionary& description, const engine::Texture& texture, double scale);
    virtual ~Asset() = default;

    // Answers whether it was clicked since the last frame.
    virtual bool Draw() const = 0;

    ScaledPlace Place;

    // What the game hears when it is clicked.
    std::string Id;
};

class Image : public Asset {
public:
    Image(const gs::data::Dictionary& description, const PopupFactory& factory, double scale);
    bool Draw() const override;

private:
    std::shared_ptr<engine::Picture> _picture;
};

class Button : public Asset {
public:
    Button(const gs::data::Dictionary& description, const PopupFactory& factory, double scale);
    bool Draw() const override { return engine::Gui->Button(Place.OnScreen(), {}, _look); }

private:
    engine::GuiLook _look;
};
}

namespace gs::popup {

// A popup of pictures and buttons that the server describes:
//     {"width": 600, "height": 400, "assets": [
//         {"type": "img", "url": "https://example.org/news.png"},
//         {"type": "btn", "id": "ok", "x": 200, "y": 300, "url": "https://example.org/ok.png"}]}
class FileCachePopup : public BasePopup {
public:
    void SetScale(double scale) override;
    void click(const std::string& id) override { onButtonClick.Invoke({id}); }
    void show() override;
    void hide() override;

    // Its pictures stay until it has faded.
    void Dispose() override;
    bool hasDisplayObject() const override { return true; }

private:
    void buildAll() override;
    void Draw();
    void renderPopup();
    std::vector<std::unique_ptr<asset::Asset>> _assets;
    bool _popupVisible = false;
    float _opacity = 0;
};
}
