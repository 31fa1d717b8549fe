#pragma once
#include "core/records/rewards.h"
#include "core/util/json.h"
#include <cstdint>

ENGINE_ENUM(PromotionType, SingleUse)
ENGINE_ENUM(PromotionValidationType, Self)

// A present for everybody who follows a link in time. Each player gets it once.
struct Promotion {
    ::PromotionType PromotionType = ::PromotionType::SingleUse;
    std::vector<SerializedRedeemableItem> Rewards;

    // Milliseconds since 1970. Up to 0 the time is open.
    std::int64_t StartDate = 0, EndDate = 0;

    PromotionValidationType ValidationStyle = PromotionValidationType::Self;
    void Describe(engine::Fields& fields);
};

// The section "Promos" of the game's configuration. Ids are in lower case, as links arrive.
struct PromotionConfig : JsonBackedSerializableDictionary<Promotion> {};
template <> struct engine::KindOf<PromotionConfig> : engine::KindOf<JsonBackedSerializableDictionary<Promotion>> {};
