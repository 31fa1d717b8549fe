#pragma once
#include "gs/state/file/file_system.h"
#include "gs/state/store/abstract_store.h"
#include "gs/state/store/flush_timer.h"

namespace gs::store {

// The older store on the device: one JSON file for all values, which is written as a whole after each change.
//     gsFileStore.json    all values
//     gsFileStore.bck     those before the last write
//     gsFileStore.new     the next ones, while they are written
// The FileStore takes over what it finds here.
class FileStoreV1 : public AbstractStore {
public:
    // Milliseconds from the last change to the write.
    static constexpr std::int64_t FLUSH_DELAY = 100;

    // Milliseconds from the first change after which later ones no longer postpone the write.
    static constexpr std::int64_t FLUSH_DELAY_MAX = 5000;

    static constexpr std::int64_t LOW_STORAGE_THRESHOLD_MULTIPLIER = 2;

    FileStoreV1(system::SystemServices& sys, environment::Environment& env, debug::Debug& debug,
                file::FileSystem& fileSystem);
    void Init() override;
    void Dispose() override;
    void Commit() override { Flush(); }

protected:
    // Writes a file that only its owner can read, and raises whatever fails there.
    virtual void WriteFile(const std::string& text, const std::string& path);

    void DidUpdateStore(const std::string* key) override;

private:
    data::Dictionary Read();
    data::Dictionary ReadStoreFrom(const std::string& path) const;
    void Flush();

    // Answers why it has failed, or none.
    std::exception_ptr WriteStore(const data::Dictionary& contents);

    // Whether listeners must hear that there is little space left.
    bool HasBecomeLow();

    void OnForeground();
    void OnBackground();
    std::string PathOf(const char* ending) const;

    file::FileSystem& _fileSystem;
    FlushTimer _flushTimer;

    // The last write has failed.
    bool _storageFailureFlag = false;

    // The space that was left when listeners were last told that it is low. -1 means that there was enough.
    std::int64_t _lastCheckedStorageSpaceAvailable = -1;

    bool _inBackground = false;
    log::Logger _logger = LoggerFactory::GetLogger("gs.store.FileStoreV1");
};
}
