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
    Flush();
    auto file = dynamic_cast<std::filebuf*>(_stream.rdbuf());
    if (file && file->is_open() && !file->close()) throw IOError("The file can't be closed");
}

void BufferOutput::Put(std::string_view bytes) {
    std::string_view before = Bytes();
    std::size_t room = std::max({std::size_t(256), 2 * before.size(), before.size() + bytes.size()});
    std::unique_ptr<char[]> grown(new char[room]); // not filled with zeros
    std::copy(before.begin(), before.end(), grown.get());
    _at = grown.get() + before.size(), _end = grown.get() + room;
    _bytes = std::move(grown);
    Write(bytes);
}
}
