/*
 * Offers the player one gift a day, drawn by weight from the configured list. Refresh turns the
 * day: it draws the next gift, remembers an untaken one as late and clears the mark for taken.
 * RedeemItem then hands a gift over and updates those marks. All of this is kept in PlayerState
 * under keys from KeyOf, with gifts stored by id.
 */
#include "app/store/store_daily_gift.h"
#include "app/config/game_config.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/player/player_timers.h"
#include "app/player/state_key.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/state_keys.h"
#include "core/util/time.h"
#include "engine/base/random.h"

void DailyGiftItem::Describe(engine::Fields& fields) {
    ContextualBundleItem::Describe(fields);
    ENGINE_FIELDS(giftID, chanceToSelect);
}
void StoreDailyGiftConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Enabled, PotentialGifts); }

static std::string KeyOf(const char* what) { return StateKey(GameConst::DAILY_GIFT, what); }

// None while the server has them switched off.
static const std::vector<DailyGiftItem>& Gifts() {
    // Static, because the function returns a reference that must outlive the call.
    static const std::vector<DailyGiftItem> none;
    auto& config = GameConfig::instance().StoreDailyGift;
    return config && config->Enabled ? config->PotentialGifts : none;
}

// The last gift of the day before, if nobody has taken it. Its popup may still be open.
static constexpr auto lateGift = "Late";

void StoreDailyGift::Refresh() {
    // The order matters, as isNewDay uses up the day. With gifts switched off it isn't asked, so
    // switching them on later still brings one that same day.
    if (Gifts().empty() || !isNewDay()) return;
    auto* before = GetCurrentGift();
    SelectNewGift();
    // Needs the taken mark of the old day, so it is read before the reset below. If the draw found
    // no other gift, the current one is unchanged and isn't late.
    bool isLeft = before && before != GetCurrentGift() && !isGiftRedeemedToday();
    PlayerState::SetValue(KeyOf(lateGift), isLeft ? before->giftID : -1);
    PlayerState::SetValue(KeyOf(GameConst::DAILY_GIFT_REDEEMED), false);
}

// True once a day only, since asking also notes the day.
bool StoreDailyGift::isNewDay() {
    std::string key = KeyOf(GameConst::DAILY_GIFT_LOGIN);
    if (!PlayerState::IsNewDay(key)) return false;
    PlayerState::NoteDay(key);
    return true;
}

// A kind that this version doesn't know, or clothes that the player has, would leave him a day without a gift. A booster
// comes once a level has explained it.
static bool IsWorthTaking(const DailyGiftItem& gift) {
    auto item = gift.GetRedeemableItem();
    return item && item->Amount() > 0 && item->CanRedeem() && !item->IsOwned();
}

void StoreDailyGift::SelectNewGift() {
    auto* previous = GetCurrentGift();
    int previousId = previous ? previous->giftID : -1;
    std::vector<const DailyGiftItem*> candidates;
    float total = 0;
    for (auto& gift : Gifts()) {
        if (gift.giftID == previousId || !IsWorthTaking(gift)) continue;
        candidates.push_back(&gift);
        total += gift.chanceToSelect;
    }
    // Chances are weights and needn't add up to 1. With weights 1 and 3 the draw lies between 0
    // and 4, and 2.5 passes the first sum of 1 and stops at the second, 4.
    float draw = engine::Random->Range(0.f, total), sum = 0;
    for (auto* gift : candidates) {
        sum += gift->chanceToSelect;
        if (draw <= sum) return PlayerState::SetValue(KeyOf(GameConst::DAILY_GIFT_CURRENT), gift->giftID);
    }
}

const DailyGiftItem* StoreDailyGift::GetCurrentGift() {
    std::string key = KeyOf(GameConst::DAILY_GIFT_CURRENT);
    if (!PlayerState::HasValue(key)) return nullptr;
    auto& gifts = Gifts();
    auto found = std::ranges::find(gifts, PlayerState::GetInt(key), &DailyGiftItem::giftID);
    // Points into the configured list. Null also when the stored id is no longer listed.
    return found == gifts.end() ? nullptr : &*found;
}

bool StoreDailyGift::isGiftRedeemedToday() { return PlayerState::GetBool(KeyOf(GameConst::DAILY_GIFT_REDEEMED)); }

std::string StoreDailyGift::GetTimeLeft() {
    return CGUtil::GetTimerString(double(PlayerState::DayTimeLeft(KeyOf(GameConst::DAILY_GIFT_LOGIN))));
}

bool StoreDailyGift::RedeemItem(const DailyGiftItem& gift) {
    auto item = gift.GetRedeemableItem();
    // Whoever takes it after midnight still gets that of the new day.
    bool isLate = PlayerState::GetInt(KeyOf(lateGift), -1) == gift.giftID;
    if (!item || (!isLate && isGiftRedeemedToday())) return false;
    PlayerChange change;
    // The marks change only after the bonus is added, so a failed attempt can be repeated.
    if (!PlayerState::AddGameBonus(item, GameConst::DAILY_GIFT, false)) return false;
    if (isLate)
        PlayerState::Remove(KeyOf(lateGift));
    else
        PlayerState::SetValue(KeyOf(GameConst::DAILY_GIFT_REDEEMED), true);
    return true;
}
