#pragma once
#include "engine/scene/component.h"
#include "gs/crm/popup/popup.h"

namespace gs::cache {
class CacheManager;
}
namespace gs::dlc {
class DLC;
}
namespace gs::net {
class Network;
}
namespace gs::system {
class SystemServices;
}

namespace gs::popup {

// Brings the pictures of promotions onto the device before they are needed, and makes the popups that show them.
class PopupFactory {
public:
    virtual ~PopupFactory() = default;
    virtual PopupFactory& init(system::SystemServices& sys, cache::CacheManager& cache, dlc::DLC& dlc,
                               net::Network& network) = 0;

    // The pictures that the popup of a promotion needs.
    virtual Files getFilesForEvent(const gs::data::Dictionary& event) const = 0;

    // Has the files downloaded in the background.
    virtual void updateFileCache(const Files& files) = 0;

    // Whether the files can be shown, and whether they are in memory.
    virtual bool filesValid(const Files& files) const = 0;
    virtual bool filesLoaded(const Files& files) const = 0;

    // None if a picture isn't there. A description that can't be shown is an APIError or a DataError.
    virtual engine::Ref<Popup> build(const std::string& eventId, const gs::data::Dictionary& event) = 0;

    // Null for a file that isn't in memory.
    virtual std::shared_ptr<engine::Texture> getLoadedFile(const std::string& url) const = 0;

    // Gives back one use of a file. Each popup has one of each entry in its list.
    virtual void unloadFile(const std::string& url) = 0;

    // Raised after each load, with the file as "asset".
    engine::Handlers<const PopupEventArgs&> AssetLoaded, AssetLoadFailed;
};

// What all factories do in the same way.
class BasePopupFactory : public engine::Component, public PopupFactory {
public:
    Files getFilesForEvent(const gs::data::Dictionary& event) const override;
    engine::Ref<Popup> build(const std::string& eventId, const gs::data::Dictionary& event) override;

protected:
    // Counts one more use of a file, and begins to load it.
    virtual void Load(const std::string& url) = 0;
};
}
