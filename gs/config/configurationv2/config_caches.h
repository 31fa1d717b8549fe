/*
 * Offers two stores for named entries behind one interface: files, or strings in a map. Writing
 * goes from OpenWrite through the returned stream to CloseWrite, which accepts only a stream of
 * its own kind of cache.
 */
#pragma once
#include "gs/config/configurationv2/config_cache.h"
#include "gs/data/log.h"
#include <map>

namespace gs::file {
class FileSystem;
}

namespace gs::configurationv2 {

// Keeps each entry in a file of its own, which outlives the app.
class FileSystemConfigCache : public di::Service, public ConfigCache {
public:
    // Keeps a reference, so the file system has to outlive the cache.
    explicit FileSystemConfigCache(file::FileSystem& fs) : _fs(fs) {}
    std::unique_ptr<std::istream> OpenRead(const std::string& name, bool throwErrors) override;
    // Null from the file system is passed on as null, so callers have to check for it.
    std::shared_ptr<std::ostream> OpenWrite(const std::string& name, bool throwErrors) override;
    void CloseWrite(const std::string& name, const std::shared_ptr<std::ostream>& stream) override;
    std::optional<std::string> ReadAllText(const std::string& name) override;
    void Copy(const std::string& source, const std::string& destination, bool overwrite) override;
    void Move(const std::string& source, const std::string& destination, bool overwrite) override;
    void Delete(const std::string& name) override;
    bool Exists(const std::string& name) override;

private:
    file::FileSystem& _fs;
};

// Keeps the entries until the app ends. Whatever is impossible is an APIError.
class MemoryConfigCache : public di::Service, public ConfigCache {
public:
    std::unique_ptr<std::istream> OpenRead(const std::string& name, bool throwErrors) override;
    std::shared_ptr<std::ostream> OpenWrite(const std::string& name, bool throwErrors) override;
    void CloseWrite(const std::string& name, const std::shared_ptr<std::ostream>& stream) override;
    std::optional<std::string> ReadAllText(const std::string& name) override { return *Find(name); }
    void Copy(const std::string& source, const std::string& destination, bool overwrite) override;
    void Move(const std::string& source, const std::string& destination, bool overwrite) override;
    // A name that isn't there is no error here, which lets OpenWrite call this for new entries
    // too.
    void Delete(const std::string& name) override { _cache.erase(name); }
    bool Exists(const std::string& name) override { return _cache.contains(name); }

private:
    // Readers share it with the cache, which never changes it.
    using Entry = std::shared_ptr<const std::string>;
    // The reference points into the map and holds until that entry is deleted; copy the pointer to
    // keep the bytes for longer.
    const Entry& Find(const std::string& name) const;

    // Filled by CloseWrite and Copy alone, so an entry that is half written never shows up here.
    std::map<std::string, Entry> _cache;
    log::Logger _logger = LoggerFactory::GetLogger("gs.configurationv2.MemoryConfigCache");
};
}
