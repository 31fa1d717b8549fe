/*
 * Collects the picture addresses in a promotion's description and builds its popup on a child
 * object of the factory. The derived factory decides through filesValid whether there will be a
 * popup, and Load is called for each address before the popup's init.
 */
#include "gs/crm/popup/popup_factory.h"
#include "gs/crm/popup/file_cache_popup.h"
#include "gs/crm/promotion_limits.h"
#include "gs/data/data.h"

namespace gs::popup {

using data::Data;

Files BasePopupFactory::getFilesForEvent(const data::Dictionary& event) const {
    Files files;
    auto popup = event ? Data::Opt<data::Dictionary>(event, "popup") : nullptr;
    if (!popup) return files;
    auto add = [&](const data::Dictionary& part, const char* name) {
        // Duplicates are kept on purpose of the count: two assets with one address give two
        // entries, two calls of Load, and need two of unloadFile.
        if (auto url = crm::AddressIn(part, name); !url.empty()) files.push_back(std::move(url));
    };
    if (Data::Opt<std::string>(popup, "type") == "interactive") {
        add(popup, "url");
        return files;
    }
    if (auto assets = Data::Opt<data::List>(popup, "assets"))
        for (const data::Value& asset : assets)
            for (auto name : {"url", "hitUrl", "overUrl"}) add(asset.AsDictionary(), name);
    return files;
}

engine::Ref<Popup> BasePopupFactory::build(const std::string& eventId, const data::Dictionary& event) {
    auto files = getFilesForEvent(event);
    if (!filesValid(files)) return nullptr;
    auto description = Data::Get<data::Dictionary>(event, "popup");
    auto type = Data::Opt<std::string>(description, "type");
    // Below the factory it stays when the scene changes, and whoever waits for it still gets an answer.
    auto object = Object().AddChild("Promotion " + eventId);
    if (!object) return nullptr;
    engine::Ref<Popup> popup;
    if (type == "social_panel" || type == "sale_panel")
        popup = object->Add<SocialPanelPopup>();
    else
        popup = object->Add<FileCachePopup>();
    for (auto& file : files) Load(file);
    try {
        popup->init(engine::Ref<BasePopupFactory>(this), eventId, description, files);
    } catch (...) {
        // If init throws, the half-made popup goes together with its object, and the caller still
        // gets the error.
        engine::Destroy(object);
        throw;
    }
    return popup;
}
}
