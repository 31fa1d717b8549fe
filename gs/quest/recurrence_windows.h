#pragma once
#include "gs/core/system/time_service.h"
#include "gs/data/log.h"
#include "gs/quest/recurrence/recurrence.h"
#include <map>

namespace gs::quest {

// Knows when recurring quests are open. It lists the occurrences of a rule once a day. Beside what RecurrencePattern
// reads, a rule has a "timeZone", or a "timeZoneOffset" of {"baseMin": minutes, "DST": "US"}.
class RecurrenceWindows {
public:
    explicit RecurrenceWindows(const system::TimeService& time) : _time(time) {}

    struct Answer {
        // When the present occurrence began, in milliseconds since 1970. None if the quest is closed.
        std::optional<std::int64_t> openSince;

        // How many occurrences have begun so far. Told whenever the rule was listed anew.
        std::optional<int> recurrenceCount;
    };
    Answer Test(const std::string& questId, const data::Dictionary& rule);

    void Forget(const std::string& questId) { _cache.erase(questId); }
    void ForgetAll() { _cache.clear(); }

    // The minutes between UTC and a rule's clocks. "DST" follows the summer time of the United States.
    static int ParseTimezoneOffset(const data::Dictionary& offset, data::DateTime time);

    // Such as the second Sunday of a month. Days of the week count from 0, which is Sunday.
    static data::DateTime GetNthDayOfMonth(int year, int month, int weekday, int nth);

private:
    struct Entry {
        std::vector<data::DateTime> dates;
        std::optional<quests::recurrence::Duration> duration;
        std::int64_t cachedAt;
    };

    const system::TimeService& _time;
    log::Logger _logger = LoggerFactory::GetLogger("gs.quest.DefaultQuestManager");
    std::map<std::string, Entry> _cache;
};
}
