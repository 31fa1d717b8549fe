/*
 * Runs a timed event in which the player collects pieces towards the goal of one bundle of goods.
 * onTick starts a run through loadNewData and closes it through End, while CollectReward completes
 * it early. In a level, the three piece listeners ask Counts whether a find matters and pass it to
 * Count, which raises LevelProgress; AddLevel moves that into NumCollected when the level is won.
 * The rest answers questions about the goal and prepares the notices for start and end.
 */
#include "events/mine_event.h"
#include "app/game/game_manager.h"
#include "app/player/player_tutorials.h"
#include "board/model/block_model.h"
#include "board/view/block_pictures.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/random.h"
#include "events/social_events_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/menu_steps.h"

engine::Ref<MineEvent> MineEvent::instance() {
    auto events = SocialEventsManager::instance();
    return events ? events->GetScheduledEvent<MineEvent>() : nullptr;
}
OzmEvent<>& MineEvent::EventStatusChanged() const { return GlobalEvent->MineEventChanged; }

std::string MineEvent::Name() const { return Localizer::Key("mine_title"); }
// Has to come before a bundle is loaded: _bundle points into the list that is replaced and thinned
// out here.
void MineEvent::SetConfig(const MineConfig& config) {
    _config = config;
    // Free goods must be taken, so without any nobody could leave the shop.
    std::erase_if(_config.Bundles, [](auto& bundle) { return bundle.BundleItems.empty(); });
    _scheduleConfig = std::make_shared<EventScheduleConfig>(config.Schedule);
}

bool MineEvent::IsEnabled() const { return _config.Enabled && PlayerState::IsTutorialCompleted({}, FEATURE); }
bool MineEvent::IsActive() const {
    // Asked once a second: what the player's state must answer comes last.
    return _bundle && _eventSchedule && !IsComplete() && !IsOver() && IsEnabled();
}

// Finds of the running level are left out until AddLevel has moved them. 30 of 40 give 0.75; a
// missing bundle or a goal of 0 gives 0 instead of a division by zero.
float MineEvent::GetCompletionPercentage() const {
    int goal = _bundle ? _bundle->GetGoalAmount() : 0;
    return goal > 0 ? float(NumCollected) / float(goal) : 0;
}
// IsActive includes the check of _bundle, so it can be followed here without another one.
BlockColors MineEvent::GetActiveColorForEvent() const { return IsActive() ? _bundle->GoalColor : BlockColors::NONE; }

std::string MineEvent::GoalName() const {
    return _bundle ? BlockModel::TypeStrFromTypeColor(_bundle->GoalType, _bundle->GoalColor) : "";
}
std::shared_ptr<engine::Picture> MineEvent::GetGoalSprite() const {
    return LevelEditorUtil::GetSpriteForBlockType(GoalName());
}

void MineEvent::Tapped() {
    if (!IsActive()) return;
    GameManager->SetState(GameState::VOV);
    Chain<ActionSetHUDState>(HUDState::NONE);
    Chain<ActionMenu>(GameConst::Menu_VOVMenu, GameStateGroup::NONE);
    GameManager->ActionFSM->PushChain();
}

// ---------------------------------------------------------------------- Its days

void MineEvent::loadExistingData() {
    auto id = PlayerState::GetString(EventKey() + BUNDLE_KEY);
    auto known = std::ranges::find(_config.Bundles, id, &MineBundle::Id);
    // Just the id is stored. If it is empty or the config no longer has it, there is no bundle and
    // IsActive answers false.
    _bundle = id.empty() || known == _config.Bundles.end() ? nullptr : &*known;
    NumCollected = GetCollected();
}

void MineEvent::loadNewData() {
    _isActive = true;
    // Pointers into the config rather than copies, since the chosen one becomes _bundle.
    // FIRST_BUNDLE is kept out of the draw.
    std::vector<const MineBundle*> goods;
    for (auto& bundle : _config.Bundles)
        if (bundle.Id != FIRST_BUNDLE) goods.push_back(&bundle);
    _bundle = CGUtil::PickRandom(goods);
    PlayerState::SetValue(EventKey() + BUNDLE_KEY, _bundle ? _bundle->Id : "");
    setEventTime();
    SetComplete(false);
    SetCollected(0);
    LevelProgress = 0;
    // Comes last because listeners such as MineMenu read the bundle and the progress as soon as
    // they are called.
    EventStatusChanged().Invoke();
}

// End clears _isActive, so a run is ended by time just once. The next one also waits as long as
// CanCollectReward holds.
void MineEvent::onTick() {
    if (!_eventSchedule) return;
    if (_bundle && _isActive && IsOver())
        End();
    else if (!_isActive && _eventSchedule->IsTimeForNewEvent() && !CanCollectReward())
        loadNewData();
}

// The clock may be wrong just for a moment, so the finds stay until the next run begins.
void MineEvent::End() {
    // Besides this flag, just the feedback not yet reported is cleared; _bundle and LevelProgress
    // stay as well.
    _isActive = false;
    _numFeedback = 0;
    _lastPiece.clear();
}

void MineEvent::CollectReward() {
    // Set before the listeners are told, so that IsComplete already gives them the new answer.
    SetComplete(true);
    End();
    EventStatusChanged().Invoke();
}

// ---------------------------------------------------------------------- Finds

void MineEvent::registerForEvents() {
    // What is registered here must be taken off in unregisterForEvents, which goes through it with
    // the base class last.
    BaseCollectionEvent::registerForEvents();
    GlobalEvent->CombinePieces.Register(this, &MineEvent::onCombine);
    GlobalEvent->CreatePiece.Register(this, &MineEvent::onCreate);
}
void MineEvent::unregisterForEvents() {
    GlobalEvent->CombinePieces.UnRegister(this, &MineEvent::onCombine);
    GlobalEvent->CreatePiece.UnRegister(this, &MineEvent::onCreate);
    BaseCollectionEvent::unregisterForEvents();
}

// What would pass the goal isn't counted.
bool MineEvent::Counts(CollectionMode mode) const {
    // Stored finds and those of this level count together: with a goal of 40, 35 stored and 5 in
    // the level, the next piece is refused.
    return IsCollecting() && _bundle->GoalMode == mode && NumCollected + LevelProgress < _bundle->GetGoalAmount();
}
void MineEvent::Count() {
    _lastPiece = GoalName();
    LevelProgress++;
    _numFeedback++;
    // A piece that comes when the level is already won goes straight into the total instead of
    // waiting for onWinLevel.
    if (IsLevelWon()) AddLevel();
}

// Type and colour must both match here, whereas onCreate accepts any colour if the goal names
// none.
void MineEvent::onCollect(const std::shared_ptr<BlockModel>& piece, const std::string&) {
    if (piece && Counts(CollectionMode::COLLECT) && piece->Type() == _bundle->GoalType &&
        piece->Color == _bundle->GoalColor)
        Count();
}
void MineEvent::onCombine(BlockTypes first, BlockTypes second) {
    if (!Counts(CollectionMode::COMBINE)) return;
    // The order of the two pieces doesn't matter: a goal of A with B is met by B with A, too.
    std::pair wanted(_bundle->GoalType, _bundle->GoalType2);
    if (wanted == std::pair(first, second) || wanted == std::pair(second, first)) Count();
}
void MineEvent::onCreate(BlockTypes type, BlockColors color) {
    if (!Counts(CollectionMode::CREATE) || type != _bundle->GoalType) return;
    if (_bundle->GoalColor == BlockColors::NONE || _bundle->GoalColor == color) Count();
}

void MineEvent::onFeedback() {
    // Finds since the last call are reported together: three pieces give one call with 3, and the
    // counter is back at 0.
    if (_numFeedback > 0) FeedbackEvent.Invoke(_lastPiece, std::exchange(_numFeedback, 0));
}
void MineEvent::onWinLevel(const std::string&, int) {
    // The day may have ended during the level.
    if (_bundle && !IsComplete()) AddLevel();
}
// Taking the level's finds also clears them, so a second call adds nothing.
void MineEvent::AddLevel() { SetCollected(NumCollected + std::exchange(LevelProgress, 0)); }

// ---------------------------------------------------------------------- Notices

void MineEvent::registerForNotifications() {
    AnswerFor(NotificationCategory::VOV_Start);
    AnswerFor(NotificationCategory::VOV_End);
}

// An empty list means no notice. A completed run holds back the notice of its end just until its
// time is over.
std::vector<NotificationDispatchInfo> MineEvent::SetupNotifications(const DynamicDelayNotificationData& data) {
    bool isEnd = data.Category == NotificationCategory::VOV_End;
    if (!IsEnabled() || !_eventSchedule || (!isEnd && data.Category != NotificationCategory::VOV_Start)) return {};
    // Who has taken the goods has nothing left to miss.
    if (isEnd && IsComplete() && !IsTimeOver()) return {};
    // Taken off the scheduled end: an end at 10000 puts the notice at 6400.
    constexpr int beforeTheEnd = 3600;
    // Who reads it on a day from midnight on is told of the next one.
    auto moment = isEnd ? _eventSchedule->GetScheduledEndTime() - beforeTheEnd : TimeOfStartNotice();
    return NoticeAt(moment, data, PictureOf(data, _config.NoteImageUrl), NOTIFICATION_LINK_CONTEXT);
}
