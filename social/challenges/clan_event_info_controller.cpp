/*
 * Shows a short summary of one team event at a time, with the clan's place and amount. RefreshData
 * takes the list of events whenever the component is enabled or the events change, and the timer
 * then leads from one to the next. Show fills in the pictures and the title and asks for the
 * match's leaderboard, and the panel becomes visible only in updatePlacement, when the answer is
 * there.
 */
#include "board/view/block_pictures.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "core/util/time.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "events/social_events_manager.h"
#include "events/team_collection_event.h"
#include "services/service_manager.h"
#include "services/social/challenge_service.h"
#include "services/social/clan_service.h"
#include "ui/cycle_timer.h"
#include "ui/text_fixer.h"

namespace {

// In a few words: what the clan collects, its place, and how much it has.
class ClanEventInfoController : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(MainPanel, PrizeIcon, PieceIcon, TitleLabel, TimeLeftLabel, RankLabel, CollectedLabel);
        fields("TextHighlightColor", _textHighlightColor);
    }
    void OnEnabled() override {
        GlobalEvent->Tick.Register(this, &ClanEventInfoController::onTick);
        GlobalEvent->TeamCollectionEventChanged.Register(this, &ClanEventInfoController::reload);
        // It shows once the place is known.
        CGUtil::SetActive(MainPanel, false);
        RefreshData();
        onTick();
    }
    void OnDisabled() override {
        GlobalEvent->Tick.UnRegister(this, &ClanEventInfoController::onTick);
        GlobalEvent->TeamCollectionEventChanged.UnRegister(this, &ClanEventInfoController::reload);
    }
    void RefreshData() {
        auto events = SocialEventsManager::instance();
        // The lists are kept as a copy with a timer of matching size, so both are renewed together
        // here.
        _clanEvents = events ? events->GetTeamEvents() : decltype(_clanEvents)();
        _cycleTimer.reset();
        // A late answer for an earlier event no longer matches after this, so it can't bring the
        // panel back when there are no events left.
        _currentEvent = nullptr;
        if (_clanEvents.empty()) return CGUtil::SetActive(MainPanel, false);
        // In ticks of 100 nanoseconds: 30 s.
        constexpr std::int64_t turn = 300000000;
        _cycleTimer.emplace(turn, int(_clanEvents.size()));
        // The first event is shown without waiting for a turn to pass; onTick brings the later
        // ones.
        Show(_clanEvents[0]);
    }

    Ref<SceneObject> MainPanel;
    Ref<engine::Image> PrizeIcon, PieceIcon;
    Ref<engine::Label> TitleLabel, TimeLeftLabel, RankLabel, CollectedLabel;

private:
    void reload(bool) { RefreshData(); }
    void Show(std::shared_ptr<TeamCollectionEvent> event) {
        // Until the answer comes, the place in another event would pass for this one.
        if (_currentEvent && event != _currentEvent) CGUtil::SetActive(MainPanel, false);
        _currentEvent = std::move(event);
        // An event that isn't active is not asked for, so no answer makes the panel visible during
        // its turn.
        if (!_currentEvent->IsActive()) return CGUtil::SetActive(MainPanel, false);
        // The icon is asked for only if there is an image to show it, and without an icon the old
        // picture stays.
        if (auto icon = PrizeIcon ? _currentEvent->GetIcon() : nullptr) PrizeIcon->SetPicture(icon);
        if (TitleLabel) FixedText(TitleLabel, Localizer::Key("event_team_collection_title"));
        if (auto piece = PieceIcon ? LevelEditorUtil::GetSpriteForBlockType(_currentEvent->GoalName()) : nullptr)
            PieceIcon->SetPicture(piece);
        // The event is captured as it was when asked for, and an answer that finds another one
        // shown is ignored. A failure changes nothing: a panel that was hidden stays hidden, and
        // one that shows this event keeps its last numbers.
        auto show = [this, event = _currentEvent](bool success, const IChallengeService::Leaderboard& clans) {
            if (success && event == _currentEvent) updatePlacement(clans);
        };
        ServiceManager::ChallengeService().GetMatchLeaderboard(_currentEvent->EventId(),
                                                               CGUtil::SafeAction(this, show));
    }
    void updatePlacement(const IChallengeService::Leaderboard& clans) {
        auto own = ServiceManager::ClanService().MyClan();
        // Without a clan the search is skipped and counts as not found. A row with rank 2 and
        // score 150 gives "2" and 150; no row gives the text for the last place and 0.
        auto row = own ? std::ranges::find(clans, own->UniqueID, &ChallengeLeaderboardData::Id) : clans.end();
        bool isPlaced = row != clans.end();
        auto place = isPlaced ? std::to_string(row->Rank) : Localizer::Key("challenge_last_place");
        if (RankLabel)
            FixedText(RankLabel,
                      Localizer::Key("challenge_place") + ": <color=" + _textHighlightColor + ">" + place + "</color>");
        if (CollectedLabel)
            FixedText(CollectedLabel,
                      Localizer::Key("collection_label",
                                     {_textHighlightColor, Localizer::Number(isPlaced ? row->Score : 0)}));
        // Made visible after both labels are set, so the numbers of another event don't appear for
        // a moment.
        CGUtil::SetActive(MainPanel, true);
    }
    void onTick() {
        // Next moves the timer on and gives the index of the event to show. With a single event
        // this shows the same one again, which renews its place each turn without hiding the
        // panel.
        if (_cycleTimer && _cycleTimer->OnTick()) Show(_clanEvents[std::size_t(_cycleTimer->Next())]);
        if (TimeLeftLabel && _currentEvent)
            CGUtil::SetText(TimeLeftLabel, CGUtil::GetTimerString(double(_currentEvent->TimeLeft())));
    }

    // Goes as text into the colour tag of the rank label and into the collection text, so it must
    // have the form that such a tag takes.
    std::string _textHighlightColor = "#411C00FF";
    std::vector<std::shared_ptr<TeamCollectionEvent>> _clanEvents;
    std::shared_ptr<TeamCollectionEvent> _currentEvent;
    std::optional<CycleTimer> _cycleTimer;
};
const Register<ClanEventInfoController> registered("ClanEventInfoController");
}
