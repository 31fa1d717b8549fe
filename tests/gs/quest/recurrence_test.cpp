/*
 * Checks how recurrence rules are read, expanded into dates and compared with a given time,
 * without a game or backend. A rule in lax JSON becomes a RecurrencePattern, Recurrence::Evaluate
 * lists its dates, and InRecurrence tells whether a moment lies within the rule's duration after
 * one of them. The calendar arithmetic and the reading of durations are tested by themselves at
 * the end. The clock's zone is shared by the whole process, so the fixture sets it anew for each
 * test.
 */
#include "engine/base/clock.h"
#include "gs/data/calendar_date.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/quest/recurrence/recurrence.h"
#include "tests/gs/sdk_lines.h"
#include <gtest/gtest.h>

namespace gs::quest::recurrence {
namespace {

using data::DateTime;
using quests::recurrence::CalendarUtils;
using quests::recurrence::Duration;
using util::CalendarDate;

// Takes the time of day as given, without any zone: At(2019, 1, 20, 12) is that midnight plus 720
// minutes in ticks.
DateTime At(int year, int month, int day, int hour = 0, int minute = 0) {
    return util::AddTicks(CalendarDate::Midnight(year, month, day), (hour * 60 + minute) * 60 * util::TicksPerSecond);
}

class RecurrenceTest : public testing::Test {
protected:
    // Results depend on the device's zone, and one test below moves it to Tokyo.
    RecurrenceTest() { engine::Time->SetZone("UTC"); }

    // Lax parsing spares the quotes around keys and takes single ones around texts. Colons within
    // a time are written twice in these rules.
    static RecurrencePattern Pattern(const std::string& rule) {
        return RecurrencePattern(data::JSON::LaxParse<data::Dictionary>(rule));
    }

    // The dates as "1/7 10h", without hours at midnight.
    static std::string Text(const std::vector<DateTime>& dates) {
        // Neither the year nor the minutes appear, so "1/1 12/31 1/1" runs from one year into the
        // next.
        std::string text;
        for (DateTime date : dates) {
            CalendarDate day(date);
            text += data::Format(text.empty() ? "{0}/{1}" : " {0}/{1}", day.Month, day.Day);
            if (auto hour = date.Ticks % util::TicksPerDay / util::TicksPerSecond / 3600)
                text += data::Format(" {0}h", hour);
        }
        return text;
    }
    static std::string Dates(const std::string& rule) { return Text(Recurrence::Evaluate(Pattern(rule)).Dates); }
};

TEST_F(RecurrenceTest, ListsTheOccurrencesOfARule) {
    // A step into a shorter month is cut to its last day and goes on from there: 1/31, 2/28, 3/28.
    // byMonthDay 31 instead skips the months without such a day. A negative position counts from
    // the end, so "-1FR" is the last Friday. Years end at 9999, which leaves two of the five dates
    // asked for.
    constexpr struct {
        const char* rule;
        const char* dates;
    } cases[] = {
        {"start:'2019/01/07 00::00::00',freq:'daily',count:3", "1/7 1/8 1/9"},
        {"start:'2019/01/07 00::00::00',freq:'DAILY',until:'2019/01/09 00::00::00'", "1/7 1/8 1/9"},
        {"start:'2019/01/07 00::00::00',freq:'DAILY',count:2,until:'2019/01/09 00::00::00'", "1/7 1/8"},
        {"start:'2019/01/07 00::00::00',freq:'DAILY',count:3,interval:2", "1/7 1/9 1/11"},
        {"start:'2019/01/07 00::00::00',freq:'DAILY',count:0", ""},
        {"start:'2019/01/31 00::00::00',freq:'MONTHLY',count:3", "1/31 2/28 3/28"},
        {"start:'2020/02/29 00::00::00',freq:'YEARLY',count:2", "2/29 2/28"},
        {"start:'2019/01/09 00::00::00',freq:'WEEKLY',byDay:['MO','WE','FR'],wkst:'MO',count:6",
         "1/9 1/11 1/14 1/16 1/18 1/21"},
        {"start:'2019/01/01 00::00::00',freq:'MONTHLY',byDay:['MO','TU','WE','TH','FR'],bySetPos:[-1],count:3",
         "1/31 2/28 3/29"},
        {"start:'2019/01/01 00::00::00',freq:'MONTHLY',byDay:['2MO','-1FR'],count:4", "1/14 1/25 2/11 2/22"},
        {"start:'2019/01/01 00::00::00',freq:'MONTHLY',byMonthDay:[31],count:3", "1/31 3/31 5/31"},
        {"start:'2020/02/01 00::00::00',freq:'MONTHLY',byMonthDay:[-1],count:2", "2/28 3/31"},
        {"start:'2019/01/01 00::00::00',freq:'YEARLY',byYearDay:[-1,1],count:3", "1/1 12/31 1/1"},
        {"start:'2019/01/01 00::00::00',freq:'YEARLY',byMonth:[3,11],byDay:['1SU'],count:2", "3/3 11/3"},
        {"start:'2019/01/01 00::00::00',freq:'YEARLY',byWeekNo:[2],byDay:['MO'],count:2", "1/7 1/6"},
        {"start:'2019/01/07 00::00::00',freq:'DAILY',byHour:[9,18],count:3", "1/7 9h 1/7 18h 1/8 9h"},
        {"start:'2019/01/07 00::00::00',freq:'HOURLY',byDay:['MO'],count:3", ""},
        {"start:'9999/12/30 00::00::00',freq:'DAILY',count:5", "12/30 12/31"},
        // Sunday belongs to the week before unless weeks begin with it.
        {"start:'2019/01/09 00::00::00',freq:'WEEKLY',byDay:['SU'],wkst:'SU',count:1", "1/13"},
        {"start:'2019/01/07 00::00::00',freq:'WEEKLY',byDay:['SU'],count:1", "1/13"},
    };
    for (auto& [rule, dates] : cases) EXPECT_EQ(Dates("{" + std::string(rule) + "}"), dates) << rule;
}

// With count -1 the list starts at the last occurrence before the given moment and reaches a week
// beyond it. RecurrenceCount still counts from the rule's start: 7 to 20 January makes 14.
TEST_F(RecurrenceTest, ListsARuleWithoutEndAroundThePresent) {
    auto daily = Pattern("{start:'2019/01/07 10::00::00',freq:'DAILY',count:-1}");
    auto results = Recurrence::Evaluate(daily, "UTC", At(2019, 1, 20, 12));
    EXPECT_EQ(Text(results.Dates), "1/20 10h 1/21 10h 1/22 10h 1/23 10h 1/24 10h 1/25 10h 1/26 10h 1/27 10h");
    EXPECT_EQ(results.RecurrenceCount, 14);
    // Exactly at an occurrence, that one does not yet count as past: the list starts a day earlier
    // and the count is 13.
    results = Recurrence::Evaluate(daily, "UTC", At(2019, 1, 20, 10));
    EXPECT_EQ(results.Dates[0], DateTime({At(2019, 1, 19, 10).Ticks, DateTime::Local}));
    EXPECT_EQ(results.RecurrenceCount, 13);

    DateTime start;
    // Listed again for noon, as the lines above have overwritten the results.
    results = Recurrence::Evaluate(daily, "UTC", At(2019, 1, 20, 12));
    auto isOpen = [&](DateTime date, const char* duration) {
        return Recurrence::InRecurrence(date, results.Dates, Duration(duration), &start);
    };
    EXPECT_TRUE(isOpen(At(2019, 1, 20, 12), "3:00:00"));
    EXPECT_EQ(start.Ticks, At(2019, 1, 20, 10).Ticks);
    EXPECT_FALSE(isOpen(At(2019, 1, 20, 12), "1:00:00"));
    // The end belongs to the window: ten o'clock plus two hours is still open at twelve.
    EXPECT_TRUE(isOpen(At(2019, 1, 20, 12), "2:00:00"));
    // One month and one day after the last listed date, 27 January, is 28 February, again with the
    // end included.
    EXPECT_TRUE(isOpen(At(2019, 2, 28, 10), "0:1:1:0:0:0"));
    // Without a duration only the very moment of an occurrence is open.
    EXPECT_FALSE(Recurrence::InRecurrence(At(2019, 1, 20, 12), results.Dates, {}));
    EXPECT_TRUE(Recurrence::InRecurrence(At(2019, 1, 20, 10), results.Dates, {}));
}

TEST_F(RecurrenceTest, GoesByTheClocksOfTheRule) {
    auto once = Pattern("{start:'2019/01/07 00::00::00',freq:'DAILY',count:1}");
    // The number is an offset in minutes. Midnight at eight hours behind UTC is eight o'clock on
    // the device.
    EXPECT_EQ(Text(Recurrence::Evaluate(once, -480).Dates), "1/7 8h");
    EXPECT_EQ(Text(Recurrence::Evaluate(once, "America/Los_Angeles").Dates), "1/7 8h");
    // An unknown zone shifts nothing.
    EXPECT_EQ(Text(Recurrence::Evaluate(once, "No/Where").Dates), "1/7");

    // A quest that never closes is open at every hour, wherever the device is.
    engine::Time->SetZone("Asia/Tokyo");
    auto always = Pattern("{start:'2019/01/07 00::00::00',freq:'DAILY',count:-1,duration:'24::00::00'}");
    for (int hour = 0; hour < 48; hour++) {
        // Half past each hour over two days: the division moves hours 24 to 47 to 27 March.
        DateTime now = At(2024, 3, 26 + hour / 24, hour % 24, 30);
        auto results = Recurrence::Evaluate(always, -480, now);
        EXPECT_TRUE(Recurrence::InRecurrence(now, results.Dates, always.Duration)) << hour;
    }
}

TEST_F(RecurrenceTest, FineRulesOverLongTimesEndSoon) {
    auto unbounded = Pattern("{start:'2019/01/07 00::00::00',freq:'SECONDLY',count:-1}");
    auto results = Recurrence::Evaluate(unbounded, "Europe/Paris", At(2026, 1, 7));
    // Seven days of 86,400 seconds and the one occurrence before now. The seven years since the
    // start hold about 221 million, which only the count tells.
    EXPECT_EQ(results.Dates.size(), 604'801u);
    EXPECT_GT(results.RecurrenceCount, 200'000'000);
    EXPECT_TRUE(Recurrence::InRecurrence(At(2026, 1, 7), results.Dates, {}));

    auto bounded = Pattern("{start:'2019/01/07 00::00::00',freq:'SECONDLY',until:'2030/01/07 00::00::00'}");
    // Eleven years of seconds are far more than the limit, so the list stops exactly there.
    EXPECT_EQ(Recurrence::Evaluate(bounded, 0).Dates.size(), std::size_t(RecurrenceEvaluator::MaxSteps));

    // Few words can mean each second of a year.
    auto upTo = [](int count) {
        std::string list = "[0";
        for (int i = 1; i < count; i++) list += "," + std::to_string(i);
        return list + "]";
    };
    // 24 * 60 * 60 makes 86,400 times on each day, over 31 million in the year. The rule is valid
    // all the same; only the size of the result is bounded.
    const std::string seconds = ",byHour:" + upTo(24) + ",byMinute:" + upTo(60) + ",bySecond:" + upTo(60);
    for (auto& rule : {"freq:'DAILY'" + seconds, "freq:'YEARLY',byMonth:[1,2,3,4,5,6,7,8,9,10,11,12]" + seconds}) {
        auto fine = Pattern("{start:'2019/01/07 00::00::00',until:'2020/01/07 00::00::00'," + rule + "}");
        EXPECT_TRUE(fine.Valid);
        EXPECT_LE(Recurrence::Evaluate(fine, 0).Dates.size(), std::size_t(RecurrenceEvaluator::MaxSteps)) << rule;
    }
}

TEST_F(RecurrenceTest, SaysWhatIsWrongWithARule) {
    SDKLines lines;
    // Most of these faults make the rule invalid. A wrong week start is only reported, and the
    // rule stays usable.
    constexpr struct {
        const char* rule;
        bool valid;
        const char* line;
    } cases[] = {
        {"freq:'DAILY',count:1", false, "MUST contain a 'start' rule part"},
        {"start:'2019/01/07 00::00::00',freq:'DAILY'", false, "either a 'count' or 'until'"},
        {"start:'2019/01/07 00::00::00',freq:'DAILY',count:-2", false, "either a 'count' or 'until'"},
        {"start:'2019/01/07 00::00::00',freq:'DAILY',count:null", false, "'count' MUST be an int"},
        {"start:'2019/01/07 00::00::00',freq:'DAILY',count:1,until:'soon'", false, "Date string soon"},
        {"start:'2019/02/29 00::00::00',freq:'DAILY',count:1", false, "Date string 2019/02/29"},
        {"start:'2019/01/07 00::00::00',freq:'DAILY',count:1,byMonth:'May'", false, "defined as an Array"},
        {"start:'2019/01/07 00::00::00',freq:'OFTEN',count:1", false, "Invalid FREQ rule part 'OFTEN'"},
        {"start:'2019/01/07 00::00::00',freq:'DAILY',count:1,wkst:'mo'", true, "'mo' is not a valid week start day"},
    };
    for (auto& [rule, valid, line] : cases) {
        EXPECT_EQ(Pattern("{" + std::string(rule) + "}").Valid, valid) << rule;
        // Take also empties the collected lines, so each case sees only its own.
        std::string said = lines.Take();
        EXPECT_NE(said.find(line), said.npos) << rule << "\n" << said;
    }
    EXPECT_FALSE(RecurrencePattern(nullptr).Valid);
    lines.Take();

    // Wrong entries in a list are dropped one by one while the rest of the rule stays valid.
    // Repeated values are kept, as 9 and 9 show.
    auto pattern =
        Pattern("{start:'2019/01/07 00::00::00',freq:'DAILY',count:1,duration:'1::a',byDay:['1MO','-1FR','mo',5],"
                "byHour:[25,9,9],byMonthDay:[-31,0,32],byWeekNo:[0]}");
    EXPECT_TRUE(pattern.Valid);
    EXPECT_EQ(pattern.ByDay, std::vector<WeekDay>({{"MO", 1}, {"FR", -1}}));
    EXPECT_EQ(pattern.ByHour, std::vector<int>({9, 9}));
    EXPECT_EQ(pattern.ByMonthDay, std::vector<int>({-31}));
    EXPECT_TRUE(pattern.ByWeekNo.empty());
    EXPECT_FALSE(pattern.Duration->ToString());
    std::string said = lines.Take();
    // One line for each dropped entry: 'mo', 5, 25, 0, 32 and the week 0.
    EXPECT_EQ(std::count(said.begin(), said.end(), '\n'), 6) << said;
}

// The last argument of WeekOfYear is the first day of the week, 1 for Monday. Monday 31 December
// 2018 thus belongs to week 1 of the next year, and the Sunday before it to week 52.
TEST(CalendarUtils, CountsWeeksAndDays) {
    EXPECT_EQ(CalendarUtils::WeekOfYear(At(2019, 1, 7), 1), 2);
    EXPECT_EQ(CalendarUtils::WeekOfYear(At(2019, 1, 9), 1), 2);
    EXPECT_EQ(CalendarUtils::WeekOfYear(At(2018, 12, 31), 1), 1);
    EXPECT_EQ(CalendarUtils::WeekOfYear(At(2018, 12, 30), 1), 52);
    EXPECT_EQ(CalendarUtils::WeekOfYear(At(2024, 1, 1), 1), 1);
    EXPECT_EQ(CalendarUtils::GetAbsYearDay(At(2020, 5, 1), -1), 366);
    EXPECT_EQ(CalendarUtils::GetAbsYearDay(At(2019, 5, 1), -1), 365);
    EXPECT_EQ(CalendarUtils::GetAbsMonthDay(At(2020, 2, 1), -1), 28);
    EXPECT_EQ(CalendarUtils::GetAbsWeekNo(-1), 53);
    // 2019 has 365 days, so day 366 runs over into the next year; the hour is kept.
    EXPECT_EQ(CalendarUtils::SetYearDay(At(2019, 5, 1, 8), 366), At(2020, 1, 1, 8));
    // The day is cut to the month's length, 31 to 29 in a leap year.
    EXPECT_EQ(CalendarUtils::SetMonth(At(2020, 1, 31), 2), At(2020, 2, 29));
    // 5000 ticks are half a millisecond, and before 1970 that is rounded towards zero and not down
    // to -1.
    EXPECT_EQ(CalendarUtils::EpochMilliseconds({At(1970, 1, 1).Ticks - 5000}), 0);
    // Caught by hand because the message is compared too; FAIL reports the case in which nothing
    // is thrown.
    try {
        CalendarUtils::GetAbsMonthDay(At(2020, 2, 1), 32);
        FAIL();
    } catch (const quests::recurrence::error::DateTimeError& error) {
        EXPECT_EQ(error.Message(), "Month day 32 is an invalid argument");
    }
    // Names are matched with their capital letter, and an unknown one throws.
    EXPECT_EQ(WeekDay::GetCalendarDay("Friday"), 5);
    EXPECT_THROW(WeekDay::GetCalendarDay("friday"), quests::recurrence::error::DateTimeError);
}

// Fields are filled from the right, so a single number means seconds, and six give year, month,
// day, hour, minute and second. Blanks and signs are allowed, and 90 seconds are not turned into
// minutes. ToString gives back the text as written.
TEST(Duration, ReadsItsText) {
    Duration month("0:1:0: 5 :0:-7");
    EXPECT_EQ(month.ToString(), "0:1:0: 5 :0:-7");
    EXPECT_EQ(month.Month, 1);
    EXPECT_EQ(month.Hour, 5);
    EXPECT_EQ(month.Second, -7);
    EXPECT_EQ(Duration("90").Second, 90);
    // Too many fields, a field left blank, a letter or a number beyond the range of int make the
    // duration unusable, which shows in a ToString without a value.
    for (const char* text : {"1:2:3:4:5:6:7", "1::0", "1:a", "", "99999999999"})
        EXPECT_FALSE(Duration(text).ToString());
}
}
}
