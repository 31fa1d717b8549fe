/*
 * Writes the distance between the device's clock and a moment in one or two neighbouring units.
 * Both public functions differ only in the direction of the subtraction and in whether seconds
 * count.
 */
#include "core/util/time_formatting.h"
#include "core/text/localizer.h"
#include "core/util/time.h"

static std::string Text(std::int64_t seconds, bool withSeconds) {
    constexpr std::int64_t minute = 60, hour = 60 * minute, day = 24 * hour, week = 7 * day;
    struct {
        std::int64_t length;
        const char* term;
    } units[] = {
        {week, "time_weeks"}, {day, "time_days"}, {hour, "time_hours"}, {minute, "time_minutes"}, {1, "time_seconds"}};
    auto last = std::size(units) - (withSeconds ? 1 : 2);
    auto written = [&](std::size_t i, std::int64_t count) {
        return Localizer::Key(units[i].term, {std::to_string(count)});
    };
    for (std::size_t i = 0; i <= last; i++) {
        if (seconds < units[i].length) continue;
        auto text = written(i, seconds / units[i].length);
        // Only the next smaller unit is considered: 788400 seconds are 1 week and 2 days, but a
        // week and 5 hours is just 1 week, since the days are 0.
        auto rest = i < last ? seconds % units[i].length / units[i + 1].length : 0;
        return rest ? text + " " + written(i + 1, rest) : text;
    }
    // Zero, negative lengths and those below the smallest unit end here.
    return "";
}

std::string TimeFormatting::MessageDisplayTime(gs::data::DateTime sent) {
    return Text(CGUtil::GetLocalSeconds() - CGUtil::GetUTCSecondsFromDateTime(sent), false);
}
std::string TimeFormatting::CountdownDisplayTime(gs::data::DateTime end) {
    return Text(CGUtil::GetUTCSecondsFromDateTime(end) - CGUtil::GetLocalSeconds(), true);
}
