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
    std::size_t size = Size(), room = std::max(bytes.size(), std::clamp<std::size_t>(size, 256, 1 << 20));
    if (!_blocks.empty()) _blocks.back().size = size - _full;
    _blocks.push_back({std::unique_ptr<char[]>(new char[room])});
    _full = size;
    _at = _blocks.back().bytes.get(), _end = _at + room;
    Write(bytes);
}

std::string BufferOutput::Bytes() const {
    std::string all;
    all.reserve(Size());
    for (auto& block : _blocks) all.append(block.bytes.get(), &block == &_blocks.back() ? Size() - _full : block.size);
    return all;
}

void BufferOutput::Clear() {
    if (_blocks.empty()) return;
    _blocks.erase(_blocks.begin(), _blocks.end() - 1);
    _full = 0;
    _at = _blocks.back().bytes.get();
}
}
