/*
 * Brings a bundle in from a file, the download cache or the net, and opens it. Reading and
 * checking run inside Files->Async and end in a Parcel, which Take turns into a result or an
 * error. A cached file that fails the check leads on to Download instead. Once _done is set, later
 * parcels are dropped.
 */
#include "engine/bundles/bundle_load.h"
#include "engine/bundles/download_cache.h"
#include "engine/net/http_request.h"
#include "engine/platform/files.h"

namespace engine {

// Exceptions become text here, so a parcel holds either a bundle or an error. With a checksum of 0
// none is compared.
BundleLoad::Parcel BundleLoad::Parcel::Of(std::string bytes, std::uint32_t checksum) {
    if (checksum && ChecksumOf(bytes) != checksum) return {nullptr, "The bundle has another checksum"};
    try {
        return {Bundle::Read(std::move(bytes)), {}};
    } catch (const std::exception& failure) {
        return {nullptr, failure.what()};
    }
}

std::shared_ptr<BundleLoad> BundleLoad::FromFile(const std::string& path) {
    auto load = std::make_shared<BundleLoad>();
    auto read = [path](FileSystem& files) {
        auto bytes = files.Read(path);
        return bytes ? Parcel::Of(std::move(*bytes), 0) : Parcel{nullptr, "There is no file " + path};
    };
    // The answer holds a bare pointer, so it doesn't keep the load alive and must not run once the
    // load is gone.
    Files->Async(load.get(), path, read, [load = load.get()](Parcel parcel) { load->Take(std::move(parcel)); });
    return load;
}

std::shared_ptr<BundleLoad> BundleLoad::FromAddress(std::string address, std::string version, std::uint32_t checksum,
                                                    std::int64_t size) {
    auto load = std::make_shared<BundleLoad>();
    load->_address = std::move(address);
    load->_version = std::move(version);
    load->_checksum = checksum;
    load->_size = size;
    if (Downloads->Holds(load->_address, load->_version))
        load->ReadCached();
    else
        Start(load.get(), &BundleLoad::Download, load.get());
    return load;
}

// A file that was damaged meanwhile is downloaded anew.
void BundleLoad::ReadCached() {
    auto& file = Downloads->FileOf(_address, _version);
    auto read = [file, checksum = _checksum](FileSystem& files) {
        // A missing file reads as empty text, which is no bundle either, so it too ends in a
        // download.
        auto parcel = Parcel::Of(files.Read(file).value_or(""), checksum);
        if (!parcel.bundle) files.Delete(file);
        return parcel;
    };
    Files->Async(this, file, read, [this](Parcel parcel) {
        if (parcel.bundle)
            Take(std::move(parcel));
        else if (!_done)
            Start(this, &BundleLoad::Download, this);
    });
}

Routine BundleLoad::Download() {
    _request = HttpRequest::Get(_address);
    if (_size > 0) _request->SetLimit(_size);
    co_await _request->Finish(TimeOut);
    // An abort during the wait has already set its error, which a failed request must not replace.
    if (_done) co_return;
    if (_request->Failed()) {
        Fail(_request->Error());
        co_return;
    }
    if (_request->Status() != 200) {
        Fail("The server answers with status " + std::to_string(_request->Status()));
        co_return;
    }
    auto file = Downloads->FileOf(_address, _version);
    auto keep = [file, bytes = _request->Body(), checksum = _checksum](FileSystem& files) {
        auto parcel = Parcel::Of(bytes, checksum);
        try {
            // Only bytes that read as a bundle reach the cache. If the file is in use, the parcel
            // still carries the bundle.
            if (parcel.bundle) files.Replace(file, bytes);
        } catch (const FileInUse&) {
            // Another process keeps the same bundle just now.
        }
        return parcel;
    };
    Files->Async(this, file, std::move(keep), [this](Parcel parcel) { Take(std::move(parcel)); });
}

void BundleLoad::Take(Parcel parcel) {
    if (_done) return;
    if (!parcel.bundle) return Fail(std::move(parcel.error));
    _result = std::move(parcel.bundle);
    _result->Open();
    _done = true;
}
void BundleLoad::Fail(std::string error) {
    _error = std::move(error);
    _done = true;
}
void BundleLoad::Abort() {
    if (_done) return;
    // This comes before the request's own abort, so that Download finds _done set when it goes on,
    // and stops.
    Fail("user aborted");
    if (_request) _request->Abort();
}

// A download half done gives 0.495. Without a request, as for a file, it stays 0 until done; a
// failure gives 1, too.
float BundleLoad::Progress() const {
    if (_done) return 1;
    // The last bit is to read it.
    return _request ? 0.99f * float(_request->DownloadProgress()) : 0;
}
}
