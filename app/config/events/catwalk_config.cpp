/*
 * Describes the stored fields of the catwalk event, from the event down to its fashion lines,
 * catwalks and spawn rates. Besides that, OutfitOf reads the number of an outfit out of a reward's
 * text.
 */
#include "app/config/events/catwalk_config.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include <utility>

void CatwalkSpawnRate::Describe(engine::Fields& fields) { ENGINE_FIELDS(Switch, SpawnRate, MaxOnBoard); }

void Catwalk::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(ProgressTiers, StartingBoardSpawnRate, MaxOnStartingBoard, SpawnRates);
}

void MonthPriority::Describe(engine::Fields& fields) { ENGINE_FIELDS(IsPriority, CooldownInMonths); }

std::optional<int> FashionLine::OutfitOf(std::string_view reward) {
    if (!reward.starts_with("outfitUnlock")) return std::nullopt;
    auto parts = engine::Split(reward, '-');
    // "outfitUnlock-32" splits into "outfitUnlock" and "32" and gives 32. Without a dash there is
    // no second part, and so no outfit.
    auto id = parts.size() < 2 ? std::nullopt : engine::ToInteger(parts[1]);
    // A number too large for an int gives none, as a plain cast would turn it into some other
    // outfit's id.
    return id && std::in_range<int>(*id) ? std::optional(int(*id)) : std::nullopt;
}
void FashionLine::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, MonthlyPriority, Rewards, FashionTrend, Catwalks, DurationSeconds);
}

void FashionTrendBonus::Describe(engine::Fields& fields) { ENGINE_FIELDS(HatBonus, SkinBonus, OutfitBonus); }

void CatwalkEventConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Enabled, LevelRequirement, Schedule, FashionTrendBonus, FashionLines, LastChanceSeconds,
                  LastChanceItemCost, NoteImageUrl);
}
