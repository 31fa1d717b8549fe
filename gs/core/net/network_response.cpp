#include "gs/core/net/network_response.h"
#include "engine/base/text.h"
#include "gs/data/json.h"
#include "gs/data/text.h"

namespace gs::net {
namespace {
std::string FromLatin(std::string_view bytes) {
    std::string text;
    for (unsigned char byte : bytes) data::AppendCharacter(text, byte);
    return text;
}
}

void NetworkResponse::SetHeaders(const engine::OrderedMap<std::string>& headers) {
    _headers.Clear();
    for (auto& [name, value] : headers) _headers[engine::ToLower(name)] = value;
}

std::optional<std::string> NetworkResponse::Header(std::string_view name) const {
    auto* value = _headers.Find(name);
    return value ? std::optional(*value) : std::nullopt;
}

std::optional<std::string> NetworkResponse::ContentType() const {
    auto type = Header("content-type");
    if (type) type->resize(std::min(type->size(), type->find(';')));
    return type;
}

data::Value NetworkResponse::GetJSONBody() const {
    if (!_json.IsNull() || ContentType() != "application/json") return _json;
    try {
        _json = data::JSON::Parse(Body);
    } catch (...) {
        // Nothing is kept, and the answer is none.
    }
    return _json;
}

std::string NetworkResponse::GetStringBody() const {
    std::string encoding = engine::ToLower(ContentEncoding().value_or(""));
    bool isLatin = encoding == "iso-8859-1" || encoding == "latin1";
    if (isLatin || data::ValidLength(Body) < Body.size()) return FromLatin(Body);
    return Body;
}
}
