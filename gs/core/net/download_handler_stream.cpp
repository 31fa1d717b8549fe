#include "gs/core/net/download_handler_stream.h"
#include "engine/base/work.h"
#include <ostream>

namespace gs::net {
namespace {

// Each block is flushed, because a full disk has to end the download.
bool WriteTo(std::ostream& stream, std::string_view block) {
    try {
        return bool(stream.write(block.data(), std::streamsize(block.size())).flush());
    } catch (const std::exception&) {
        return false;
    }
}
}

void AbstractDownloadHandlerStream::Begin(std::int64_t contentLength) {
    _logger.Debug("ReceiveContentLength(): contentLength={0}", contentLength);
}
void AbstractDownloadHandlerStream::End() { _logger.Debug("DownloadHandlerStream.CompleteContent"); }

bool AbstractDownloadHandlerStream::Receive(std::string_view block) {
    if (_hasFailed) return false;
    _logger.Debug("DownloadHandlerStream.ReceiveData: count={0}", block.size());
    _pendingWriteCount += std::ssize(block);
    Write(block);
    return !_hasFailed;
}

void AbstractDownloadHandlerStream::EndWrite(std::size_t count, bool isWritten) {
    _pendingWriteCount -= std::int64_t(count);
    if (!isWritten && !std::exchange(_hasFailed, true)) _logger.Error("Error downloading stream");
}

void DownloadHandlerStream::Write(std::string_view block) { EndWrite(block.size(), WriteTo(*_stream, block)); }

void DownloadHandlerAsyncStream::Write(std::string_view block) {
    auto& waiting = _progress->waiting;
    for (std::int64_t now = waiting; now > MostWaiting; now = waiting) waiting.wait(now);
    waiting += std::ssize(block);
    std::size_t size = block.size();
    // The block is only valid now.
    auto write = [progress = _progress, stream = _stream, bytes = std::string(block)]() mutable {
        if (!progress->hasFailed && !WriteTo(*stream, bytes)) progress->hasFailed = true;
        progress->waiting -= std::ssize(bytes);
        // Otherwise it would stay until the next frame.
        std::string().swap(bytes);
        progress->waiting.notify_one();
    };
    // A key of 0 would mean none.
    auto key = std::uint64_t(reinterpret_cast<std::uintptr_t>(this)) | 1;
    engine::RunOnWorker(
        this, std::move(write), [this, size] { EndWrite(size, !_progress->hasFailed); }, key);
}
}
