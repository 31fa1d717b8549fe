#pragma once
#include "gs/data/value.h"
#include "gs/state/cache/cache_manager.h"
#include "gs/state/persist/persistence.h"
#include <map>
#include <vector>

namespace gs::configurationv2 {
class ConfigurationV2;
}
namespace gs::file {
class FileSystem;
struct FileEventArgs;
}
namespace gs::system {
class SystemServices;
}

namespace gs::cache {

// Keeps each asset in a file of its own, below the folder "assets". The configuration can switch it on and says how much
// room it has:
//     "cache": {"enabled": true, "timeout": 604800000, "maxUsage": 50000000}
// At nine tenths of what the device has left it is full, too. While it is switched off it keeps nothing.
class LocalCacheManager : public di::Service, public CacheManager, public persist::Persistable {
public:
    // Milliseconds that an asset is served.
    static constexpr std::int64_t DEFAULT_TIMEOUT = 604'800'000;

    LocalCacheManager(configurationv2::ConfigurationV2& config, persist::DeviceOnlyPersistence& persistence,
                      system::SystemServices& sys, file::FileSystem& fileSys)
        : _config(config), _persistence(persistence), _sys(sys), _fileSys(fileSys) {}
    void Init() override;

    bool HasAsset(const std::string& key) override;
    void GetAsset(const std::string& key) override;
    void DeleteAsset(const std::string& key) override;
    void Cache(const std::string& key, std::string bytes) override;
    std::int64_t CurrentUsage() const override { return _currentUsage; }
    int Count() const override { return int(_meta.Count()); }

    std::uint32_t PersistableVersion() const override { return 1; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

    std::int64_t Now() const;

private:
    // A file that is being written.
    struct Write {
        std::string key;
        std::int64_t size;
    };

    void checkIfEnabled();
    void calculateWaterMarks();

    void OnWritten(const file::FileEventArgs& args);
    void OnRead(const file::FileEventArgs& args);

    // What became of an attempt to delete an asset. Without an error it is gone.
    struct Deletion {
        std::string key;
        std::exception_ptr error;
    };
    Deletion Remove(const std::string& key);
    std::exception_ptr DeleteFile(const std::string& path);

    // Saves what is left and then tells all who want to know. The answer is false if the SDK has ended meanwhile.
    bool Finish(const std::vector<Deletion>& deletions);

    bool Delete(const std::vector<std::string>& keys);

    // Makes room for so many bytes, and at least down to the low mark.
    void clearSpace(std::int64_t needed);

    // The assets that were used longest ago, so many that the others take no more bytes than these.
    std::vector<std::string> FindOldest(std::int64_t most) const;

    // The entry of an asset that hasn't expired, or none.
    data::Dictionary Fresh(const std::string& key) const;

    // Makes the asset that callers get. It stays in memory.
    std::shared_ptr<CacheAsset> Load(const std::string& key, const std::string& bytes);

    void Serve(const std::string& key, std::shared_ptr<CacheAsset> asset);
    void Forget(const std::string& key);
    void Save() { _persistence.Flush(this); }
    static std::string PathOf(const std::string& key);

    configurationv2::ConfigurationV2& _config;
    persist::DeviceOnlyPersistence& _persistence;
    system::SystemServices& _sys;
    file::FileSystem& _fileSys;

    bool _enabled = false;
    std::int64_t _timeout = DEFAULT_TIMEOUT;

    // Bytes. The cache takes new assets only as long as it stays below the high mark. If one doesn't fit, others are
    // deleted until it is at the low mark.
    std::int64_t _maxUsage = 0, _currentUsage = 0, _highWaterMark = 0, _lowWaterMark = 0;

    // When each asset expires ("expireAt"), when it was last asked for ("readAt"), and its "size".
    data::Dictionary _meta = data::Dictionary::New();

    // The assets that were read or written in this run.
    std::map<std::string, std::shared_ptr<CacheAsset>> _assets;

    // What isn't over yet. The next start deletes the files of both, since it can't know how far they got.
    std::vector<Write> _currentWrites;
    std::vector<std::string> _currentDeletes;

    // The keys of the files that are being read.
    std::vector<std::string> _currentReads;

    std::shared_ptr<persist::PersistenceHandle> _handle;
};
}
