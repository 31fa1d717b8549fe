#include "gs/core/net/network_request.h"
#include "engine/net/url.h"
#include "gs/core/net/network_utils.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include <zlib.h>

namespace gs::net {

NetworkRequest::NetworkRequest(std::string url, NetworkRequestOptions options)
    : Method(options.Method), Url(std::move(url)), Query(std::move(options.Query)), Headers(std::move(options.Headers)),
      IsBodyCompressed(options.CompressBody) {
    SetContentType(options.ContentType);
    SetContentEncoding(options.ContentEncoding);
    if (options.Body.IsNull()) return;
    SetBody(options.Body, options.ContentType);
    SetContentType(options.ContentType);
    bool isLong = Body.size() > GzipMinLength;
    if (options.CompressBody && isLong) Body = CompressRequest(Body);
    SetContentEncoding(options.CompressBody && isLong ? ContentEncodingGzip : ContentEncodingNone);
}

void NetworkRequest::SetBody(const data::Value& body, const std::optional<std::string>& type) {
    if (type == ContentTypeJson) return SetJSONBody(body);
    if (type == ContentTypeWWWForm && body.IsDictionary()) {
        data::Dictionary form = data::Dictionary::New();
        for (auto [name, value] : body.AsDictionary())
            form.Set(name, value.IsDictionary() ? NetworkUtils::ToQueryString(value.AsDictionary(), false) : value);
        RawBodyString = NetworkUtils::ToQueryString(form, true);
        Body = RawBodyString;
    } else if (type != ContentTypeWWWForm && body.IsText()) {
        Body = body.Text();
    } else {
        throw APIError("Body isn't either a JSON or a WWWForm or a string");
    }
}

void NetworkRequest::SetJSONBody(const data::Value& body) {
    SetContentType(ContentTypeJson);
    RawBodyString = data::JSON::StringifyStrictly(body);
    Body = RawBodyString;
}

std::string NetworkRequest::BuildUrl() const {
    if (Url.empty()) throw NullReferenceError("Url must not be null");
    std::string url = Url;
    const char* separator = "&";
    if (Url.find('?') == Url.npos)
        separator = "?";
    else if (Url.ends_with('?'))
        separator = "";
    for (auto& [name, value] : Query) {
        url += separator + engine::PercentEncoded(name) + "=" + engine::PercentEncoded(value);
        separator = "&";
    }
    return url;
}

std::string NetworkRequest::ToString() const {
    data::Dictionary query = data::Dictionary::New();
    for (auto& [name, value] : Query) query.Set(name, value);
    return data::Format("Url: {0}\nQuery: {1}\nBody: {2}\nCompressed: {3}{4}", Url, data::JSON::Stringify(query),
                        RawBodyString, IsBodyCompressed, RequestId == NoId ? "" : "\nId: " + std::to_string(RequestId));
}

std::string NetworkRequest::CompressRequest(std::string_view bytes) {
    z_stream stream{};
    // 16 more than the largest window asks for the form of gzip.
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw Error("The text can't be compressed");
    std::string compressed(deflateBound(&stream, uLong(bytes.size())), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(compressed.data());
    stream.avail_out = uInt(compressed.size());
    int result = deflate(&stream, Z_FINISH);
    compressed.resize(stream.total_out);
    deflateEnd(&stream);
    if (result != Z_STREAM_END) throw Error("The text can't be compressed");
    return compressed;
}

std::optional<std::string> NetworkRequest::Header(std::string_view name) const {
    auto* value = Headers.Find(name);
    return value ? std::optional(*value) : std::nullopt;
}

void NetworkRequest::SetHeader(std::string_view name, const std::optional<std::string>& value) {
    if (value)
        Headers[name] = *value;
    else
        Headers.Remove(name);
}
}
