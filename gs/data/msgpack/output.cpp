#include "gs/data/msgpack/output.h"
#include "gs/data/errors.h"
#include <fstream>

namespace gs::data::msgpack {

void StreamOutput::Write(std::string_view bytes) {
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
}
