/*
 * Converts between seconds since 1970, the device's local time and DateTime ticks, and writes
 * countdown texts. Incoming timestamps are first brought to seconds and clamped to dates that
 * DateTime can hold, then scaled to milliseconds or ticks. The last countdown text is kept and
 * shared by all callers.
 */
#include "core/util/time.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "engine/base/clock.h"
#include "engine/base/math.h"
#include "gs/data/date_text.h"

namespace CGUtil {

using gs::data::DateTime;

static constexpr std::int64_t TicksPerSecond = 10'000'000;

// From the year 1 to 9999, less a day at both ends for the time zone: times come from outside, and there are no other
// dates.
static std::int64_t InRange(std::int64_t seconds) {
    return std::clamp<std::int64_t>(seconds, -62135510400, 253402214399);
}
// A value above the limit is taken as milliseconds: 1700000000000 becomes 1700000000.
static std::int64_t InSeconds(std::int64_t time) {
    if (time > MAX_TIME_IN_SECONDS) {
        Log::Info("Util", "Timestamp improperly formatted, currently in ms");
        time /= 1000;
    }
    return InRange(time);
}

std::int64_t GetUTCSeconds() { return GetEpochMilliseconds() / 1000; }
std::int64_t GetLocalSeconds() { return engine::ToLocalTime(GetEpochMilliseconds()) / 1000; }
std::int64_t GetEpochMilliseconds() { return engine::Time->WallTime(); }

std::int64_t GetUTCSecondsFromDateTime(DateTime time) { return (time.Ticks - EPOCH.Ticks) / TicksPerSecond; }
DateTime GetDateTimeFromSeconds(std::int64_t seconds) {
    return {EPOCH.Ticks + InSeconds(seconds) * TicksPerSecond, DateTime::Utc};
}
DateTime LocalFromTimeStamp(std::int64_t milliseconds) {
    // Clamping comes before the multiplication, so an extreme input can't overflow it. Fractions
    // of a second are dropped.
    return {EPOCH.Ticks + engine::ToLocalTime(InRange(milliseconds / 1000) * 1000) / 1000 * TicksPerSecond,
            DateTime::Local};
}

DateTime ParseDateTime(std::string_view text) { return gs::data::ParseDate(text).value_or(DateTime()); }

// On a device two hours ahead of UTC the result is two hours before `seconds`.
std::int64_t GetLocalTimeFromUTC(std::int64_t seconds) { return engine::ToUtcTime(InSeconds(seconds) * 1000) / 1000; }

namespace {
struct Shown {
    double seconds = 0;
    std::string text;
};
constinit engine::Global<Shown> shown;
}

// 93784 seconds are 1 day and 7384 more, so days and hours are written, 1 and 2, and the 3 minutes
// are left out.
static std::string Countdown(double seconds) {
    int days = engine::RoundToZero(seconds / 86400);
    int rest = engine::RoundToZero(std::fmod(seconds, 86400));
    int hours = rest / 3600, minutes = rest / 60 % 60;
    if (days >= 1) return Localizer::Key("timer_days", {std::to_string(days), std::to_string(hours)});
    if (hours < 1) return gs::data::Format("{0:00}:{1:00}", minutes, rest % 60);
    return gs::data::Format("{0:00}:{1:00}:{2:00}", hours, minutes, rest % 60);
}
std::string GetTimerString(double seconds) {
    // The stored length changes only with the text, so small steps add up until the text is
    // renewed.
    bool isShown = !shown->text.empty() && float(std::abs(seconds - shown->seconds)) < 1;
    if (!isShown) *shown = {seconds, Countdown(seconds)};
    return shown->text;
}
}
