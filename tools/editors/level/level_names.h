#pragma once
#include <string>

class LevelDefinition;

// What levels are called. The name of its file says which level it is.
namespace LevelNames {
constexpr auto New = "NewLevel";

// The list of levels knows only names such as "mt_22": a world, and a number in it.
bool IsValid(const std::string& name);

// That of the working level. It is the file's, unless somebody gave it another one.
std::string Current();

// A level without a number gets the one in its name.
void Give(LevelDefinition& level, const std::string& name);
}
