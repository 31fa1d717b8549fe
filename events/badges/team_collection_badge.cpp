/*
 * Shows the first active team event on a badge, with the rank of the player's clan and a prize
 * picture. setVisible picks the event and asks for its leaderboard, and the rank is filled in when
 * the answer comes. A change of the event's status is heard from registerForEvents until
 * OnDestroyed.
 */
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "events/badges/event_badge_controller.h"
#include "events/team_collection_event.h"
#include "services/service_manager.h"
#include "services/social/challenge_service.h"
#include "services/social/clan_service.h"

namespace {

// The player's clan collects: its rank, and what the best clan gets.
class TeamCollectionEventBadgeController : public EventBadgeController {
public:
    void Describe(Fields& fields) override {
        EventBadgeController::Describe(fields);
        ENGINE_FIELDS(RankLabel, PrizeImage);
    }
    void OnDestroyed() override {
        GlobalEvent->TeamCollectionEventChanged.UnRegister(this,
                                                           &TeamCollectionEventBadgeController::onEventStatusChanged);
        EventBadgeController::OnDestroyed();
    }
    Ref<engine::Label> RankLabel;
    Ref<engine::Image> PrizeImage;

protected:
    void registerForEvents() override {
        GlobalEvent->TeamCollectionEventChanged.Register(this,
                                                         &TeamCollectionEventBadgeController::onEventStatusChanged);
        EventBadgeController::registerForEvents();
    }

    // One that is over may still wait for its reward.
    void setVisible() override {
        auto events = ServiceManager::ChallengeService().CurrentTeamEvents();
        auto running = std::ranges::find_if(events, &ISocialEvent::IsActive);
        // Null when no team event is active, which also clears an event chosen earlier.
        _evt = running == events.end() ? nullptr : *running;
        // An active team event of another kind stays in _evt, but the cast gives null and neither
        // the rank nor the picture is touched.
        if (auto event = dynamic_cast<TeamCollectionEvent*>(_evt.get())) ShowMatch(*event);
        EventBadgeController::setVisible();
    }

private:
    void ShowMatch(const TeamCollectionEvent& event) {
        // Emptied before the request, so that no old rank stands there meanwhile. It stays empty
        // if the request fails, the player has no clan, or the clan isn't on the board.
        CGUtil::SetText(RankLabel, "");
        if (auto picture = PrizeImage ? event.GetIcon() : nullptr) PrizeImage->SetPicture(picture);
        auto show = [this](bool success, const IChallengeService::Leaderboard& clans) {
            if (success) updateRank(clans);
        };
        // The lambda uses this and may be called later, so it is handed over through SafeAction
        // together with the badge.
        ServiceManager::ChallengeService().GetMatchLeaderboard(event.EventId(), CGUtil::SafeAction(this, show));
    }
    void updateRank(const IChallengeService::Leaderboard& clans) {
        auto own = ServiceManager::ClanService().MyClan();
        auto clan = own ? std::ranges::find(clans, own->UniqueID, &ChallengeLeaderboardData::Id) : clans.end();
        // The rank comes from the entry itself, not from its position in the list.
        if (clan != clans.end()) CGUtil::SetText(RankLabel, std::to_string(clan->Rank));
    }
};
const Register<TeamCollectionEventBadgeController> registered("TeamCollectionEventBadgeController");
}
