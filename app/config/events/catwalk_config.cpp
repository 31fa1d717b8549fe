#include "app/config/events/catwalk_config.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include <utility>

void CatwalkSpawnRate::Describe(engine::Fields& fields) {
    fields("Switch", Switch);
    fields("SpawnRate", SpawnRate);
    fields("MaxOnBoard", MaxOnBoard);
}

void Catwalk::Describe(engine::Fields& fields) {
    fields("ProgressTiers", ProgressTiers);
    fields("StartingBoardSpawnRate", StartingBoardSpawnRate);
    fields("MaxOnStartingBoard", MaxOnStartingBoard);
    fields("SpawnRates", SpawnRates);
}

void MonthPriority::Describe(engine::Fields& fields) {
    fields("IsPriority", IsPriority);
    fields("CooldownInMonths", CooldownInMonths);
}

std::optional<int> FashionLine::OutfitOf(std::string_view reward) {
    if (!reward.starts_with("outfitUnlock")) return std::nullopt;
    auto parts = engine::Split(reward, '-');
    auto id = parts.size() < 2 ? std::nullopt : engine::ToInteger(parts[1]);
    return id && std::in_range<int>(*id) ? std::optional(int(*id)) : std::nullopt;
}
void FashionLine::Describe(engine::Fields& fields) {
    fields("Name", Name);
    fields("MonthlyPriority", MonthlyPriority);
    fields("Rewards", Rewards);
    fields("FashionTrend", FashionTrend);
    fields("Catwalks", Catwalks);
    fields("DurationSeconds", DurationSeconds);
}

void FashionTrendBonus::Describe(engine::Fields& fields) {
    fields("HatBonus", HatBonus);
    fields("SkinBonus", SkinBonus);
    fields("OutfitBonus", OutfitBonus);
}

void ZaduduvAzuzodEventConfig::Describe(engine::Fields& fields) {
    fields("Enabled", Enabled);
    fields("LevelRequirement", LevelRequirement);
    fields("Schedule", Schedule);
    fields("FashionTrendBonus", FashionTrendBonus);
    fields("FashionLines", FashionLines);
    fields("LastChanceSeconds", LastChanceSeconds);
    fields("LastChanceItemCost", LastChanceItemCost);
    fields("NoteImageUrl", NoteImageUrl);
}
