/*
 * Hands packed bytes to a stream, turning its failures into IOError, or gathers them in a memory
 * block that grows on demand.
 */
#include "gs/data/msgpack/output.h"
#include "gs/data/errors.h"
#include <fstream>

namespace gs::data::msgpack {

void StreamOutput::Put(std::string_view bytes) {
    if (!_stream.write(bytes.data(), std::streamsize(bytes.size()))) throw IOError("The stream takes no more bytes");
}

void StreamOutput::Flush() {
    if (!_stream.flush()) throw IOError("The stream can't be flushed");
}

void StreamOutput::Close() {
    bool written(_stream.flush());
    // The file is closed even if the storage is full.
    auto file = dynamic_cast<std::filebuf*>(_stream.rdbuf());
    if (file && file->is_open() && !file->close()) written = false;
    if (!written) throw IOError("The stream can't be closed with all its bytes");
}

void BufferOutput::Put(std::string_view bytes) {
    std::string_view before = Bytes();
    // At least doubling keeps the copying rare: with 300 bytes held and 10 more to come, the room
    // is max(256, 600, 310) = 600.
    std::size_t room = std::max({std::size_t(256), 2 * before.size(), before.size() + bytes.size()});
    // Unlike make_unique, new doesn't fill the memory with zeros.
    std::unique_ptr<char[]> grown(new char[room]);
    // The old block must be copied before _bytes lets go of it.
    std::copy(before.begin(), before.end(), grown.get());
    _at = grown.get() + before.size();
    _end = grown.get() + room;
    _bytes = std::move(grown);
    Write(bytes);
}
}
