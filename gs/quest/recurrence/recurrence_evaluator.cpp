/*
 * Lists the dates of a recurrence rule. The present time is first moved to the rule's clocks, then
 * a Walk goes from period to period, expands each one into its dates and takes those within the
 * rule's limits. At the end the dates are moved to the device's clocks and sorted again. Within
 * the walk all times are read from the rule's clocks, so they can be compared by their ticks.
 * Limits on steps, empty periods and days end rules that would otherwise go on.
 */
#include "gs/quest/recurrence/recurrence_evaluator.h"
#include "engine/base/clock.h"
#include "gs/core/time_zone_utils.h"
#include "gs/data/calendar_date.h"
#include "gs/data/log.h"
#include "gs/quest/recurrence/recurrence.h"

namespace gs::quest::recurrence {
namespace {

using data::DateTime;
using quests::recurrence::CalendarUtils;
using util::CalendarDate;
using util::TicksPerDay;

constexpr std::int64_t TicksPerMillisecond = 10'000;

// One walk over the periods of a rule. A period begins where the rule starts, or a step after the one before it.
class Walk {
public:
    Walk(const RecurrencePattern& pattern, std::optional<DateTime> now)
        : _pattern(pattern), _now(now), _period(pattern.Start), _step(FixedStep()) {
        // Only the last two characters are compared, so "1MO" counts as "MO". If no day matches,
        // the default start of the week stays.
        if (pattern.WeekStartDay && pattern.WeekStartDay->size() >= 2) {
            std::string_view code = std::string_view(*pattern.WeekStartDay).substr(pattern.WeekStartDay->size() - 2);
            for (int day = 0; day < 7; day++)
                if (WeekDay::GetDay(day)->GetDay() == code) _weekStart = day;
        }
    }

    // Whatever ends the walk, the dates found so far are kept and sorted. A DateTimeError, as for
    // month day 0, isn't caught here and goes on to the caller.
    void Run() {
        try {
            if (_pattern.Infinite) SkipToNow();
            Collect();
        } catch (const OverflowError&) {
            // The calendar ends here.
        } catch (const TooMuch&) {
            LoggerFactory::GetLogger("gs.quest.recurrence.RecurrenceEvaluator")
                .Warn("A rule with frequency {0} was broken off after {1} steps", _pattern.Freq,
                      RecurrenceEvaluator::MaxSteps);
        }
        std::sort(_found.begin(), _found.end(), Before);
    }

    std::vector<DateTime>& Found() { return _found; }
    int Begun() const { return int(std::min<std::int64_t>(_begun, std::numeric_limits<int>::max())); }

private:
    struct TooMuch {};
    // Called with the size of the work ahead, so that a rule with long lists is broken off by its
    // cost and not just by its number of periods.
    void Spend(std::size_t steps) {
        _steps += steps;
        if (_steps > RecurrenceEvaluator::MaxSteps) throw TooMuch();
    }

    static bool Before(DateTime a, DateTime b) { return a.Ticks < b.Ticks; }

    // The length of a period. 0 for months and years, which differ in length.
    std::int64_t FixedStep() const {
        std::int64_t unit = 0;
        if (_pattern.Freq == Recurrence::Secondly) unit = util::TicksPerSecond;
        if (_pattern.Freq == Recurrence::Minutely) unit = 60 * util::TicksPerSecond;
        if (_pattern.Freq == Recurrence::Hourly) unit = 3600 * util::TicksPerSecond;
        if (_pattern.Freq == Recurrence::Daily) unit = TicksPerDay;
        if (_pattern.Freq == Recurrence::Weekly) unit = 7 * TicksPerDay;
        std::int64_t step = 0;
        // What doesn't fit leads out of the calendar, too.
        if (__builtin_mul_overflow(unit, Interval(), &step)) step = std::numeric_limits<std::int64_t>::max();
        return step;
    }
    // At least 1, since with 0 the period would never move on.
    std::int64_t Interval() const { return std::max(_pattern.Interval, 1); }

    DateTime Next() const {
        if (_step) return util::AddTicks(_period, _step);
        return util::AddMonths(_period, Interval() * (_pattern.Freq == Recurrence::Yearly ? 12 : 1));
    }

    // A rule without end is listed from the period that holds the present time.
    void SkipToNow() {
        if (_now && _step && Before(_period, *_now)) {
            // The 1 taken off keeps a period that begins right now out of the skipped ones. For a
            // daily rule seen exactly 3 days after its start, this gives 2, and the walk begins a
            // day before now. Each skipped period counts as one occurrence.
            _begun = (_now->Ticks - _period.Ticks - 1) / _step;
            _period.Ticks += _begun * _step;
        } else if (_now) {
            // Months and years differ in length, so they are stepped through one by one. With a
            // fixed step this is reached only if the period isn't before now, and then the loop
            // ends at once.
            for (DateTime next = Next(); Before(next, *_now); next = Next()) {
                _period = next;
                _begun++;
            }
        }
        _end = util::AddTicks(_period, RecurrenceEvaluator::maxDaysForInfinitePattern * TicksPerDay);
    }

    void Collect() {
        int emptyPeriods = 0;
        while (!IsOver()) {
            Spend(1);
            Expand();
            if (_dates.empty()) {
                // Ends rules that can't be met, such as day 30 with only February in ByMonth,
                // where each period stays empty. One period with dates starts the count anew.
                if (++emptyPeriods > RecurrenceEvaluator::maxIncrementCount) return;
            } else {
                emptyPeriods = 0;
                Take();
            }
            _period = Next();
        }
    }

    bool IsOver() const {
        // A Count of 0 is over at once, and one below 0 sets no limit. Until counts as missing if
        // its ticks are 0. A period that begins exactly at _end is still listed.
        return (_pattern.Count >= 0 && int(_found.size()) >= _pattern.Count) ||
               (_pattern.Until.Ticks && Before(_pattern.Until, _last)) || IsFull() || (_end && Before(*_end, _period));
    }

    // What was found after the end of the rule counts, too.
    bool IsFull() const { return _pattern.Count > 0 && _late + int(_found.size()) >= _pattern.Count; }

    // Takes over the dates of a period.
    void Take() {
        // Sorted first, so that Count cuts off the latest dates and _last ends up as the latest
        // one seen.
        std::sort(_dates.begin(), _dates.end(), Before);
        for (DateTime date : _dates) {
            _last = date;
            // The first period can reach back before the start: a weekly rule that starts on a
            // Wednesday and asks for Mondays finds one two days earlier.
            if (Before(date, _pattern.Start)) continue;
            if (_pattern.Until.Ticks && Before(_pattern.Until, date)) {
                _late++;
                continue;
            }
            if (IsFull()) return;
            _found.push_back(date);
            if (_now && Before(date, *_now)) _begun++;
        }
    }

    // Finds the dates of a period. Each part of the rule replaces every date so far by its variants.
    void Expand() {
        // Begins with the period's own date, so a field that the rule doesn't name keeps its value
        // from there. The parts go from large to small, since a month has to be set before its
        // days can be counted. ByHour with 9 and 17 and ByMinute with 0 and 30 make 1 date into 2
        // and then 4.
        _dates.assign(1, _period);
        Vary(_pattern.ByMonth, [&](DateTime& date, int month) {
            date = CalendarUtils::SetMonth(date, month);
            Add(date);
        });
        Vary(_pattern.ByWeekNo, [&](DateTime& date, int week) {
            date = CalendarUtils::SetWeekNo(date, CalendarUtils::GetAbsWeekNo(week), _weekStart);
            Add(date);
        });
        Vary(_pattern.ByYearDay, [&](DateTime& date, int day) {
            Add(CalendarUtils::SetYearDay(date, CalendarUtils::GetAbsYearDay(date, day)));
        });
        Vary(_pattern.ByMonthDay, [&](DateTime& date, int day) { AddMonthDay(date, day); });
        Vary(_pattern.ByDay, [&](DateTime& date, const WeekDay& day) { AddWeekDay(date, day); });
        VaryTime(_pattern.ByHour, 24, 3600);
        VaryTime(_pattern.ByMinute, 60, 60);
        VaryTime(_pattern.BySecond, 60, 1);
        if (_pattern.BySetPos.empty()) return;
        // Positions count through the whole period in order of time, so this comes last and needs
        // sorted dates. In a monthly rule with ByDay from Monday to Friday, position -1 is the
        // last working day of the month.
        std::sort(_dates.begin(), _dates.end(), Before);
        _variants.clear();
        Spend(_pattern.BySetPos.size());
        for (int position : _pattern.BySetPos) AddNth(_dates, position);
        std::swap(_dates, _variants);
    }

    // An empty list leaves the dates alone, while a list whose values all fail leaves none. The
    // callback gets a copy of the date that all values share: what it writes there is where the
    // next value starts.
    template <class T, class F> void Vary(const std::vector<T>& values, F vary) {
        if (values.empty()) return;
        _variants.clear();
        for (DateTime date : _dates) {
            Spend(values.size());
            for (const T& value : values) vary(date, value);
        }
        std::swap(_dates, _variants);
    }
    void Add(DateTime date) { _variants.push_back(date); }

    // Sets one field of the time of day. There are so many values of it, each so many seconds long.
    void VaryTime(const std::vector<int>& values, int count, int seconds) {
        Vary(values, [&](DateTime& date, int value) {
            // Ticks count from a midnight, so the division and remainder give the present field.
            // At 14:20, hour 9 moves the date by 9 - 14 = -5 hours to 09:20, and the minutes stay.
            std::int64_t present = date.Ticks / (seconds * util::TicksPerSecond) % count;
            Add(util::AddTicks(date, (value - present) * seconds * util::TicksPerSecond));
        });
    }

    void AddMonthDay(DateTime& date, int signedDay) {
        CalendarDate calendar(date);
        int day = CalendarUtils::GetAbsMonthDay(date, signedDay);
        // A day that the month lacks is dropped and doesn't run over into the next month: 31 gives
        // nothing in April, while -1 gives the 30th.
        if (day < 1 || day > CalendarUtils::Monthdays[std::size_t(calendar.Month - 1)]) return;
        date = util::AddTicks(date, (day - calendar.Day) * TicksPerDay);
        Add(date);
    }

    void AddWeekDay(DateTime date, const WeekDay& day) {
        // Once days are chosen by number, the weekday only filters them: month day 13 with a
        // Friday keeps just the 13ths that are Fridays.
        if (!_pattern.ByYearDay.empty() || !_pattern.ByMonthDay.empty()) {
            if (day == WeekDay::getWeekDay(date)) Add(date);
            return;
        }
        auto dates = GetAbsWeekDays(date, WeekDay::GetCalendarDay(day));
        Spend(dates.size());
        if (!day.GetOffset())
            _variants.insert(_variants.end(), dates.begin(), dates.end());
        else
            AddNth(dates, day.GetOffset());
    }

    // Adds one of the dates. Below 0 it is counted from the end.
    void AddNth(const std::vector<DateTime>& dates, int position) {
        // Position 1 is index 0, and -1 is the last index. Position 0 or one beyond the list adds
        // nothing, as with a fifth Monday in a month that has four.
        std::int64_t index = position > 0 ? position - 1 : std::int64_t(dates.size()) + position;
        if (position && index >= 0 && index < std::int64_t(dates.size())) Add(dates[std::size_t(index)]);
    }

    // On which dates a day of the week falls in the period around a date.
    std::vector<DateTime> GetAbsWeekDays(DateTime date, int weekday) const {
        CalendarDate calendar(date);
        auto daysLater = [&](int days) { return util::AddTicks(date, days * TicksPerDay); };
        if (_pattern.Freq == Recurrence::Daily)
            return calendar.Weekday == weekday ? std::vector<DateTime>{date} : std::vector<DateTime>();
        if (_pattern.Freq == Recurrence::Weekly || !_pattern.ByWeekNo.empty()) {
            int sinceWeekStart = (calendar.Weekday - _weekStart + 7) % 7;
            // Both days are counted from the start of the week, so the result stays within it.
            // Seen from a Wednesday with weeks from Monday, Sunday is 6 - 2 = 4 days later; with
            // weeks from Sunday it is 0 - 3, three days earlier.
            DateTime found = daysLater((weekday - _weekStart + 7) % 7 - sinceWeekStart);
            bool isSameWeek =
                CalendarUtils::WeekOfYear(found, _weekStart) == CalendarUtils::WeekOfYear(date, _weekStart);
            return isSameWeek ? std::vector<DateTime>{found} : std::vector<DateTime>();
        }
        std::vector<DateTime> found;
        bool isMonth = _pattern.Freq == Recurrence::Monthly || !_pattern.ByMonth.empty();
        if (!isMonth && _pattern.Freq != Recurrence::Yearly) return found;
        // Goes to the first day of the month or year, then on to the first match, then by weeks.
        // If a month begins on a Friday, its first Monday is (1 - 5 + 7) % 7 = 3 days later, on
        // the 4th, and the 11th, 18th and 25th follow.
        DateTime day = daysLater(1 - (isMonth ? calendar.Day : calendar.DayOfYear));
        day = util::AddTicks(day, (weekday - CalendarDate(day).Weekday + 7) % 7 * TicksPerDay);
        auto isWithin = [&] {
            CalendarDate its(day);
            return its.Year == calendar.Year && (!isMonth || its.Month == calendar.Month);
        };
        for (; isWithin(); day = util::AddTicks(day, 7 * TicksPerDay)) found.push_back(day);
        return found;
    }

    // Held by reference, so the pattern has to outlive the walk. It must stay declared before
    // _step, whose initializer reads it.
    const RecurrencePattern& _pattern;
    const std::optional<DateTime> _now;
    DateTime _period;
    const std::int64_t _step;
    int _weekStart = RecurrenceEvaluator::calendarWeekStartDay;

    // A rule without end is listed up to here.
    std::optional<DateTime> _end;

    // The dates of the present period, and those that are to replace them.
    std::vector<DateTime> _dates, _variants;

    std::vector<DateTime> _found;
    std::size_t _steps = 0;
    // The latest date looked at, taken or not. IsOver compares it with Until.
    DateTime _last;
    int _late = 0;
    // How many occurrences began before now: the skipped periods and the dates found. It stays 0
    // without a present time.
    std::int64_t _begun = 0;
};

DateTime Moved(DateTime date, std::int64_t milliseconds, DateTime::Zone zone) {
    return {date.Ticks + milliseconds * TicksPerMillisecond, zone};
}
}

DateTime RuleZone::ToDevice(DateTime ruleTime) const {
    // The reading is treated as if it were UTC, and the rule's offset is then taken off. With a
    // rule at +120 minutes and a device at +60, 12:00 is 10:00 UTC and 11:00 on the device, a
    // shift of -1 hour.
    std::int64_t shown = CalendarUtils::EpochMilliseconds(ruleTime);
    std::int64_t utc = shown - (_name ? TimeZoneUtils::getTimeZoneOffset(ruleTime, *_name) : _offsetMilliseconds);
    return Moved(ruleTime, engine::ToLocalTime(utc) - shown, DateTime::Local);
}

DateTime RuleZone::FromDevice(DateTime deviceTime) const {
    std::int64_t shown = CalendarUtils::EpochMilliseconds(deviceTime);
    std::int64_t utc = engine::ToUtcTime(shown);
    std::int64_t there = _name ? engine::ToLocalTime(utc, *_name) : utc + _offsetMilliseconds;
    // Only the difference is added, so ticks below a millisecond, which the conversion cuts off,
    // are kept.
    return Moved(deviceTime, there - shown, DateTime::Unspecified);
}

RecurrenceEvaluator::Results RecurrenceEvaluator::Evaluate(const RecurrencePattern& pattern, const RuleZone& zone,
                                                           std::optional<DateTime> now) {
    Results results;
    if (!pattern.Valid) return results;
    // The walk compares this with the rule's own dates, so it has to be on the same clocks.
    if (now) now = zone.FromDevice(*now);
    Walk walk(pattern, now);
    walk.Run();
    results.RecurrenceCount = walk.Begun();
    results.Dates = std::move(walk.Found());
    // Clocks change at a quarter of an hour, so all dates between two of them are moved alike.
    constexpr std::int64_t quarter = 900 * util::TicksPerSecond;
    // No date has the quarter -1, so the first one always computes the shift. A rule for each
    // second then needs one conversion for up to 900 dates.
    std::int64_t present = -1, shift = 0;
    for (DateTime& date : results.Dates) {
        if (date.Ticks / quarter != present) {
            present = date.Ticks / quarter;
            shift = zone.ToDevice(date).Ticks - date.Ticks;
        }
        date = {date.Ticks + shift, DateTime::Local};
    }
    // The hour that clocks repeat in autumn can change the order.
    std::sort(results.Dates.begin(), results.Dates.end(), [](DateTime a, DateTime b) { return a.Ticks < b.Ticks; });
    return results;
}
}
