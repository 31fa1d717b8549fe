#pragma once
#include "gs/data/value.h"
#include <memory>
#include <string_view>
#include <vector>

class RedeemableItem;

// What a promotion can do when the player agrees to it.
namespace PromotionLinks {

// Does what the data asks for. False if it isn't done, such as a purchase without the coins for it.
bool Follow(const gs::data::Dictionary& data);

// Opens a web page. Other addresses are left alone, unless they belong to the app that the promotion names.
void Open(const gs::data::Dictionary& data);

// The items in a list of {"subtype": "ROCKET", "amount": 3}. What nobody knows, or no letter may bring, is left out.
std::vector<std::shared_ptr<RedeemableItem>> getGifts(const gs::data::List& items);
}
