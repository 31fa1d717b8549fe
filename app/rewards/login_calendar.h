#pragma once
#include "app/rewards/reward_pool.h"

// The present of each day. The last day's is drawn with the first, so that players see what they will get.

// A day of the week, which begins when the player does. As an object it is what the screen shows of it.
struct CalendarDayReward {
    std::string Name;
    std::vector<SerializedRedeemableItem> Rewards;
    void Describe(engine::Fields& fields);

    // Whether the configuration has a calendar, and the player has come far enough.
    static bool IsEnabled();

    // Whether today's present waits. Nothing does before the server has told its time.
    static bool IsWaiting();

    // The same for whoever opens the calendar: each question draws another present until it is collected. Who has
    // missed a day begins a new week.
    static bool CanCollect();

    // The day to collect next, from 1.
    static int GetNumDays();

    // What that day brings.
    static SerializedRedeemableItem GetRewardForDay(int day);

    // Gives the present and goes on to the next day, which is due tomorrow. False when nothing waits.
    static bool GiveRewards();

    // Seconds until the next present. 0 when it waits.
    static double TimeUntilReward();

    // Such as "07:05:09", or that it is ready.
    static std::string ParsedTimeUntilReward();

private:
    static bool isRewardAvailable();
    static void SetNumDays(int days);
    static void selectNewRewardForDay(int day);
};

// The section "CalendarConfig" of the game's configuration.
struct CalendarConfig {
    bool Enabled = false;

    // The highest completed level from which on there are presents.
    int MinLevel = 0;

    // The screen has room for seven.
    std::vector<CalendarDayReward> Days;

    // The last day has a pool of its own.
    std::vector<PooledReward> RewardPool, LastDayRewardPool;

    // For days of which nothing could be drawn.
    SerializedRedeemableItem DefaultItem, DefaultLastItem;

    void Describe(engine::Fields& fields);
};
