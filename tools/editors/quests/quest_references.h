#pragma once
#include "gs/data/value.h"
#include <string>
#include <vector>

// Which quests the formulas of others ask about, such as "quests.wins_1.state >= 4".
namespace QuestReferences {

// The ids of the other quests that ask about one.
std::vector<std::string> To(const std::string& id, const gs::data::Dictionary& quests);

// All formulas that ask about a quest know it by its new name.
void Rename(const std::string& from, const std::string& to, const gs::data::Dictionary& quests);
}
