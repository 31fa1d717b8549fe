#pragma once
#include <string_view>

struct Promotion;

// Gives players what a link promises them.
class PromotionHelper {
public:
    static bool ValidatePromotion(std::string_view id, const Promotion* promotion); // whether the player can have it now
    static void Consume(std::string_view id, const Promotion& promotion);           // gives it, unless the player has had it. Validate first
};
