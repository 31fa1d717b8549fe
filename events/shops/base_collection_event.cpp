/*
 * Holds what events that count pieces on the board have in common. It ties the handlers of the
 * derived event to the global signals of a level, and answers whether finds count now and whether
 * the saved window is over. It also turns a moment and a text into a notice. The derived event
 * does the counting itself.
 */
#include "events/shops/base_collection_event.h"
#include "app/config/game_config.h"
#include "app/config/notification_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "board/model/block_model.h"
#include "core/constants/times.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"

bool BaseCollectionEvent::IsCollecting() const {
    return IsActive() && !CurrentLevel::IsLocation(LevelLocation::ENDOFCONTENT);
}

bool BaseCollectionEvent::IsTimeOver() const {
    // With now at 1,000,000 and a day of 86,400 seconds, a start at 1,086,400 is still accepted,
    // and one at 1,086,401 counts as over.
    return _eventSchedule->IsSavedTimeExpired() ||
           _eventSchedule->GetStartTime() > _eventSchedule->GetNow() + GameConst::DAY_IN_SECONDS;
}

bool BaseCollectionEvent::IsLevelWon() { return GameManager->CurrentLevel && GameManager->CurrentLevel->IsWon; }

void BaseCollectionEvent::registerForEvents() {
    BaseEvent::registerForEvents();
    auto& events = *GlobalEvent;
    events.CollectPiece.Register(this, &BaseCollectionEvent::onCollect);
    events.MovesLeftInLevel.Register(this, &BaseCollectionEvent::onWinLevel);
    events.StartLevel.Register(this, &BaseCollectionEvent::onStartLevel);
    events.LevelLost.Register(this, &BaseCollectionEvent::onLoseLevel);
    events.CollectFeedbackEvent.Register(this, &BaseCollectionEvent::onFeedback);
}
void BaseCollectionEvent::unregisterForEvents() {
    // Mirrors registerForEvents in reverse, with the base last. A signal added there needs its
    // pair here, or it would go on calling an event that has left.
    auto& events = *GlobalEvent;
    events.CollectPiece.UnRegister(this, &BaseCollectionEvent::onCollect);
    events.MovesLeftInLevel.UnRegister(this, &BaseCollectionEvent::onWinLevel);
    events.StartLevel.UnRegister(this, &BaseCollectionEvent::onStartLevel);
    events.LevelLost.UnRegister(this, &BaseCollectionEvent::onLoseLevel);
    events.CollectFeedbackEvent.UnRegister(this, &BaseCollectionEvent::onFeedback);
    BaseEvent::unregisterForEvents();
}

std::vector<NotificationDispatchInfo> BaseCollectionEvent::NoticeAt(std::int64_t moment,
                                                                    const DynamicDelayNotificationData& data,
                                                                    const std::string& imageUrl,
                                                                    const char* link) const {
    auto delay = moment - _eventSchedule->GetNow();
    // The delay is handed on as an int, so what doesn't fit gives no notice, just as a moment that
    // is now or past.
    if (delay < 1 || delay > INT32_MAX) return {};
    return {{int(delay), Localizer::Key(data.TitleMessage), Localizer::Key(data.BodyMessage), imageUrl, link}};
}
std::string BaseCollectionEvent::PictureOf(const DynamicDelayNotificationData& data, const std::string& otherwise) {
    auto& pictures = GameConfig::instance().Notifications;
    // The other picture is used both without a configuration and when that has no entry for the
    // notice.
    auto* picture = pictures ? pictures->Find(data.NotificationId) : nullptr;
    return picture ? picture->ImageUrl : otherwise;
}
