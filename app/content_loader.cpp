/*
 * Answers the highest released level and chapter from the game's configuration.
 */
#include "app/content_loader.h"
#include "app/game_config.h"

int ContentLoader::MaxLevel() { return GameConfig::instance().MaxReleaseLevel; }
int ContentLoader::MaxChapter() { return GameConfig::instance().MaxReleaseChapter; }
