#pragma once
#include "gs/crm/popup/popup_factory.h"
#include "gs/data/log.h"
#include <map>

namespace gs::cache {
struct CacheEventArgs;
}

namespace gs::popup {

// Downloads the pictures of promotions one by one, for platforms without content sets. Some minutes later they are in the
// SDK's cache, and memory holds only those that a popup needs.
//     no status -> loading -> ok <-> cached; after a failure it is an error, and the next answer has it loaded anew
class KivoPopupFactory : public BasePopupFactory {
public:
    // Milliseconds that pass before a picture goes into the cache. They differ, so that not all do at once.
    static constexpr int LeastDelay = 60000, MostDelay = 240000;

    PopupFactory& init(system::SystemServices& sys, cache::CacheManager& cache, dlc::DLC& dlc,
                       net::Network& network) override;
    void updateFileCache(const Files& files) override;
    bool filesValid(const Files& files) const override;
    bool filesLoaded(const Files& files) const override;
    std::shared_ptr<engine::Texture> getLoadedFile(const std::string& url) const override;
    void unloadFile(const std::string& url) override;

    // Whether nothing more is under way for these files.
    bool filesFetched(const Files& files) const;

private:
    enum class Status { Loading, Cached, Ok, Error };
    struct File {
        Status status = Status::Loading;
        std::shared_ptr<engine::Texture> texture;

        // How many popups need it.
        int uses = 0;

        // What was downloaded, until it is in the cache.
        std::string bytes;
    };

    void Load(const std::string& url) override;
    engine::Routine Download(std::string url);
    void loadAsset(const std::string& url, const std::string& bytes);
    void KeepLater(const std::string& url);

    void OnAssetFound(const cache::CacheEventArgs& found);
    void OnAssetMissing(const cache::CacheEventArgs& missing);
    void OnAssetCached(const cache::CacheEventArgs& cached);

    // The cache knows files by their addresses without the scheme. Empty for a key that is none of ours.
    static std::string KeyOf(const std::string& url);
    std::string UrlOf(const std::string& key) const;

    std::map<std::string, File> _files;
    system::SystemServices* _sys = nullptr;

    // None once the SDK has ended. The factory and its popups go at the end of that frame.
    engine::Ref<cache::CacheManager> _cache;

    log::Logger _logger = LoggerFactory::GetLogger("gs.popup.PopupFactory");
};
}
