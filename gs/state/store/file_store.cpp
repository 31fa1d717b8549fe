#include "gs/state/store/file_store.h"
#include "engine/bundles/bundle.h"
#include "engine/net/url.h"
#include "engine/platform/files.h"
#include "gs/core/util/path_utils.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"
#include "gs/state/file/abstract_file_system.h"

namespace gs::store {

using data::msgpack::JSONValueTemplate;
using data::msgpack::MessagePack;
using engine::Files;

namespace {

const di::Register<FileStore, system::SystemServices, environment::Environment, debug::Debug, file::FileSystem>
    registered("gs.store.FileStore");

constexpr const char* MigrationFlag = "migrationStatus";
constexpr const char* NoWriteMode =
    "Attempting to save when our store is in failure (no write) mode, player should have been warned";

// Names what is being done in the error lines that are written until its end.
struct Frame {
    template <class... Arguments>
    Frame(log::ErrorContext& context, std::string_view format, const Arguments&... arguments) : context(context) {
        context.Push(format, arguments...);
    }
    ~Frame() { context.Pop(); }
    log::ErrorContext& context;
};

bool IsFile(const std::string& path) { return Files->Size(path) >= 0; }

// The checksum stands behind the value, as a number of 32 bits in MessagePack.
std::string ChecksumBehind(std::string_view value) {
    std::uint32_t sum = engine::ChecksumOf(value);
    std::string bytes = "\xCE";
    for (int shift = 24; shift >= 0; shift -= 8) bytes += char(sum >> shift);
    return bytes;
}

std::vector<std::string> KeysOf(const data::Dictionary& dictionary) {
    std::vector<std::string> keys;
    for (auto [key, value] : dictionary) keys.emplace_back(key);
    return keys;
}
}

FileStore::FileStore(system::SystemServices& sys, environment::Environment& env, debug::Debug& debug,
                     file::FileSystem& fileSystem)
    : AbstractStore(sys, env, debug), _fileSystem(fileSystem), _flushTimer(sys, FLUSH_DELAY, FLUSH_DELAY_MAX, [this] {
          if (_hasFailed)
              WarnOnce(NoWriteMode);
          else
              Flush();
      }) {}

void FileStore::Init() {
    if (!Sys().CanStoreFiles()) throw APIError("FileStore class can only be used on mobile platforms or Windows");
    Sys().OnForeground.Register(this, &FileStore::OnForeground);
    Sys().OnBackground.Register(this, &FileStore::OnBackground);
    Sys().OnQuit.Register(this, &FileStore::OnQuit);
    InitStore(ReadLegacyStoreOrReturnEmpty());
    MakeNotices();
}

void FileStore::Dispose() {
    // The SDK may end while the store tells of a write. What has changed since then is written as well.
    _flushing = false;
    OnQuit();
}

// Values are read from their files when somebody first asks for them.

bool FileStore::HasValue(const std::string& key) {
    if (AbstractStore::HasValue(key)) return true;
    data::Value value = ReadStoreFrom(key);
    if (value.IsNull()) return false;
    Store().Set(key, value);
    return true;
}

void FileStore::SetValue(const std::string& key, const data::Value& value, engine::Callback<void(bool)> done) {
    _dirtyKeys.Set(key, true);
    if (done) _callbacks[key].push_back(std::make_shared<engine::Callback<void(bool)>>(std::move(done)));
    AbstractStore::SetValue(key, value);
}

void FileStore::DelValue(const std::string& key, engine::Callback<void(bool)>) {
    RemoveValue(key);
    RemoveFile(GetTempFile(key));
    _dirtyKeys.Remove(key);
    _callbacks.erase(key);
    AbstractStore::DelValue(key);
}

void FileStore::Clear() {
    _logger.Debug("Clearing Store Files That Are Saved On Disk");
    if (std::string folder = Sys().PersistentDataPath(); folder.empty()) {
        _logger.Error("Sys.PersistentDataPath is empty or null");
    } else {
        // If the app is killed meanwhile, the next start must still find out that it has to clear the store. So the
        // files of the older store go first, or they would come back. The records about the store itself go last.
        for (auto& path : LegacyFiles()) RemoveFile(path);
        std::vector<std::string> names = Files->List(folder);
        std::ranges::stable_partition(names, [](const std::string& name) { return !name.starts_with("__"); });
        for (auto& name : names)
            if (name.ends_with(".mb") || name.ends_with(".new") || name.ends_with(".bak")) RemoveFile(PathOf(name));
    }
    _dirtyKeys = data::Dictionary::New();
    AbstractStore::Clear();
}

// Changes are written some time after they were made.

void FileStore::DidUpdateStore(const std::string*) {
    if (_hasFailed) return WarnOnce(NoWriteMode);
    // In the background no timer may ever come, so the change is written now. Whoever hears of that may end the SDK.
    if (_inBackground) {
        engine::Ref<FileStore> self(this);
        Flush();
        if (!self || !_flushing) return;
    }

    if (!_flushTimer.Note())
        WarnOnce("Flush() has been called multiple times and flush delay has been exceed its max time");
}

// Warns once only. A line of the log may itself be stored, which would be the next change.
void FileStore::WarnOnce(const char* text) {
    if (!std::exchange(_hasWarned, true)) _logger.Warn(text);
}

void FileStore::OnBackground() {
    if (!std::exchange(_inBackground, true)) Flush();
}

void FileStore::OnQuit() {
    _inBackground = true;
    Flush();
}

void FileStore::OnForeground() {
    if (std::exchange(_inBackground, false) && _hasFailed) Flush();
}

void FileStore::Flush() {
    _flushAgain = true;
    if (_flushing || !Initialized()) return;
    _flushing = true;
    struct Flushing {
        engine::Ref<FileStore> store;
        ~Flushing() {
            if (store) store->_flushing = false;
        }
    } flushing{this};

    // Whoever is told may change values. These changes are written too, but only once, or it could go on for ever. Later
    // ones wait for their timer.
    bool written = true;
    for (int pass = 0; written && pass < 2 && std::exchange(_flushAgain, false); pass++) {
        written = WriteChanges();
        MakeNotices();
        if (!flushing.store) return;
    }
}

void FileStore::MakeNotices() {
    engine::Ref<FileStore> self(this);
    while (self && !_notices.empty()) {
        Notice notice = std::move(_notices.front());
        _notices.pop_front();
        if (notice.event) {
            notice.event->Invoke();
            continue;
        }
        try {
            (*notice.done)(notice.stored);
        } catch (...) {
            if (self) _logger.Error("ERRE", std::current_exception());
        }
    }
}

// Each value is written to a new file first, which then replaces the old one.

bool FileStore::WriteChanges() {
    _flushTimer.Reset();
    _hasFailed = false;
    _hasWarned = false;
    // Until the older store is taken over, the next start would overwrite these files. So all of them are written, and
    // then the flag that ends this.
    if (!_isMigrated) return MigrateLegacyStore(Store());
    return WriteStoreToDocuments(Store(), KeysOf(_dirtyKeys));
}

bool FileStore::WriteStoreToDocuments(const data::Dictionary& contents, const std::vector<std::string>& keys) {
    for (auto& key : keys) {
        const data::Value* value = contents.Find(key);
        if (value && !WriteKey(key, data::Value(*value))) return false;
    }
    return true;
}

bool FileStore::WriteKey(const std::string& key, const data::Value& value) {
    // A change from here on is a new one. The log keeps its lines in the store too.
    _dirtyKeys.Remove(key);
    Outcome outcome = WriteStore(key, value);
    if (auto waiting = _callbacks.find(key); waiting != _callbacks.end())
        for (auto& done : waiting->second) _notices.push_back({nullptr, done, outcome == Outcome::Written});
    if (outcome == Outcome::Failed) {
        // The callbacks stay and are called again at the next attempt.
        _dirtyKeys.Set(key, true);
        return false;
    }
    _callbacks.erase(key);
    return true;
}

FileStore::Outcome FileStore::WriteStore(const std::string& key, const data::Value& value) {
    Frame frame(_errorContext, "writeStore(key={0})", key);
    std::string file = GetFile(key);
    std::string temp = GetTempFile(key);
    if (value.IsNull()) {
        // A file that holds only null is a damaged one.
        RemoveValue(key);
        return Outcome::Written;
    }
    std::string bytes;
    try {
        // The longest endings of file names, .new and .bak, have four characters.
        if (FileNameOf(key).size() + 4 > Files->LongestName(Sys().PersistentDataPath()))
            throw IOError("The name is too long for a file");
        bytes = MessagePack::Global().Write(value, JSONValueTemplate::InstanceRaw());
        bytes += ChecksumBehind(bytes);
    } catch (...) {
        _errorContext.Report("Unable to store the value of " + key, std::current_exception());
        return Outcome::Refused;
    }

    std::exception_ptr error;
    try {
        WriteToFile(temp, bytes);
        if (Files->Size(temp) != std::ssize(bytes))
            throw IOError(data::Format("No contents were written to temp file '{0}'. Expected bytes to be written: {1}",
                                       temp, bytes.size()));
        CheckDiskSpace(key);
        _errorContext.Step("File.Replace from:{0} to:{1} backup:{2}", temp, file, GetBackupFile(key));
        ReplaceFile(temp, file, GetBackupFile(key));
    } catch (...) {
        error = std::current_exception();
    }
    if (IsFile(temp)) RemoveFile(temp);
    if (error) {
        EnterFailure(error);
        return Outcome::Failed;
    }
    LeaveFailure();
    return Outcome::Written;
}

void FileStore::EnterFailure(const std::exception_ptr& error) {
    _hasFailed = true;
    _failureTold = true;
    if (!_isDeactivated)
        _errorContext.Report(
            data::Format("Unable to write to store ({0} bytes available)", _fileSystem.SpaceAvailable()), error);
    Tell(OnStorageFailure);
}

void FileStore::LeaveFailure() {
    if (std::exchange(_isDeactivated, false)) {
        _logger.Error("Store was reactivated");
        Tell(OnStorageReactivated);
    }
    // On a disk that is nearly full small files still find room.
    if (!_dirtyKeys.Count() && std::exchange(_failureTold, false)) Tell(OnStorageAvailable);
}

void FileStore::DeactivateStore() {
    _hasFailed = true;
    _isDeactivated = true;
    _logger.Error("Store was deactivated");
    Tell(OnStorageDeactivated);
}

void FileStore::CheckDiskSpace(const std::string& key) {
    std::int64_t size = Files->Size(GetFile(key));
    if (size < 0) return;
    _errorContext.Step("checkDiskSpace");
    std::int64_t space = _fileSystem.SpaceAvailable();
    bool isEnough = space > size * LOW_STORAGE_THRESHOLD_MULTIPLIER;
    if (_lowSpace < 0 && !isEnough) {
        _lowSpace = space;
        Tell(OnStorageLow);
    } else if (isEnough && space > _lowSpace) {
        _lowSpace = -1;
    }
}

std::string FileStore::ReadFile(const std::string& path) {
    if (auto bytes = Files->Read(path)) return std::move(*bytes);
    throw IOError("The file can't be read");
}

void FileStore::WriteToFile(const std::string& path, std::string_view bytes) {
    if (!Files->WriteFresh(path, bytes)) throw IOError("The file can't be written");
}

void FileStore::ReplaceFile(const std::string& tempFile, const std::string& storeFile, const std::string& backupFile) {
    if (!Files->PutInPlace(tempFile, storeFile, backupFile)) throw IOError("The file can't be replaced");
}

void FileStore::RemoveValue(const std::string& key) {
    RemoveFile(GetBackupFile(key));
    RemoveFile(GetFile(key));
}

void FileStore::RemoveFile(const std::string& path) {
    if (IsFile(path) && !Files->Delete(path)) _logger.Error("Unable to delete {0}", path);
}

// A damaged or lost file is replaced by its backup.

data::Value FileStore::ReadStoreFrom(const std::string& key) {
    std::string path = GetFile(key);
    std::int64_t size = Files->Size(path);
    if (size < 0 && !IsFile(GetBackupFile(key))) return {};
    Frame frame(_errorContext, "readStoreFrom(key={0}, file={1} - {2} bytes)", key, path, size);
    try {
        return ReadFromFile(key, path);
    } catch (...) {
        data::Value backup = RecoverFromBackup(key);
        _errorContext.Report("Unable to read FileStore at path " + path, std::current_exception());
        return backup;
    }
}

data::Value FileStore::ReadFromFile(const std::string& key, const std::string& path) {
    std::string bytes = ReadFile(path);
    auto unpacker = MessagePack::Global().CreateBufferUnpacker(bytes);
    data::Value value = JSONValueTemplate::InstanceRaw().Read(unpacker, {}, false);
    // Files of older versions end behind the value.
    std::size_t end = unpacker.GetReadByteCount();
    if (end != bytes.size() && bytes.substr(end) != ChecksumBehind(std::string_view(bytes).substr(0, end)))
        throw IOError("The checksum is wrong");
    // Only dictionaries are ever read from here.
    if (!value.IsDictionary() && key != RESET_SENTRY) throw IOError("The value is no dictionary");
    return value;
}

data::Value FileStore::RecoverFromBackup(const std::string& key) {
    std::string path = GetBackupFile(key);
    data::Value value;
    try {
        value = ReadFromFile(key, path);
    } catch (...) {
        // There is no backup, or it is damaged too.
        return {};
    }
    if (Files->Move(path, GetFile(key))) _errorContext.Step("{0} store recovered with backup file {1}", key, path);
    return value;
}

// The older store had a single JSON file for all values. It is taken over at the first start.

std::vector<std::string> FileStore::LegacyFiles() const {
    std::string base = PathOf("gsFileStore" + StoreId().value_or(""));
    return {base + ".json", base + ".bak", base + ".bck"};
}

data::Dictionary FileStore::ReadLegacyStoreOrReturnEmpty() {
    _isMigrated = IsFile(GetFile(MigrationFlag));
    if (_isMigrated) return data::Dictionary::New();
    for (auto& path : LegacyFiles())
        if (data::Dictionary contents = ReadStoreFromLegacy(path)) {
            MigrateLegacyStore(contents);
            return contents;
        }
    data::Dictionary empty = data::Dictionary::New();
    MigrateLegacyStore(empty);
    // Even if that failed, there is nothing to take over.
    _isMigrated = true;
    return empty;
}

data::Dictionary FileStore::ReadStoreFromLegacy(const std::string& path) {
    if (!IsFile(path)) return {};
    Frame frame(_errorContext, "readLegacyStore({0} - {1} bytes)", path, Files->Size(path));
    try {
        std::string text = file::AbstractFileSystem::Decode(ReadFile(path));
        _errorContext.Step("parsing Json");
        return data::JSON::Parse<data::Dictionary>(text);
    } catch (...) {
        _errorContext.Report("Unable to read FileStore at path " + path, std::current_exception());
        return {};
    }
}

bool FileStore::MigrateLegacyStore(const data::Dictionary& contents) {
    Frame frame(_errorContext, "Beginning Migration");
    if (!WriteStoreToDocuments(contents, KeysOf(contents))) {
        _errorContext.Report("Failed Migration! Halted transition and kept at store V1.  Failed to write new store "
                             "files, most likely due to out of space on device.",
                             nullptr);
        DeactivateStore();
        return false;
    }
    _errorContext.Step("Migration Step: Write new files for storev2, completed");
    _errorContext.Step("Migration Step: Create completed migration file");
    if (WriteStore(MigrationFlag, "v2") != Outcome::Written) {
        _errorContext.Report("Failed Migration! Halted transition and kept at store V1.  Couldnt write completed "
                             "migration file.  most likely due to out of space",
                             nullptr);
        return false;
    }
    _errorContext.Step("Migration Step: created migration flag file Completed.");
    _isMigrated = true;
    return true;
}

std::string FileStore::PathOf(const std::string& fileName) const {
    return util::PathUtils::CombineFilePath(Sys().PersistentDataPath(), fileName);
}

// Keys may come from the server and hold any characters, so special ones are written as %XX.
std::string FileStore::FileNameOf(const std::string& key) { return engine::PercentEncoded(key, "._-"); }
}
