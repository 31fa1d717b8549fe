#pragma once
#include <cstdint>
#include <istream>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace gs::configurationv2 {

// Reads single entries of a zip file, without the rest of it. Whatever is wrong with the file is an IOError, when it is
// opened or when the entry is read.
class ZipArchive {
public:
    // Reads the list of entries. The stream must be able to go back.
    explicit ZipArchive(std::unique_ptr<std::istream> stream);

    bool Has(const std::string& name) const { return _entries.contains(name); }
    std::vector<std::string> Names() const;

    // The bytes of an entry, or null if there is none. They are unpacked while they are read. All entries come from one
    // stream, so only the one that was opened last can be read, by one thread at a time.
    std::unique_ptr<std::istream> Open(const std::string& name);

private:
    struct Entry {
        // Where its own header stands.
        std::int64_t at;

        // Bytes in the file, and unpacked.
        std::int64_t packed, size;

        std::uint32_t checksum;
        bool isDeflated;
    };
    class Unpacking;
    class Reading;

    // Reads so many bytes.
    std::string Read(std::int64_t at, std::size_t count);

    // Entries that are being read share it.
    std::shared_ptr<std::istream> _stream;
    std::map<std::string, Entry> _entries;
};
}
