#pragma once
#include "engine/base/callback.h"
#include "engine/base/enum.h"
#include "engine/base/ordered_map.h"
#include "engine/base/owner.h"
#include "gs/data/value.h"
#include <iosfwd>
#include <memory>
#include <optional>

namespace engine {
class CookieJar;
}

namespace gs::net {

class NetworkResponse;

ENGINE_ENUM(NetworkRequestMethod, Get, Post)

// Everything about a request that has a usual value.
struct NetworkRequestOptions {
    NetworkRequestMethod Method = NetworkRequestMethod::Get;

    // Added to the address.
    engine::OrderedMap<std::string> Query = {};

    engine::OrderedMap<std::string> Headers = {};

    // None leaves out the header.
    std::optional<std::string> ContentType = "application/octet-stream", ContentEncoding = "identity";

    // What is sent. As JSON it is any tree, as a form a dictionary, and with any other type a text.
    data::Value Body = {};

    bool CompressBody = true;
};

// What is asked of a web server.
//     auto request = std::make_shared<NetworkRequest>(url, NetworkRequestOptions{.Query = {{"page", "2"}}});
//     request->Owner = this;
//     request->Callback = [this](const NetworkResponse& response) { ... };
//     network.Load(request);
class NetworkRequest {
public:
    static constexpr std::uint32_t NoId = UINT32_MAX;
    static constexpr const char* ContentTypeJson = "application/json";
    static constexpr const char* ContentTypeWWWForm = "application/x-www-form-urlencoded";
    static constexpr const char* ContentEncodingNone = "identity";
    static constexpr const char* ContentEncodingGzip = "gzip";

    // Longer bodies are compressed.
    static constexpr std::size_t GzipMinLength = 200;

    // A body that doesn't fit its type is an APIError.
    explicit NetworkRequest(std::string url, NetworkRequestOptions options = {});

    // Sends a tree as JSON, never compressed. One that can't be written so is a DataError.
    void SetJSONBody(const data::Value& body);

    // The address with the query. Without an address it is a NullReferenceError.
    std::string BuildUrl() const;

    // These are headers. None means that there is none.
    std::optional<std::string> ContentType() const { return Header("Content-Type"); }
    void SetContentType(const std::optional<std::string>& type) { SetHeader("Content-Type", type); }
    std::optional<std::string> ContentEncoding() const { return Header("Content-Encoding"); }
    void SetContentEncoding(const std::optional<std::string>& encoding) { SetHeader("Content-Encoding", encoding); }
    std::optional<std::string> Date() const { return Header("X-GS-Date"); }

    // All of it as a text for people.
    std::string ToString() const;

    // The text in the form of gzip.
    static std::string CompressRequest(std::string_view bytes);

    // The number by which the request can be cancelled. Requests under way must have different ones.
    std::uint32_t RequestId = NoId;

    NetworkRequestMethod Method;
    std::string Url;
    engine::OrderedMap<std::string> Query, Headers;

    // The bytes as they are sent.
    std::string Body;

    // The body as it was before it was compressed. Only JSON and forms have it.
    std::string RawBodyString;

    // After so many milliseconds without progress nobody waits any longer.
    int Timeout = 5000;

    // Whom the callback belongs to.
    engine::OwnerRef Owner = engine::Nobody;
    engine::Callback<void(const NetworkResponse& response)> Callback;

    // The longest body that is taken, in bytes. Without it only a small one is, but any into a stream.
    std::optional<std::int64_t> AnswerLimit;
    static constexpr std::int64_t SmallAnswer = 1 << 20;

    // The cookies that go along. Those of the answer are added to them.
    std::shared_ptr<engine::CookieJar> CookieContainer;

    // If set, the body of the answer goes there as it arrives, and not into the response.
    std::shared_ptr<std::ostream> DownloadStream;

    // Has the stream written on a worker, so that a slow disk costs no frame. Only the request may use it meanwhile.
    bool StreamUseAsync = false;

    bool UseHttpContinue = true;

    // Sends the request even if the network seems to be out of reach.
    bool IgnoreConnectivity = false;

    // Whether compression was asked for.
    bool IsBodyCompressed;

private:
    void SetBody(const data::Value& body, const std::optional<std::string>& type);
    std::optional<std::string> Header(std::string_view name) const;
    void SetHeader(std::string_view name, const std::optional<std::string>& value);
};
}
