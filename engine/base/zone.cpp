#include "engine/base/clock.h"
#include <algorithm>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <vector>

// The system's time zone files (RFC 8536): a list of past changes, and a rule in text for all later ones.

namespace engine {

namespace {

constexpr std::int64_t Day = 86400;

std::int64_t DivideDown(std::int64_t a, std::int64_t b) { return a / b - (a % b < 0); }

// The days from 1970 to a date. They are counted in years that begin with March, so that a leap day comes last, and in
// eras of 400 years, which are all alike.
std::int64_t DaysOf(std::int64_t year, int month, int day) {
    if (month <= 2) year--;
    std::int64_t era = DivideDown(year, 400);
    std::int64_t inEra = year - era * 400;
    std::int64_t ofYear = (153 * (month + (month > 2 ? -3 : 9)) + 2) / 5 + day - 1;
    return era * 146097 + inEra * 365 + inEra / 4 - inEra / 100 + ofYear - 719468;
}
std::int64_t YearOf(std::int64_t seconds) {
    std::int64_t days = DivideDown(seconds, Day);
    // A first guess by the average length of a year.
    std::int64_t year = 1970 + DivideDown(days * 400, 146097);
    while (DaysOf(year, 1, 1) > days) year--;
    while (DaysOf(year + 1, 1, 1) <= days) year++;
    return year;
}
bool IsLeap(std::int64_t year) { return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0); }

// When in a year the clocks change: "M3.5.0/2" (the last Sunday in March), "J60" (leap days don't count) or "59" (they
// do).
struct ChangeDay {
    char form = 0;
    int month = 0, week = 0, day = 0;
    std::int64_t time = 7200;

    // The moment of the change in a year, in local seconds since 1970.
    std::int64_t In(std::int64_t year) const {
        std::int64_t days = DaysOf(year, 1, 1);
        if (form == 'J') {
            days += day - 1;
            // The 29th of February is not counted.
            if (IsLeap(year) && day >= 60) days++;
        } else if (form == 'M') {
            std::int64_t first = DaysOf(year, month, 1);
            std::int64_t next = month == 12 ? DaysOf(year + 1, 1, 1) : DaysOf(year, month + 1, 1);
            // 1970 began on a Thursday, and no rule is older.
            std::int64_t weekday = (first + 4) % 7;
            days = first + (day - weekday + 7) % 7 + (week - 1) * 7;
            // Week 5 is the last one, even when that is the fourth.
            if (days >= next) days -= 7;
        } else {
            days += day;
        }
        return days * Day + time;
    }
};

// The rule for the time after the last listed change: "CET-1CEST,M3.5.0,M10.5.0/3".
struct Rule {
    ZoneMoment standard, summer;
    ChangeDay begin, end;
    bool valid = false, changes = false;

    explicit Rule(std::string_view text) : _text(text) {
        standard.name = Name();
        standard.offset = -int(Time());
        valid = !standard.name.empty() && !_failed;
        if (!valid || _text.empty()) return;
        summer = {standard.offset + 3600, true, Name()};
        if (!_text.empty() && _text[0] != ',') summer.offset = -int(Time());
        begin = Change();
        end = Change();
        changes = !_failed;
    }

    const ZoneMoment& At(std::int64_t seconds) const {
        if (!changes) return standard;
        std::int64_t year = YearOf(seconds + standard.offset);
        std::int64_t from = begin.In(year) - standard.offset;
        std::int64_t to = end.In(year) - summer.offset;
        bool isSummer = seconds >= from && seconds < to;
        // In the south summer lies over new year.
        if (to <= from) isSummer = seconds < to || seconds >= from;
        return isSummer ? summer : standard;
    }

private:
    bool Skip(char wanted) {
        if (_text.empty() || _text[0] != wanted) return false;
        _text.remove_prefix(1);
        return true;
    }

    // Reads a name, such as "CET" or "<+03>".
    std::string Name() {
        bool quoted = Skip('<');
        auto belongs = [&](char c) { return quoted ? c != '>' : bool(std::isalpha(static_cast<unsigned char>(c))); };
        std::size_t length = 0;
        while (length < _text.size() && belongs(_text[length])) length++;
        std::string name(_text.substr(0, length));
        _text.remove_prefix(length);
        if (quoted) Skip('>');
        return name;
    }

    int Number() {
        int number = 0;
        if (_text.empty() || !std::isdigit(static_cast<unsigned char>(_text[0]))) _failed = true;
        while (!_text.empty() && std::isdigit(static_cast<unsigned char>(_text[0])) && number < 1000) {
            number = number * 10 + (_text[0] - '0');
            _text.remove_prefix(1);
        }
        return number;
    }

    // Reads a time in seconds, such as "-1", "3:30" or "02:00:00".
    std::int64_t Time() {
        int sign = Skip('-') ? -1 : 1;
        if (sign == 1) Skip('+');
        std::int64_t seconds = Number() * 3600;
        if (Skip(':')) seconds += Number() * 60;
        if (Skip(':')) seconds += Number();
        return sign * seconds;
    }

    ChangeDay Change() {
        ChangeDay change;
        if (!Skip(',')) _failed = true;
        if (Skip('M'))
            change.form = 'M';
        else if (Skip('J'))
            change.form = 'J';
        else
            change.form = 'N';
        change.day = Number();
        if (change.form == 'M') {
            change.month = std::clamp(change.day, 1, 12);
            Skip('.');
            change.week = Number();
            Skip('.');
            change.day = Number();
        }
        if (Skip('/')) change.time = Time();
        return change;
    }

    std::string_view _text;
    bool _failed = false;
};

// What a zone's file says.
class Zone {
public:
    explicit Zone(const std::string& file) {
        // Every file holds the old form with 32-bit times first, then the one that counts.
        Counts counts;
        std::size_t at = 0;
        if (!ReadHeader(file, at, counts) || counts.version < '2') return;
        at += counts.Size(4);
        if (!ReadHeader(file, at, counts) || file.size() < at + counts.Size(8)) return;
        const char* times = file.data() + at;
        const char* kinds = times + counts.times * 8;
        const char* types = kinds + counts.times;
        const char* names = types + counts.types * 6;
        for (std::uint32_t i = 0; i < counts.types; i++) {
            const char* type = types + i * 6;
            auto name = std::min<std::size_t>(std::uint8_t(type[5]), counts.letters);
            _types.push_back({std::int32_t(Big(type, 4)), type[4] != 0,
                              std::string(names + name, strnlen(names + name, counts.letters - name))});
        }
        for (std::uint32_t i = 0; i < counts.times; i++) {
            std::size_t type = std::uint8_t(kinds[i]);
            if (type < _types.size()) _changes.push_back({std::int64_t(Big(times + i * 8, 8)), type});
        }
        std::string_view rest = std::string_view(file).substr(at + counts.Size(8));
        if (rest.size() > 1 && rest[0] == '\n') _rule = Rule(rest.substr(1, rest.find('\n', 1) - 1));
    }

    const ZoneMoment& At(std::int64_t seconds) const {
        static const ZoneMoment utc;
        auto next = std::upper_bound(_changes.begin(), _changes.end(), seconds,
                                     [](std::int64_t wanted, const Change& change) { return wanted < change.at; });
        if (next == _changes.end() && _rule.valid) return _rule.At(seconds);
        if (next != _changes.begin()) return _types[std::prev(next)->type];
        return _types.empty() ? utc : _types[0];
    }

private:
    // How many of each thing the file lists.
    struct Counts {
        char version = 0;
        std::uint32_t utcFlags = 0, standardFlags = 0, leaps = 0, times = 0, types = 0, letters = 0;
        std::size_t Size(std::size_t time) const {
            return times * (time + 1) + types * 6ul + letters + leaps * (time + 4) + standardFlags + utcFlags;
        }
    };
    struct Change {
        std::int64_t at;
        std::size_t type;
    };

    // A number whose highest byte comes first.
    static std::uint64_t Big(const char* bytes, int count) {
        std::uint64_t number = 0;
        for (int i = 0; i < count; i++) number = number << 8 | std::uint8_t(bytes[i]);
        return number;
    }
    static bool ReadHeader(const std::string& file, std::size_t& at, Counts& counts) {
        if (file.size() < at + 44 || file.compare(at, 4, "TZif")) return false;
        const char* header = file.data() + at;
        counts.version = header[4];
        std::uint32_t* numbers[] = {&counts.utcFlags, &counts.standardFlags, &counts.leaps,
                                    &counts.times,    &counts.types,         &counts.letters};
        for (int i = 0; i < 6; i++) *numbers[i] = std::uint32_t(Big(header + 20 + 4 * i, 4));
        at += 44;
        return true;
    }

    std::vector<ZoneMoment> _types;
    std::vector<Change> _changes;
    Rule _rule = Rule({});
};

// Only plain relative names are allowed, since some come from servers.
bool IsZoneName(std::string_view name) {
    auto plain = [](char c) {
        return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '-' || c == '+' || c == '/';
    };
    return !name.empty() && name.size() < 100 && name[0] != '/' && std::all_of(name.begin(), name.end(), plain);
}

struct ZoneTable {
    std::map<std::string, Zone, std::less<>> zones;

    const Zone& Find(std::string_view name) {
        auto found = zones.find(name);
        if (found != zones.end()) return found->second;
        std::string path = "/usr/share/zoneinfo/" + std::string(name);
        std::error_code none;
        bool isKnown = IsZoneName(name) && std::filesystem::is_regular_file(path, none);
        // What nobody knows is kept, too, as UTC: long lists of dates ask for their zone again and again.
        std::ifstream file(isKnown ? path : std::string(), std::ios::binary);
        return zones.emplace(name, Zone({std::istreambuf_iterator<char>(file), {}})).first->second;
    }
};
constinit Global<ZoneTable> Zones;
}

ZoneMoment AtZone(std::int64_t utcMilliseconds, std::string_view zone) {
    return Zones->Find(zone).At(DivideDown(utcMilliseconds, 1000));
}

std::int64_t ToLocalTime(std::int64_t utcMilliseconds, std::string_view zone) {
    return utcMilliseconds + 1000ll * Zones->Find(zone).At(DivideDown(utcMilliseconds, 1000)).offset;
}

std::int64_t ToUtcTime(std::int64_t localMilliseconds, std::string_view name) {
    const Zone& zone = Zones->Find(name);
    std::int64_t local = DivideDown(localMilliseconds, 1000);
    // The offsets a day before and a day after. Between them lies at most one change.
    std::int64_t about = local - zone.At(local).offset;
    std::int64_t before = zone.At(about - Day).offset;
    std::int64_t after = zone.At(about + Day).offset;
    // The later offset holds only where it alone fits the time.
    bool isLater = zone.At(local - before).offset != before && zone.At(local - after).offset == after;
    return localMilliseconds - 1000 * (isLater ? after : before);
}
}
