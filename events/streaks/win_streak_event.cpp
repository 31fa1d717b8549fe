/*
 * Keeps the row of wins and tells the board which bonuses it brings. When a level begins, the
 * present row is remembered and then cut to what a loss would leave; a win builds the new row on
 * the remembered one, while a loss only raises a flag, since the cut is already made. The board
 * reaches the bonuses through _gifts, which is put into Place() at that start and taken out on
 * unregistering.
 */
#include "events/streaks/win_streak_event.h"
#include "app/game/game_manager.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "events/social_events_manager.h"

engine::Ref<WinStreakEvent> WinStreakEvent::instance() {
    auto events = SocialEventsManager::instance();
    return events ? events->GetActiveScheduledEvent<WinStreakEvent>() : nullptr;
}

std::string WinStreakEvent::Name() const { return Localizer::Key("win_streak"); }
OzmEvent<>& WinStreakEvent::EventStatusChanged() const { return GlobalEvent->WinStreakEventChanged; }

void WinStreakEvent::Init() {
    if (IsEnabled())
        Begin();
    else
        SwitchOff();
}
void WinStreakEvent::registerForEvents() {
    ProgressionEvent::registerForEvents();
    GlobalEvent->LevelLost.Register(this, &WinStreakEvent::onLoseLevel);
}
void WinStreakEvent::unregisterForEvents() {
    ProgressionEvent::unregisterForEvents();
    GlobalEvent->LevelLost.UnRegister(this, &WinStreakEvent::onLoseLevel);
    // _gifts is part of this object, so Place() must not go on pointing to it. If another event's
    // gifts stand there by now, they stay.
    if (Place() == &_gifts) Place() = nullptr;
}

const char* WinStreakEvent::Announcement() const { return GameConst::WIN_STREAK_EVENT_MENU; }

// Nobody hears of yesterday's row any more.
void WinStreakEvent::loadNewData() {
    newMilestoneReached = newStepReached = streakLost = false;
    ProgressionEvent::loadNewData();
}

// ---------------------------------------------------------------------- The row

void WinStreakEvent::setMilestoneForWins() {
    ProgressionEvent::setMilestoneForWins();
    if (!_milestone && !Milestones().empty()) _milestone = &Milestones().back();
}

void WinStreakEvent::onStartLevel(LevelLocation location) {
    ProgressionEvent::onStartLevel(location);
    if (!IsInCharge()) return;
    Place() = IsActive() ? &_gifts : nullptr;
    // Must be kept before the row is cut below. With 4 wins and nothing left after a loss, the row
    // falls to 0 here; a win makes it max(4, 0) + 1 = 5.
    _playerWinsBeforeLevel = GetPlayerWins();
    newStepReached = false;
    // A run on the endless path can't be won, and costs nothing.
    if (location != LevelLocation::ENDOFCONTENT) SetPlayerWins(WinsAfterLoss());
}

void WinStreakEvent::onWinLevel(const std::string&, int) {
    if (!CanCount()) return;
    // With three stages, a row of 2 before the level is still animated, a row of 3 no longer.
    if (_playerWinsBeforeLevel < int(Milestones().size())) _animatePostGameWin = true;
    // Another device may have made the row longer meanwhile.
    int wins = std::max(_playerWinsBeforeLevel, GetPlayerWins()) + 1;
    SetPlayerWins(wins);
    newStepReached = true;
    // An earlier true stays until a menu clears it or new data is loaded, while newStepReached is
    // reset at each start of a level.
    newMilestoneReached |= GetMilestoneForWins(wins) != nullptr;
    setMilestoneForWins();
}

void WinStreakEvent::onLoseLevel() {
    if (!IsInCharge()) return;
    // Who tries again at once hasn't been told of the first loss.
    streakLost |= _playerWinsBeforeLevel > 0;
    setMilestoneForWins();
}

// ---------------------------------------------------------------------- What it brings

WinStreakEvent::Bonuses WinStreakEvent::GetBonusesForMilestones(int completedMilestones) const {
    // With three stages, 5 completed give index 2, the last one; 0 gives -1 and so no bonuses.
    int last = std::min(completedMilestones, int(Milestones().size())) - 1;
    return last >= 0 ? RedeemableItem::Create(Milestones()[last].Rewards) : Bonuses();
}
WinStreakEvent::Bonuses WinStreakEvent::GetBonusesForWins(int playerWins) const {
    return GetBonusesForMilestones(GetMilestonesCompletedForWins(playerWins));
}
WinStreakEvent::Bonuses WinStreakEvent::GetInLevelBonuses() const {
    // GetPlayerWins() would be wrong during a level, as it holds the cut row.
    return IsActive() ? GetBonusesForWins(_playerWinsBeforeLevel) : Bonuses();
}

std::shared_ptr<engine::Picture> WinStreakEvent::GetSpriteForWins(int wins) {
    // A row of 5 shows picture 3, a row of 0 none.
    return wins > 0 ? RedeemableItem::Sprite("skeets_trophy-" + std::to_string(std::min(wins, 3))) : nullptr;
}
std::optional<PrefailData> WinStreakEvent::GetPrefailData() const {
    if (!IsActive() || _playerWinsBeforeLevel <= 0) return std::nullopt;
    return PrefailData{GetSpriteForWins(_playerWinsBeforeLevel), 1};
}
