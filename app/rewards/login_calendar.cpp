/*
 * Gives one login reward a day in a cycle of seven, by the server's clock. CanCollect checks that
 * a reward is due and draws it into the player's state, GetRewardForDay reads the draw or falls
 * back to a default, and GiveRewards pays it and moves on the day and the due date. Drawing has to
 * come before showing or paying, or the default is what the player gets.
 */
#include "app/rewards/login_calendar.h"
#include "app/config/game_config.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/player/player_timers.h"
#include "app/player/state_key.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/state_keys.h"
#include "core/constants/times.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/time.h"
#include "engine/base/registry.h"
#include "gs/data/convert.h"
#include "gs/data/format.h"
#include "services/achievement_service.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/time_manager.h"
#include <chrono>

namespace {
constexpr int daysOfTheWeek = 7;
using GameConst::DAY_IN_SECONDS;
// The day of the cycle that is collected next, from 1 to 7.
constexpr auto CALENDAR_DAYS = "main.events.calendar.days";
// The date from which the next reward is due, as text. It is missing until the first one is
// collected, and much below depends on that.
constexpr auto CALENDAR_TS = "main.events.calendar.ts";
constexpr auto CALENDAR_POOL = "main.events.calendar.pool";
// Below this, the day, then the id of the reward with its count.
constexpr auto CALENDAR_REWARD_PICKS = "main.events.calendar.picks";
constexpr auto CALENDAR_POOL_LAST = "main.events.calendar.pool_last";

std::int64_t ServerSeconds() { return CGUtil::GetUTCSecondsFromDateTime(DefaultServerTime::GetServerDate()); }

// Days are counted from 1970, and change at midnight UTC.
std::int64_t Today() { return ServerSeconds() / DAY_IN_SECONDS; }
// The stored date as a number of days: 1970-01-03 is 2. Tomorrow, passed along with it, is the
// latest date that GiveRewards writes.
std::int64_t DueDay() {
    auto stored = CGUtil::GetUTCSecondsFromDateTime(PlayerState::GetTime(CALENDAR_TS));
    return PlayerState::DueTime(CALENDAR_TS, stored / DAY_IN_SECONDS, Today() + 1);
}
// Day 1 becomes "1970-01-02", padded with zeros so that GetTime can read it back.
std::string DayText(std::int64_t day) {
    auto date = std::chrono::year_month_day(std::chrono::sys_days(std::chrono::days(day)));
    return gs::data::Format("{0:0000}-{1:00}-{2:00}", int(date.year()), int(unsigned(date.month())),
                            int(unsigned(date.day())));
}
}

bool CalendarDayReward::IsEnabled() {
    auto& config = GameConfig::instance().CalendarConfig;
    return config && config->Enabled && PlayerState::MaxLevelCompleted() >= config->MinLevel;
}

// State and clock are checked before the time: without a state no date is found, and
// TimeUntilReward would say 0, as if a reward were due.
bool CalendarDayReward::IsWaiting() {
    return IsEnabled() && PlayerState::HasState() && DefaultServerTime::IsKnown() && TimeUntilReward() <= 0;
}
// The order matters, because isRewardAvailable changes the player's state and must not run before
// a reward is due.
bool CalendarDayReward::CanCollect() { return IsWaiting() && isRewardAvailable(); }

// More than a question: when a reward is due, it draws today's anew, replacing an earlier draw.
bool CalendarDayReward::isRewardAvailable() {
    bool hasCollected = PlayerState::HasValue(CALENDAR_TS);
    std::int64_t daysLate = hasCollected ? Today() - DueDay() : 0;
    // Three days late is clamped to 1 and picks index 2, "more than"; a day early picks index 0.
    constexpr const char* passed[] = {"less than", "exactly", "more than"};
    if (hasCollected)
        Log::Debug("CalendarDayReward", "Calendar INFO: {0} 1 day has passed",
                   passed[std::clamp<std::int64_t>(daysLate, -1, 1) + 1]);
    // What is drawn rests. Each level of the day would take something from tomorrow, unseen, until only coins are left.
    if (daysLate < 0) return false;
    // A day was missed. This comes before the day is read, so that what follows sees the state
    // without it.
    if (daysLate > 0) PlayerState::Remove(GameConst::CALENDAR_STATE);
    int day = GetNumDays();
    // The last day is shown from the first on, so it stays the same all week, unless the player has it by now.
    bool isNewWeek = day == 1 || !PlayerState::HasValue(CALENDAR_REWARD_PICKS);
    if (isNewWeek || !RewardPool::IsPresent(GetRewardForDay(daysOfTheWeek))) selectNewRewardForDay(daysOfTheWeek);
    // On the last day the reward has been dealt with above, and a second draw would replace it.
    if (day < daysOfTheWeek) selectNewRewardForDay(day);
    return true;
}

// A missing number reads as 0 and becomes day 1.
int CalendarDayReward::GetNumDays() { return std::clamp(PlayerState::GetInt(CALENDAR_DAYS), 1, daysOfTheWeek); }
// After day 7 comes 8, which starts again at 1.
void CalendarDayReward::SetNumDays(int days) { PlayerState::SetValue(CALENDAR_DAYS, days <= daysOfTheWeek ? days : 1); }

// Needs a loaded configuration. CanCollect comes here after IsEnabled has found one.
void CalendarDayReward::selectNewRewardForDay(int day) {
    auto& config = *GameConfig::instance().CalendarConfig;
    auto key = StateKey(CALENDAR_REWARD_PICKS, day);
    // The old draw has to go first. Otherwise two ids could stand under one day, and
    // GetRewardForDay takes the first it meets.
    PlayerState::Remove(key);
    bool isLast = day == int(config.Days.size());
    auto pool = isLast ? RewardPool(config.LastDayRewardPool, CALENDAR_POOL_LAST)
                       : RewardPool(config.RewardPool, CALENDAR_POOL);
    for (auto& drawn : pool.SelectRewards(1)) {
        PlayerState::SetValue(StateKey(key, drawn.Id), drawn.Count);
        Log::Debug("CalendarDayReward", "Day{0}: {1}:{2}", day, drawn.Id, drawn.Count);
    }
}

// What was drawn comes first, then the configured default, then coins, so there is a reward even
// without a configuration.
SerializedRedeemableItem CalendarDayReward::GetRewardForDay(int day) {
    bool isLast = day == daysOfTheWeek;
    auto drawn = PlayerState::GetValue(StateKey(CALENDAR_REWARD_PICKS, day)).AsDictionary();
    if (drawn)
        for (auto [id, count] : drawn) return {std::string(id), gs::data::TryConvert<int>(count).value_or(0)};
    SerializedRedeemableItem usual;
    if (auto& config = GameConfig::instance().CalendarConfig)
        usual = isLast ? config->DefaultLastItem : config->DefaultItem;
    return usual.Id.empty() ? SerializedRedeemableItem{"coins", isLast ? 69 : 100} : usual;
}

bool CalendarDayReward::GiveRewards() {
    if (!DefaultServerTime::IsKnown() || !PlayerState::HasState() || TimeUntilReward() > 0) return false;
    constexpr auto reason = GameConst::CALENDAR_ANALYTICS_BUNDLE_ID;
    // Read before SetNumDays moves on, since both the reward and the analytics are about the day
    // being collected.
    int day = GetNumDays();
    auto item = RedeemableItem::Create(GetRewardForDay(day));
    PlayerChange collected;
    // Due from the next midnight UTC, not 24 hours later: whoever collects at 23:59 can collect
    // again a minute after.
    PlayerState::SetValue(CALENDAR_TS, DayText(Today() + 1));
    SetNumDays(day + 1);
    PlayerState::AddGameBonus(item, reason, false);
    // The balance is taken here, after AddGameBonus, and not when the lambda runs.
    PlayerChange::Tell([item, day, balance = item->Balance()] {
        ServiceManager::Analytics().GameBonusFromCalendar(reason, item->Type(), item->Amount(), balance, day);
    });
    ServiceManager::Achievement().Stats.IncrementIntStat(GameConst::STATS_DAILY_LOGIN, 1);
    PlayerChange::Raise(GlobalEvent->AchievementCheck, "");
    return true;
}

// In seconds, never below 0, and 0 for a player who has not collected yet. Due on day 100, at
// second 8640000, and asked at 8638200, it gives 1800.
double CalendarDayReward::TimeUntilReward() {
    if (!PlayerState::HasValue(CALENDAR_TS)) return 0;
    return double(std::max<std::int64_t>(DueDay() * DAY_IN_SECONDS - ServerSeconds(), 0));
}
std::string CalendarDayReward::ParsedTimeUntilReward() {
    auto seconds = std::int64_t(TimeUntilReward());
    if (seconds <= 0) return Localizer::Key("ready_b");
    // 5025 seconds are shown as 01:23:45.
    return gs::data::Format("{0:00}:{1:00}:{2:00}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
}
