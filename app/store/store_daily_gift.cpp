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
    fields("giftID", giftID);
    fields("chanceToSelect", chanceToSelect);
}
void StoreDailyGiftConfig::Describe(engine::Fields& fields) {
    fields("Enabled", Enabled);
    fields("PotentialGifts", PotentialGifts);
}

static std::string KeyOf(const char* what) { return StateKey(GameConst::DAILY_GIFT, what); }

static const std::vector<DailyGiftItem>& Gifts() {
    static const std::vector<DailyGiftItem> none;
    auto& config = GameConfig::instance().StoreDailyGift;
    return config ? config->PotentialGifts : none;
}

void StoreDailyGift::Refresh() {
    auto& config = GameConfig::instance().StoreDailyGift;
    if (!config || !config->Enabled || !isNewDay()) return;
    SelectNewGift();
    PlayerState::SetValue(KeyOf(GameConst::DAILY_GIFT_REDEEMED), false);
}

bool StoreDailyGift::isNewDay() {
    std::string key = KeyOf(GameConst::DAILY_GIFT_LOGIN);
    if (!PlayerState::IsNewDay(key)) return false;
    PlayerState::NoteDay(key);
    return true;
}

void StoreDailyGift::SelectNewGift() {
    auto* previous = GetCurrentGift();
    int previousId = previous ? previous->giftID : -1;
    std::vector<const DailyGiftItem*> candidates;
    float total = 0;
    for (auto& gift : Gifts()) {
        if (gift.giftID == previousId) continue;
        candidates.push_back(&gift);
        total += gift.chanceToSelect;
    }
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
    return found == gifts.end() ? nullptr : &*found;
}

bool StoreDailyGift::isGiftRedeemedToday() { return PlayerState::GetBool(KeyOf(GameConst::DAILY_GIFT_REDEEMED)); }

std::string StoreDailyGift::GetTimeLeft() {
    return CGUtil::GetTimerString(double(PlayerState::DayTimeLeft(KeyOf(GameConst::DAILY_GIFT_LOGIN))));
}

bool StoreDailyGift::RedeemItem(const DailyGiftItem& gift) {
    auto item = gift.GetRedeemableItem();
    if (!item || isGiftRedeemedToday()) return false;
    PlayerChange change;
    if (!PlayerState::AddGameBonus(item, GameConst::DAILY_GIFT, false)) return false;
    PlayerState::SetValue(KeyOf(GameConst::DAILY_GIFT_REDEEMED), true);
    return true;
}
