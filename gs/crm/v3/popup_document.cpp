/*
 * Reads the description of a popup into a PopupRoot with one typed object per element. AssetOf
 * chooses the class by the "type" field, and each class reads its own fields after those of its
 * base. Sizes, places, the number of elements and their ids are checked on the way, and a
 * violation throws, so no half-read popup remains. Pictures and fonts are only named by their
 * addresses here, and a price may arrive after the popup has been read.
 */
#include "gs/crm/v3/popup_document.h"
#include "gs/crm/promotion_limits.h"
#include "gs/crm/v3/displayable_action_helper.h"
#include "gs/data/data.h"
#include <set>

namespace gs::crm::v3::ui::containers {

using data::Data;
using data::Dictionary;

PopupAnimation::PopupAnimation(const Dictionary& description)
    : speed(Data::Get<float>(description, "speed")), direction(Data::Get<std::string>(description, "direction")) {}

PopupDirection PopupAnimation::Direction() const {
    constexpr std::string_view names[] = {"left", "right", "up", "down"};
    auto found = std::ranges::find(names, direction);
    // Checked when the direction is asked for, not when it is read, so a popup with an unknown
    // word can still be made.
    if (found == std::end(names)) throw APIError(direction + " is not a valid direction");
    // The place in names is the value of the enum, "up" being 2, so names has to keep the order of
    // PopupDirection.
    return PopupDirection(found - names);
}

static int SideIn(const Dictionary& description, const char* name) {
    int side = Data::Get<int>(description, name);
    // From 1 up to and including the limit. Font sizes pass through here as well.
    if (side < 1 || side > Limits::Side) throw APIError("A popup has a bad size");
    return side;
}
static int PlaceIn(const Dictionary& description, const char* name) {
    int place = Data::Get<int>(description, name);
    // Negative places are allowed to the same distance, so an element may begin outside the popup.
    if (place < -Limits::Place || place > Limits::Place) throw APIError("A popup has an element far away");
    return place;
}

PopupAsset::PopupAsset(const Dictionary& description)
    : id(Data::Get<std::string>(description, "id")), type(Data::Get<std::string>(description, "type")),
      x(PlaceIn(description, "x")), y(PlaceIn(description, "y")), height(SideIn(description, "height")),
      width(SideIn(description, "width")), visible(Data::Opt<bool>(description, "visible", true)) {}

PopupImage::PopupImage(const Dictionary& description)
    : PopupAsset(description), url(Data::Get<std::string>(description, "url")) {}

PopupButton::PopupButton(const Dictionary& description)
    : PopupImage(description), hitUrl(AddressIn(description, "hitUrl")), overUrl(AddressIn(description, "overUrl")) {
    for (const data::Value& action : Data::Get<data::List>(description, "onClick"))
        relatedActions.push_back(
            {Data::Get<std::string>(action, "action"), Data::Get<std::string>(action, "target_id")});
}

static PopupFontDetail DetailIn(const Dictionary& font, const char* name) {
    auto detail = Data::Opt<Dictionary>(font, name);
    // The empty colour of this default is what AddText takes as "no outline" or "no shadow".
    if (!detail) return {};
    return {Data::Get<std::string>(detail, "color"),
            {float(Data::Get<int>(detail, "effectDistance.x")), float(Data::Get<int>(detail, "effectDistance.y"))}};
}

PopupTextAsset::PopupTextAsset(const Dictionary& description)
    : PopupAsset(description), align(Data::Opt<std::string>(description, "align", "center")),
      color(Data::Get<std::string>(description, "color")) {
    auto given = Data::Get<Dictionary>(description, "font");
    // Filled by position, so the values follow the order of the struct. The last one, the font
    // itself, is null for now, as only its address is known.
    font = {Data::Get<std::string>(given, "url"), SideIn(given, "size"), DetailIn(given, "outline"),
            DetailIn(given, "shadow"), nullptr};
}

PopupTimer::PopupTimer(const Dictionary& description)
    : PopupTextAsset(description), format(Data::Get<std::string>(description, "format")),
      timestamp(Data::Get<double>(description, "timestamp")) {}

static std::unique_ptr<PopupAsset> AssetOf(const Dictionary& description, PopupRoot::Helper& helper) {
    auto type = Data::Get<std::string>(description, "type");
    if (type == "img") return std::make_unique<PopupImage>(description);
    if (type == "btn") return std::make_unique<PopupButton>(description);
    if (type == "tmr") return std::make_unique<PopupTimer>(description);
    if (type != "txt" && type != "price") throw APIError("Type: " + type + " is an invalid type!");
    auto text = std::make_unique<PopupTextAsset>(description);
    if (type == "txt") {
        text->text = Data::Get<std::string>(description, "text");
        return text;
    }
    // Prices come from SaleActionHelper alone. In a popup with another helper, a price element
    // makes the whole popup fail.
    auto* store = dynamic_cast<actions::displayables::helpers::SaleActionHelper*>(&helper);
    if (!store) throw InvalidCastError("Only a sale knows prices");
    // Points to the element and not to the unique_ptr, which is moved on return while the element
    // stays where it is. The element is also the owner of the registration. Until the store is
    // ready its text is empty; then the callback writes the price into it.
    auto* later = text.get();
    text->text = store->GetPrice(Data::Get<std::string>(description, "sku"), text.get(),
                                 [later](const std::string& price) { later->text = price; });
    return text;
}

PopupRoot::PopupRoot(const Dictionary& description, Helper& helper)
    : height(SideIn(description, "height")), width(SideIn(description, "width")),
      location(Data::Opt<std::string>(description, "location", "center")) {
    // Without "bg" the colour stays empty, and InstantiateRoot adds no picture behind the
    // elements.
    if (auto given = Data::Opt<Dictionary>(description, "bg")) background = Data::Get<std::string>(given, "color");
    if (auto given = Data::Opt<Dictionary>(description, "intro")) intro = PopupAnimation(given);
    if (auto given = Data::Opt<Dictionary>(description, "outro")) outro = PopupAnimation(given);
    auto elements = Data::Get<data::List>(description, "assets");
    // Counted before the first element is built, so a list that is too long costs no further work.
    if (elements.Count() > Limits::Elements) throw APIError("A popup has too many elements");
    std::set<std::string> ids;
    for (const data::Value& element : elements) {
        assets.push_back(AssetOf(element.AsDictionary(), helper));
        // insert answers false for an id it already has. The element is in assets by then, but the
        // throw ends the constructor, and assets is destroyed with it.
        if (!ids.insert(assets.back()->id).second) throw APIError("Two elements have the same id");
    }
}
}
