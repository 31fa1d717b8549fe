/*
 * Turns two kinds of reward into effects on the level in play: extra moves, or a full booster
 * meter. The function registered at the end makes the items from their type names. HasGiver tells
 * whether there is something to act on, and Redeem tests that again and answers false if there
 * isn't.
 */
#include "board/screens/level_items.h"
#include "app/player/player_state.h"
#include "board/level/board_util.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/in_game_root.h"
#include "board/screens/in_game_view.h"
#include "core/constants/state_keys.h"
#include "core/text/localizer.h"
#include "engine/base/text.h"
#include "engine/render/picture.h"
#include "engine/scene/resources.h"

static Ref<InGameView> LevelInPlay() {
    auto root = InGameRoot::instance();
    return root ? root->GetInGameView() : nullptr;
}

bool MovesItem::HasGiver() const { return LevelInPlay() && BoardUtil::BoardModel(); }
bool MovesItem::Redeem(bool) {
    // In a race, 3 moves stun a rival that is still on its way for 3. With 5 moves, or once the
    // rival has reached its exit, the player gets the moves through AddMoreMoves instead.
    constexpr int mostForTheRival = 4;
    if (!HasGiver()) return false;
    auto& walkers = BoardUtil::BoardModel()->Walkers;
    bool isRace = walkers.MyCompanionMode == BoardModel::CompanionMode::RACE;
    // One that has reached its flag must be taken back from there.
    if (isRace && Amount() <= mostForTheRival && !walkers.RivalExitReached)
        walkers.StunRivalFor(Amount());
    else
        LevelInPlay()->AddMoreMoves(Amount());
    return true;
}

bool RoarburstInstantFillItem::HasGiver() const { return AnimalBoosterMeter::instance(); }
bool RoarburstInstantFillItem::Redeem(bool) {
    auto* meter = AnimalBoosterMeter::instance();
    if (!meter) return false;
    // A meter that is already full is left alone, but the item still counts as used.
    if (!meter->IsFull()) meter->FillMeterToFull();
    PlayerState::IncrementInt(GameConst::PLAYER_LIFETIME_ROARBURST_FILL_USED, 1);
    return true;
}
std::string RoarburstInstantFillItem::GetLocalization() const { return Localizer::Key("powerup_roarburstmeter_name"); }
std::shared_ptr<engine::Picture> RoarburstInstantFillItem::GetRewardSprite() const {
    return engine::Resources->Load<engine::Picture>("Pictures/Rewards/Icon_Meter");
}

// Type names match whatever their case, and other names give null. The amount matters for moves
// only, as a meter is filled once.
static const RewardKind kinds(RewardKind::Name,
                              [](std::string_view type, int amount) -> std::shared_ptr<RedeemableItem> {
                                  if (engine::EqualsIgnoringCase(type, "moves"))
                                      return std::make_shared<MovesItem>(amount);
                                  if (engine::EqualsIgnoringCase(type, "RoarburstInstantFill"))
                                      return std::make_shared<RoarburstInstantFillItem>(1);
                                  return nullptr;
                              });
