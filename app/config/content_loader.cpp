#include "app/config/content_loader.h"
#include "app/config/game_config.h"

int ContentLoader::MaxLevel() { return GameConfig::instance().MaxReleaseLevel; }
int ContentLoader::MaxChapter() { return GameConfig::instance().MaxReleaseChapter; }
