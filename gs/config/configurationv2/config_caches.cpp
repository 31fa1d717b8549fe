/*
 * Implements both caches and the streams that they hand out. The file cache passes its calls on to
 * the file system and wraps only the stream for writing, so that CloseWrite can end the file at a
 * definite moment. The memory cache collects what is written in a string stream, stores it as an
 * immutable string at CloseWrite and lets readers work on that string without copying it.
 */
#include "gs/config/configurationv2/config_caches.h"
#include "gs/data/format.h"
#include "gs/state/file/file_system.h"
#include <sstream>

namespace gs::configurationv2 {
namespace {

const di::Register<FileSystemConfigCache, file::FileSystem> registered("gs.configurationv2.FileSystemConfigCache");
const di::Register<MemoryConfigCache> registeredMemory("gs.configurationv2.MemoryConfigCache");

// Reads bytes where they are.
class Bytes : public std::streambuf {
public:
    // Holding the pointer keeps the bytes alive when the entry is deleted or replaced during
    // reading. setg wants a non-const pointer, but nothing here writes through it.
    explicit Bytes(std::shared_ptr<const std::string> bytes) : _bytes(std::move(bytes)) {
        char* start = const_cast<char*>(_bytes->data());
        setg(start, start, start + _bytes->size());
    }

private:
    // Without this and seekpos the base class refuses to seek, and tellg fails too. With 10 bytes
    // and the position at 4, 3 from the current position leads to 7 and -2 from the end to 8.
    // Position 10, the end, is allowed; 11 gives -1 and moves nothing.
    pos_type seekoff(off_type offset, std::ios::seekdir from, std::ios::openmode) override {
        if (from == std::ios::cur) offset += gptr() - eback();
        if (from == std::ios::end) offset += egptr() - eback();
        if (offset < 0 || offset > egptr() - eback()) return off_type(-1);
        setg(eback(), eback() + offset, egptr());
        return offset;
    }
    pos_type seekpos(pos_type position, std::ios::openmode which) override {
        return seekoff(position, std::ios::beg, which);
    }
    const std::shared_ptr<const std::string> _bytes;
};
class Reading : public std::istream {
public:
    // The base is built before _bytes, so it starts without a buffer, which sets badbit. The call
    // of rdbuf then attaches the buffer and clears that state.
    explicit Reading(std::shared_ptr<const std::string> bytes) : std::istream(nullptr), _bytes(std::move(bytes)) {
        rdbuf(&_bytes);
    }

private:
    Bytes _bytes;
};

// Writes a file that can be closed while somebody still holds the stream.
class Writing : public std::ostream {
public:
    // The base takes the buffer first, while "file" still owns it; only then does the ownership
    // move to _file.
    explicit Writing(std::unique_ptr<std::ostream> file) : std::ostream(file->rdbuf()), _file(std::move(file)) {}

    // Answers whether all is written.
    bool Close() {
        // Asked before rdbuf, which resets the error state. A write that failed earlier counts as
        // well, because its error stays set until then. A second call finds no file and answers
        // true.
        bool isWritten = !_file || flush();
        // Detached before the file goes, so whoever still holds the stream gets failing writes and
        // not a dangling buffer.
        rdbuf(nullptr);
        _file = nullptr;
        return isWritten;
    }

private:
    std::unique_ptr<std::ostream> _file;
};
}

std::unique_ptr<std::istream> FileSystemConfigCache::OpenRead(const std::string& name, bool throwErrors) {
    return _fs.OpenRead(name, throwErrors);
}
std::shared_ptr<std::ostream> FileSystemConfigCache::OpenWrite(const std::string& name, bool throwErrors) {
    auto file = _fs.OpenWrite(name, throwErrors);
    return file ? std::make_shared<Writing>(std::move(file)) : nullptr;
}
void FileSystemConfigCache::CloseWrite(const std::string& name, const std::shared_ptr<std::ostream>& stream) {
    // The cast gives null for no stream and for one that another kind of cache has opened; both
    // end as an IOError.
    auto written = std::dynamic_pointer_cast<Writing>(stream);
    if (!written || !written->Close()) throw IOError("The entry can't be written: " + name);
}
std::optional<std::string> FileSystemConfigCache::ReadAllText(const std::string& name) { return _fs.ReadAllText(name); }
void FileSystemConfigCache::Copy(const std::string& source, const std::string& destination, bool overwrite) {
    _fs.Copy(source, destination, overwrite);
}
void FileSystemConfigCache::Move(const std::string& source, const std::string& destination, bool overwrite) {
    _fs.Move(source, destination, overwrite);
}
void FileSystemConfigCache::Delete(const std::string& name) { _fs.Delete(name); }
bool FileSystemConfigCache::Exists(const std::string& name) { return _fs.Exists(name); }

const MemoryConfigCache::Entry& MemoryConfigCache::Find(const std::string& name) const {
    auto found = _cache.find(name);
    if (found == _cache.end()) throw APIError(data::Format("{0} not found!", name));
    return found->second;
}

std::unique_ptr<std::istream> MemoryConfigCache::OpenRead(const std::string& name, bool) {
    const Entry& entry = Find(name);
    _logger.Debug("OpenRead({0}), size={1}", name, entry->size());
    return std::make_unique<Reading>(entry);
}

std::shared_ptr<std::ostream> MemoryConfigCache::OpenWrite(const std::string& name, bool) {
    // The name is missing until CloseWrite, and stays so if the writing is given up. Readers of
    // the old entry keep their bytes.
    Delete(name);
    return std::make_shared<std::ostringstream>();
}

void MemoryConfigCache::CloseWrite(const std::string& name, const std::shared_ptr<std::ostream>& stream) {
    auto written = std::dynamic_pointer_cast<std::ostringstream>(stream);
    if (!written) throw APIError("Stream must be a valid MemoryStream");
    // This is a copy, so what is written to the stream later doesn't reach the entry.
    auto entry = std::make_shared<const std::string>(written->str());
    _logger.Debug("CloseWrite({0}), size={1}", name, entry->size());
    _cache[name] = entry;
}

void MemoryConfigCache::Copy(const std::string& source, const std::string& destination, bool overwrite) {
    // Copies the pointer only; both names then share the same bytes, which is fine as they never
    // change.
    Entry entry = Find(source);
    if (!overwrite && Exists(destination))
        throw APIError(data::Format("Cannot overwrite {0} with {1}", destination, source));
    _cache[destination] = entry;
}

void MemoryConfigCache::Move(const std::string& source, const std::string& destination, bool overwrite) {
    Copy(source, destination, overwrite);
    // Moving an entry onto itself would otherwise delete it.
    if (source != destination) Delete(source);
}
}
