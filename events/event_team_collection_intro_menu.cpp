/*
 * Introduces a team event with its goal, its prizes by rank and the leading clans. Init keeps the
 * event and the goal's picture, fills the prizes, then requests the standings, which
 * loadedLeaderboard puts into the rows when they arrive. Meanwhile the tick counts down to the
 * start, and after that to the end. While the menu is open the game is in the WARNING state, and
 * the earlier state returns when the menu is destroyed.
 */
#include "events/event_team_collection_intro_menu.h"
#include "app/game/game_manager.h"
#include "board/view/block_pictures.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "events/placement_reward.h"
#include "events/placement_view.h"
#include "services/service_manager.h"
#include "services/social/clan_service.h"
#include "social/friends/clan_leaderboard_element.h"
#include "ui/event_timer.h"
#include "ui/menu_base.h"

static const Register<EventTeamCollectionIntroMenu> registered("EventTeamCollectionIntroMenu");

void EventTeamCollectionIntroMenu::Describe(Fields& fields) {
    ENGINE_FIELDS(TimerLabel, Clock, Upcoming, GoalImage, Placements, ClanLeaderboard, MyStanding);
    fields("DismissPanel", &EventTeamCollectionIntroMenu::DismissPanel);
}

void EventTeamCollectionIntroMenu::OnStart() {
    // Must be read before the state changes, or OnDestroyed would restore WARNING itself.
    _stateBefore = GameManager->State();
    GameManager->SetState(GameState::WARNING);
    GlobalEvent->Tick.Register(this, &EventTeamCollectionIntroMenu::onTick);
    onTick();
}
void EventTeamCollectionIntroMenu::OnDestroyed() {
    GlobalEvent->Tick.UnRegister(this, &EventTeamCollectionIntroMenu::onTick);
    // Otherwise something else has begun meanwhile.
    if (!_stateBefore || GameManager->State() != GameState::WARNING) return;
    // The state goes back first, so that listeners to MenuStateExited already find the earlier
    // one.
    GameManager->SetState(*_stateBefore);
    GlobalEvent->MenuStateExited.Invoke();
}

void EventTeamCollectionIntroMenu::onTick() {
    // Ticks may come before Init has set the event.
    if (!_event) return;
    auto toStart = _event->TimeToStart();
    ShowTimeLeft(TimerLabel, Clock, toStart > 0 ? toStart : _event->TimeLeft());
    CGUtil::SetActive(Upcoming, toStart > 0);
}

void EventTeamCollectionIntroMenu::Init(const std::shared_ptr<ISocialEvent>& event, const std::string& goal,
                                        const ITeamCollectionIntro::Placements& placements) {
    _event = event;
    if (GoalImage) {
        // Loaded before the standings are requested, because the rows show it beside their scores.
        _goalSprite = LevelEditorUtil::GetSpriteForBlockType(goal);
        if (_goalSprite) GoalImage->SetPicture(_goalSprite);
    }
    for (auto& view : Placements) {
        if (!view) continue;
        // A rank without a prize hides its view, so no placeholder content remains.
        auto placement = placements.find(view->Rank);
        if (placement != placements.end() && placement->second)
            view->InitFromPlacement(*placement->second);
        else
            CGUtil::SetActive(view, false);
    }
    if (!event) return;
    ServiceManager::ChallengeService().GetClansWithMatchLeaderboard(
        event->EventId(),
        CGUtil::SafeAction(this, [this](const IChallengeService::Standings& clans) { loadedLeaderboard(clans); }));
}

void EventTeamCollectionIntroMenu::loadedLeaderboard(const IChallengeService::Standings& clans) {
    constexpr int best = 3;
    auto own = ServiceManager::ClanService().MyClan();
    // Empty without a clan. The check below then keeps a clan with an empty ID from counting as
    // the player's.
    std::string mine = own ? own->UniqueID : "";
    bool isFound = false;
    for (int i = 0; i < int(clans.size()); i++) {
        auto& standing = clans[std::size_t(i)];
        auto& clan = standing.ClanData;
        // A standing without clan data leaves its row untouched, and the ranks after it don't move
        // up, as they come from the index.
        if (!clan) continue;
        bool isMine = !mine.empty() && clan->UniqueID == mine;
        auto show = [&](const Ref<ClanLeaderboardElement>& row) {
            if (!row) return;
            row->InitIntroClanElement(clan->ClanName, clan->Badge, Localizer::Number(standing.Score), _goalSprite,
                                      PlacementReward::IntRankToString(i + 1));
            CGUtil::SetActive(row->OwnMark, isMine);
        };
        if (i < int(ClanLeaderboard.size())) show(ClanLeaderboard[std::size_t(i)]);
        // Must precede the next line: a clan of the player's among the first three is then marked
        // as found, and isn't repeated in MyStanding.
        isFound |= isMine && i < best;
        // MyStanding first takes the fourth clan, at index 3. If the player's clan is seventh,
        // index 6 overwrites it, with rank 7 and the mark. If it is second, the fourth clan stays
        // there, without the mark.
        if (i == best || (isMine && !isFound)) show(MyStanding);
    }
}

void EventTeamCollectionIntroMenu::DismissPanel() {
    // Stops the countdown already while the menu closes. OnDestroyed unregisters again, for menus
    // that close in another way.
    GlobalEvent->Tick.UnRegister(this, &EventTeamCollectionIntroMenu::onTick);
    Object().Find<MenuBase>()->Close();
}
