/*
 * Reads one gift out of a server value: unwraps a map once, checks the text, parses it and refuses
 * an empty id.
 */
#include "services/social/clan_gifting_service.h"

std::optional<SerializedRedeemableItem> GiftIn(const gs::data::Value& written) {
    gs::data::Value type = written;
    if (auto map = written.AsDictionary()) {
        auto* named = map.Find("type");
        if (!named) return {};
        type = *named;
    }
    constexpr std::size_t longest = 64;
    if (!type.IsText() || type.Text().empty() || type.Text().size() > longest) return {};
    auto gift = SerializedRedeemableItem::FromColonSeparatedString(type.Text());
    // Text that doesn't parse becomes the id as a whole, so "ROCKET" gives the same as "ROCKET:1".
    if (!gift) gift = {std::string(type.Text()), 1};
    return gift->Id.empty() ? std::nullopt : gift;
}
