#pragma once
#include "app/config/events/schedule_config.h"
#include "core/records/rewards.h"
#include <optional>

// How many pieces with a ball of yarn there are in levels.
struct CatwalkSpawnRate {
    float Switch = 0;

    // The chance that a new piece carries one, unless there are so many of them already.
    float SpawnRate = 0.3f;
    int MaxOnBoard = 10;

    void Describe(engine::Fields& fields);
};

// What has to be collected for one reward, stage by stage.
struct Catwalk {
    std::vector<int> ProgressTiers;

    // The same for the pieces with which a level begins.
    float StartingBoardSpawnRate = 0.1f;
    int MaxOnStartingBoard = 10;

    // The first one counts.
    std::vector<CatwalkSpawnRate> SpawnRates;

    void Describe(engine::Fields& fields);
};

struct MonthPriority {
    bool IsPriority = false;
    int CooldownInMonths = 0;
    void Describe(engine::Fields& fields);
};

// A fashion: what can be won, and what is in vogue meanwhile.
struct FashionLine {
    // Also the term of its title.
    std::string Name;

    std::vector<MonthPriority> MonthlyPriority;

    // Each catwalk brings one of them.
    std::vector<SerializedRedeemableItem> Rewards;

    // Clothes that add to what their wearer collects, written as rewards: "outfitUnlock-32".
    std::vector<std::string> FashionTrend;

    // In their order.
    std::vector<Catwalk> Catwalks;

    int DurationSeconds = 0;

    // The clothes that a reward stands for. None for other rewards.
    static std::optional<int> OutfitOf(std::string_view reward);

    void Describe(engine::Fields& fields);
};

// The shares that are added.
struct FashionTrendBonus {
    float HatBonus = 0.25f, SkinBonus = 0.25f, OutfitBonus = 0.35f;
    void Describe(engine::Fields& fields);
};

// The catwalk.
struct CatwalkEventConfig {
    bool Enabled = false;

    // The lowest level to play next at which it opens.
    int LevelRequirement = 0;

    MonthlyScheduleConfig Schedule;
    ::FashionTrendBonus FashionTrendBonus;

    // Each window shows one of them.
    std::vector<FashionLine> FashionLines;

    // When it is over, what was not won is sold for so long, each thing at this price in coins.
    int LastChanceSeconds = 0, LastChanceItemCost = 0;

    std::string NoteImageUrl;

    void Describe(engine::Fields& fields);
};
