#pragma once
#include "engine/base/enum.h"
#include "engine/base/math.h"
#include "engine/base/owner.h"
#include "gs/data/value.h"
#include <memory>
#include <string>
#include <vector>

namespace engine {
class Font;
class Picture;
}
namespace gs::crm::v3::actions::displayables::helpers {
class DisplayableActionHelper;
}

namespace gs::crm::v3::ui {

// What a press on a button does: "close", or "show" or "hide" an element, or "purchase" a product.
struct RelatedAction {
    std::string action, target_id;
};
}

// A popup as the service describes it. Lengths are units of a canvas that is 1080 wide; places count from the popup's upper
// left corner to the middle of an element. Whatever is wrong with a document is an APIError or a DataError.
namespace gs::crm::v3::ui::containers {

// Where a popup moves when it comes or leaves.
ENGINE_ENUM(PopupDirection, Left, Right, Up, Down)

struct PopupAnimation {
    PopupAnimation() = default;
    explicit PopupAnimation(const data::Dictionary& description);

    // How much of the way is done in a second.
    float speed = 0;

    std::string direction;
    bool IsStatic() const { return !(speed > 0); }
    PopupDirection Direction() const;
};

// An outline or a shadow. Without a colour there is none.
struct PopupFontDetail {
    std::string color;
    engine::Vector2 effectDistance;
};

struct PopupFont {
    std::string url;
    int size = 0;
    PopupFontDetail outline, shadow;
    std::shared_ptr<engine::Font> font;
};

struct PopupAsset : engine::Owner {
    explicit PopupAsset(const data::Dictionary& description);
    virtual ~PopupAsset() = default;
    std::string id, type;
    int x, y, height, width;
    bool visible;
    std::string AssetName() const { return type + "-" + id; }
};

struct PopupImage : PopupAsset {
    explicit PopupImage(const data::Dictionary& description);
    std::string url;
    std::shared_ptr<engine::Picture> imageSprite;
};

struct PopupButton : PopupImage {
    explicit PopupButton(const data::Dictionary& description);
    std::string hitUrl, overUrl;
    std::shared_ptr<engine::Picture> hitSprite, overSprite;
    std::vector<RelatedAction> relatedActions;
};

struct PopupTextAsset : PopupAsset {
    explicit PopupTextAsset(const data::Dictionary& description);
    std::string align, color;
    PopupFont font;
    std::string text;
};

struct PopupTimer : PopupTextAsset {
    explicit PopupTimer(const data::Dictionary& description);

    // Such as "HH:mm:ss".
    std::string format;

    // Seconds since 1970.
    double timestamp;
};

struct PopupRoot {
    using Helper = actions::displayables::helpers::DisplayableActionHelper;

    // The helper knows prices, if the popup sells something.
    PopupRoot(const data::Dictionary& description, Helper& helper);
    int height, width;
    std::string location;

    // Empty if there is no background.
    std::string background;

    PopupAnimation intro, outro;

    // The last one lies on top.
    std::vector<std::unique_ptr<PopupAsset>> assets;
};
}
