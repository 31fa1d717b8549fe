#pragma once
#include "core/records/config.h"
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// How far players can come. A value below 1 sets no limit.
struct Content {
    int MaxChapterUnlockedByMilestone = 0, MaxLevelUnlockedByMilestone = 0;
    void Describe(engine::Fields& fields);
};

// A moment in UTC, such as [2026, 3, 1] and [17, 30, 0].
struct ReleaseTimeline {
    std::vector<int> YearMonthDay, HourMinuteSecond;
    void Describe(engine::Fields& fields);
};

struct ContentMilestone {
    std::string Name;
    Content UnlockInfo;
    std::optional<ReleaseTimeline> Timeline;

    // In seconds since 1970. One without a date never comes.
    std::optional<std::int64_t> releaseTime;

    void Describe(engine::Fields& fields);
};

// Which chapters and levels are released, and which follow when: content/ContentReleaseConfig.record. Ask ContentLoader
// what can be played.
class ContentReleaseConfig : public CorvaneConfig {
public:
    static engine::Ref<ContentReleaseConfig> instance();
    void Describe(engine::Fields& fields) override;

    // What there is before the first milestone.
    Content BaseUnlockedContent;

    // The earliest first.
    std::vector<ContentMilestone> ContentMilestones;

private:
    void ReadDates();
    bool _hasDates = false;
};
