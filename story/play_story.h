#pragma once
#include <string_view>

// Chains a story of the chapters' lists on GameManager->ActionFSM, as if the game had come to it.
void ChainStoryByName(std::string_view name);
