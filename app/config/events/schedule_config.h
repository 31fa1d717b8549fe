#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {
class Fields;
}

// When a live event may run. It has a window after the other; their times are whole seconds since 1970, local or in UTC
// (core/util/time.h).
class IScheduleConfig {
public:
    virtual ~IScheduleConfig() = default;

    // Local times count what the device's clock shows.
    virtual bool IsLocal() const = 0;

    virtual bool IsActive() const = 0;

    // The window that belongs to today, whether it is open or not.
    virtual std::int64_t GetStartTime() const = 0;
    virtual std::int64_t GetEndTime() const = 0;

    // When the next window opens. Weekdays look seven days ahead, months a year.
    virtual std::int64_t GetNextStartTime() const = 0;

    // Whether a window opened then. Weekdays know those of other days, too.
    virtual bool HasWindowAt(std::int64_t start) const { return start == GetStartTime(); }
};

struct DayOnSchedule {
    // For those who read the file.
    std::string DayName;

    bool Enabled = false;

    // Such as "09:00". The day ends at "24:00".
    std::string StartTime, EndTime;

    // Midnight for what is no such time.
    static std::int64_t GetSecondsForTimeInDay(std::string_view time);

    void Describe(engine::Fields& fields);
};

// A window on each day of the week that is enabled.
struct EventScheduleConfig : IScheduleConfig {
    static constexpr std::int64_t DAY_IN_SECONDS = 86400, HOUR_IN_SECONDS = 3600;

    // From Sunday on. A missing day is off.
    std::vector<DayOnSchedule> Days;

    bool HasDaysEnabled() const;

    bool IsLocal() const override { return true; }
    bool IsActive() const override;

    // -1 on a day that is off.
    std::int64_t GetStartTime() const override;
    std::int64_t GetEndTime() const override;

    // -1 when no other day of this week opens one.
    std::int64_t GetNextStartTime() const override;

    bool HasWindowAt(std::int64_t start) const override;

    void Describe(engine::Fields& fields);

private:
    // The enabled entry so many days from today, or null.
    const DayOnSchedule* DayIn(std::int64_t days) const;
};

struct MonthConfig {
    std::string Name;

    // The last day belongs to the window. Days beyond the month's end mean its last one.
    int StartDay = 0, EndDay = 0;

    void Describe(engine::Fields& fields);
};

// A window in each month that is listed.
struct MonthlyScheduleConfig : IScheduleConfig {
    // From January on.
    std::vector<MonthConfig> Months;

    bool IsLocal() const override { return true; }
    bool IsActive() const override;

    // 0 in a month without a window.
    std::int64_t GetStartTime() const override;
    std::int64_t GetEndTime() const override;
    std::int64_t GetNextStartTime() const override;

    void Describe(engine::Fields& fields);
};

// A single window, in UTC.
struct TimedScheduleConfig : IScheduleConfig {
    std::int64_t StartTime = 0, Duration = 0;

    bool IsLocal() const override { return false; }
    bool IsActive() const override;
    std::int64_t GetStartTime() const override { return StartTime; }
    std::int64_t GetEndTime() const override;
    std::int64_t GetNextStartTime() const override { return StartTime; }

    void Describe(engine::Fields& fields);
};
