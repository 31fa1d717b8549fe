#include "gs/state/store/file_store_v1.h"
#include "engine/platform/files.h"
#include "gs/core/device_info.h"
#include "gs/core/util/path_utils.h"
#include "gs/data/errors.h"
#include "gs/data/json.h"
#include "gs/state/file/abstract_file_system.h"
#include <sstream>

namespace gs::store {

using engine::Files;

namespace {
const di::Register<FileStoreV1, system::SystemServices, environment::Environment, debug::Debug, file::FileSystem>
    registered("gs.store.FileStoreV1");

constexpr const char* ByteOrderMark = "\xEF\xBB\xBF";
}

FileStoreV1::FileStoreV1(system::SystemServices& sys, environment::Environment& env, debug::Debug& debug,
                         file::FileSystem& fileSystem)
    : AbstractStore(sys, env, debug), _fileSystem(fileSystem),
      _flushTimer(sys, FLUSH_DELAY, FLUSH_DELAY_MAX, [this] { Flush(); }) {}

void FileStoreV1::Init() {
    if (Sys().DeviceInfo().Platform() == system::Platform::Web)
        throw APIError("FileStore class can only be used in non-web platforms");
    Sys().OnForeground.Register(this, &FileStoreV1::OnForeground);
    Sys().OnBackground.Register(this, &FileStoreV1::OnBackground);
    InitStore(Read());
}

void FileStoreV1::Dispose() {
    if (Initialized()) Flush();
}

std::string FileStoreV1::PathOf(const char* ending) const {
    return util::PathUtils::CombineFilePath(Sys().PersistentDataPath(),
                                            "gsFileStore" + StoreId().value_or("") + ending);
}

data::Dictionary FileStoreV1::Read() {
    if (auto contents = ReadStoreFrom(PathOf(".json"))) return contents;
    auto backup = ReadStoreFrom(PathOf(".bck"));
    if (!backup) return data::Dictionary::New();
    Files->Move(PathOf(".bck"), PathOf(".json"));
    return backup;
}

data::Dictionary FileStoreV1::ReadStoreFrom(const std::string& path) const {
    if (Files->Size(path) < 0) return {};
    try {
        auto bytes = Files->Read(path);
        if (!bytes) throw IOError("Read error");
        // Read from a stream, a failure doesn't contain the whole text, which would end up in the log.
        std::istringstream text(file::AbstractFileSystem::Decode(*bytes));
        return data::JSON::Parse<data::Dictionary>(text);
    } catch (const Error&) {
        _logger.Error("Unable to read FileStore at path {0}", path, std::current_exception());
        return {};
    }
}

void FileStoreV1::DidUpdateStore(const std::string*) {
    if (_inBackground) return Flush();
    if (!_flushTimer.Note())
        _logger.Warn("Flush() has been called multiple times and flush delay has been exceed its max time");
}

void FileStoreV1::OnBackground() {
    if (!std::exchange(_inBackground, true)) Flush();
}

void FileStoreV1::OnForeground() {
    if (std::exchange(_inBackground, false) && _storageFailureFlag) Flush();
}

// Whoever is told may end the SDK with this store. A line of the log may itself be stored, which is the next change.
void FileStoreV1::Flush() {
    _flushTimer.Reset();
    std::exception_ptr error = WriteStore(Store());
    bool isLow = !error && HasBecomeLow();
    bool hadFailed = std::exchange(_storageFailureFlag, bool(error));
    engine::Ref<FileStoreV1> self(this);
    if (isLow) OnStorageLow.Invoke();
    if (self && error && !hadFailed)
        _logger.Error("Unable to write to store ({0} bytes available)", _fileSystem.SpaceAvailable(), error);
    if (self && error) OnStorageFailure.Invoke();
    if (self && !error && hadFailed) OnStorageAvailable.Invoke();
}

std::exception_ptr FileStoreV1::WriteStore(const data::Dictionary& contents) {
    try {
        WriteFile(ByteOrderMark + data::JSON::Stringify(contents), PathOf(".new"));
        if (!Files->PutInPlace(PathOf(".new"), PathOf(".json"), PathOf(".bck")))
            throw IOError("The file can't be replaced");
        return nullptr;
    } catch (const std::runtime_error&) {
        return std::current_exception();
    }
}

void FileStoreV1::WriteFile(const std::string& text, const std::string& path) {
    if (!Files->WriteFresh(path, text)) throw IOError("No space left on device");
}

bool FileStoreV1::HasBecomeLow() {
    std::int64_t size = Files->Size(PathOf(".json"));
    if (size < 0) return false;
    std::int64_t space = _fileSystem.SpaceAvailable();
    bool isEnough = space > size * LOW_STORAGE_THRESHOLD_MULTIPLIER;
    bool hasBecomeLow = _lastCheckedStorageSpaceAvailable < 0 && !isEnough;
    if (hasBecomeLow) _lastCheckedStorageSpaceAvailable = space;
    if (isEnough && space > _lastCheckedStorageSpaceAvailable) _lastCheckedStorageSpaceAvailable = -1;
    return hasBecomeLow;
}
}
