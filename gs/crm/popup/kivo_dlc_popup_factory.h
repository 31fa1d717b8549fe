#pragma once
#include "gs/crm/popup/popup_factory.h"
#include "gs/data/log.h"
#include <map>
#include <set>

namespace gs::popup {

// Keeps the pictures of promotions as the content set "crm".
class KivoDLCPopupFactory : public BasePopupFactory {
public:
    PopupFactory& init(system::SystemServices& sys, cache::CacheManager& cache, dlc::DLC& dlc,
                       net::Network& network) override;
    void updateFileCache(const Files& files) override;
    bool filesValid(const Files& files) const override;
    bool filesLoaded(const Files& files) const override;
    std::shared_ptr<engine::Texture> getLoadedFile(const std::string& url) const override;
    void unloadFile(const std::string& url) override;

private:
    // A picture in memory, or on its way there.
    struct Cached {
        std::shared_ptr<engine::Texture> texture;
        int references = 0;
    };
    struct Source {
        std::string name, uri;
    };

    void Load(const std::string& url) override;
    void Decode(const std::shared_ptr<const Source>& source, const std::string& bytes);
    void LoadAsset(const Source& source, std::shared_ptr<engine::Texture> texture);
    void Fail(const Source& source);

    // Where the file lies on the device. Empty if it isn't there.
    std::string PathOf(const std::string& name) const;

    // By the names of the files. Addresses on several servers may share one.
    std::map<std::string, Cached> _cachedTextures;

    // Files that couldn't be read. The next answer of the service gives them another chance.
    std::set<std::string> _unread;

    // None once the SDK has ended. The factory and its popups go at the end of that frame.
    engine::Ref<dlc::DLC> _dlc;
    net::Network* _network = nullptr;
    log::Logger _logger = LoggerFactory::GetLogger("gs.popup.PopupFactory");
};
}
