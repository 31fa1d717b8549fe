#include "core/util/time.h"
#include "core/log.h"
#include "engine/base/clock.h"
#include "engine/base/math.h"

namespace CGUtil {

using gs::data::DateTime;

static constexpr std::int64_t TicksPerSecond = 10'000'000;

// From the year 1 to 9999, less a day at both ends for the time zone: times come from outside, and there are no other dates.
static std::int64_t InRange(std::int64_t seconds) { return std::clamp<std::int64_t>(seconds, -62135510400, 253402214399); }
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
DateTime GetDateTimeFromSeconds(std::int64_t seconds) { return {EPOCH.Ticks + InSeconds(seconds) * TicksPerSecond, DateTime::Utc}; }
DateTime LocalFromTimeStamp(std::int64_t milliseconds) {
    return {EPOCH.Ticks + engine::ToLocalTime(InRange(milliseconds / 1000) * 1000) / 1000 * TicksPerSecond, DateTime::Local};
}

std::int64_t GetLocalTimeFromUTC(std::int64_t seconds) { return engine::ToUtcTime(InSeconds(seconds) * 1000) / 1000; }

namespace {
struct Shown {
    double seconds = 0;
    std::string text;
};
constinit engine::Global<Shown> shown;
}

std::string GetTimerString(double seconds) {
    if (!shown->text.empty() && float(std::abs(seconds - shown->seconds)) < 1) return shown->text;
    int days = engine::RoundToZero(seconds / 86400), rest = engine::RoundToZero(std::fmod(seconds, 86400));
    int hours = rest / 3600, minutes = rest / 60 % 60;
    auto text = days >= 1   ? gs::data::Format("{0}d {1}h", days, hours)
                : hours < 1 ? gs::data::Format("{0:00}:{1:00}", minutes, rest % 60)
                            : gs::data::Format("{0:00}:{1:00}:{2:00}", hours, minutes, rest % 60);
    *shown = {seconds, text};
    return text;
}
}
