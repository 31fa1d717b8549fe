/*
 * Shows the meadow race either as a meter towards the next gift or as the player's rank, and has
 * the runners' portraits prepared. The badge keeps the race in _race and listens to its rank and
 * leaderboard; handleEventChanged moves these registrations when the race changes. After a win
 * setProgress shows the earlier count, and AnimateMeter later adds the one win.
 */
#include "events/badges/race_badge.h"
#include "animals/animal_icon.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "events/placement_reward.h"
#include "ui/base_meter.h"

static const Register<MeadowRaceBadge> registered("RazirevizezEventBadge");

void MeadowRaceBadge::Describe(Fields& fields) {
    BaseEventBadge::Describe(fields);
    ENGINE_FIELDS(RankParent, RankText, Runners);
}

Ref<BaseEvent> MeadowRaceBadge::FindEvent() const { return MeadowRaceEvent::instance(); }
OzmEvent<>& MeadowRaceBadge::StatusChanged() const { return GlobalEvent->MeadowRaceChanged; }

void MeadowRaceBadge::registerForEvents() {
    BaseEventBadge::registerForEvents();
    // A return to the world gives portraits that were held back during a level another chance.
    GlobalEvent->GameStateChanged.Register(this, &MeadowRaceBadge::TakePortraits);
}
void MeadowRaceBadge::handleEventChanged() {
    // Has to come before _race is replaced: the handlers must leave the old race, and the same
    // race must not get them twice.
    LeaveRace();
    _race = MeadowRaceEvent::instance();
    if (_race) {
        _race->RankUpdatedEvent.Register(this, &MeadowRaceBadge::setRankedText);
        _race->LeaderboardUpdatedEvent.Register(this, &MeadowRaceBadge::TakePortraits);
        TakePortraits();
    }
    BaseEventBadge::handleEventChanged();
}
void MeadowRaceBadge::unregisterForEvents() {
    BaseEventBadge::unregisterForEvents();
    GlobalEvent->GameStateChanged.UnRegister(this, &MeadowRaceBadge::TakePortraits);
    LeaveRace();
}
void MeadowRaceBadge::LeaveRace() {
    if (!_race) return;
    _race->RankUpdatedEvent.UnRegister(this, &MeadowRaceBadge::setRankedText);
    _race->LeaderboardUpdatedEvent.UnRegister(this, &MeadowRaceBadge::TakePortraits);
}

void MeadowRaceBadge::TakePortraits() {
    // The answer to a won level comes amid its feast, which would stutter.
    if (!_race || GameManager->State() != GameState::WORLD) return;
    auto& group = _race->CachedLeaderboard;
    // Stops at the shorter list, so neither extra players nor extra runners are reached. A player
    // without data leaves that runner as it is.
    for (std::size_t i = 0; i < std::min(group.size(), Runners.size()); i++) {
        auto& data = group[i].Player.MyPlayerData;
        // The local player's portrait comes from the present favorite animal, not from the
        // leaderboard's data.
        if (group[i].IsLocal())
            Runners[i]->Init(PlayerState::GetFavoriteAnimal(), false, false);
        else if (data)
            Runners[i]->Init(*data, false, false);
    }
}

void MeadowRaceBadge::setProgress() {
    if (!_race || !Meter || !RankParent || !RankText) return;
    // While a win waits to be replayed the earlier numbers count. With 2 of 5 before the win the
    // meter stands at 0.4, and AnimateMeter takes it to 0.6.
    bool hasWon = _race->GetAnimatePostGameWin() && _race->GetLastMilestoneWins() > 0;
    int needed = hasWon ? _race->GetLastMilestoneWins() : _race->GetWinsToCompleteMilestone();
    // Without AnimateBar, or without a milestone to reach, the rank takes the meter's place.
    bool showsMeter = AnimateBar && needed > 0;
    Meter->Object().SetActive(showsMeter);
    RankParent->SetActive(!showsMeter);
    if (!showsMeter) return setRankedText();
    int counted = hasWon ? _race->GetLastWinsTowardsMilestone() : _race->GetWinsTowardsMilestone();
    Meter->SetFill(float(counted) / float(needed), needed);
}

// A place that was gained and not celebrated yet counts, too.
void MeadowRaceBadge::setRankedText() {
    int rank = _race && _race->GetPoints() ? _race->GetLeaderboardRank() : 0;
    // A player without points has rank 0 and isn't looked up. Only a negative rank, which needs a
    // race, falls back on NewRank of the player's own entry.
    auto* own = rank < 0 ? _race->GetLocalPlayerFromLeaderboard() : nullptr;
    if (own) rank = own->NewRank;
    CGUtil::SetText(RankText, PlacementReward::IntRankToString(rank));
}

void MeadowRaceBadge::AnimateMeter() {
    int needed = _race ? _race->GetLastMilestoneWins() : 0;
    // With no race needed is 0, so _race is no longer null where it is used from here on.
    if (!Meter || !AnimateBar || needed <= 0 || !_race->GetAnimatePostGameWin()) return;
    int before = _race->GetLastWinsTowardsMilestone();
    Meter->SetFill(float(before) / float(needed), needed);
    Meter->AnimateFill(float(before + 1) / float(needed));
}

void MeadowRaceBadge::OnDestroyed() {
    // Done while _race is still at hand, and only by the badge that replays wins, so that the same
    // win isn't shown again.
    if (AnimateBar && _race) _race->SetAnimatePostGameWin(false);
    BaseEventBadge::OnDestroyed();
}
