/*
 * Turns a tree into MessagePack bytes and back, and names the bytes by a fingerprint that is
 * worked out at the first request.
 */
#include "gs/data/binary_data.h"
#include "gs/data/fingerprint.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"
#include "gs/data/numeric_utils.h"

namespace gs::data {

using msgpack::JSONValueTemplate;
using msgpack::MessagePack;

BinaryData::BinaryData(const Dictionary& tree)
    : _data(MessagePack::Global().Write(tree, JSONValueTemplate::Instance())) {}

Dictionary BinaryData::Obj() const {
    if (_data.empty()) return {};
    return msgpack::FromValue<Dictionary>(MessagePack::Global().Read(_data, JSONValueTemplate::Instance()));
}

std::int64_t BinaryData::Fingerprint() const {
    // No method changes the bytes, so the number that was kept stays right.
    if (!_fingerprint) _fingerprint = data::Fingerprint(_data).ToLong();
    return *_fingerprint;
}

std::string BinaryData::Base64URLSafe() const { return util::NumericUtils::ToBase64URLSafe(Fingerprint()); }
}
