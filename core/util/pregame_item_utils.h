#pragma once
#include <string>

enum class PregameItemType : int;

// How boosters that are taken along into a level look, and what players read about them.
namespace PregameItemUtils {

// The name of its picture. Those for extra moves tell how many. Empty, with a line in the log, where there is none.
std::string ToSpriteName(PregameItemType type, int count);

// What it is called. Those for extra moves tell how many.
std::string ToItemTitle(PregameItemType type, int count);

std::string ToDescription(PregameItemType type);
}
