/*
 * Counts books instead of wins, on top of the stages and rewards of ProgressionEvent. A won level
 * is turned into one to three books by its tries, and these go through CountWins into the same
 * stored counter, so GetPlayerWins answers with books here. The stored flag set by SetExplained
 * decides, together with that counter, which menu announces the event.
 */
#include "events/progression/lost_lore_event.h"
#include "app/player/player_state.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "events/social_events_manager.h"

engine::Ref<LostLoreEvent> LostLoreEvent::instance() {
    auto events = SocialEventsManager::instance();
    return events ? events->GetActiveScheduledEvent<LostLoreEvent>() : nullptr;
}

std::string LostLoreEvent::Name() const { return Localizer::Key("lost_lore_title"); }
OzmEvent<>& LostLoreEvent::EventStatusChanged() const { return GlobalEvent->LostLoreEventChanged; }

void LostLoreEvent::Init() {
    if (IsEnabled())
        Begin();
    else
        SwitchOff();
}

void LostLoreEvent::Tapped() { OpenMenu(GameConst::LOST_LORE_EVENT_MENU); }

// Who knows how it goes, and has found books already, sees them on their shelf.
const char* LostLoreEvent::Announcement() const {
    bool hasShelf = GetPlayerWins() && PlayerState::GetBool(EventKey() + EXPLAINED);
    return hasShelf ? GameConst::LOST_LORE_EVENT_MENU : GameConst::LOST_LORE_EVENT_POPUP;
}
void LostLoreEvent::SetExplained() { PlayerState::SetValue(EventKey() + EXPLAINED, true); }

// The first try gives 3 books, the second 2, and from the third on it stays at 1. With no try
// counted, 4 is cut to 3.
int LostLoreEvent::GetNumForAttempts(int attempts) { return std::clamp(4 - attempts, 1, 3); }
int LostLoreEvent::GetNumForCurrentLevel() const { return IsActive() ? GetNumForAttempts(GetAttempts()) : 1; }
std::string LostLoreEvent::GetTextForCurrentLevel() const {
    // The term is numbered by tries, not by books: 3 books lead to the ending 1, and 1 book to the
    // ending 3.
    return Localizer::Key(std::string("lost_lore_goal_reward").append(std::to_string(4 - GetNumForCurrentLevel())));
}

std::optional<PrefailData> LostLoreEvent::GetPrefailData() const {
    if (!IsActive()) return std::nullopt;
    return PrefailData{RedeemableItem::Sprite("adventure_guide_story"), GetNumForCurrentLevel()};
}

void LostLoreEvent::onWinLevel(const std::string&, int) {
    // This check has to come first, as CountWins reads the next stage without testing it for null.
    if (!CanCount()) return;
    _booksEarnedInRound = GetNumForCurrentLevel();
    _animatePostGameWin = true;
    CountWins(_booksEarnedInRound);
}
