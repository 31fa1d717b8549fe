/*
 * Rates a level by how many attempts it took, and counts a win for the event only when it came at
 * the first one. The medal for an attempt count leads to one word, from which both its picture and
 * its text are found. The same medals decide what the player is warned of losing before giving up
 * a level.
 */
#include "events/progression/first_win_event.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "events/social_events_manager.h"

// Null without a manager, so callers have to check.
engine::Ref<FirstWinEvent> FirstWinEvent::instance() {
    auto events = SocialEventsManager::instance();
    return events ? events->GetActiveScheduledEvent<FirstWinEvent>() : nullptr;
}

std::string FirstWinEvent::Name() const { return Localizer::Key("first_win_event"); }
OzmEvent<>& FirstWinEvent::EventStatusChanged() const { return GlobalEvent->FirstWinEventChanged; }

const char* FirstWinEvent::Announcement() const { return GameConst::FIRST_WIN_EVENT_MENU; }

void FirstWinEvent::onWinLevel(const std::string&, int) {
    // An earlier medal may never have been shown.
    _animatePostGameWin = CanCount() && GetAttempts() == 1;
    if (_animatePostGameWin) CountWins(1);
}

// ---------------------------------------------------------------------- Medals

Medal FirstWinEvent::GetMedalForAttempts(int attempts) {
    using enum Medal;
    // A count of 0, before the first attempt, is still worth gold.
    if (attempts < 2) return GOLD;
    if (attempts == 2) return SILVER;
    return attempts == 3 ? BRONZE : GENERIC;
}

// The same word ends the names of its picture and of its text.
static std::string NameOfMedal(Medal medal) {
    static constexpr const char* names[] = {"gold", "silver", "bronze", "normal"};
    // The value of the medal is the index, so the names must keep the order of the enum. NONE has
    // no name and is caught first.
    return medal == Medal::NONE ? "" : names[int(medal)];
}
std::shared_ptr<engine::Picture> FirstWinEvent::GetSpriteForMedal(Medal medal) {
    auto name = NameOfMedal(medal);
    // An empty name must not reach the lookup, as the prefix alone names no medal.
    return name.empty() ? nullptr : RedeemableItem::Sprite("icn_medals_" + name);
}
std::string FirstWinEvent::GetTextForMedal(Medal medal) {
    auto name = NameOfMedal(medal);
    return name.empty() ? "" : Localizer::Key("fw_banner_" + name);
}

std::optional<PrefailData> FirstWinEvent::GetPrefailData() const {
    // Once gold is out of reach, a failure costs nothing here, and there is nothing to warn of.
    if (!IsActive() || GetMedalForLevel() != Medal::GOLD) return std::nullopt;
    return PrefailData{GetSpriteForMedal(Medal::GOLD), 1};
}

// ---------------------------------------------------------------------- Notices

void FirstWinEvent::registerForNotifications() {
    AnswerFor(NotificationCategory::FirstWinEvent_Start);
    AnswerFor(NotificationCategory::FirstWinEvent_End);
}

std::vector<NotificationDispatchInfo> FirstWinEvent::SetupNotifications(const DynamicDelayNotificationData& data) {
    return MakeNotice(data, NotificationCategory::FirstWinEvent_Start, NotificationCategory::FirstWinEvent_End, {});
}
