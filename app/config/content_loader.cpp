/*
 * Finds the release limits that hold right now: the base content, or the latest milestone whose
 * time has passed. MaxLevel and MaxChapter work them out anew at each call.
 */
#include "app/config/content_loader.h"
#include "app/config/content_release_config.h"
#include "app/config/game_config.h"
#include "core/util/time.h"
#include "services/time_manager.h"

const Content& ContentLoader::AvailableContent() {
    auto config = ContentReleaseConfig::instance();
    auto now = CGUtil::GetUTCSecondsFromDateTime(DefaultServerTime::GetServerDate());
    const Content* available = &config->BaseUnlockedContent;
    // The milestones are sorted by time, so the last match is the newest. It replaces earlier
    // limits and isn't merged with them.
    for (auto& milestone : config->ContentMilestones)
        if (milestone.releaseTime && *milestone.releaseTime < now) available = &milestone.UnlockInfo;
    return *available;
}
int ContentLoader::MaxLevel() {
    int level = AvailableContent().MaxLevelUnlockedByMilestone;
    // A milestone without a limit leads straight to GameConfig, not to the milestone before it.
    return level >= 1 ? level : GameConfig::instance().MaxReleaseLevel;
}
int ContentLoader::MaxChapter() {
    int chapter = AvailableContent().MaxChapterUnlockedByMilestone;
    return chapter >= 1 ? chapter : GameConfig::instance().MaxReleaseChapter;
}
