/*
 * Clamps levels to the playable range; 1 wins even over a maximum of 0.
 */
#include "app/game_manager.h"
#include "app/game_config.h"

int GameManager::MaxPlayableLevel() { return GameConfig::MaxPlayableLevel(); }
int GameManager::ClampLevel(int level) { return std::max(std::min(level, MaxPlayableLevel()), 1); }
