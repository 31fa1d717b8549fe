/*
 * Builds zip archives in memory and unpacks gzip texts, both through zlib. Each entry of an
 * archive is deflated, and its facts are written twice: before its packed bytes, and in the list
 * that follows all entries. The list tells where each entry begins, and the end record where the
 * list begins. A failed packing or unpacking throws.
 */
#include "backend/zip.h"
#include <cstdint>
#include <stdexcept>
#include <vector>
#include <zlib.h>

namespace backend {
namespace {

// Numbers have their lowest byte first.
void Append(std::string& out, std::uint32_t number, int width) {
    // Only the lowest bytes are kept: 20 with a width of 2 becomes the bytes 20 and 0, but 65,536
    // would become two zeros.
    for (int i = 0; i < width; i++) out += char(number >> 8 * i);
}

std::string Deflated(const std::string& bytes) {
    z_stream stream{};
    // The negative sign asks for the bare form, without a header of its own.
    if (deflateInit2(&stream, Z_BEST_COMPRESSION, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::runtime_error("The entry can't be packed");
    // Room for the worst case, so that a single call with Z_FINISH can end the stream.
    std::string packed(deflateBound(&stream, uLong(bytes.size())), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = uInt(packed.size());
    int result = deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    if (result != Z_STREAM_END) throw std::runtime_error("The entry can't be packed");
    return packed;
}
}

std::string ZipOf(const std::map<std::string, std::string>& entries) {
    std::string files, list;
    for (auto& [name, bytes] : entries) {
        std::string packed = Deflated(bytes);
        // What both headers of an entry say: the version that can read it, its form, its date, checksum and sizes.
        std::string facts;
        Append(facts, 20, 2);
        Append(facts, 0, 2);
        Append(facts, 8, 2);
        // Midnight on the first of January 1980, so that the archive doesn't depend on when it is
        // made.
        Append(facts, 0x00210000, 4);
        Append(facts, std::uint32_t(crc32(0, reinterpret_cast<const Bytef*>(bytes.data()), uInt(bytes.size()))), 4);
        Append(facts, std::uint32_t(packed.size()), 4);
        Append(facts, std::uint32_t(bytes.size()), 4);
        Append(facts, std::uint32_t(name.size()), 2);
        Append(facts, 0, 2);

        list += "PK\1\2";
        Append(list, 20, 2);
        list += facts;
        list += std::string(10, '\0');
        // Read before files grows by this entry, so it is where its header begins. If the first
        // entry has a name of one letter and 5 packed bytes, the second begins at 4 + 26 + 1 + 5 =
        // 36.
        Append(list, std::uint32_t(files.size()), 4);
        list += name;
        files += "PK\3\4" + facts + name + packed;
    }
    std::string end = "PK\5\6";
    Append(end, 0, 4);
    for (int i = 0; i < 2; i++) Append(end, std::uint32_t(entries.size()), 2);
    Append(end, std::uint32_t(list.size()), 4);
    Append(end, std::uint32_t(files.size()), 4);
    Append(end, 0, 2);
    return files + list + end;
}

std::string UnpackedGzip(const std::string& packed) {
    constexpr std::size_t most = 16 << 20;
    z_stream stream{};
    // 16 more than the largest window asks for the form of gzip.
    if (inflateInit2(&stream, MAX_WBITS + 16) != Z_OK) throw std::runtime_error("Nothing can be unpacked");
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
    stream.avail_in = uInt(packed.size());
    std::string bytes;
    int result = Z_OK;
    // A text that is cut off ends the loop with Z_BUF_ERROR, and one that goes on past the limit
    // leaves it with Z_OK. Neither is Z_STREAM_END, so both throw below.
    while (result == Z_OK && bytes.size() < most) {
        char block[16384];
        stream.next_out = reinterpret_cast<Bytef*>(block);
        stream.avail_out = sizeof block;
        result = inflate(&stream, Z_NO_FLUSH);
        bytes.append(block, sizeof block - stream.avail_out);
    }
    inflateEnd(&stream);
    if (result != Z_STREAM_END) throw std::runtime_error("The text can't be unpacked");
    return bytes;
}
}
