#pragma once
#include "gs/core/util/fifo_buffer.h"
#include <atomic>
#include <condition_variable>
#include <iosfwd>
#include <mutex>
#include <streambuf>

namespace gs::util {

// A pipe between two threads. One writes and the other reads; whoever is ahead waits for the other.
//     PipelineStream pipe(4096);
//     std::ostream out(&pipe); // for the one thread
//     out << text << std::flush;
//     std::istream in(&pipe); // for the other one
// A flush marks the end of what is written, until more is written.
class PipelineStream : public std::streambuf {
public:
    static constexpr std::int64_t KB = 1024, MB = 1024 * KB;

    explicit PipelineStream(std::int64_t maxBufferLength);

    // The size of the pipe that was made last.
    static std::int64_t MaxBufferLength() { return _maxBufferLength; }

    // As long as this is set, the last bytes stay in the pipe: a read waits until there are more than it asks for.
    bool BlockLastReadBuffer() const { return _blockLastRead; }
    void SetBlockLastReadBuffer(bool blocks);

    // Waits until the room can be filled, or the end has been marked. The answer is how much was read; 0 means the end.
    std::size_t Read(std::span<char> room);

    // Waits until everything is in the pipe. After Dispose it is an IOError.
    void Write(std::span<const char> bytes);

    void Flush();

    // Ends the pipe for both sides: what is in it is gone, and nobody waits any longer.
    void Dispose();

    // The number of bytes in the pipe.
    std::size_t Length();

protected:
    int_type underflow() override;
    std::streamsize xsputn(const char* bytes, std::streamsize count) override;
    int_type overflow(int_type next) override;
    int sync() override;

private:
    bool IsAvailable(std::size_t count) const;

    inline static std::atomic<std::int64_t> _maxBufferLength = 0;

    // Guards what follows.
    std::mutex _lock;
    std::condition_variable _changed;
    FIFOBuffer _fifo;
    bool _flushed = false;
    bool _disposed = false;
    std::atomic<bool> _blockLastRead = false;

    // What the reading stream has taken from the pipe and not yet handed out.
    char _taken[1024];
};

struct StreamExtensions {
    // Copies all that is left of the source.
    static void CopyTo(std::istream& source, std::ostream& destination);
};
}
