#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "events/social_events_manager.h"
#include "services/device_manager.h"
#include "services/service_manager.h"
#include "services/social/clan_service.h"
#include "social/challenges/clan_event_controller.h"
#include "social/friends/clan_leaderboard_element.h"

namespace {

// The ranks on the clan's page: who has brought how much in an event, or else how far the members are.
class ClanLeaderboardController : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(EventPanel, NoEventPanel);
        Rows.Describe(fields);
    }
    void OnEnabled() override {
        GlobalEvent->TeamCollectionEventChanged.Register(this, &ClanLeaderboardController::Reload);
        Show();
    }
    void OnDisabled() override {
        GlobalEvent->TeamCollectionEventChanged.UnRegister(this, &ClanLeaderboardController::Reload);
    }

    Ref<ClanEventController> EventPanel;
    Ref<SceneObject> NoEventPanel;
    RankedRows Rows;

private:
    // What the clan has begins with the first event again, and so do the lists below it. Without a network they stay.
    void Reload(bool) {
        if (DeviceManager::IsDeviceConnectedToNetwork()) Show();
    }
    void Show() {
        if (!EventPanel || !NoEventPanel) return;
        auto events = SocialEventsManager::instance();
        bool hasEvent = events && !events->GetTeamEvents().empty();
        CGUtil::SetActive(EventPanel, hasEvent);
        NoEventPanel->SetActive(!hasEvent);
        if (!hasEvent) return ShowMembers();
        // The clans of the match may stand beside the members.
        for (auto& panel : EventPanel->Object().FindAllBelow<ClanEventController>()) panel->Init();
    }
    void ShowMembers() {
        Rows.Begin();
        std::vector<std::shared_ptr<ClanPlayerModel>> members;
        if (auto clan = ServiceManager::ClanService().MyClan())
            for (auto& [id, member] : clan->ClanPlayers) members.push_back(member);
        std::ranges::stable_sort(members, std::greater(), &ClanPlayerModel::MaxLevel);
        int place = 0;
        for (auto& member : members)
            Rows.Add([member, rank = ++place](ClanLeaderboardElement& row) { row.InitPlayerElement(rank, member); });
        Rows.End();
    }
};
const Register<ClanLeaderboardController> registered("ClanLeaderboardController");
}
