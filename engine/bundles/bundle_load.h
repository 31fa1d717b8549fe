#pragma once
#include "engine/bundles/bundle.h"

namespace engine {

class HttpRequest;

// A bundle on its way: from a file, or from an address. What was downloaded before comes out of the cache.
class BundleLoad final : public Pending, public std::enable_shared_from_this<BundleLoad> {
public:
    static std::shared_ptr<BundleLoad> FromFile(const std::string& path);

    // The version is a text of 32 hexadecimal digits. Bytes with another checksum are refused; 0 allows any. So are more
    // bytes than the size says, if it is known.
    static std::shared_ptr<BundleLoad> FromAddress(std::string address, std::string version, std::uint32_t checksum,
                                                   std::int64_t size = 0);

    // Seconds without a single byte after which a download has failed.
    static constexpr float TimeOut = 20;

    // Ends it as failed. Its error then contains "user aborted".
    void Abort();

    // It is open.
    const std::shared_ptr<Bundle>& Result() const { return _result; }

    bool Done() const override { return _done; }
    bool Failed() const override { return _done && !_result; }
    std::string Error() const override { return _error; }
    float Progress() const override;

private:
    // What a worker has made of the bytes.
    struct Parcel {
        std::shared_ptr<Bundle> bundle;
        std::string error;
        static Parcel Of(std::string bytes, std::uint32_t checksum);
    };
    void Take(Parcel parcel);
    void Fail(std::string error);
    void ReadCached();
    Routine Download();

    std::string _address, _version;
    std::uint32_t _checksum = 0;
    std::int64_t _size = 0;
    std::shared_ptr<HttpRequest> _request;
    std::shared_ptr<Bundle> _result;
    std::string _error;
    bool _done = false;
};
}
