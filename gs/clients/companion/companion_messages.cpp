#include "gs/clients/companion/companion_messages.h"
#include "gs/data/data.h"

namespace gs::companion {

using data::Data;

namespace {
bool Says(const data::Value& message, const char* key, std::string_view text) {
    auto dictionary = message.AsDictionary();
    const data::Value* value = dictionary ? dictionary.Find(key) : nullptr;
    return value && value->IsText() && value->Text() == text;
}
}

bool CompanionUtils::FromCompanionApp(const data::Value& message) {
    return Says(message, BROADCAST_SIGNATURE_KEY, BROADCAST_SIGNATURE);
}
bool CompanionUtils::IsAnnounceMsg(const data::Value& message) { return Says(message, ID_KEY, COMPANION_MSG_ANNOUNCE); }

data::Dictionary CompanionUtils::GetConfigFromKeyPaths(const data::Dictionary& config,
                                                       const data::Dictionary& keyPaths) {
    auto selected = data::Dictionary::New();
    for (auto [key, path] : keyPaths) {
        const data::Value* value = config.Find(key);
        if (!value) continue;
        if (!path.IsDictionary())
            selected.Set(key, Data::Clone(*value));
        else if (value->IsDictionary())
            selected.Set(key, GetConfigFromKeyPaths(value->AsDictionary(), path.AsDictionary()));
    }
    return selected;
}

std::vector<std::string> SocketDataReader::Take(const std::string& bytes) {
    _arrived += bytes;
    std::vector<std::string> messages;
    std::size_t start = 0;
    while (_arrived.size() - start >= PrefixSize) {
        std::size_t length = 0;
        for (std::size_t i = 0; i < PrefixSize; i++) length = length << 8 | std::uint8_t(_arrived[start + i]);
        if (length > LongestMessage) throw APIError("The message is too long");
        if (_arrived.size() - start - PrefixSize < length) break;
        messages.push_back(_arrived.substr(start + PrefixSize, length));
        start += PrefixSize + length;
    }
    _arrived.erase(0, start);
    return messages;
}

std::string SocketDataReader::StringToBytesWithPrefix(const std::string& text) {
    std::string bytes;
    for (int shift : {24, 16, 8, 0}) bytes += char(text.size() >> shift);
    return bytes + text;
}
std::string SocketDataReader::StripPrefix(const std::string& bytes) {
    return bytes.substr(std::min(PrefixSize, bytes.size()));
}
}
