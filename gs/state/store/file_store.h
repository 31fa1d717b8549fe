#pragma once
#include "gs/core/log/error_context.h"
#include "gs/state/file/file_system.h"
#include "gs/state/store/abstract_store.h"
#include <map>

namespace gs::store {

// Keeps each value in a file of its own, written a second after the last change and read when somebody first asks for
// it. Killed at any moment, or with a damaged file, it still has the old or the new value of each key.
//
//     KEY.mb                 the value, as MessagePack
//     KEY.bak                the one before it
//     KEY.new                the next one, while it is written
//     migrationStatus.mb     these files hold the store; without it they may be only part of what lies in the older store's single file
class FileStore : public AbstractStore {
public:
    // milliseconds from the last change to the write
    static constexpr std::int64_t FLUSH_DELAY = 1000;
    // after the first change; later ones don't postpone the write
    static constexpr std::int64_t FLUSH_DELAY_MAX = 5000;
    static constexpr std::int64_t LOW_STORAGE_THRESHOLD_MULTIPLIER = 2;

    FileStore(system::SystemServices& sys, environment::Environment& env, debug::Debug& debug,
              file::FileSystem& fileSystem);
    void Init() override;
    void Dispose() override { OnQuit(); }

    bool HasValue(const std::string& key) override;
    void SetValue(const std::string& key, const data::Value& value, engine::Callback<void(bool)> done = {}) override;
    void DelValue(const std::string& key, engine::Callback<void(bool)> done = {}) override;
    void Commit() override { Flush(); }
    void Clear() override;

protected:
    // The disk: whatever fails there is raised. What is written can be read by the owner only. It sets out for the disk
    // at once, but nobody waits for it to arrive, which could take longer than a frame: after a power cut the backups
    // serve, since these have had their time.
    virtual std::string ReadFile(const std::string& path);
    virtual void WriteToFile(const std::string& path, std::string_view bytes);
    // in one step; backs up what was there
    virtual void ReplaceFile(const std::string& tempFile, const std::string& storeFile, const std::string& backupFile);

    void DidUpdateStore(const std::string* key) override;

private:
    using Callbacks = std::vector<engine::Callback<void(bool)>>;
    // refused: the value, or its key, can't be stored; failed: the disk
    enum class Outcome { Written, Refused, Failed };

    void OnForeground();
    void OnBackground();
    void OnQuit();
    void StartTimer(std::int64_t milliseconds);
    // now, whatever failed before
    void Flush();
    bool WriteChanges();
    bool WriteStoreToDocuments(const data::Dictionary& contents, const std::vector<std::string>& keys);
    bool WriteKey(const std::string& key, const data::Value& value);
    Outcome WriteStore(const std::string& key, const data::Value& value);
    void EnterFailure(const std::exception_ptr& error);
    void LeaveFailure();
    void DeactivateStore();
    void CheckDiskSpace(const std::string& key);
    void WarnOnce(const char* text);

    data::Dictionary ReadLegacyStoreOrReturnEmpty();
    data::Dictionary ReadStoreFromLegacy(const std::string& path);
    bool MigrateLegacyStore(const data::Dictionary& contents);

    data::Value ReadStoreFrom(const std::string& key);
    data::Value ReadFromFile(const std::string& key, const std::string& path);
    data::Value RecoverFromBackup(const std::string& key);
    void RemoveFile(const std::string& path);

    std::string PathOf(const std::string& fileName) const;
    std::string GetFile(const std::string& key) const { return PathOf(FileNameOf(key) + ".mb"); }
    std::string GetTempFile(const std::string& key) const { return PathOf(FileNameOf(key) + ".new"); }
    std::string GetBackupFile(const std::string& key) const { return PathOf(FileNameOf(key) + ".bak"); }
    std::vector<std::string> LegacyFiles() const;
    static std::string FileNameOf(const std::string& key);

    file::FileSystem& _fileSystem;
    log::Logger _logger = LoggerFactory::GetLogger("gs.store.FileStore");
    log::ErrorContext _errorContext{_logger};

    // in the order of their changes
    data::Dictionary _dirtyKeys = data::Dictionary::New();
    // that wait for their key's next write
    std::map<std::string, Callbacks> _callbacks;
    // in run time; -1: nothing waits
    std::int64_t _firstChange = -1, _writeAt = 0;
    bool _hasTimer = false;
    bool _flushing = false, _flushAgain = false;

    // these files are the store
    bool _isMigrated = false;
    // nothing is written until the app comes back, goes, or asks for it
    bool _hasFailed = false;
    // not even the older store could be taken over
    bool _isDeactivated = false;
    bool _failureTold = false, _hasWarned = false;
    bool _inBackground = false;
    // what was left when that was last told; -1: there was enough
    std::int64_t _lowSpace = -1;
};
}
