/*
 * Opens a zip file from its end: the constructor finds the end mark, reads the list it points to
 * and notes where each entry stands. Open skips an entry's own header and returns a stream that
 * fetches packed bytes from the shared file stream and unpacks them on demand. Whatever reads from
 * the archive moves that one stream, so opening another entry spoils the position of the one
 * before. Length and checksum are complete only with the last block, so damage can show after
 * earlier blocks have been handed out.
 */
#include "gs/config/configurationv2/zip_archive.h"
#include "gs/data/errors.h"
#include <algorithm>
#include <zlib.h>

namespace gs::configurationv2 {
namespace {

// The parts of a zip file begin with these signatures. All numbers have their lowest byte first.
constexpr std::string_view EndMark = "PK\5\6", EntryMark = "PK\1\2", HeaderMark = "PK\3\4";
// The fixed parts, without the names, extra fields and comments of varying length behind them.
constexpr std::size_t EndSize = 22, EntrySize = 46, HeaderSize = 30;

// A comment can stand behind the end mark.
constexpr std::int64_t LongestComment = 0xFFFF;

std::uint32_t NumberAt(std::string_view bytes, std::size_t at, std::size_t width) {
    std::uint32_t number = 0;
    // The bytes 34 12 with width 2 give 0x34 | 0x12 << 8 = 0x1234. The inner cast keeps a byte
    // from 0x80 on from turning negative and filling the higher bits.
    for (std::size_t i = 0; i < width; i++) number |= std::uint32_t(std::uint8_t(bytes[at + i])) << 8 * i;
    return number;
}

void Check(bool isRight, const char* fault) {
    if (!isRight) throw IOError(fault);
}
}

// Unpacks an entry block by block, and checks its length and checksum with the last one.
class ZipArchive::Unpacking : public std::streambuf {
public:
    Unpacking(std::shared_ptr<std::istream> stream, const Entry& entry) : _stream(std::move(stream)), _entry(entry) {
        // The negative sign asks for the bare form, without a header of its own.
        Check(inflateInit2(&_zlib, -MAX_WBITS) == Z_OK, "The entry can't be unpacked");
    }
    ~Unpacking() override { inflateEnd(&_zlib); }

private:
    int_type underflow() override {
        // A stored entry goes straight into _block, a deflated one by way of _packed.
        std::size_t count = _entry.isDeflated ? Inflate() : Fetch(_block, _entry.packed - _taken);
        _given += std::int64_t(count);
        _checksum = std::uint32_t(crc32(_checksum, reinterpret_cast<Bytef*>(_block), uInt(count)));
        Check(_given <= _entry.size, "The entry is larger than it says");
        // Either end counts: the promised length is reached, or the packed side is used up. The
        // second finds an entry that is shorter than it says.
        bool isLast = _given == _entry.size || (_entry.isDeflated ? _isOver : _taken == _entry.packed);
        if (isLast) Check(_given == _entry.size && _checksum == _entry.checksum, "The entry is damaged");
        // Set after the checks, so a block that fails them isn't handed out.
        setg(_block, _block, _block + count);
        return count ? traits_type::to_int_type(*_block) : traits_type::eof();
    }

    // Unpacks until the block is full or the entry has ended.
    std::size_t Inflate() {
        _zlib.next_out = reinterpret_cast<Bytef*>(_block);
        _zlib.avail_out = sizeof _block;
        while (!_isOver && _zlib.avail_out) {
            // Fetched only when the last input is used up, because inflate can stop at a full
            // block with input left over for the next call.
            if (!_zlib.avail_in) {
                _zlib.next_in = reinterpret_cast<Bytef*>(_packed);
                _zlib.avail_in = uInt(Fetch(_packed, _entry.packed - _taken));
                Check(_zlib.avail_in, "The entry is damaged");
            }
            int result = inflate(&_zlib, Z_NO_FLUSH);
            Check(result == Z_OK || result == Z_STREAM_END, "The entry is damaged");
            _isOver = result == Z_STREAM_END;
        }
        return sizeof _block - _zlib.avail_out;
    }

    template <std::size_t Size> std::size_t Fetch(char (&to)[Size], std::int64_t most) {
        // Bounded by what is left of the entry, so the read doesn't run into the next one. Of
        // 20000 packed bytes the first call takes 16384, the second 3616, and a third 0 without
        // touching the stream.
        auto count = std::min<std::int64_t>(most, Size);
        Check(count == 0 || _stream->rdbuf()->sgetn(to, count) == count, "The archive ends within an entry");
        _taken += count;
        return std::size_t(count);
    }

    const std::shared_ptr<std::istream> _stream;
    // A copy, which together with the shared stream lets a reader outlive the archive.
    const Entry _entry;
    z_stream _zlib{};
    // Packed bytes fetched so far, and unpacked bytes produced so far.
    std::int64_t _taken = 0, _given = 0;
    std::uint32_t _checksum = 0;
    bool _isOver = false;
    char _packed[16384], _block[16384];
};

class ZipArchive::Reading : public std::istream {
public:
    Reading(std::shared_ptr<std::istream> stream, const Entry& entry)
        : std::istream(nullptr), _unpacking(std::move(stream), entry) {
        // The buffer is a member and doesn't exist yet when the base class is built, so that one
        // starts with null. Setting it here also clears the error state that null brings with it.
        rdbuf(&_unpacking);
    }

private:
    Unpacking _unpacking;
};

std::string ZipArchive::Read(std::int64_t at, std::size_t count) {
    std::string bytes(count, '\0');
    // An earlier read that failed leaves the stream in a state in which seekg does nothing.
    _stream->clear();
    _stream->seekg(at);
    Check(bool(_stream->read(bytes.data(), std::streamsize(count))), "This is no whole zip archive");
    return bytes;
}

ZipArchive::ZipArchive(std::unique_ptr<std::istream> stream) : _stream(std::move(stream)) {
    _stream->seekg(0, std::ios::end);
    std::int64_t size = _stream->tellg();
    // The end mark lies within the last 22 + 65535 bytes. A file of 1000000 bytes is read from
    // 934443 on, one of 100 bytes from 0.
    std::int64_t tailAt = std::max<std::int64_t>(0, size - std::int64_t(EndSize) - LongestComment);
    std::string tail = Read(tailAt, std::size_t(size - tailAt));
    std::size_t end = tail.rfind(EndMark);
    Check(end != tail.npos && end + EndSize <= tail.size(), "This is no zip archive");

    std::uint32_t count = NumberAt(tail, end + 10, 2);
    std::int64_t listSize = NumberAt(tail, end + 12, 4);
    std::int64_t listAt = NumberAt(tail, end + 16, 4);
    // The list must end before the end mark, which also limits how much is read. In 64 bits the
    // sum of two 32-bit numbers can't overflow.
    Check(listAt + listSize <= tailAt + std::int64_t(end), "The list of the archive is damaged");
    std::string list = Read(listAt, std::size_t(listSize));
    std::size_t at = 0;
    for (; count; count--) {
        // The lengths of the entry before can have moved the position past the list, and compare
        // would throw there, so the size is tested first.
        bool isEntry = at + EntrySize <= list.size() && list.compare(at, EntryMark.size(), EntryMark) == 0;
        Check(isEntry, "The list of the archive is damaged");
        std::size_t nameSize = NumberAt(list, at + 28, 2);
        std::uint32_t method = NumberAt(list, at + 10, 2);
        bool isEncrypted = NumberAt(list, at + 8, 2) & 1;
        // Method 0 is stored and 8 is deflated. Others are refused here, before anything is
        // unpacked.
        Check(!isEncrypted && (method == 0 || method == 8), "An entry of the archive has an unknown form");
        // In the order of Entry's fields: at, packed, size, checksum. If a name is listed twice,
        // the last one stays.
        _entries[list.substr(at + EntrySize, nameSize)] = {NumberAt(list, at + 42, 4), NumberAt(list, at + 20, 4),
                                                           NumberAt(list, at + 24, 4), NumberAt(list, at + 16, 4),
                                                           method == 8};
        // The name, the extra field and the comment follow the fixed part. With a name of 9 bytes
        // and nothing else the next entry is 55 bytes on.
        at += EntrySize + nameSize + NumberAt(list, at + 30, 2) + NumberAt(list, at + 32, 2);
    }
}

std::vector<std::string> ZipArchive::Names() const {
    std::vector<std::string> names;
    for (auto& [name, entry] : _entries) names.push_back(name);
    return names;
}

std::unique_ptr<std::istream> ZipArchive::Open(const std::string& name) {
    auto found = _entries.find(name);
    if (found == _entries.end()) return nullptr;
    std::string header = Read(found->second.at, HeaderSize);
    Check(header.starts_with(HeaderMark), "An entry of the archive is damaged");
    // The lengths come from the entry's own header, as its extra field can differ from the one in
    // the list. Read has left the stream right behind the 30 fixed bytes, hence the relative step.
    _stream->seekg(std::int64_t(NumberAt(header, 26, 2) + NumberAt(header, 28, 2)), std::ios::cur);
    return std::make_unique<Reading>(_stream, found->second);
}
}
