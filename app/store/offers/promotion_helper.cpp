#include "app/store/offers/promotion_helper.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/offers/promotion.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/state_keys.h"
#include "core/util/time.h"
#include "services/time_manager.h"

// Holds the moment at which the player claimed the promotion.
static std::string ClaimKey(std::string_view id) { return StateKey(GameConst::PROMO_PREFIX, id); }

bool PromotionHelper::ValidatePromotion(std::string_view id, const Promotion* promotion) {
    if (!promotion) return false;
    if (promotion->PromotionType != PromotionType::SingleUse) {
        // An unknown type has no name, so its number is logged.
        Log::Warning("Promotion", "Invalid PromotionType encountered: {0}", int(promotion->PromotionType));
        return false;
    }
    if (PlayerState::HasValue(ClaimKey(id)) || !TimeManager::IsSyncedNow()) return false;
    std::int64_t now = CGUtil::GetEpochMilliseconds();
    return (promotion->EndDate <= 0 || now < promotion->EndDate) &&
           (promotion->StartDate <= 0 || promotion->StartDate < now);
}

void PromotionHelper::Consume(std::string_view id, const Promotion& promotion) {
    // Two links may have waited for the same answer, and both were valid.
    if (PlayerState::HasValue(ClaimKey(id))) return;
    auto rewards = RedeemableItem::Create(promotion.Rewards);
    // What only a later version of the game can give waits for that.
    if (!rewards.empty() && std::ranges::none_of(rewards, [](auto& reward) { return reward->HasGiver(); })) return;
    PlayerChange claim;
    PlayerState::SetValue(ClaimKey(id), CGUtil::GetEpochMilliseconds());
    PlayerState::AddGameBonus(rewards, id, false);
}
