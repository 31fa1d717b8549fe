/*
 * Shows the race: the standings, the rules, the popup at the start, the banner after a won level
 * and the timer. The menu draws the cached leaderboard at once, fetches a new one and draws again
 * when LeaderboardUpdatedEvent fires. If the ranking has changed, the player's portrait first runs
 * to its new score and the lanes are then sorted again. The banner shows the points and the medal
 * of the last win and closes by itself.
 */
#include "events/race/race_menus.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/text.h"
#include "engine/render/particles.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/tweens.h"
#include "events/pvp_leaderboard_item.h"
#include "events/race/meadow_race_event.h"
#include "events/race/race_lane.h"
#include "ui/base_meter.h"
#include "ui/event_timer.h"
#include "ui/menu_base.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/menu_steps.h"
#include "ui/world_buttons.h"

static const Register<MeadowRaceMenu> menu("RazirevizezEventMenu");
static const Register<MeadowRaceInfo> info("RazirevizezEventInfo");
static const Register<MeadowRacePopup> popup("RazirevizezEventPopup");
static const Register<MeadowRaceBanner> banner("RazirevizezEventBanner");

// The race may have hidden the buttons around the world.
static void PlayNextLevel() {
    auto world = WorldButtons::instance();
    // Around a level, or without the world's buttons, the call does nothing.
    if (!world || EventMenu::IsAroundLevel()) return;
    GameManager->ClearActions();
    GameManager->SetHUDState(HUDState::ALL);
    world->PlayButtonPressed();
}
static void Open(const char* name) {
    GameManager->ActionFSM->PushNext(std::make_shared<ActionMenu>(name, GameStateGroup::NONE));
}

// ---------------------------------------------------------------------- How the race stands

void MeadowRaceMenu::Describe(Fields& fields) {
    FirstWinEventMenu::Describe(fields);
    ENGINE_FIELDS(Lane, OwnLane, Lanes, LastRewardFinished);
    fields("ResumePressed", &MeadowRaceMenu::ResumePressed);
    fields("ShowRules", &MeadowRaceMenu::ShowRules);
}

Ref<BaseEvent> MeadowRaceMenu::Event() const { return MeadowRaceEvent::instance(); }
OzmEvent<>& MeadowRaceMenu::StatusChanged() const { return GlobalEvent->MeadowRaceChanged; }

void MeadowRaceMenu::Fill() {
    _event = MeadowRaceEvent::instance();
    // A race without stages has nothing to show, so the menu closes before anything is registered
    // or fetched.
    if (_event->Milestones().empty()) return Close();
    FirstWinEventMenu::Fill();
    bool isFinished = _event->GetTotalProgress() >= 1;
    CGUtil::SetActive(LastReward, !isFinished);
    CGUtil::SetActive(LastRewardFinished, isFinished);
    // A change of rank that hasn't been shown yet is drawn as it stands. This path fetches
    // nothing, so it brings no new answer that would replace the lanes while the portrait runs.
    if (_event->RankUpdated) return initLeaderboard();
    // The last answer shows until the next one comes.
    _event->CountOwnPoints();
    initLeaderboard();
    // Registered ahead of the fetch, so that even an immediate answer is heard.
    _event->LeaderboardUpdatedEvent.Register(this, &MeadowRaceMenu::initLeaderboard);
    _event->FetchGroup(nullptr);
}
void MeadowRaceMenu::OnDestroyed() {
    // The event is the one kept by Fill, as instance() may give null or another race by now.
    // Without this step the event would go on calling a menu that is gone.
    if (_event) _event->LeaderboardUpdatedEvent.UnRegister(this, &MeadowRaceMenu::initLeaderboard);
    FirstWinEventMenu::OnDestroyed();
}

// The first answer may find the menu open. Their heads are drawn before they show.
static void FadeIn(const Ref<SceneObject>& lanes) {
    constexpr float untilDrawn = 0.25f, coming = 0.2f;
    auto group = lanes ? lanes->Find<engine::CanvasGroup>() : nullptr;
    if (!group || !group->Object().FindAbove<engine::Canvas>()->Root()->Shows()) return;
    // Hidden at once, the lanes wait 0.25 seconds and come in over 0.2, so they stand in full
    // after 0.45 seconds.
    group->Alpha = 0;
    engine::Fade(group, 1, coming).Delay(untilDrawn);
}

void MeadowRaceMenu::initLeaderboard() {
    constexpr float untilTheyRun = 0.6f, running = 1, changing = 0.4f;
    // Must be asked before the list is emptied below: just a menu without lanes fades in, and a
    // later answer replaces them without it.
    if (_runners.empty()) FadeIn(Lanes);
    // The exchange empties the list before the old lanes are destroyed, so AddLane starts afresh
    // and no destroyed lane is left in it.
    for (auto& runner : std::exchange(_runners, {}))
        if (runner) engine::Destroy(&runner->Object());
    auto* own = _event->GetLocalPlayerFromLeaderboard();
    std::int64_t finish = 500;
    // All lanes share one finish, the highest score, old or new, but at least 500. The lanes get
    // no more than 5000: a best score of 1200 gives 1200, and one of 7000 gives 5000, where
    // PlaceOf keeps that runner at the end.
    for (auto& row : _event->CachedLeaderboard) finish = std::max({finish, row.Score, row.NewScore});
    for (auto& row : _event->CachedLeaderboard)
        if (row.Score > 0 || row.NewScore > 0) AddLane(row, int(std::min<std::int64_t>(finish, 5000)));
    Arrange(0);
    // The exchange clears the flag, so the run plays once for each update. If the player isn't on
    // the leaderboard, the flag isn't touched.
    if (!own || !std::exchange(_event->RankUpdated, false)) return;
    _event->SetLeaderboardRank(own->NewRank);
    // The score is copied into the callback, as a new answer may have replaced the row behind the
    // pointer by the time it runs.
    After(untilTheyRun, [this, score = own->NewScore] {
        for (auto& runner : _runners) {
            if (!runner->IsLocal) continue;
            runner->Object().Find<RaceLane>()->RunTo(score);
            // Arrange sorts by this score, so it must be set before the lanes change places.
            runner->Score = score;
        }
    });
    // The portrait sets off at 0.6 seconds and runs for 0.9, so it arrives at 1.5. The lanes move
    // at 1.6, when it stands still.
    After(untilTheyRun + running, [this] { Arrange(changing); });
}

void MeadowRaceMenu::AddLane(const BasicLeaderboardModel& row, int finish) {
    auto object = engine::Instantiate(row.IsLocal() ? OwnLane : Lane, Lanes);
    auto lane = object ? object->Find<RaceLane>() : nullptr;
    auto runner = object ? object->Find<PVPLeaderboardItem>() : nullptr;
    // A row enters the list only with both parts, so later loops can use its RaceLane and its item
    // without asking.
    if (!lane || !runner) return;
    lane->Init(row, finish, row.IsLocal());
    runner->InitWithEvent(row, *_event);
    _runners.push_back(runner);
}

// Sorts the runners, gives them their ranks and stacks their lanes downwards from 0. With 0
// seconds the lanes are placed at once, otherwise they glide there.
void MeadowRaceMenu::Arrange(float seconds) {
    // Among equal scores the player comes first.
    std::ranges::stable_sort(_runners, std::greater(),
                             [](auto& runner) { return std::pair(runner->Score, runner->IsLocal); });
    float top = 0;
    int rank = 0;
    // No score of zero or more equals -1, so the first runner always gets rank 1. Scores of 300,
    // 200, 200 and 100 give ranks 1, 2, 2 and 3.
    std::int64_t last = -1;
    for (auto& runner : _runners) {
        // Equal scores share a place.
        if (std::exchange(last, runner->Score) != runner->Score) rank++;
        runner->Rank = rank;
        runner->SetRank();
        auto rect = runner->Object().Find<engine::UIRect>();
        float height = rect->Size().y;
        // Half a height below the top of the lane: two lanes of height 100 get -50 and -150. The
        // horizontal place stays as it was.
        Vector2 place(rect->Position().x, top - height / 2);
        top -= height;
        if (seconds > 0)
            engine::MoveAnchored(rect, place, seconds).With(Ease::InOutQuad);
        else
            rect->SetPosition(place);
    }
}

void MeadowRaceMenu::Close() {
    auto& machine = GameManager->ActionFSM;
    // Brings back the HUD that Tapped has hidden. Around a level it was never hidden, and with
    // such a step already on the stack no second one is chained.
    if (machine && !IsAroundLevel() && !machine->ContainsStateInStack("ActionSetHUDState")) {
        Chain<ActionSetHUDState>(HUDState::ALL);
        Chain<ActionShowResourcesHUD>(true);
        machine->PushChainLast();
    }
    FirstWinEventMenu::Close();
}
void MeadowRaceMenu::ResumePressed() {
    if (!LeadsToLevel(_event)) return Close();
    PlayNextLevel();
    // The base class closes here, because PlayNextLevel has set the HUD itself and the steps of
    // this class's Close would come on top.
    FirstWinEventMenu::Close();
}
void MeadowRaceMenu::ShowRules() {
    ClearActions();
    Open(GameConst::MEADOW_RACE_INFO);
    // Again the base's Close, so that the HUD stays hidden behind the rules, which lead back to
    // this menu.
    FirstWinEventMenu::Close();
}

// ---------------------------------------------------------------------- The rules

void MeadowRaceInfo::Describe(Fields& fields) {
    ENGINE_FIELDS(Points, MilestoneText);
    fields("ResumePressed", &MeadowRaceInfo::ResumePressed);
}

void MeadowRaceInfo::OnStart() {
    auto event = MeadowRaceEvent::instance();
    if (!event) return;
    auto& points = event->GetConfig().PointsForAttempt;
    // If the number of labels differs from the number of entries, no label is touched and the
    // scene's own texts stay.
    for (std::size_t i = 0; points.size() == Points.size() && i < points.size(); i++)
        CGUtil::SetText(Points[i], points[i]);
    int missing = event->GetWinsToCompleteMilestone() - event->GetWinsTowardsMilestone();
    // The 5 in the text stands for the number: with 2 of 5 wins made, 3 are missing and "5"
    // becomes "3". When nothing is missing, the text is empty.
    auto text = missing < 1 ? "" : CGUtil::ReplaceAll(Localizer::Key("fw_event_info_B"), "5", std::to_string(missing));
    CGUtil::SetText(MilestoneText, text);
}

void MeadowRaceInfo::ResumePressed() {
    EventMenu::ClearActions();
    Open(GameConst::MEADOW_RACE_MENU);
    Object().Find<MenuBase>()->Close();
}

Ref<BaseEvent> MeadowRacePopup::Event() const { return MeadowRaceEvent::instance(); }
OzmEvent<>& MeadowRacePopup::StatusChanged() const { return GlobalEvent->MeadowRaceChanged; }

void MeadowRacePopup::Describe(Fields& fields) {
    EventMenu::Describe(fields);
    fields("ResumePressed", &MeadowRacePopup::ResumePressed);
}

void MeadowRacePopup::ResumePressed() {
    // A gift that waits comes before the next level. It is paid as soon as this page closes.
    auto event = MeadowRaceEvent::instance();
    // Asked once and kept, as the payment after closing could change the answer between the two
    // uses.
    bool isOwed = event && event->CanCollectReward();
    if (!isOwed) ClearActions();
    Close();
    if (!isOwed) PlayNextLevel();
}
void MeadowRacePopup::OnDestroyed() {
    // Without the world's buttons the event isn't looked up and no group is fetched.
    auto event = WorldButtons::instance() ? MeadowRaceEvent::instance() : nullptr;
    if (event) event->FetchGroup(nullptr);
    EventMenu::OnDestroyed();
}

// ---------------------------------------------------------------------- After a level

void MeadowRaceBanner::Describe(Fields& fields) {
    ENGINE_FIELDS(Meter, Points, MedalSprite, HexSymbolImage, MedalShineImage, DotExplosionEffect, HexSymbolColorBronze,
                  HexSymbolColorSilver, HexSymbolColorGold, MeterProgressParent, MilestoneClone, TrackLength,
                  TrackOffset);
}

void MeadowRaceBanner::OnStart() {
    constexpr float shown = 3, untilTheMeterGrows = 1.45f;
    auto event = MeadowRaceEvent::instance();
    if (!event) return Leave();
    After(shown, [this] { Leave(); });
    int wins = event->GetPlayerWins(), all = event->GetWinsToCompleteAllMilestones();
    PlaceStageMarks(MilestoneClone, *event, wins - 1, TrackLength, TrackOffset);
    CountUp(event->GetPoints() - event->GetPointsLast());
    // Growth needs a gold medal and the flag that Leave clears, so a win moves the meter once.
    bool grows = event->LastMedalEarned() == Medal::GOLD && event->GetAnimatePostGameWin();
    if (!grows) CGUtil::SetActive(MeterProgressParent, false);
    if (Meter && all > 0) {
        // The new win is taken off first: with 4 wins of 10 the meter starts at 0.3 and is
        // animated to 0.4. Without growth it is set to 0.4. The check for all above prevents a
        // division by zero.
        Meter->SetFill(float(wins - int(grows)) / float(all), all);
        if (grows) Meter->AnimateFill(float(wins) / float(all), untilTheMeterGrows);
    }
    ShowMedal(event->LastMedalEarned());
}

void MeadowRaceBanner::CountUp(int points) {
    constexpr float perPoint = 0.01f;
    CGUtil::SetText(Points, "0");
    if (points <= 0) return;
    auto show = [this](int value) { CGUtil::SetText(Points, value); };
    // At a hundredth of a second per point, 50 points take 0.5 seconds after a delay of 0.82, and
    // are done at 1.32, before the banner leaves at 3. The closing step sets the exact number,
    // since int() cuts 49.9 down to 49.
    engine::Schedule
        ->Value(this, 0.f, float(points), float(points) * perPoint, [show](float value) { show(int(value)); })
        .Delay(NUMBER_TICK_DELAY)
        .Then(this, [=] { show(points); });
}

void MeadowRaceBanner::ShowMedal(Medal medal) {
    if (MedalSprite) MedalSprite->SetPicture(FirstWinEvent::GetSpriteForMedal(medal));
    if (!HexSymbolImage || !MedalShineImage || !DotExplosionEffect) return;
    // Indexed by the medal's value, so the order must follow that of Medal. A value beyond BRONZE
    // has no entry here, and hasColor keeps it from being used as an index.
    const Color colors[] = {HexSymbolColorGold, HexSymbolColorSilver, HexSymbolColorBronze};
    bool hasColor = medal <= Medal::BRONZE;
    if (hasColor) HexSymbolImage->SetTint(colors[int(medal)]);
    HexSymbolImage->Object().SetActive(hasColor);
    MedalShineImage->Object().SetActive(hasColor);
    // Without a colour the particles start fully transparent.
    DotExplosionEffect->StartColors = {hasColor ? colors[int(medal)] : Color(1, 1, 1, 0)};
}

void MeadowRaceBanner::Leave() {
    // The flag is cleared while the race can still be found; the banner closes even if it can't.
    if (auto event = MeadowRaceEvent::instance()) event->SetAnimatePostGameWin(false);
    Object().Find<MenuBase>()->Close();
}

namespace {

// What is left of the race.
class MeadowRaceTimer : public EventTimer {
    void onTick() override {
        // Once the race is gone, the label keeps its last text.
        if (auto event = MeadowRaceEvent::instance()) setTimerLabel(double(event->TimeLeft()));
    }
};
const Register<MeadowRaceTimer> timer("RazirevizezEventTimer");
}
