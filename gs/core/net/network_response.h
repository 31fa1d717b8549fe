#pragma once
#include "engine/base/enum.h"
#include "engine/base/ordered_map.h"
#include "gs/data/value.h"
#include <optional>

namespace gs::net {

// How a request ended. An answer is a success, whatever its status; only to the default network one from 400 on is a
// ConnectFailure.
ENGINE_ENUM(NetworkResult, Success, Timeout, ConnectFailure, Unknown)

// What a web server answered, or why it didn't.
class NetworkResponse {
public:
    explicit NetworkResponse(std::uint32_t requestId) : RequestId(requestId) {}

    // The number of the request. One that was never sent has none.
    const std::uint32_t RequestId;

    NetworkResult Result = NetworkResult::Success;

    // Empty if there is none.
    std::string ErrorMessage;

    // 0 if there was no answer.
    int Status = 0;

    std::string Body;

    // Their names are in lower case.
    const engine::OrderedMap<std::string>& Headers() const { return _headers; }

    // Names may come in any letter case. Of those that differ in nothing else, the last one counts.
    void SetHeaders(const engine::OrderedMap<std::string>& headers);

    std::optional<std::string> Header(std::string_view name) const;

    // Whether a server has answered, on any network: only an answer has headers.
    bool IsAnswer() const { return Result == NetworkResult::Success || !_headers.Empty(); }

    // The type without what may follow it, such as the character set.
    std::optional<std::string> ContentType() const;

    std::optional<std::string> ContentEncoding() const { return Header("content-encoding"); }
    std::optional<std::string> Date() const { return Header("x-gs-date"); }
    std::optional<std::string> Signature() const { return Header("x-gs-authorization-hmac-sha256"); }

    // The tree in the body. Null if it isn't JSON by its type or can't be read.
    data::Value GetJSONBody() const;

    // The body as UTF-8.
    std::string GetStringBody() const;

private:
    engine::OrderedMap<std::string> _headers;

    // The tree once it has been read.
    mutable data::Value _json;
};
}

template <> inline constexpr gs::data::Type gs::data::TypeOf<gs::net::NetworkResult>{
    "gs.net.NetworkResult",
    gs::data::ValueKind::Enumeration,
    gs::data::Type::Enumeration,
    nullptr,
    {},
    [](std::int32_t value) { return engine::NameOf(gs::net::NetworkResult(value)); }};
