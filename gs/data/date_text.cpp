/*
 * Writes dates as text, reads them back, and moves them between local time and UTC. The local side
 * rests on ZoneOffset, which asks the function installed through SetZoneOffset and answers 0 until
 * there is one. ParseDate passes the text once from front to back through a Reader, which notes a
 * failure and reads on, so the numbers it gave count only after IsDone has confirmed them.
 */
#include "gs/data/date_text.h"
#include "gs/data/calendar_date.h"
#include "gs/data/format.h"
#include <algorithm>
#include <chrono>

namespace gs::data {
namespace {
using util::TicksPerSecond;

using Offset = std::int64_t (*)(DateTime);
// Initialized at compile time, so a SetZoneOffset call that runs while other globals are being
// initialized isn't overwritten afterwards.
constinit Offset zoneOffset = nullptr;

// Reads a text from its front. What doesn't fit is remembered and read as 0.
class Reader {
public:
    explicit Reader(std::string_view text) : _text(text) {}

    // Whether one of the characters comes next.
    bool Sees(std::string_view characters) const {
        return !_text.empty() && characters.find(_text[0]) != characters.npos;
    }
    bool Skip(std::string_view characters) {
        bool isThere = Sees(characters);
        _text.remove_prefix(isThere);
        return isThere;
    }
    void Need(std::string_view characters) { _failed |= !Skip(characters); }

    // Reads a number of exactly so many digits, no more than the most.
    int Number(std::size_t digits, int most) {
        int number = 0;
        while (digits--) number = number * 10 + Digit();
        _failed |= number > most;
        return number;
    }

    // Reads what follows the point, in ticks.
    std::int64_t Fraction() {
        // Each digit is worth a tenth of the one before, so .5 gives half a second. At least one
        // digit must follow the point. Digits finer than a tick are consumed but add nothing, as
        // place has reached 0 by then.
        std::int64_t ticks = 0;
        std::int64_t place = TicksPerSecond;
        do {
            place /= 10;
            ticks += place * Digit();
        } while (Sees(Digits));
        return ticks;
    }

    // Whether all of the text was read and fitted.
    bool IsDone() const { return !_failed && _text.empty(); }

private:
    static constexpr std::string_view Digits = "0123456789";

    int Digit() {
        int digit = Sees(Digits) ? _text[0] - '0' : 0;
        Need(Digits);
        return digit;
    }

    // Only a view: the text must outlive the reader.
    std::string_view _text;
    bool _failed = false;
};

std::int64_t ReadTime(Reader& reader) {
    std::int64_t seconds = reader.Number(2, 23) * 3600;
    reader.Need(":");
    seconds += reader.Number(2, 59) * 60;
    reader.Need(":");
    seconds += reader.Number(2, 59);
    return seconds * TicksPerSecond + (reader.Skip(".") ? reader.Fraction() : 0);
}

// Reads an offset such as -03:30, in ticks.
std::int64_t ReadOffset(Reader& reader) {
    int sign = reader.Skip("-") ? -1 : 1;
    if (sign == 1) reader.Need("+");
    std::int64_t minutes = reader.Number(2, 14) * 60;
    reader.Need(":");
    minutes += reader.Number(2, 59);
    return sign * minutes * 60 * TicksPerSecond;
}
}

std::int64_t ZoneOffset(DateTime date) { return zoneOffset ? zoneOffset(date) : 0; }

bool SetZoneOffset(Offset offset) noexcept {
    zoneOffset = offset;
    return true;
}

DateTime ToUtc(DateTime date) {
    if (date.In == DateTime::Utc) return date;
    // Close to either end of the range the shift could leave it, so the result is held at the
    // first or last tick.
    return {std::clamp<std::int64_t>(date.Ticks - ZoneOffset(date), 0, util::LastTick), DateTime::Utc};
}

void AppendDate(std::string& out, DateTime date) {
    util::CalendarDate day(date);
    std::int64_t ticks = date.Ticks % util::TicksPerDay;
    std::int64_t seconds = ticks / TicksPerSecond;
    out += Format("{0:0000}-{1:00}-{2:00}T{3:00}:{4:00}:{5:00}.{6:0000000}", day.Year, day.Month, day.Day,
                  seconds / 3600, seconds / 60 % 60, seconds % 60, ticks % TicksPerSecond);
    if (date.In == DateTime::Utc) out += 'Z';
    if (date.In != DateTime::Local) return;
    std::int64_t minutes = ZoneOffset(date) / TicksPerSecond / 60;
    // The sign is written apart from the hours: -30 minutes has 0 hours, which would lose it, and
    // must become -00:30.
    out += Format("{0}{1:00}:{2:00}", minutes < 0 ? "-" : "+", std::abs(minutes) / 60, std::abs(minutes) % 60);
}

std::optional<DateTime> ParseDate(std::string_view text) {
    Reader reader(text);
    int year = reader.Number(4, 9999);
    reader.Need("-");
    int month = reader.Number(2, 12);
    reader.Need("-");
    int day = reader.Number(2, 31);
    std::int64_t time = reader.Skip("T ") ? ReadTime(reader) : 0;
    bool isUtc = reader.Skip("Z");
    bool isLocal = reader.Sees("+-");
    std::int64_t offset = isLocal ? ReadOffset(reader) : 0;
    // The calendar check refuses 2023-02-29 as well as month or day 0. Year 0 needs its own test,
    // because std::chrono accepts it.
    if (!reader.IsDone() || year < 1 || !(std::chrono::year(year) / month / day).ok()) return std::nullopt;

    DateTime date = util::CalendarDate::Midnight(year, month, day);
    date.Ticks += time;
    if (isUtc) date.In = DateTime::Utc;
    if (!isLocal) return date;
    // The offset may be that of another device.
    std::int64_t moment = date.Ticks - offset;
    // For example, 12:00+02:00 is the moment 10:00 in UTC, which a device at +05:45 shows as
    // 15:45.
    date = {moment + ZoneOffset({moment, DateTime::Utc}), DateTime::Local};
    if (date.Ticks < 0 || date.Ticks > util::LastTick) return std::nullopt;
    return date;
}
}
