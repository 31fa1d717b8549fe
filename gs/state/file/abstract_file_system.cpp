#include "gs/state/file/abstract_file_system.h"
#include "engine/platform/files.h"
#include "gs/core/util/path_utils.h"
#include "gs/data/errors.h"
#include "gs/data/text.h"
#include <filesystem>
#include <fstream>

namespace gs::file {

using engine::Files;

namespace {

// Writes to a file that nobody else can write to meanwhile.
class Buffer : public std::streambuf {
public:
    explicit Buffer(const std::string& path) : _file(path) { setp(_room, std::end(_room)); }
    ~Buffer() override { Buffer::sync(); }

private:
    int sync() override {
        bool written = _file.Write({pbase(), std::size_t(pptr() - pbase())});
        setp(_room, std::end(_room));
        return written ? 0 : -1;
    }
    int_type overflow(int_type next) override {
        if (Buffer::sync()) return traits_type::eof();
        return next == traits_type::eof() ? 0 : sputc(traits_type::to_char_type(next));
    }
    engine::FileWriter _file;
    char _room[4096];
};
class Writing : public std::ostream {
public:
    explicit Writing(const std::string& path) : std::ostream(nullptr), _buffer(path) { rdbuf(&_buffer); }

private:
    Buffer _buffer;
};

bool IsFile(const std::string& path) { return Files->Size(path) >= 0; }

void Check(bool done, const char* why) {
    if (!done) throw IOError(why);
}

std::exception_ptr Disabled() { return std::make_exception_ptr(IOError("FileSystem not enabled")); }
}

void AbstractFileSystem::SetRootDir(const std::string& folder) {
    _rootDir = folder;
    std::error_code error;
    if (!folder.empty()) std::filesystem::create_directories(folder, error);
}

std::string AbstractFileSystem::Resolve(const std::string& path) const {
    return path.starts_with('/') || _rootDir.empty() ? path : util::PathUtils::CombineFilePath(_rootDir, path);
}

bool AbstractFileSystem::Exists(const std::string& path) { return _enabled && IsFile(Resolve(path)); }

void AbstractFileSystem::Delete(const std::string& path) {
    if (!_enabled) return FileDeleteFailure.Invoke({path, {}, 0, Disabled()});
    std::string file = Resolve(path);
    std::int64_t size = Files->Size(file);
    if (size >= 0 && !Files->Delete(file))
        return FileDeleteFailure.Invoke({path, {}, 0, std::make_exception_ptr(IOError("The file can't be deleted"))});
    FileDeleteSuccess.Invoke({path, {}, std::max(size, std::int64_t(0)), nullptr});
}

void AbstractFileSystem::Read(const std::string& path) {
    if (!_enabled) return FileReadFailure.Invoke({path, {}, 0, Disabled()});
    std::string file = Resolve(path);
    if (!IsFile(file)) return;
    Files->ReadAsync(this, file, [this, path](std::optional<std::string> bytes) {
        auto size = std::int64_t(bytes ? bytes->size() : 0);
        if (bytes) return FileReadSuccess.Invoke({path, std::move(*bytes), size, nullptr});
        auto error = std::make_exception_ptr(IOError("Read error"));
        _logger.Error("Error reading file {0}", path, error);
        FileReadFailure.Invoke({path, {}, 0, error});
    });
}

void AbstractFileSystem::Write(const std::string& path, std::string bytes) {
    if (!_enabled) return FileWriteFailure.Invoke({path, {}, 0, Disabled()});
    std::string file = Resolve(path);
    auto shared = std::make_shared<std::string>(std::move(bytes));
    auto write = [file, shared](engine::FileSystem& files) { return files.Replace(file, *shared); };
    Files->Async(this, file, write, [this, path, shared](bool written) {
        auto size = std::int64_t(shared->size());
        if (written) return FileWriteSuccess.Invoke({path, std::move(*shared), size, nullptr});
        auto error = std::make_exception_ptr(IOError("Write error"));
        _logger.Error("Error writing file {0}", path, error);
        FileWriteFailure.Invoke({path, {}, 0, error});
    });
}

std::unique_ptr<std::istream> AbstractFileSystem::OpenRead(const std::string& path, bool throwErrors) {
    if (!_enabled) return {};
    std::string file = Resolve(path);
    std::unique_ptr<std::ifstream> stream;
    if (IsFile(file)) stream = std::make_unique<std::ifstream>(file, std::ios::binary);
    if (stream && *stream) return stream;
    IOError error("The file can't be opened: " + file);
    if (throwErrors) throw error;
    _logger.Error("Error opening file {0} for read", path, std::make_exception_ptr(error));
    return {};
}

std::unique_ptr<std::ostream> AbstractFileSystem::OpenWrite(const std::string& path, bool throwErrors) {
    if (!_enabled) return {};
    try {
        return std::make_unique<Writing>(Resolve(path));
    } catch (const std::runtime_error& error) {
        if (throwErrors && dynamic_cast<const engine::FileInUse*>(&error)) throw FileInUseError(error.what());
        if (throwErrors) throw IOError(error.what());
        _logger.Error("Error opening file {0} for write", path, std::current_exception());
        return {};
    }
}

std::optional<std::string> AbstractFileSystem::ReadAllText(const std::string& path) {
    auto bytes = ReadAllBytes(path);
    if (bytes) bytes = Decode(*bytes);
    return bytes;
}

std::optional<std::string> AbstractFileSystem::ReadAllBytes(const std::string& path) {
    if (!_enabled) return {};
    auto bytes = Files->Read(Resolve(path));
    if (!bytes) _logger.Error("Error reading file {0}", path, std::make_exception_ptr(IOError("Read error")));
    return bytes;
}

bool AbstractFileSystem::WriteAllBytes(const std::string& path, const std::string& bytes) {
    if (!_enabled) return false;
    try {
        Check(Files->Replace(Resolve(path), bytes), "Write error");
        return true;
    } catch (const std::runtime_error&) {
        _logger.Error("Error writing file {0}", path, std::current_exception());
        return false;
    }
}

void AbstractFileSystem::Copy(const std::string& source, const std::string& destination, bool overwrite) {
    if (!_enabled) return;
    try {
        Check(overwrite || !IsFile(Resolve(destination)), "The destination exists");
        Check(Files->Copy(Resolve(source), Resolve(destination)), "The file can't be copied");
    } catch (const std::runtime_error&) {
        _logger.Error("Error copying file {0} to {1}", source, destination, std::current_exception());
    }
}

void AbstractFileSystem::Move(const std::string& source, const std::string& destination, bool overwrite) {
    if (!_enabled) return;
    try {
        Check(overwrite || !IsFile(Resolve(destination)), "The destination exists");
        Check(IsFile(Resolve(source)) && Files->Move(Resolve(source), Resolve(destination)), "The file can't be moved");
    } catch (const std::runtime_error&) {
        _logger.Error("Error moving file {0} to {1}", source, destination, std::current_exception());
    }
}

std::string AbstractFileSystem::Decode(std::string_view bytes) {
    std::string text;
    bool lowFirst = bytes.starts_with("\xFF\xFE");
    if (!lowFirst && !bytes.starts_with("\xFE\xFF")) {
        data::AppendValid(text, bytes.substr(bytes.starts_with("\xEF\xBB\xBF") ? 3 : 0));
        return text;
    }

    // The text is UTF-16. Two units together, a high and a low surrogate, stand for a character beyond U+FFFF.
    auto unit = [&](std::size_t at) {
        return char32_t(std::uint8_t(bytes[at + lowFirst]) << 8 | std::uint8_t(bytes[at + !lowFirst]));
    };
    auto isHigh = [](char32_t unit) { return unit >= 0xD800 && unit < 0xDC00; };
    auto isLow = [](char32_t unit) { return unit >= 0xDC00 && unit < 0xE000; };
    for (std::size_t at = 2; at + 1 < bytes.size(); at += 2) {
        char32_t character = unit(at);
        if (isHigh(character) && at + 3 < bytes.size() && isLow(unit(at + 2))) {
            character = 0x10000 + ((character - 0xD800) << 10) + (unit(at + 2) - 0xDC00);
            at += 2;
        }
        data::AppendCharacter(text, character);
    }
    return text;
}
}
