#pragma once
#include "backend/operation.h"

// Players who live on the server, so that nobody is alone there. They are records like all others, so every operation
// knows them. What they are like and which letters they write stands in inhabitants.json; without Settle there are none.
//     "players"  {"name", "animal", "icon", "level"}
//     "welcome"  the letters that a new player finds: {"from", "type", "data"}. The makers are "admin"
//     "daily"    one more for each day on which the player comes, in turn
//     "thanks"   the answer to a present

namespace backend {

// So begin the ids of their devices, with which nobody else can sign in.
constexpr std::string_view InhabitantDevice = "inhabitant ";

// Takes them in. Those who live there already stay as they are.
void Settle(Records& records, const Dictionary& inhabitants);

// Puts the letters that are due into the player's box.
void BringLetters(Player& player);

// An inhabitant thanks for a present. Others do that themselves.
void Thank(Player& giver, const std::string& playerId);

// By their ids.
std::vector<std::string> Inhabitants(Records& records);

// Puts a letter into a box.
void Post(Records& records, Tree& box, const std::string& from, const Dictionary& letter);
}
