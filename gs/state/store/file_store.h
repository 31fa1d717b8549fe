#pragma once
#include "gs/core/log/error_context.h"
#include "gs/state/file/file_system.h"
#include "gs/state/store/abstract_store.h"
#include "gs/state/store/flush_timer.h"
#include <deque>
#include <map>

namespace gs::store {

// Keeps each value in a file of its own, written a second after the last change and read when somebody first asks for
// it. Killed at any moment, or with a damaged file, it still has the old or the new value of each key.
//
//     KEY.mb                 the value and its checksum, as MessagePack
//     KEY.bak                the one before it
//     KEY.new                the next one, while it is written
//     migrationStatus.mb     says that these files are the whole store. Without it they may be only a part of what the
//                            older store has in its single file.
class FileStore : public AbstractStore {
public:
    // Milliseconds from the last change to the write.
    static constexpr std::int64_t FLUSH_DELAY = 1000;

    // Milliseconds from the first change after which later ones no longer postpone the write.
    static constexpr std::int64_t FLUSH_DELAY_MAX = 5000;

    static constexpr std::int64_t LOW_STORAGE_THRESHOLD_MULTIPLIER = 2;

    FileStore(system::SystemServices& sys, environment::Environment& env, debug::Debug& debug,
              file::FileSystem& fileSystem);
    void Init() override;
    void Dispose() override;

    bool HasValue(const std::string& key) override;
    void SetValue(const std::string& key, const data::Value& value, engine::Callback<void(bool)> done = {}) override;
    void DelValue(const std::string& key, engine::Callback<void(bool)> done = {}) override;
    void Commit() override { Flush(); }
    void Clear() override;

protected:
    // These three functions use the disk and raise whatever fails there. Only the owner can read what is written. The
    // write to the disk begins at once, but nobody waits until it has ended, which could take longer than a frame.
    // After a power cut the backups serve instead, since they have had enough time.
    virtual std::string ReadFile(const std::string& path);
    virtual void WriteToFile(const std::string& path, std::string_view bytes);

    // Puts the new file in place in one step, and keeps the old one as the backup.
    virtual void ReplaceFile(const std::string& tempFile, const std::string& storeFile, const std::string& backupFile);

    void DidUpdateStore(const std::string* key) override;

private:
    using Done = std::shared_ptr<engine::Callback<void(bool)>>;

    // What is told when a write is over: an event is raised, or somebody hears whether a value was stored.
    struct Notice {
        engine::Handlers<>* event;
        Done done;
        bool stored;
    };

    // Refused means that the value or its key can't be stored. Failed means that the disk has failed.
    enum class Outcome { Written, Refused, Failed };

    void OnForeground();
    void OnBackground();
    void OnQuit();
    // Writes all changes now, even if an earlier attempt failed.
    void Flush();

    void Tell(engine::Handlers<>& event) { _notices.push_back({&event, nullptr, false}); }

    // Whoever is told may change values, and may end the SDK with this store.
    void MakeNotices();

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

    // Deletes the value of a key. The backup goes first, or it would serve again.
    void RemoveValue(const std::string& key);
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

    // The changed keys, in the order of their changes.
    data::Dictionary _dirtyKeys = data::Dictionary::New();

    // The callbacks that wait for the next write of their key.
    std::map<std::string, std::vector<Done>> _callbacks;

    std::deque<Notice> _notices;

    FlushTimer _flushTimer;
    bool _flushing = false;
    bool _flushAgain = false;

    // True when these files are the store, and not the older store's single file.
    bool _isMigrated = false;

    // After a failure nothing is written until the app returns, ends or asks for it.
    bool _hasFailed = false;

    // Not even the values of the older store could be written.
    bool _isDeactivated = false;

    bool _failureTold = false;
    bool _hasWarned = false;
    bool _inBackground = false;

    // The space that was left when listeners were last told that it is low. -1 means that there was enough.
    std::int64_t _lowSpace = -1;
};
}
