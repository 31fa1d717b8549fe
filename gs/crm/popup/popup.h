#pragma once
#include "engine/base/handlers.h"
#include "gs/data/value.h"
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace engine {
class Texture;
}

namespace gs::popup {

class PopupFactory;

// Addresses of pictures.
using Files = std::vector<std::string>;

struct ButtonClickArgs {
    std::string id;
};
struct PopupEventArgs {
    gs::data::Dictionary Data;
};

// The window of a promotion. Whoever asks for one listens, puts it in its place, shows it, and disposes of it at the end.
class Popup {
public:
    virtual ~Popup() = default;

    // Called by the factory. A description that can't be shown is an APIError or a DataError.
    virtual void init(engine::Ref<PopupFactory> factory, const std::string& eventId,
                      const gs::data::Dictionary& description, const Files& files) = 0;

    engine::Handlers<> onPopupShown;
    engine::Handlers<const ButtonClickArgs&> onButtonClick;

    // One of them comes, unless its pictures were there from the start.
    engine::Handlers<const PopupEventArgs&> PopupLoaded, PopupLoadFailed;

    // Pixels of the screen, counted from its upper left corner. They follow the scale.
    virtual int x() const = 0;
    virtual int y() const = 0;
    virtual int width() const = 0;
    virtual int height() const = 0;
    virtual void SetX(int x) = 0;
    virtual void SetY(int y) = 0;

    virtual double scale() const = 0;
    virtual void SetScale(double scale) = 0;

    // Acts as if a button were pressed.
    virtual void click(const std::string& id) = 0;

    virtual void show() = 0;
    virtual void hide() = 0;

    // The description that it was made from.
    virtual gs::data::Dictionary data() const = 0;

    // Its pictures. Empty until all of them are there.
    virtual std::map<std::string, std::shared_ptr<engine::Texture>> assets() const = 0;

    virtual bool isLoaded() const = 0;

    // Whether there is anything to see and to press.
    virtual bool hasDisplayObject() const = 0;

    // Gives everything back. Nobody may use it afterwards.
    virtual void Dispose() = 0;
};
}
