#pragma once
#include "gs/config/configurationv2/archive_download.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/config/configurationv2/root_archives.h"
#include "gs/core/bootstrap/bootstrap.h"
#include "gs/state/persist/persistence.h"

namespace gs::environment {
class Environment;
}
namespace gs::file {
class FileSystem;
}
namespace gs::system {
class SystemServices;
}

namespace gs::configurationv2 {

// The configuration by segments: groups of players get settings of their own.
//
// The app ships a base, a zip archive with one document for each root. The server names what it wants applied to it: a
// token, which stands for an archive of binary deltas, and for some players a whitelist, another such archive that
// comes on top. All of these lie in the cache. A root is put together each time it is read, so read it once and keep it.
//
// An archive is replaced in this order: the new one is there and open, the record on the device says so, the old one is
// deleted. So a kill at any moment leaves the old settings or the new ones.
//
// How the server's wishes arrive is up to the derived classes. A descriptor that names one of them in "di" also names a
// "gs.configurationv2.ConfigCache", and says under "config" where all comes from:
//     "config": {"baseID": "kN0GkAXrAAA=", "redeemUrl": "https://example.org/config/"}
class AbstractConfigurationV2 : public di::Service,
                                public ConfigurationV2,
                                public persist::Persistable,
                                public bootstrap::BootstrapDependency {
public:
    // The name of no fingerprint, which stands for "none".
    static constexpr const char* ZERO_FPNAME = "AAAAAAAAAAA=";

    // The folder of the bases, in that of the files that ship with the app.
    static constexpr const char* DEFAULT_BASE_SUBDIR = "config";

    // Milliseconds.
    static constexpr int DEFAULT_TIMEOUT = 5000;

    AbstractConfigurationV2(system::SystemServices& sys, file::FileSystem& fs, ConfigCache& cache,
                            environment::Environment& env, persist::DeviceOnlyPersistence& persistence,
                            net::Network& network)
        : _network(network), _env(env), _sys(sys), _fs(fs), _cache(cache), _persistence(persistence),
          _download(network, cache, this) {}

    // Without a base and an address in the descriptor it is an error.
    void Init() override;
    void Dispose() override { CloseStreams(); }

    // Makes the roots readable, by what the cache holds or else by the base that the app ships.
    void Bootstrap(engine::Callback<void(bool success)> done) override;

    data::Dictionary GsRoot() const override { return _gsConfig; }

    // A root that can't be put together or decoded is a MessagePackException. One that is nowhere is null.
    data::Value GetConfig(const std::string& root, const data::msgpack::Template& with) override {
        return GetConfig(root, data::Value(), with);
    }
    data::Value GetConfig(const std::string& root, const data::Value& instance,
                          const data::msgpack::Template& with) override;
    data::Dictionary GetConfig(const std::string& root) override;

    // Sets the fields that the root names. All others stay.
    std::shared_ptr<engine::Asset> GetScriptableConfig(const std::string& root,
                                                       std::shared_ptr<engine::Asset> instance) override;

    // Nothing is kept in memory.
    void ReleaseConfig(const std::string&, bool) override {}

    std::vector<std::string> Labels() const override { return _cachedLabels; }
    std::vector<std::string> RootNames() const override { return _archives.Names(); }

    // Null ends the replacement. It is an APIError as long as the configuration doesn't allow it.
    void SetConfig(const std::string& root, const data::Dictionary& config) override;
    void SetConfig(const std::string& root, const data::Value& value, const data::msgpack::Template& with) override;

    std::uint32_t PersistableVersion() const override { return 1; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

protected:
    // What the server wants applied. None says nothing about it.
    struct Wishes {
        std::optional<std::string> token;

        // The groups of this player. They belong to the token.
        data::List labels;

        // ZERO_FPNAME ends a whitelist.
        std::optional<std::string> whitelist;
    };

    // Fulfils them, now or in later frames. The callback, which may be empty, is told once what became of it.
    void redeem(Wishes wishes, PollCallback callback, int timeout);

    // For platforms without files and threads. There the base comes from the server, too.
    virtual bool IsWeb() const { return false; }

    // Nothing is applied any longer, so the server has to say anew what it wants.
    virtual void OnForgotten() {}

    // Reads the settings of the SDK anew and tells all who listen.
    void onConfigurationChange();

    // Ends an update that was applied.
    virtual void notifyUpdate(PollCallback& callback);

    // An update is under way, or over with nothing new, or it is applied and must be confirmed.
    virtual void setBusy() { _isBusy = true; }
    virtual void setIdle() { _isBusy = false; }
    virtual void setAck() { _isBusy = false; }

    // Calls back, and logs what fails there.
    void Tell(PollCallback& callback, const ConfigResult& result) const;

    // Answers whoever asks while an update is under way. False if there is none.
    bool RefuseWhileBusy(PollCallback& callback) const;

    // Has the record written, and then deletes what it no longer names. False if the SDK has ended meanwhile.
    bool Save();

    static std::string NameOf(std::int64_t fingerprint);

    // The fingerprints of the base that the app wants, and of the one in the cache. 0 is none.
    std::int64_t _baseFP = 0, _cachedBaseFP = 0;

    // What is applied to the base.
    std::optional<std::string> _cachedToken, _cachedWhitelist;

    // Where tokens come from, and archives. These addresses end in "/". Without one nothing is sent.
    std::string _serverURL, _redeemURL;

    std::string _gameId;
    net::Network& _network;

private:
    using Done = std::function<void(bool success)>;

    // An archive that is new in the cache.
    struct Arrived {
        std::string name;
        std::unique_ptr<ZipArchive> archive;
    };
    struct Update;
    using UpdatePtr = std::shared_ptr<Update>;

    // The start.
    bool OpenCached();
    void FindXforms();
    void Forget();
    std::unique_ptr<ZipArchive> OpenArchive(const std::string& name) const;
    void CloseStreams() { _archives = {}; }

    // The base, from a file or from an address.
    void cacheEmbeddedBase(const Done& done);
    std::string getEmbeddedBaseSourcePath() const;
    void CopyBase(const std::string& source);
    void FetchBase(const std::string& url, const Done& done);
    void cacheEmbeddedBaseFromResyncURL(const Done& done);
    bool TakeCurrentBase(const net::NetworkResponse& response);

    // Reading.
    std::optional<data::Value> loadOverrideConfig(const std::string& root, const data::Value& instance,
                                                  const data::msgpack::Template& with);
    void ReadAddresses();

    // Updates, in the order of their steps.
    void DownloadToken(const UpdatePtr& update);
    void DownloadWhitelist(const UpdatePtr& update, const std::string& base, const std::string& token);
    void DownloadArchive(const UpdatePtr& update, Arrived Update::*place, const std::string& url, const char* operation,
                         std::function<void()> next);
    void CheckBase(const UpdatePtr& update);
    void Apply(Update& update);
    void Abandon(Update& update, const ConfigResult& result);

    // Drops what was applied to the base.
    void DropXforms();
    void DropWhitelist();

    // Whether an entry of the cache can have this name, which comes from outside.
    bool IsUsable(const std::string& name) const;
    bool IsInUse(const std::string& name) const;
    void safeDelete(const std::string& name) const;
    void DeleteOutdated();

    std::string basePath() const { return NameOf(_baseFP); }
    std::string cachedBasePath() const { return NameOf(_cachedBaseFP); }

    environment::Environment& _env;
    system::SystemServices& _sys;
    file::FileSystem& _fs;
    ConfigCache& _cache;
    persist::DeviceOnlyPersistence& _persistence;
    std::shared_ptr<persist::PersistenceHandle> _handle;
    ArchiveDownload _download;
    RootArchives _archives;

    // Where the deltas of the token lie in the cache.
    std::string _cachedXformPath;

    std::vector<std::string> _cachedLabels;

    // Entries that can go as soon as the record on the device no longer names them.
    std::vector<std::string> _outdated;

    // The root "__gs".
    data::Dictionary _gsConfig = data::Dictionary::New();

    // Whether roots can be replaced on this device.
    bool _allowOverride = false;

    // An update is under way.
    bool _isBusy = false;

    log::Logger _logger = LoggerFactory::GetLogger("gs.configurationv2.AbstractConfigurationV2");
};
}
