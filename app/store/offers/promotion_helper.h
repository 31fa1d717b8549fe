#pragma once
#include <string_view>

struct Promotion;

// Gives players what a link promises them.
class PromotionHelper {
public:
    // Whether the player can have it now.
    static bool ValidatePromotion(std::string_view id, const Promotion* promotion);

    // Gives it, unless the player has had it. Validate it first.
    static void Consume(std::string_view id, const Promotion& promotion);
};
