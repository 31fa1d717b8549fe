/*
 * Passes bytes from a writing thread to a reading one through a fixed ring of bytes. Both sides
 * sleep on one condition variable under one lock, and each change of the buffer or the flags wakes
 * them all to test their conditions again. Output streams arrive through xsputn, overflow and
 * sync, input streams through underflow. A flush lets a reader have fewer bytes than it asked for.
 */
#include "gs/core/util/pipeline_stream.h"
#include <istream>
#include <ostream>

namespace gs::util {

PipelineStream::PipelineStream(std::int64_t maxBufferLength) : _fifo(std::size_t(maxBufferLength)) {
    _maxBufferLength = maxBufferLength;
}

void PipelineStream::SetBlockLastReadBuffer(bool blocks) {
    std::lock_guard lock(_lock);
    _blockLastRead = blocks;
    // The flag is part of what a waiting read tests, so the reader must look again.
    _changed.notify_all();
}

// Reads the buffer and the flags, so the caller must hold the lock.
bool PipelineStream::IsAvailable(std::size_t count) const {
    if (_disposed) return true;
    if (_fifo.Length() < count && !_flushed) return false;
    // With the flag set, exactly count bytes are not enough: a read of 4 waits for a fifth byte,
    // even after a flush.
    return _fifo.Length() > count || !_blockLastRead;
}

std::size_t PipelineStream::Read(std::span<char> room) {
    if (_blockLastRead && std::ssize(room) >= _maxBufferLength)
        throw ArgumentError(data::Format("count({0}) > mMaxBufferLength({1})", room.size(), MaxBufferLength()));
    // More can never be in the pipe at once.
    room = room.first(std::min(room.size(), _fifo.Capacity()));
    if (room.empty()) return 0;
    std::unique_lock lock(_lock);
    _changed.wait(lock, [&] { return IsAvailable(room.size()); });
    std::size_t count = _fifo.Read(room);
    _changed.notify_all();
    return count;
}

// What doesn't fit goes in pieces.
void PipelineStream::Write(std::span<const char> bytes) {
    // The lock is taken anew for each piece. With a capacity of 4, 10 bytes go in as 4 at first,
    // and the rest follows as the reader makes room.
    while (!bytes.empty()) {
        std::unique_lock lock(_lock);
        _changed.wait(lock, [&] { return _disposed || _fifo.Length() < _fifo.Capacity(); });
        if (_disposed) throw IOError("Nobody reads this pipe any more");
        std::size_t count = std::min(bytes.size(), _fifo.Capacity() - _fifo.Length());
        // New bytes take back the end mark, so the reader waits for a full room again. An empty
        // write doesn't get here and leaves the mark.
        _flushed = false;
        _fifo.Write(bytes.first(count));
        bytes = bytes.subspan(count);
        _changed.notify_all();
    }
}

void PipelineStream::Flush() {
    std::lock_guard lock(_lock);
    _flushed = true;
    _changed.notify_all();
}

void PipelineStream::Dispose() {
    std::lock_guard lock(_lock);
    _disposed = true;
    // A waiting read wakes up to an empty buffer and answers 0, while a waiting write throws.
    _fifo.Clear();
    _changed.notify_all();
}

std::size_t PipelineStream::Length() {
    std::lock_guard lock(_lock);
    return _fifo.Length();
}

PipelineStream::int_type PipelineStream::underflow() {
    // Asks for the whole block, or the capacity if that is smaller, so a short text reaches the
    // input stream only after a flush.
    std::size_t count = Read(_taken);
    setg(_taken, _taken, _taken + count);
    return count ? traits_type::to_int_type(*_taken) : traits_type::eof();
}

std::streamsize PipelineStream::xsputn(const char* bytes, std::streamsize count) {
    Write({bytes, std::size_t(count)});
    return count;
}

// The stream has no put area, so single characters come here. An eof writes nothing and still
// counts as success.
PipelineStream::int_type PipelineStream::overflow(int_type next) {
    char byte = traits_type::to_char_type(next);
    if (!traits_type::eq_int_type(next, traits_type::eof())) Write({&byte, 1});
    return traits_type::not_eof(next);
}

int PipelineStream::sync() {
    Flush();
    return 0;
}

void StreamExtensions::CopyTo(std::istream& source, std::ostream& destination) {
    // The last block is often short. The read then fails, but gcount still tells how many bytes
    // came, and they are written too.
    char block[40960];
    while (source.read(block, sizeof block) || source.gcount()) destination.write(block, source.gcount());
}
}
