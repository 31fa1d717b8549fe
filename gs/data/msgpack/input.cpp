/*
 * Supplies bytes from a stream or from memory. Peek calls Fetch only when the bytes between _at
 * and _end don't suffice. A stream then gathers the missing ones in its own buffer, while a memory
 * input has nothing more to give.
 */
#include "gs/data/msgpack/input.h"
#include "gs/data/errors.h"
#include <fstream>

namespace gs::data::msgpack {
namespace {
// How many bytes of a long text are read at first. More room is made only as they arrive, because the announced length
// may be wrong.
constexpr std::size_t Step = 64 << 10;

[[noreturn]] void RefuseEnd() { throw EndOfStreamError("The input ends within a value"); }

std::streamsize Get(std::istream& stream, char* to, std::size_t count) {
    try {
        return stream.rdbuf()->sgetn(to, std::streamsize(count));
    } catch (const std::ios_base::failure& failure) {
        // The storage itself has failed.
        throw IOError(failure.what(), std::current_exception());
    }
}
}

const char* StreamInput::Fetch(std::size_t count) {
    auto seen = std::size_t(_end - _at);
    // Gives back the memory of a long text that has been taken.
    if (_seen.size() > Step && !seen && count <= Step) _seen = std::vector<char>();
    // Bytes that were looked at but not taken move to the front, so that the new ones follow them
    // directly. The two ranges may overlap.
    if (seen) std::memmove(_seen.data(), _at, seen);
    while (seen < count) {
        if (seen == _seen.size()) {
            // For 200 KiB the buffer grows to 64, 128 and then 200 KiB, each time only after it
            // has been filled.
            std::size_t room = std::min(count, std::max(Step, 2 * seen));
            _seen.resize(std::max<std::size_t>(16, room));
        }
        // Set again before each read, because resizing may have moved the bytes and the read may
        // fail. What has arrived so far can then still be looked at.
        _at = _seen.data();
        _end = _at + seen;
        auto got = Get(_stream, _seen.data() + seen, std::min(count, _seen.size()) - seen);
        if (got <= 0) RefuseEnd();
        seen += std::size_t(got);
    }
    _end = _at + seen;
    return _at;
}

bool StreamInput::CanSeek() const { return _stream.rdbuf()->pubseekoff(0, std::ios::cur, std::ios::in) >= 0; }

std::int64_t StreamInput::GetPosition() const {
    std::int64_t position = _stream.rdbuf()->pubseekoff(0, std::ios::cur, std::ios::in);
    if (position < 0) throw NotSupportedError("getPosition() not supported for stream: std::istream");
    // The stream is ahead by the bytes that were looked at but not taken: at 10 with 3 of them,
    // the position is 7.
    return position - (_end - _at);
}

void StreamInput::SetPosition(std::int64_t position) {
    if (!CanSeek()) throw NotSupportedError("setPosition() not supported for stream: std::istream");
    std::int64_t from = GetPosition();
    if (_stream.rdbuf()->pubseekpos(position, std::ios::in) < 0)
        throw IOError("The stream has no position " + std::to_string(position));
    // Going back works through unsigned wraparound: from 10 to 4, a count of 10 becomes 4.
    _readByteCount += std::size_t(position - from);
    _at = nullptr;
    _end = nullptr;
}

void StreamInput::Close() {
    if (auto file = dynamic_cast<std::filebuf*>(_stream.rdbuf())) file->close();
}

// Peek gets here only when too few bytes are left, so this is always the end.
const char* BufferInput::Fetch(std::size_t) { RefuseEnd(); }

void BufferInput::SetPosition(std::int64_t position) {
    // The position just behind the last byte is allowed.
    if (position < 0 || std::uint64_t(position) > _bytes.size())
        throw IOError("The buffer has no position " + std::to_string(position));
    _readByteCount += std::size_t(position - GetPosition());
    _at = _bytes.data() + position;
}
}
