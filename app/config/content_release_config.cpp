/*
 * Loads the release plan and turns its written dates into seconds that can be compared. The first
 * call of instance() on a loaded object parses the dates and sorts the milestones, and
 * ContentLoader relies on that order.
 */
#include "app/config/content_release_config.h"
#include "core/util/time.h"
#include "gs/data/format.h"

static const engine::Register<ContentReleaseConfig> registered("ContentReleaseConfig");

void Content::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(MaxChapterUnlockedByMilestone, MaxLevelUnlockedByMilestone);
}
void ReleaseTimeline::Describe(engine::Fields& fields) { ENGINE_FIELDS(YearMonthDay, HourMinuteSecond); }
void ContentMilestone::Describe(engine::Fields& fields) { ENGINE_FIELDS(Name, UnlockInfo, Timeline); }
void ContentReleaseConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(BaseUnlockedContent, ContentMilestones); }

engine::Ref<ContentReleaseConfig> ContentReleaseConfig::instance() {
    auto config = Shipped<ContentReleaseConfig>("ContentReleaseConfig", Missing::New);
    // The flag belongs to the object, so each loaded object has its dates read just once.
    if (!std::exchange(config->_hasDates, true)) config->ReadDates();
    return config;
}

// None for a date that doesn't exist.
static std::optional<std::int64_t> MomentOf(const ReleaseTimeline& timeline) {
    auto day = timeline.YearMonthDay, time = timeline.HourMinuteSecond;
    if (day.size() != 3) return {};
    // A missing time of day is filled with zeros: [17, 30] becomes 17:30:00, and an empty list
    // midnight. Numbers beyond the third are dropped.
    time.resize(3);
    auto text = gs::data::Format("{0:0000}-{1:00}-{2:00}T{3:00}:{4:00}:{5:00}Z", day[0], day[1], day[2], time[0],
                                 time[1], time[2]);
    auto moment = CGUtil::ParseDateTime(text);
    // A moment without positive Ticks counts as a date that couldn't be read.
    return moment.Ticks > 0 ? std::optional(CGUtil::GetUTCSecondsFromDateTime(moment)) : std::nullopt;
}

void ContentReleaseConfig::ReadDates() {
    for (auto& milestone : ContentMilestones) {
        // A milestone without a timeline stays undated on purpose, so it gets no warning.
        if (!milestone.Timeline) continue;
        milestone.releaseTime = MomentOf(*milestone.Timeline);
        if (!milestone.releaseTime)
            Log::Warning(this, "The milestone {0} has an impossible date and counts as undated.", milestone.Name);
    }
    // The sort is stable: milestones of the same moment keep their written order, and the last of
    // them wins in ContentLoader.
    std::ranges::stable_sort(ContentMilestones, {}, [](auto& milestone) {
        // Those without a date come last.
        return milestone.releaseTime.value_or(INT64_MAX);
    });
}
