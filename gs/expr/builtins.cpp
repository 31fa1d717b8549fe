#include "gs/core/util/date_time_extensions.h"
#include "gs/data/calendar_date.h"
#include "gs/data/data.h"
#include "gs/data/text.h"
#include "gs/expr/engine.h"
#include <limits>

namespace gs::expr {
namespace {

using data::Value;
using util::CalendarDate;

constexpr std::int64_t HOUR = 3'600'000, DAY = 24 * HOUR, WEEK = 7 * DAY;

// 1970 began on a Thursday. So many milliseconds later the weeks begin with Sunday.
constexpr std::int64_t TO_SUNDAY = 4 * DAY;

// Goes through the elements and keeps a result, which begins with the start.
struct Folding {
    std::string_view name;
    double start;
    double (*step)(double result, double element, bool isFirst);
};
constexpr double Largest = std::numeric_limits<double>::max();
constexpr Folding foldings[] = {
    {"sum", 0, [](double result, double element, bool) { return result + element; }},
    {"diff", 0, [](double result, double element, bool isFirst) { return isFirst ? element : result - element; }},
    {"prod", 1, [](double result, double element, bool) { return result * element; }},
    {"quotient", 0, [](double result, double element, bool isFirst) { return isFirst ? element : result / element; }},
    {"min", Largest,
     [](double result, double element, bool) { return std::isnan(element) || element < result ? element : result; }},
    {"max", -Largest,
     [](double result, double element, bool) { return std::isnan(element) || element > result ? element : result; }},
    {"avg", 0, [](double result, double element, bool) { return result + element; }},
};

template <class T> T Converted(const Value& element) {
    return data::Convert(element, data::TypeOf<T>).template As<T>();
}

// The calendar's view of a local time.
struct LocalTime {
    std::int64_t milliseconds;
    CalendarDate date{data::DateTime{util::DateTimeExtensions::epoch0Ticks + milliseconds * 10000}};

    std::int64_t SinceStart(std::string_view period) const {
        std::int64_t length = period == "day" ? DAY : period == "week" ? WEEK : 2 * WEEK;
        return (milliseconds + TO_SUNDAY) % length;
    }

    // Week 0 begins with the first Sunday. The days before it count as -1.
    static int WeekNumber(int day, int weekday) {
        int firstWeekday = ((weekday - (day - 1)) % 7 + 7) % 7;
        int daysBeforeSunday = (7 - firstWeekday) % 7;
        return day <= daysBeforeSunday ? -1 : (day - daysBeforeSunday - 1) / 7;
    }
};

// How many units have passed in a period.
std::optional<double> Passed(const LocalTime& now, std::string_view unit, std::string_view period) {
    const CalendarDate& date = now.date;
    std::int64_t sinceStart = 0;
    if (period == "day" || period == "week" || period == "fortnight") {
        if (unit == "week" || unit == "month") return {};
        sinceStart = now.SinceStart(period);
    } else if (period == "month") {
        if (unit == "month") return {};
        if (unit == "week") return LocalTime::WeekNumber(date.Day, date.Weekday);
        sinceStart = (date.Day - 1) * DAY + now.SinceStart("day");
    } else if (period == "year") {
        if (unit == "month") return date.Month - 1;
        if (unit == "week") return LocalTime::WeekNumber(date.DayOfYear, date.Weekday);
        sinceStart = (date.DayOfYear - 1) * DAY + now.SinceStart("day");
    } else if (period == "epoch") {
        if (unit == "month") return (date.Year - 1970) * 12 + date.Month - 1;
        if (unit == "week") return double((now.milliseconds + TO_SUNDAY) / WEEK - 1);
        sinceStart = now.milliseconds;
    } else {
        return {};
    }
    if (unit == "time") return double(sinceStart);
    return double(sinceStart / (unit == "hour" ? HOUR : DAY));
}

std::int32_t LengthOf(const Value& value) {
    if (data::List list = value.AsList()) return std::int32_t(list.Count());
    if (data::Dictionary map = value.AsDictionary()) return std::int32_t(map.Count());
    return value.IsText() ? std::int32_t(data::LengthInUtf16(value.Text())) : 1;
}
}

const Engine::Builtin Engine::builtins[] = {
    {"len", &Engine::Length},
    {"sum", &Engine::Fold},
    {"diff", &Engine::Fold},
    {"prod", &Engine::Fold},
    {"quotient", &Engine::Fold},
    {"min", &Engine::Fold},
    {"max", &Engine::Fold},
    {"avg", &Engine::Fold},
    {"and", &Engine::FoldTruth},
    {"or", &Engine::FoldTruth},
    {"now", &Engine::TellTime},
    {"nowUTC", &Engine::TellTime},
    {"timeOfDay", &Engine::TellTime},
    {"timeOfDayUTC", &Engine::TellTime},
    {"timeOf", &Engine::PlaceInPeriod},
    {"hourOf", &Engine::PlaceInPeriod},
    {"dayOf", &Engine::PlaceInPeriod},
    {"weekOf", &Engine::PlaceInPeriod},
    {"monthOf", &Engine::PlaceInPeriod},
    {"defined", &Engine::Defined},
};

void Engine::Call(const std::string& name, int arguments) {
    for (auto& builtin : builtins)
        if (builtin.name == name) return (this->*builtin.run)(builtin, arguments);
    throw ExpressionError("Undefined function {0}", name);
}

bool Engine::CheckArguments(std::string_view name, int arguments, int required, const Value& otherwise) {
    if (arguments != required && _strictLevel > 0)
        throw ExpressionError("Wrong # arguments to {0}: {1}", name, arguments);
    if (arguments < required) {
        Push(otherwise);
        return false;
    }
    for (; arguments > required; arguments--) Pop();
    return true;
}

std::optional<std::vector<Value>> Engine::PopElements(std::string_view name, int arguments) {
    if (!CheckArguments(name, arguments, 1, {})) return {};
    Value value = Pop();
    std::vector<Value> elements;
    if (data::List list = value.AsList()) {
        Spend(list.Count());
        for (auto& element : list) elements.push_back(element);
    } else if (data::Dictionary map = value.AsDictionary()) {
        Spend(map.Count());
        for (auto entry : map) elements.push_back(entry.value);
    } else if (IsNumber(value)) {
        elements.push_back(value);
    } else {
        PushMissing("Argument to {0} not an array, object, or number", name);
        return {};
    }
    return elements;
}

void Engine::Length(const Builtin& self, int arguments) {
    if (!CheckArguments(self.name, arguments, 1, 0)) return;
    Value value = Pop();
    SpendOnReading(value);
    Push(LengthOf(value));
}

void Engine::Fold(const Builtin& self, int arguments) {
    auto elements = PopElements(self.name, arguments);
    if (!elements) return;
    auto& folding = *std::find_if(std::begin(foldings), std::end(foldings),
                                  [&](const Folding& each) { return each.name == self.name; });
    double result = folding.start;
    bool isFirst = true;
    for (auto& element : *elements) {
        SpendOnReading(element);
        result = folding.step(result, Converted<double>(element), std::exchange(isFirst, false));
    }
    Push(self.name == "avg" ? result / double(elements->size()) : result);
}

void Engine::FoldTruth(const Builtin& self, int arguments) {
    auto elements = PopElements(self.name, arguments);
    if (!elements) return;
    std::size_t held = 0;
    for (auto& element : *elements) {
        SpendOnReading(element);
        held += Converted<bool>(element);
    }
    Push(held && (self.name == "or" || held == elements->size()));
}

void Engine::TellTime(const Builtin& self, int arguments) {
    CheckArguments(self.name, arguments, 0, {});
    std::int64_t now = _timeService.EpochMilliseconds(), offset = _timeService.TimeZoneOffsetMs();
    if (self.name == "now") Push(now);
    if (self.name == "nowUTC") Push(now - offset);
    if (self.name == "timeOfDay") Push((now + offset) % DAY);
    if (self.name == "timeOfDayUTC") Push(now % DAY);
}

void Engine::PlaceInPeriod(const Builtin& self, int arguments) {
    if (!CheckArguments(self.name, arguments, 1, 0)) return;
    std::string_view unit = self.name.substr(0, self.name.size() - 2);
    Value period = Pop();
    SpendOnReading(period);
    if (!period.IsText()) period = "";
    LocalTime now{_timeService.EpochMilliseconds() + _timeService.TimeZoneOffsetMs()};
    auto passed = Passed(now, unit, period.Text());
    if (!passed) throw ExpressionError("Unable to evaluate '{0}' of '{1}'!", unit, period);
    Push(*passed);
}

void Engine::Defined(const Builtin& self, int arguments) {
    if (!CheckArguments(self.name, arguments, 1, false)) return;
    Value name = Pop();
    // A path may lead through many places.
    if (name.IsText()) Spend(name.Text().size());
    auto isIn = [&](const data::Dictionary& data) { return data && data::Data::Has(data, name.Text()); };
    Push(name.IsText() && (isIn(_global) || isIn(_local)));
}
}
