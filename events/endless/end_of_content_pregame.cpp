/*
 * Switches one menu between an introduction, a way into a run and a ranking, and turns a press of
 * Play into a queued change to the board. The Init methods are entry points bound by name; they
 * get the current event through Follow and let ShowContent pick the parts. After that onTick
 * watches the event, closing the screen once the goals are met or swapping to the ranking when the
 * time for new runs is over. Play makes its checks before it spends anything, then sets _hasBegun,
 * which also decides how the ticket's flight ends.
 */
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "board/screens/board_steps.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/tweens.h"
#include "events/end_of_content_event.h"
#include "events/endless/ticket_manager.h"
#include "events/pvp_leaderboard_item.h"
#include "events/race/race_lane.h"
#include "events/race_group.h"
#include "services/analytics.h"
#include "services/device_manager.h"
#include "services/service_manager.h"
#include "social/friends/vertical_leaderboard.h"
#include "ui/camera_manager.h"
#include "ui/menu_base.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/transition_steps.h"
#include "ui/text_fixer.h"

namespace {

// The screen of the path without end: what it is, the way into a run, and how the others are doing. A run costs a
// ticket.
class EndOfContentPregame : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;

    void InitInfo();
    void InitPregame();

    // Replay: a run has ended.
    void InitLeaderboard(bool replay);
    void Play();
    void Close() { Object().Find<MenuBase>()->Close(); }

    enum ContentType { INFO, PREGAME, LEADERBOARD };

    // What shows by the type. Of the last three one is there: the way into a run, or the time until the end.
    Ref<SceneObject> InfoContent, PregameContent, LeaderboardContent;
    // Four bottoms serve three types, since LEADERBOARD chooses between two of them by whether
    // runs may still start. onTick also reads whether EndingBottomContent is active as the sign
    // that the swap to the late ranking has been made.
    Ref<SceneObject> InfoBottomContent, PregameBottomContent, LeaderboardBottomContent, EndingBottomContent;

    Ref<BasicLeaderboard> Leaderboard;
    Ref<engine::Label> TitleText, SpeechBubbleText, BestRun;
    Ref<SceneObject> SpeechBubble;
    Ref<engine::Canvas> MyCanvas;

    // The tickets that there are, the one that is given away, the shade behind that, and what is left.
    Ref<SceneObject> TicketPanel, TicketToUse, TicketBackground;
    Ref<engine::Label> NoTicketsText;

private:
    void ShowContent(ContentType type);
    void Follow(bool fetches);
    void updateLeaderboard();
    void onTick();
    void StartRun(const std::string& board, bool costs);
    // UseTicket and ShowTicket both ask this, so a ticket is taken from the player just when its
    // flight can be shown.
    bool HasTicketParts() const { return TicketPanel && TicketToUse && TicketBackground && NoTicketsText; }
    void UseTicket();
    void outOfTickets();
    void ShowTicket(const std::string& count, const std::string& text, float seen);
    void TakeTicketBack();
    // Null until Follow has found an event; onTick does nothing before that.
    engine::Ref<EndOfContentEvent> _evt;
    // Where the flight starts, as an anchored position under the panel's parent. A refused ticket
    // flies back to it.
    Vector2 _ticketPlace;
    // _hasBegun is set by Play and stays set for the life of the screen. _isTicketShown holds off
    // further presses during the flight, and is cleared in TakeTicketBack if no run has begun.
    bool _hasBegun = false, _isTicketShown = false;
};
const Register<EndOfContentPregame> registered("EndOfContentPregame");

// How long a ticket flies into the middle.
constexpr float ticketSeconds = 0.5f;

// Without a configuration a run is free.
bool CostTickets() {
    auto& config = GameConfig::instance().MatchMarathon;
    return config && config->TicketsEnabled;
}
}

void EndOfContentPregame::Describe(Fields& fields) {
    ENGINE_FIELDS(InfoContent, PregameContent, LeaderboardContent, InfoBottomContent, PregameBottomContent,
                  LeaderboardBottomContent, EndingBottomContent, Leaderboard, TitleText, SpeechBubble, SpeechBubbleText,
                  BestRun, MyCanvas, TicketPanel, TicketToUse, TicketBackground, NoTicketsText);
    fields("InitInfo", &EndOfContentPregame::InitInfo);
    fields("InitPregame", &EndOfContentPregame::InitPregame);
    fields("InitLeaderboard", &EndOfContentPregame::InitLeaderboard);
    fields("Play", &EndOfContentPregame::Play);
}

void EndOfContentPregame::OnCreated() { GlobalEvent->Tick.Register(this, &EndOfContentPregame::onTick); }
void EndOfContentPregame::OnStart() {
    constexpr Vector2 onTallScreens(2, -22);
    if (MyCanvas) {
        MyCanvas->Viewer = CameraManager->GetUICamera();
        MyCanvas->Fit();
    }
    // The panel shows just when runs cost something, by the same test that Play uses.
    CGUtil::SetActive(TicketPanel, CostTickets());
    auto rect = TicketPanel ? TicketPanel->Find<engine::UIRect>() : nullptr;
    if (rect && DeviceManager::IsTallScreenRatio()) rect->SetPosition(onTallScreens);
}
void EndOfContentPregame::OnDestroyed() {
    GlobalEvent->Tick.UnRegister(this, &EndOfContentPregame::onTick);
    // Follow registers this listener after it has found an event, so there is nothing to undo
    // without one.
    if (_evt) _evt->LeaderboardUpdated.UnRegister(this, &EndOfContentPregame::updateLeaderboard);
}

// ---------------------------------------------------------------------- What it shows

void EndOfContentPregame::ShowContent(ContentType type) {
    // All parts go off first, so whatever the screen showed before can't stay beside the new
    // choice.
    for (auto& part : {InfoContent, PregameContent, LeaderboardContent, InfoBottomContent, PregameBottomContent,
                       LeaderboardBottomContent, EndingBottomContent})
        CGUtil::SetActive(part, false);
    // Lateness matters just for the list. The other types keep their own bottoms even if the time
    // runs out while they show; onTick then moves the screen on.
    bool isList = type == LEADERBOARD, isLate = isList && _evt && _evt->IsStartTimeOver();
    CGUtil::SetActive(isList ? LeaderboardContent : PregameContent, true);
    if (isList)
        CGUtil::SetActive(isLate ? EndingBottomContent : LeaderboardBottomContent, true);
    else
        CGUtil::SetActive(type == INFO ? InfoBottomContent : PregameBottomContent, true);
    FixedText(TitleText, Localizer::Key(type == INFO ? "congratulations" : "turtle_tracks_event_name"));
    if (_evt) CGUtil::SetText(BestRun, _evt->BestScore());
}

// The list that is known shows at once.
void EndOfContentPregame::Follow(bool fetches) {
    _evt = EndOfContentEvent::Get();
    if (!_evt) return;
    // Registered before the fetch, because the answer reaches this screen through
    // LeaderboardUpdated.
    _evt->LeaderboardUpdated.Register(this, &EndOfContentPregame::updateLeaderboard);
    // Even a caller that doesn't ask for a fetch gets one when the cache is empty, as there would
    // be nothing to list.
    if (fetches || _evt->CachedLeaderboard.empty()) _evt->FetchGroup();
}

void EndOfContentPregame::InitInfo() {
    Follow(true);
    if (_evt) _evt->SetIntroSeen(true);
    FixedText(SpeechBubbleText, Localizer::Key("turtle_tracks_info_bubble"));
    ShowContent(INFO);
}

void EndOfContentPregame::InitPregame() {
    Follow(true);
    // The way into a run is closed once the start time is over, so the ranking takes its place
    // before any of the pregame texts are set.
    if (_evt && _evt->IsStartTimeOver()) return InitLeaderboard(false);
    FixedText(SpeechBubbleText, Localizer::Key("turtle_tracks_tip"));
    ShowContent(PREGAME);
}

void EndOfContentPregame::InitLeaderboard(bool) {
    Follow(false);
    CGUtil::SetActive(SpeechBubble, false);
    // Must come before updateLeaderboard, which returns early as long as the list isn't active in
    // the tree.
    ShowContent(LEADERBOARD);
    updateLeaderboard();
}

// Builds a row for each member of the cached group. An update that comes while the list is hidden
// is dropped here without loss: the data stays in the event's cache, and InitLeaderboard draws
// from it later.
void EndOfContentPregame::updateLeaderboard() {
    constexpr std::int64_t shortest = 20, dots = 20;
    if (!_evt || !Leaderboard || !Leaderboard->LeaderboardItem || !Leaderboard->Object().ActiveInTree()) return;
    auto& group = _evt->CachedLeaderboard;
    std::int64_t finish = shortest;
    // The finish is the highest score in the group, old or new, but at least 20, so that low
    // scores don't fill a whole lane.
    for (auto& row : group) finish = std::max({finish, row.Score, row.NewScore});
    auto view = Leaderboard->Object().FindBelow<engine::ScrollView>();
    BasicLeaderboard::Rows rows;
    for (auto& model : group) {
        auto row = engine::Copy(&Leaderboard->LeaderboardItem->Object(), view ? &view->Content->Object() : nullptr);
        row->SetActive(true);
        auto item = row->Find<PVPLeaderboardItem>();
        item->InitWithEvent(model, *_evt);
        rows.push_back(item);
        auto lane = row->Find<RaceLane>();
        // A row without a lane still belongs to the list; it has been pushed already.
        if (!lane) continue;
        // About twenty dots for the whole lane: a finish of 20 gives 1 point a dot, one of 150
        // gives 150 / 20 = 7 in whole numbers.
        lane->PointsPerDot = int(std::max<std::int64_t>(1, finish / dots));
        // Scores are 64 bits wide and the lane takes an int, so a larger finish is cut to INT_MAX
        // instead of wrapping round.
        lane->Init(model, int(std::min<std::int64_t>(finish, INT_MAX)), model.IsLocal());
        if (model.IsNewScore()) lane->RunTo(model.NewScore);
    }
    // Just this kind of list can animate a rise. It is told before Init hands it the rows.
    if (auto* rising = dynamic_cast<VerticalLeaderboard*>(Leaderboard.Get()))
        rising->SetAnimateNewRank(std::ranges::any_of(group, &BasicLeaderboardModel::IsNewScore));
    Leaderboard->Init(std::move(rows));
}

void EndOfContentPregame::onTick() {
    if (!_evt) return;
    // Comes first, so a finished event closes the screen instead of swapping it to the ranking.
    if (_evt->GoalsMet()) return Close();
    // True until the swap is made: InitLeaderboard activates EndingBottomContent, and from the
    // next tick on this is false. So the list isn't rebuilt on each tick.
    bool isLate = EndingBottomContent && !EndingBottomContent->Active() && _evt->IsStartTimeOver();
    // A run that has begun is let through, even if the time runs out while its ticket is still
    // flying.
    if (!isLate || _hasBegun) return;
    // The list has shown how the player has risen.
    CountOwnScore(_evt->CachedLeaderboard, _evt->BestScore());
    InitLeaderboard(false);
}

// ---------------------------------------------------------------------- Into a run

void EndOfContentPregame::Play() {
    // Ignores a second press, both after a start and while a refused ticket is on its way back.
    if (_hasBegun || _isTicketShown) return;
    auto event = EndOfContentEvent::Get();
    if (!event) return Close();
    // Time may have run out since the last tick. onTick then makes the swap to the ranking, and no
    // ticket is touched.
    if (event->IsStartTimeOver()) return onTick();
    bool costs = CostTickets();
    if (costs && TicketManager::GetTickets() < 1) return outOfTickets();
    auto board = event->GetLevelName();
    // The board is looked up before UseTicket, so a missing one costs the player nothing.
    if (board.empty()) return Close();
    // The callbacks of the flight read this to tell a spent ticket from a refused one.
    _hasBegun = true;
    if (costs) UseTicket();
    StartRun(board, costs);
    // With a ticket the screen has to stay open for its flight, so closing is left to
    // TakeTicketBack and the chain in StartRun.
    if (!costs) Close();
}

void EndOfContentPregame::StartRun(const std::string& board, bool costs) {
    ServiceManager::Analytics().MatchMarathonRoundStart();
    // Nothing of what was to come in the world happens over the board.
    GameManager->ClearActions();
    // Set before the chain is pushed, since the board state at its end needs a level to play.
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>(board, 0, LevelLocation::ENDOFCONTENT);
    auto& world = GameManager->WorldFSM;
    if (costs) {
        // The leaves would cover the ticket on its way. Until they come nobody gets into the world again.
        Object().Find<engine::CanvasGroup>()->Interactable = false;
        // As long as the ticket's way into the middle, so the leaves start when it arrives.
        world->Chain(std::make_shared<ActionDelay>(ticketSeconds));
    }
    // The order of the chain is the order on screen: the leaves come in, the menu is popped behind
    // them, and the board follows.
    world->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
    world->Chain(std::make_shared<ActionPopMenu>(&Object(), 0));
    world->Chain(std::make_shared<StateBoard>());
    world->PushChain();
}

void EndOfContentPregame::UseTicket() {
    constexpr float seen = 0.5f;
    // What isn't seen to go stays.
    if (!HasTicketParts()) return;
    // Play has made sure of at least one ticket, so this can't fall below 0. With 3 tickets the
    // flying one reads -1 and the text speaks of 2.
    int left = TicketManager::GetTickets() - 1;
    TicketManager::SetTickets(left);
    ShowTicket("-1", Localizer::Key("tickets_remaining", {std::to_string(left)}), seen);
}

// _hasBegun is still false here, which makes ShowTicket send the ticket back. The text stays
// longer than after a paid start, 1.25 seconds against 0.5, as it has to be read.
void EndOfContentPregame::outOfTickets() {
    constexpr float seen = 1.25f;
    ShowTicket("0", Localizer::Key("tickets_none"), seen);
}

// It flies out of the panel into the middle, and goes, or back when there was none.
void EndOfContentPregame::ShowTicket(const std::string& count, const std::string& text, float seen) {
    constexpr float seconds = ticketSeconds, grown = 2;
    constexpr Vector2 aside(10, -10);
    if (!HasTicketParts()) return;
    _isTicketShown = true;
    auto ticket = TicketToUse->Find<engine::UIRect>();
    // The ticket is put on the panel and then moved out to the panel's parent. Its anchored
    // position is read after that, because it is relative to the parent.
    TicketToUse->SetPosition(TicketPanel->Position());
    TicketToUse->SetParent(TicketPanel->Parent());
    TicketToUse->SetActive(true);
    TicketBackground->SetActive(true);
    _ticketPlace = ticket->Position() + aside;
    if (auto label = TicketToUse->FindBelow<engine::Label>()) label->SetText(count);
    ticket->SetPosition(_ticketPlace);
    engine::Scale(TicketToUse, grown, seconds);
    // An anchored position of zero is the middle. Flight, rest and leaving add up to 0.5 + 0.5 +
    // 0.5 = 1.5 seconds for a spent ticket, and 0.5 + 1.25 + 0.5 = 2.25 for a refused one.
    engine::MoveAnchored(ticket, {}, seconds).With(Ease::InCubic).Then(this, [=, this] {
        bool isUsed = _hasBegun;
        // A spent ticket shrinks to nothing where it is; a refused one goes back to its normal
        // size during the return flight.
        engine::Scale(TicketToUse, isUsed ? 0 : 1, seconds).Delay(seen).With(Ease::InBack);
        if (!isUsed) {
            engine::MoveAnchored(ticket, _ticketPlace, seconds).Delay(seen).With(Ease::InCubic);
            engine::Fade(TicketBackground->Find<engine::CanvasGroup>(), 0, seconds).Delay(seen);
        }
        // Timed to the end of the second movement, which starts after the rest and takes as long
        // as the first.
        After(seen + seconds, [this] { TakeTicketBack(); });
    });
    auto words = NoTicketsText;
    words->SetText(text);
    auto object = Ref<SceneObject>(words->Object());
    object->SetActive(true);
    object->SetLocalScale(0);
    // Runs beside the ticket with the same times, so words and ticket arrive and leave together.
    engine::Scale(object, 1, seconds).With(Ease::OutSine).Then(object, [=] {
        engine::Scale(object, 0, seconds).Delay(seen).With(Ease::InBack);
    });
}

void EndOfContentPregame::TakeTicketBack() {
    // After a start there is nothing to restore, as the screen goes away.
    if (_hasBegun) return Close();
    constexpr Vector2 place(-33.5f, 0);
    _isTicketShown = false;
    CGUtil::SetActive(TicketToUse, false);
    CGUtil::SetActive(TicketBackground, false);
    CGUtil::SetActive(NoTicketsText, false);
    // The parent comes before the position, which is relative to it. After this the ticket is
    // ready for the next press.
    TicketToUse->SetParent(TicketPanel);
    TicketToUse->Find<engine::UIRect>()->SetPosition(place);
}
