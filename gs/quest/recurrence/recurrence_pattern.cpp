/*
 * Turns the dictionary of a rule into a checked RecurrencePattern and holds the table of weekdays
 * that the rest of the code shares. The constructor checks presence and kinds first, and reads the
 * parts only if that succeeds, because the reading relies on what was checked. Faults have two
 * weights. A part of the wrong kind or an unreadable date makes the whole rule invalid, while a
 * wrong entry in a list is logged and left out, and the rule goes on without it.
 */
#include "gs/quest/recurrence/recurrence_pattern.h"
#include "engine/base/text.h"
#include "gs/data/calendar_date.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/quest/recurrence/recurrence.h"

namespace gs::quest::recurrence {
namespace {

using data::Data;
using data::Value;
using quests::recurrence::CalendarUtils;
using quests::recurrence::error::DateTimeError;

const log::Logger& Logger() {
    static const auto logger = LoggerFactory::GetLogger("gs.quest.recurrence.RecurrencePattern");
    return logger;
}

// The place in this table is the number of the day, from 0 for Sunday, and the order must stay
// that of the codes below. getWeekDay and GetDay hand out references and pointers into it, so it
// has to live as long as the program. The offset 0 means no particular week.
const std::array<WeekDay, 7>& Days() {
    static const std::array<WeekDay, 7> days = {WeekDay("SU", 0), WeekDay("MO", 0), WeekDay("TU", 0), WeekDay("WE", 0),
                                                WeekDay("TH", 0), WeekDay("FR", 0), WeekDay("SA", 0)};
    return days;
}
// Each WeekDay keeps a view of one of these literals, so they must not be replaced by text that
// can go away.
constexpr std::string_view codes[] = {"SU", "MO", "TU", "WE", "TH", "FR", "SA"};
constexpr std::string_view dayNames[] = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};

// Gives the place of the first equal entry, or -1, which callers test for before they use it as an
// index.
template <class List, class T> int IndexOf(const List& list, const T& value) {
    auto found = std::find(std::begin(list), std::end(list), value);
    return found == std::end(list) ? -1 : int(found - std::begin(list));
}

// The parts of a rule that are lists of numbers, and what they may contain.
struct Numbers {
    const char* key;
    std::vector<int> RecurrencePattern::*field;
    // Both bounds are included. Where counting from the end is allowed, they apply to the number
    // without its sign.
    int least, most;

    // Whether the same numbers may count from the end.
    bool backwards;
};
// Validate and Parse both walk this table, so a further list of numbers needs a field and a row
// here, and no other code in either of them.
constexpr Numbers numberLists[] = {
    {"byWeekNo", &RecurrencePattern::ByWeekNo, 1, CalendarUtils::MAX_WEEKS_PER_YEAR, true},
    {"byYearDay", &RecurrencePattern::ByYearDay, 1, CalendarUtils::MAX_DAYS_PER_YEAR, true},
    {"byMonthDay", &RecurrencePattern::ByMonthDay, 1, CalendarUtils::MAX_DAYS_PER_MONTH, true},
    {"byMonth", &RecurrencePattern::ByMonth, 1, 12, false},
    {"byHour", &RecurrencePattern::ByHour, 0, 23, false},
    {"byMinute", &RecurrencePattern::ByMinute, 0, 59, false},
    {"bySecond", &RecurrencePattern::BySecond, 0, 59, false},
    {"bySetPos", &RecurrencePattern::BySetPos, 1, CalendarUtils::MAX_DAYS_PER_YEAR, true},
};

bool IsInt(const Value& value) { return value.IsNumber() && data::TryConvert<std::int32_t>(value); }

// Gives the number with its sign if it fits the list, else nothing. In byMonthDay, -1 has the size
// 1 and is kept as -1. In byHour the sign isn't taken off, so -1 lies below 0 and is refused.
std::optional<int> Accepted(const Numbers& list, const Value& element) {
    if (!element.IsInteger()) return {};
    auto number = data::TryConvert<std::int32_t>(element);
    if (!number) return {};
    // Widened first, because the lowest 32-bit number has no positive counterpart in 32 bits.
    std::int64_t size = list.backwards ? std::abs(std::int64_t(*number)) : *number;
    return size >= list.least && size <= list.most ? number : std::nullopt;
}
}

// The last two letters are the day and all before them is the number: "-1MO" gives MO and -1, "MO"
// gives 0. The number is read only with FromText; otherwise the given offset stands and what
// precedes the letters is ignored.
WeekDay::WeekDay(std::string_view text, int offset) : _offset(offset) {
    if (text.size() < 2) throw ArgumentError("A day has two letters");
    std::string_view code = text.substr(text.size() - 2), number = text.substr(0, text.size() - 2);
    if (offset == FromText) {
        auto parsed = number.empty() ? 0 : engine::ToInteger(number);
        // Compared with its own 32-bit form, so a number that would be cut off is refused instead
        // of becoming another week.
        if (!parsed || *parsed != std::int32_t(*parsed)) throw FormatError("The offset of a day is no number");
        _offset = int(*parsed);
    }
    int index = IndexOf(codes, code);
    if (index < 0) throw ArgumentError(data::Format("Day {0} is an invalid argument", code));
    // Taken from the table and not from the text, since the view must outlast the rule it was read
    // from.
    _day = codes[index];
}

const WeekDay& WeekDay::getWeekDay(data::DateTime date) {
    return Days()[std::size_t(util::CalendarDate(date).Weekday)];
}
const WeekDay* WeekDay::GetDay(int number) {
    return number >= 0 && number < 7 ? &Days()[std::size_t(number)] : nullptr;
}
// Looks only at the letters, so "2MO" and "MO" both give 1.
int WeekDay::GetCalendarDay(const WeekDay& day) { return IndexOf(codes, day._day); }
int WeekDay::GetCalendarDay(std::string_view weekdayName) {
    int index = IndexOf(dayNames, weekdayName);
    if (index < 0) throw DateTimeError("wrong weekdayName " + std::string(weekdayName));
    return index;
}

RecurrencePattern::RecurrencePattern(const data::Dictionary& rule) {
    // Has to come before Parse, which can set Valid back to false when a date can't be read.
    Valid = Validate(rule);
    if (!Valid) return;
    Parse(rule);
    // Parse has already turned a count of -1 into the largest number, so an endless rule passes
    // here. A count of -5 without "until" doesn't.
    if (!Until.Ticks && Count < 0) {
        Logger().Warn("Invalid argument: A recurrence rule MUST contain either a 'count' or 'until' rule part.");
        Valid = false;
    }
}

bool RecurrencePattern::Validate(const data::Dictionary& rule) const {
    auto refuse = [](std::string_view reason) {
        Logger().Warn(reason);
        return false;
    };
    if (!rule) return refuse("Invalid argument: Pattern is null.");
    // A part that is there must be of its kind; null isn't.
    auto isMissingOr = [&](const char* key, bool (*isRight)(const Value&)) {
        // A missing part passes, which is why "start" and "freq" are also asked for with Has.
        const Value* part = rule.Find(key);
        return !part || isRight(*part);
    };
    auto isText = [](const Value& value) { return value.IsText(); };
    if (!rule.Has("start") || !isMissingOr("start", isText))
        return refuse("Invalid argument: A recurrence rule MUST contain a 'start' rule part. And 'start' must be "
                      "String.");
    if (!rule.Has("until") && !rule.Has("count"))
        return refuse("Invalid argument: A recurrence rule MUST contain either a 'count' or 'until' rule part.");
    if (!isMissingOr("until", isText)) return refuse("Invalid argument: 'until' MUST be a String.");
    if (!isMissingOr("count", IsInt)) return refuse("Invalid argument: 'count' MUST be an int.");
    if (!isMissingOr("wkst", isText)) return refuse("Invalid argument: 'wkst' MUST be a String.");
    if (!isMissingOr("duration", isText)) return refuse("Invalid argument: 'duration' MUST be a String.");
    auto isList = [](const Value& value) { return value.IsList(); };
    bool areLists = isMissingOr("byDay", isList);
    for (auto& list : numberLists) areLists = areLists && isMissingOr(list.key, isList);
    if (!areLists) return refuse("Invalid argument: 'by' rules MUST be defined as an Array.");
    if (!isMissingOr("interval", IsInt)) return refuse("Invalid argument: 'interval' MUST be an int.");
    if (!rule.Has("freq") || !isMissingOr("freq", isText))
        return refuse("Invalid argument: A recurrence rule MUST contain a 'freq' rule part. And 'freq' must be String");
    // Case doesn't matter: "daily" is found as "DAILY". Parse raises the letters again, since this
    // method stores nothing.
    std::string freq = engine::ToUpper(rule.Find("freq")->Text());
    if (IndexOf(Recurrence::Frequencies, freq) >= 0) return true;
    Logger().Warn("Invalid FREQ rule part '{0}' in recurrence rule", freq);
    return false;
}

// Needs a rule that Validate has accepted: "start" and "freq" are used without asking whether they
// are there.
void RecurrencePattern::Parse(const data::Dictionary& rule) {
    Start = ParseDate(rule, "start");
    if (rule.Has("until")) Until = ParseDate(rule, "until");
    Interval = Data::Opt<std::int32_t>(rule, "interval", -1);
    if (rule.Has("count")) {
        Count = Data::Get<std::int32_t>(rule, "count");
        // Only -1 means without end. The count then becomes the largest number, so code that
        // counts down to a limit needs no special case, and Infinite keeps the difference. Other
        // numbers are stored as written.
        Infinite = Count == -1;
        if (Infinite) Count = std::numeric_limits<std::int32_t>::max();
    }
    Freq = engine::ToUpper(rule.Find("freq")->Text());
    if (const Value* weekStart = rule.Find("wkst")) {
        WeekStartDay = weekStart->Text();
        if (IndexOf(codes, *WeekStartDay) < 0)
            Logger().Warn("Illegal argument: '{0}' is not a valid week start day.", *WeekStartDay);
    }
    if (const Value* duration = rule.Find("duration")) Duration.emplace(duration->Text());
    ParseDays(rule);
    for (auto& list : numberLists) {
        const Value* elements = rule.Find(list.key);
        if (!elements) continue;
        for (const Value& element : elements->AsList()) {
            // The good numbers keep their order, and duplicates stay. If every entry is refused,
            // the field is as empty as if the part were missing.
            if (auto number = Accepted(list, element))
                (this->*list.field).push_back(*number);
            else
                Logger().Warn("Illegal argument: '{0}' is not a valid value in {1} List.", element, list.key);
        }
    }
}

// Reads the one form 2019/01/07 00:00:00, whatever the device's language.
data::DateTime RecurrencePattern::ParseDate(const data::Dictionary& rule, const char* key) {
    // The part must exist and be text. Validate sees to that for "start", and for "until" when
    // there is one.
    std::string_view text = rule.Find(key)->Text();
    constexpr std::string_view form = "dddd/dd/dd dd:dd:dd";
    // The lengths are compared first, so the loop can't read past the end of the text. In the
    // form, a d stands for any digit and every other sign for itself.
    bool isFormed = text.size() == form.size();
    for (std::size_t i = 0; isFormed && i < form.size(); i++)
        isFormed = form[i] == 'd' ? text[i] >= '0' && text[i] <= '9' : text[i] == form[i];
    if (isFormed) {
        auto part = [&](std::size_t at, std::size_t length) {
            // There are only digits here by now, so the number is always there to be taken.
            return int(*engine::ToInteger(text.substr(at, length)));
        };
        int year = part(0, 4), month = part(5, 2), day = part(8, 2);
        int hour = part(11, 2), minute = part(14, 2), second = part(17, 2);
        // Lets 29 February through in a leap year, whatever length the table gives that month.
        bool isLeapDay = month == 2 && day == 29 && CalendarUtils::isLeapYear(year);
        // Digits alone still allow 2019/13/00. The month is tested before it serves as an index
        // into the table, and year 0 and day 0 are refused. The time becomes seconds after
        // midnight: 06:30:15 is 21600 + 1800 + 15 = 23415.
        if (year && month >= 1 && month <= 12 && day && hour < 24 && minute < 60 && second < 60 &&
            (day <= CalendarUtils::Monthdays[std::size_t(month - 1)] || isLeapDay))
            return util::AddTicks(util::CalendarDate::Midnight(year, month, day),
                                  (hour * 3600 + minute * 60 + second) * util::TicksPerSecond);
    }
    Logger().Warn("Invalid argument: Date string {0} is not formated correctly. Format MUST match 'yyyy/mm/dd "
                  "hh:mm:ss'",
                  text);
    // The empty date returned below would read as "no end" in Until, so the rule itself has to be
    // marked as invalid.
    Valid = false;
    return {};
}

void RecurrencePattern::ParseDays(const data::Dictionary& rule) {
    const Value* elements = rule.Find("byDay");
    if (!elements) return;
    for (const Value& element : elements->AsList()) {
        try {
            // What isn't text is passed on as an empty one, which the constructor refuses for
            // having fewer than two letters. So both kinds of wrong entry end in the same warning,
            // and the loop goes on with the next.
            ByDay.emplace_back(element.IsText() ? element.Text() : std::string_view(), WeekDay::FromText);
        } catch (const Error&) {
            Logger().Warn("Illegal argument: '{0}' is not a valid week day.", element);
        }
    }
}
}
