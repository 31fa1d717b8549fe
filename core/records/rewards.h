#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Fields;
}

// A reward as configuration, servers and the player's state write it: what it is, and how many.
struct SerializedRedeemableItem {
    std::string Id;
    int Count = 0;
    void Describe(engine::Fields& fields);
    bool operator==(const SerializedRedeemableItem&) const = default;

    // Written as in "coins:250".
    std::string ColonSeparatedString() const;

    // None for a text without a colon. A missing number counts as 1.
    static std::optional<SerializedRedeemableItem> FromColonSeparatedString(std::string_view input);
};

struct WeightedItem {
    SerializedRedeemableItem Item;
    float Weight = 0;
    void Describe(engine::Fields& fields);
};

// Rewards of which one is drawn, each as likely as its weight.
struct WeightedList {
    std::vector<WeightedItem> Items;
    void Describe(engine::Fields& fields);

    // None from an empty list.
    std::optional<SerializedRedeemableItem> Pick() const;
};
