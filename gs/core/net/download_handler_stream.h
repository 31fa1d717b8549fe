#pragma once
#include "engine/base/owner.h"
#include "engine/net/http_request.h"
#include "gs/data/log.h"
#include <atomic>
#include <iosfwd>

namespace gs::net {

// Writes the body of an answer to a stream of the caller's while it arrives, so it is never whole in memory.
class AbstractDownloadHandlerStream : public engine::HttpReceiver {
public:
    explicit AbstractDownloadHandlerStream(std::shared_ptr<std::ostream> stream) : _stream(std::move(stream)) {}
    void Begin(std::int64_t contentLength) override;
    bool Receive(std::string_view block) override;
    void End() override;

    // Nothing that has arrived still waits to be written.
    bool IsCompleted() const { return _pendingWriteCount == 0; }

    // What follows is lost, too.
    bool HasFailed() const { return _hasFailed; }

protected:
    // Has the block written, now or later.
    virtual void Write(std::string_view block) = 0;

    // So many bytes are written, or can't be.
    void EndWrite(std::size_t count, bool isWritten);

    const std::shared_ptr<std::ostream> _stream;

private:
    // Bytes.
    std::int64_t _pendingWriteCount = 0;

    bool _hasFailed = false;
    log::Logger _logger = LoggerFactory::GetLogger("gs.net.AbstractDownloadHandlerStream");
};

// Writes within the frame.
class DownloadHandlerStream : public AbstractDownloadHandlerStream {
public:
    using AbstractDownloadHandlerStream::AbstractDownloadHandlerStream;

protected:
    void Write(std::string_view block) override;
};

// Writes on a worker. Until the end of the request nobody else may use the stream.
class DownloadHandlerAsyncStream : public AbstractDownloadHandlerStream, public engine::Owner {
public:
    // If more bytes than these wait for the disk, the frame waits, too. Otherwise they could fill up the memory.
    static constexpr std::int64_t MostWaiting = 1 << 18;

    using AbstractDownloadHandlerStream::AbstractDownloadHandlerStream;

protected:
    void Write(std::string_view block) override;

private:
    // What the worker shares with the main thread, also after the end of this handler.
    struct Progress {
        std::atomic<std::int64_t> waiting = 0;
        std::atomic<bool> hasFailed = false;
    };
    const std::shared_ptr<Progress> _progress = std::make_shared<Progress>();
};
}
