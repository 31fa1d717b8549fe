#pragma once
#include "engine/scene/component.h"
#include "gs/crm/popup/popup.h"
#include <cmath>

namespace gs::popup {

// A place that is measured at scale 1. Scaled, it has whole numbers; halves go to the even neighbour.
struct ScaledPlace {
    // Reads "x", "y", "width" and "height".
    static ScaledPlace From(const gs::data::Dictionary& description);

    double scale = 1;
    int x = 0, y = 0, width = -1, height = -1;

    int Scaled(int length) const { return int(std::nearbyint(length * scale)); }
    int Unscaled(int length) const { return scale > 0 ? int(std::nearbyint(length / scale)) : 0; }
    engine::Rect OnScreen() const {
        return {float(Scaled(x)), float(Scaled(y)), float(Scaled(width)), float(Scaled(height))};
    }
};

// What all popups of the SDK have in common. It goes with its object.
class BasePopup : public engine::Component, public Popup {
public:
    void init(engine::Ref<PopupFactory> factory, const std::string& eventId, const gs::data::Dictionary& description,
              const Files& files) override;
    int x() const override { return _place.Scaled(_place.x); }
    int y() const override { return _place.Scaled(_place.y); }
    int width() const override { return _place.Scaled(_place.width); }
    int height() const override { return _place.Scaled(_place.height); }
    void SetX(int x) override { _place.x = _place.Unscaled(x); }
    void SetY(int y) override { _place.y = _place.Unscaled(y); }
    double scale() const override { return _place.scale; }
    void SetScale(double scale) override { _place.scale = scale; }
    gs::data::Dictionary data() const override { return _data; }
    std::map<std::string, std::shared_ptr<engine::Texture>> assets() const override;
    bool isLoaded() const override;

    // The object goes at the end of the frame, so one of the popup's own handlers may call this.
    void Dispose() override { engine::Destroy(&Object()); }
    void OnDestroyed() override;

protected:
    // Makes what it shows. All pictures are there.
    virtual void buildAll() = 0;

    ScaledPlace _place;
    gs::data::Dictionary _data;
    engine::Ref<PopupFactory> _factory;

private:
    void FitScreen();
    void OnAssetLoaded(const PopupEventArgs& loaded);
    void OnAssetLoadFailed(const PopupEventArgs& failure);
    void StopListening();
    Files _files;
};

// Stands for an offer in a panel of the game. There is nothing to see.
class SocialPanelPopup : public BasePopup {
public:
    void click(const std::string&) override {}
    void show() override {}
    void hide() override {}
    bool hasDisplayObject() const override { return false; }

private:
    void buildAll() override {}
};
}
