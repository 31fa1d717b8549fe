/*
 * Describes rewards as records, converts them to and from text, and draws one from a weighted
 * list.
 */
#include "core/records/rewards.h"
#include "core/util/random.h"
#include "engine/base/text.h"

void SerializedRedeemableItem::Describe(engine::Fields& fields) { ENGINE_FIELDS(Id, Count); }
void WeightedItem::Describe(engine::Fields& fields) { ENGINE_FIELDS(Item, Weight); }
void WeightedList::Describe(engine::Fields& fields) { ENGINE_FIELDS(Items); }

std::string SerializedRedeemableItem::ColonSeparatedString() const { return Id + ":" + std::to_string(Count); }

std::optional<SerializedRedeemableItem> SerializedRedeemableItem::FromColonSeparatedString(std::string_view input) {
    auto parts = engine::Split(input, ':');
    if (parts.size() < 2) return {};
    auto count = engine::ToInteger(engine::Trimmed(parts[1]));
    // "coins: 250" gives 250, since blanks around the number are trimmed. "coins:x" gives 1, and
    // so does a number too large for an int. The id is taken as it stands.
    return SerializedRedeemableItem{std::string(parts[0]), count && std::in_range<int>(*count) ? int(*count) : 1};
}

std::optional<SerializedRedeemableItem> WeightedList::Pick() const {
    if (Items.empty()) return {};
    std::vector<float> weights;
    // The weights keep the order of Items, so the chosen index fits both.
    for (auto& item : Items) weights.push_back(item.Weight);
    return Items[std::size_t(CGUtil::ChooseFromWeight(weights))].Item;
}
