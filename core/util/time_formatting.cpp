#include "core/util/time_formatting.h"
#include "core/util/time.h"
#include "gs/data/format.h"

using gs::data::Format;

static std::string Text(std::int64_t seconds, bool withSeconds) {
    constexpr std::int64_t minute = 60, hour = 60 * minute, day = 24 * hour, week = 7 * day;
    struct {
        std::int64_t unit, smaller;
        const char *whole, *both;
    } steps[] = {{week, day, "{0} wk", "{0} wk {1} d"},
                 {day, hour, "{0} d", "{0} d {1} hr"},
                 {hour, minute, "{0} hr", "{0} hr {1} min"}};
    for (auto& [unit, smaller, whole, both] : steps) {
        if (seconds < unit) continue;
        auto rest = seconds % unit / smaller;
        return rest ? Format(both, seconds / unit, rest) : Format(whole, seconds / unit);
    }
    auto rest = withSeconds ? seconds % minute : 0;
    if (seconds >= minute)
        return rest ? Format("{0} min {1} s", seconds / minute, rest) : Format("{0} min", seconds / minute);
    return withSeconds && seconds > 0 ? Format("{0} s", seconds) : "";
}

std::string TimeFormatting::MessageDisplayTime(gs::data::DateTime sent) {
    return Text(CGUtil::GetLocalSeconds() - CGUtil::GetUTCSecondsFromDateTime(sent), false);
}
std::string TimeFormatting::CountdownDisplayTime(gs::data::DateTime end) {
    return Text(CGUtil::GetUTCSecondsFromDateTime(end) - CGUtil::GetLocalSeconds(), true);
}
