#include "engine/platform/files.h"
#include "engine/base/work.h"
#include "engine/platform/device.h"

#include <atomic>
#include <climits>
#include <condition_variable>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <mutex>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace engine {

namespace {

// The app's folder by the rules of the desktop: in the variable's when that is an absolute path, else in the usual one
// below the home.
std::string UserFolder(const char* variable, const char* usual) {
    if (const char* set = std::getenv(variable); set && *set == '/') return std::string(set) + "/" + Device->AppId;
    const char* home = std::getenv("HOME");
    if (!home || *home != '/')
        if (const passwd* user = getpwuid(getuid())) home = user->pw_dir;
    return std::string(home ? home : "") + usual + Device->AppId;
}

// The content folder: beside the program or in a folder above it, else in the working folder.
std::string FindContent() {
    std::error_code error;
    for (auto folder = fs::read_symlink("/proc/self/exe", error).parent_path(); !folder.empty();
         folder = folder.parent_path()) {
        if (fs::is_directory(folder / "content", error)) return folder / "content";
        if (folder == folder.root_path()) break;
    }
    return fs::absolute("content", error);
}

// One spelling for every path, so that operations on one file meet.
std::string Spelled(const std::string& path) {
    std::error_code error;
    std::string text = fs::absolute(path, error).lexically_normal();
    while (text.size() > 1 && text.back() == '/') text.pop_back();
    return text;
}

// Whether one path names the other or a folder above it.
bool Touches(std::string_view a, std::string_view b) {
    if (a.size() > b.size()) std::swap(a, b);
    return b.starts_with(a) && (a.size() == b.size() || b[a.size()] == '/' || a == "/");
}

[[noreturn]] void Throw(const std::string& path) { throw std::runtime_error(path + ": " + std::strerror(errno)); }

// Closes its file at the end.
struct OpenFile {
    int number = -1;
    ~OpenFile() {
        if (number >= 0) close(number);
    }
};

// Opens a file and holds it against all who do the same, in this process and in others. -1 when there is none.
int Hold(const std::string& path, int flags) {
    for (;;) {
        int file = open(path.c_str(), flags | O_CLOEXEC, 0644);
        if (file < 0 && errno == ENOENT) return -1;
        if (file < 0) Throw(path);
        OpenFile guard{file};
        if (flock(file, LOCK_EX | LOCK_NB)) {
            if (errno == EWOULDBLOCK) throw FileInUse(path + ": somebody is writing it");
            Throw(path);
        }
        struct stat held, named;
        if (fstat(file, &held)) Throw(path);
        // The file was replaced in between.
        if (stat(path.c_str(), &named) || held.st_ino != named.st_ino || held.st_dev != named.st_dev) continue;
        guard.number = -1;
        return file;
    }
}

void MakeFolderFor(const std::string& path) {
    std::error_code error;
    if (auto folder = fs::path(path).parent_path(); !folder.empty()) fs::create_directories(folder, error);
}

// Brings the folder of a file onto the disk, so that a rename in it survives a power cut.
void FlushFolderOf(const std::string& path) {
    auto folder = fs::path(path).parent_path();
    OpenFile file{open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)};
    if (file.number >= 0) fsync(file.number);
}

bool CopyBytes(const std::string& from, FileWriter& to) {
    OpenFile file{open(from.c_str(), O_RDONLY | O_CLOEXEC)};
    if (file.number < 0) return false;
    char block[1 << 16];
    for (;;) {
        ssize_t count = read(file.number, block, sizeof block);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) return count == 0;
        if (!to.Write({block, std::size_t(count)})) return false;
    }
}

// Fills a new file beside the path, then puts it in its place.
bool Renew(const std::string& path, const std::string& backup, const std::function<bool(FileWriter&)>& fill) {
    std::string fresh = path + "~";
    FileWriter writer(fresh);
    OpenFile old{Hold(path, O_RDONLY)};
    auto giveUp = [&] {
        unlink(fresh.c_str());
        return false;
    };
    if (!fill(writer) || !writer.Flush()) return giveUp();
    if (!backup.empty() && old.number >= 0) {
        // The old file gets a second name. Where the disk knows no such thing, it is copied.
        std::string spare = backup + "~";
        MakeFolderFor(backup);
        unlink(spare.c_str());
        bool kept = !link(path.c_str(), spare.c_str()) && !rename(spare.c_str(), backup.c_str());
        // The spare name is still there when both were one file already.
        unlink(spare.c_str());
        if (!kept) kept = Renew(backup, {}, [&](FileWriter& to) { return CopyBytes(path, to); });
        if (!kept) return giveUp();
        FlushFolderOf(backup);
    }
    if (rename(fresh.c_str(), path.c_str())) return giveUp();
    FlushFolderOf(path);
    return true;
}

// Runs a step whose failures answer false, but for a file that somebody else is writing.
template <class Step> bool Try(Step step) {
    try {
        return step();
    } catch (const FileInUse&) {
        throw;
    } catch (const std::runtime_error&) {
        return false;
    }
}
}

bool IsPlainPath(std::string_view path) {
    if (path.starts_with('/') || path.find('\\') != path.npos || path.find('\0') != path.npos) return false;
    for (std::size_t at = 0; at <= path.size();) {
        std::size_t end = std::min(path.find('/', at), path.size());
        if (path.substr(at, end - at) == "..") return false;
        at = end + 1;
    }
    return true;
}

// The asynchronous operations that are not done yet.
struct FileSystem::Turns {
    std::mutex mutex;
    std::condition_variable done;
    std::vector<std::string> open;
    std::atomic<int> count{0};

    // Changes below the content folder.
    std::string content;
    std::vector<std::string> changes;

    void End(const std::string& path) {
        std::lock_guard lock(mutex);
        open.erase(std::find(open.begin(), open.end(), path));
        --count;
        done.notify_all();
    }
};

FileSystem::FileSystem()
    : _content(FindContent()), _persistent(UserFolder("XDG_DATA_HOME", "/.local/share/")),
      _temporary(UserFolder("XDG_CACHE_HOME", "/.cache/")), _turns(std::make_unique<Turns>()) {
    _turns->content = Spelled(_content) + "/";
}

FileSystem::~FileSystem() {
    std::unique_lock lock(_turns->mutex);
    _turns->done.wait(lock, [&] { return _turns->open.empty(); });
}

void FileSystem::SetFolders(std::string content, std::string persistent, std::string temporary) {
    _content = std::move(content);
    _persistent = std::move(persistent);
    _temporary = std::move(temporary);
    std::lock_guard lock(_turns->mutex);
    _turns->content = Spelled(_content) + "/";
    _turns->changes.clear();
}

void FileSystem::NoteChange(const std::string& path) {
    std::string spelled = Spelled(path);
    std::lock_guard lock(_turns->mutex);
    if (spelled.starts_with(_turns->content)) _turns->changes.push_back(spelled.substr(_turns->content.size()));
}

std::vector<std::string> FileSystem::TakeContentChanges() {
    std::lock_guard lock(_turns->mutex);
    return std::exchange(_turns->changes, {});
}

const std::string& FileSystem::Made(const std::string& folder) const {
    std::error_code error;
    // What lies in it tells who the player is, so others of this machine may not look.
    if (fs::create_directories(folder, error)) fs::permissions(folder, fs::perms::owner_all, error);
    return folder;
}

void FileSystem::Settle(const std::string& path) const {
    // What runs on a worker has its turn already.
    if (!_turns->count || !OnMainThread()) return;
    std::string spelled = Spelled(path);
    auto touches = [&](auto& open) { return Touches(open, spelled); };
    std::unique_lock lock(_turns->mutex);
    _turns->done.wait(lock, [&] { return std::none_of(_turns->open.begin(), _turns->open.end(), touches); });
}

void FileSystem::RunInTurn(OwnerRef owner, const std::string& path, Callback<void()> work, Callback<void()> answer) {
    struct Turn {
        Turns& turns;
        std::string path;
        Callback<void()> work;

        // The turn also ends when the work was dropped.
        ~Turn() { turns.End(path); }
    };
    auto turn = std::make_unique<Turn>(*_turns, Spelled(path), std::move(work));
    {
        std::lock_guard lock(_turns->mutex);
        _turns->open.push_back(turn->path);
        ++_turns->count;
    }
    // A key of 0 would mean none.
    std::uint64_t key = std::hash<std::string>()(turn->path) | 1;
    auto run = [turn = std::move(turn)]() mutable { std::exchange(turn, nullptr)->work(); };
    RunOnWorker(owner, std::move(run), std::move(answer), key);
}

bool FileSystem::Exists(const std::string& path) const {
    Settle(path);
    return !access(path.c_str(), F_OK);
}

bool FileSystem::IsFolder(const std::string& path) const {
    Settle(path);
    struct stat facts;
    return !stat(path.c_str(), &facts) && S_ISDIR(facts.st_mode);
}

std::int64_t FileSystem::Size(const std::string& path) const {
    Settle(path);
    struct stat facts;
    return !stat(path.c_str(), &facts) && S_ISREG(facts.st_mode) ? facts.st_size : -1;
}

std::optional<std::string> FileSystem::Read(const std::string& path) const {
    Settle(path);
    OpenFile file{open(path.c_str(), O_RDONLY | O_CLOEXEC)};
    struct stat facts;
    if (file.number < 0 || fstat(file.number, &facts) || S_ISDIR(facts.st_mode)) return {};
    // There is room for one more byte, so that the first read sees the end.
    std::string bytes(std::size_t(facts.st_size) + 1, '\0');
    std::size_t length = 0;
    for (;;) {
        ssize_t count = read(file.number, bytes.data() + length, bytes.size() - length);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) return {};
        if (!count) break;
        length += std::size_t(count);
        if (length == bytes.size()) bytes.resize(length * 2);
    }
    bytes.resize(length);
    return bytes;
}

bool FileSystem::Write(const std::string& path, std::string_view bytes) {
    Settle(path);
    bool isWritten = Try([&] { return FileWriter(path).Write(bytes); });
    NoteChange(path);
    return isWritten;
}

bool FileSystem::Replace(const std::string& path, std::string_view bytes, const std::string& backup) {
    Settle(path);
    if (!backup.empty()) Settle(backup);
    bool isReplaced = Try([&] { return Renew(path, backup, [&](FileWriter& file) { return file.Write(bytes); }); });
    NoteChange(path);
    if (!backup.empty()) NoteChange(backup);
    return isReplaced;
}

bool FileSystem::WriteFresh(const std::string& path, std::string_view bytes) {
    Settle(path);
    MakeFolderFor(path);
    // The file is made first, so that only its owner can ever read it.
    OpenFile made{open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600)};
    return Try([&] {
        FileWriter writer(path);
        if (!writer.Write(bytes)) return false;
        writer.FlushSoon();
        return true;
    });
}

bool FileSystem::PutInPlace(const std::string& fresh, const std::string& path, const std::string& backup) {
    if (Size(fresh) < 0) return false;
    if (Size(path) >= 0) {
        // For a moment there is no backup, but then the old file is whole.
        Delete(backup);
        // Some disks don't allow two names for one file.
        if (link(path.c_str(), backup.c_str()) && !Copy(path, backup)) return false;
    }
    return !rename(fresh.c_str(), path.c_str());
}

bool FileSystem::Copy(const std::string& from, const std::string& to) {
    Settle(from);
    Settle(to);
    if (Size(from) < 0) return false;
    bool isCopied = Try([&] { return Renew(to, {}, [&](FileWriter& file) { return CopyBytes(from, file); }); });
    NoteChange(to);
    return isCopied;
}

bool FileSystem::Move(const std::string& from, const std::string& to) {
    Settle(from);
    Settle(to);
    MakeFolderFor(to);
    if (!rename(from.c_str(), to.c_str())) {
        NoteChange(from);
        NoteChange(to);
        return true;
    }
    // A file can't be renamed onto another disk.
    return errno == EXDEV && Copy(from, to) && Delete(from);
}

bool FileSystem::Delete(const std::string& path) {
    Settle(path);
    std::error_code error;
    // With a slash behind it, a link would be the folder that it leads to.
    fs::path place(path);
    fs::remove_all(place.has_filename() ? place : place.parent_path(), error);
    NoteChange(path);
    return !error;
}

std::size_t FileSystem::LongestName(const std::string& folder) const {
    long limit = pathconf(folder.c_str(), _PC_NAME_MAX);
    return limit > 0 ? std::size_t(limit) : NAME_MAX;
}

std::vector<std::string> FileSystem::List(const std::string& folder) const {
    Settle(folder);
    std::vector<std::string> names;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        std::error_code unknown;
        names.push_back(entry->path().filename().string() + (entry->is_directory(unknown) ? "/" : ""));
    }
    std::sort(names.begin(), names.end());
    return names;
}

std::vector<std::string> FileSystem::ListBelow(const std::string& folder) const {
    Settle(folder);
    std::vector<std::string> paths;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        std::error_code unknown;
        if (entry->is_directory(unknown)) continue;
        auto& path = entry->path().native();
        paths.push_back(path.substr(path.find_first_not_of('/', folder.size())));
    }
    std::sort(paths.begin(), paths.end());
    return paths;
}

void FileSystem::ReadAsync(OwnerRef owner, const std::string& path, Callback<void(std::optional<std::string>)> answer) {
    auto work = [path](FileSystem& files) { return files.Read(path); };
    Async(owner, path, std::move(work), std::move(answer));
}

void FileSystem::ReplaceAsync(OwnerRef owner, const std::string& path, std::string bytes, Callback<void(bool)> answer) {
    auto work = [path, bytes = std::move(bytes)](FileSystem& files) { return files.Replace(path, bytes); };
    Async(owner, path, std::move(work), std::move(answer));
}

FileWriter::FileWriter(const std::string& path, bool append) {
    if (OnMainThread()) Files->Settle(path);
    MakeFolderFor(path);
    _file = Hold(path, O_WRONLY | O_CREAT | (append ? O_APPEND : 0));
    if (_file < 0) Throw(path);
    if (!append && ftruncate(_file, 0)) {
        close(_file);
        Throw(path);
    }
}

FileWriter::~FileWriter() { close(_file); }

bool FileWriter::Write(std::string_view bytes) {
    while (!bytes.empty()) {
        ssize_t count = write(_file, bytes.data(), bytes.size());
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) return false;
        bytes.remove_prefix(std::size_t(count));
    }
    return true;
}

bool FileWriter::Flush() { return !fsync(_file); }
void FileWriter::FlushSoon() { sync_file_range(_file, 0, 0, SYNC_FILE_RANGE_WRITE); }
}
