/*
 * Runs an event in which yarn collected in won levels fills the stages of a catwalk, and each full
 * catwalk pays one reward until the fashion line has none left. The line, the catwalk, the count
 * and the paid rewards are kept in the player's state under the event's key, and are read back
 * from there. onTick ends a run whose time is over and starts the next one. Within a run,
 * _lastCollected is the base to which a level is added, and from which the menu animates, so it
 * must be synced when a level starts.
 */
#include "events/catwalk_event.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "app/player/player_change.h"
#include "app/player/player_tutorials.h"
#include "app/player/state_key.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "board/model/block_model.h"
#include "core/constants/menus.h"
#include "core/constants/resource_names.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/random.h"
#include "core/util/time.h"
#include "events/social_events_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/menu_steps.h"

engine::Ref<CatwalkEvent> CatwalkEvent::instance() {
    auto events = SocialEventsManager::instance();
    return events ? events->GetScheduledEvent<CatwalkEvent>() : nullptr;
}
OzmEvent<>& CatwalkEvent::EventStatusChanged() const { return GlobalEvent->CatwalkEventChanged; }

std::string CatwalkEvent::Name() const { return Localizer::Key("fashion_title"); }
void CatwalkEvent::SetConfig(const CatwalkEventConfig& config) {
    // The lines are filtered in the event's own copy, so selection and lookup can rely on at least
    // one reward and one catwalk in each.
    _config = config;
    // Nobody collects for nothing.
    std::erase_if(_config.FashionLines, [](auto& line) { return line.Rewards.empty() || line.Catwalks.empty(); });
    // It points into the list that was just replaced. Until loadExistingData finds the saved name
    // in the new list, there is no line, and IsActive answers no.
    _fashionLine = nullptr;
    _scheduleConfig = std::make_shared<MonthlyScheduleConfig>(config.Schedule);
}

bool CatwalkEvent::IsEnabled() const { return _config.Enabled && PlayerState::IsTutorialCompleted({}, FEATURE); }
// Asks the line, the saved completion and the clock, but not _isActive. That flag tells onTick
// that a run has begun and still has to be ended, which may be later than the moment this turns
// false.
bool CatwalkEvent::IsActive() const {
    return IsEnabled() && _fashionLine && _eventSchedule && !IsComplete() && !IsOver();
}

std::shared_ptr<engine::Picture> CatwalkEvent::GetGoalSprite() const {
    return RedeemableItem::Sprite(GameConst::COLLECTION_ICON_BAHBAH);
}

// What an animal wears, or null.
static const OutfitData* OutfitOn(const std::string& animal) {
    auto animals = AnimalConfig::instance();
    return animals ? InventoryManager::GetCurrentOutfitData(animals->GetAnimalIdFromName(animal)) : nullptr;
}
std::shared_ptr<engine::Picture> CatwalkEvent::GetTrendIcon() const {
    auto* outfit = OutfitOn(PlayerState::GetFavoriteAnimal());
    return outfit ? outfit->OutfitIcon : nullptr;
}

// ---------------------------------------------------------------------- The way

const Catwalk* CatwalkEvent::GetCatwalk() const {
    int index = PlayerState::GetInt(EventKey() + CATWALK_KEY);
    // The index comes from the saved state and may not fit the present configuration. Then there
    // is no catwalk, and the callers fall back to zeros.
    bool isThere = _fashionLine && index >= 0 && index < int(_fashionLine->Catwalks.size());
    return isThere ? &_fashionLine->Catwalks[std::size_t(index)] : nullptr;
}

// Takes stage after stage off the count until the rest no longer fills one. With stages of 10 and
// 20, a count of 9 is 9 of 10 in stage 0, 10 is 0 of 20 in stage 1, 29 is 19 of 20, and 30 lies
// beyond the last stage.
CatwalkEvent::Place CatwalkEvent::PlaceOf(int collected) const {
    auto* catwalk = GetCatwalk();
    if (!catwalk) return {};
    int index = 0;
    for (int tier : catwalk->ProgressTiers) {
        if (collected < tier) return {index, collected, tier, false};
        collected -= tier;
        index++;
    }
    return {.isBeyond = true};
}

bool CatwalkEvent::IsCatwalkComplete() const { return PlaceOf(GetCollected()).isBeyond; }
bool CatwalkEvent::IsProgressMade() const {
    // Only a finished stage counts: with a first stage of 10, going from 3 to 8 is no progress,
    // but from 8 to 12 is. A full catwalk is asked for separately, because PlaceOf sets no index
    // for it.
    return GetTierIndex(_lastCollected) < GetTierIndex(GetCollected()) || IsCatwalkComplete();
}

float CatwalkEvent::GetFillForCollected(int collected) const {
    auto place = PlaceOf(collected);
    // Beyond the last stage there is no denominator, so a full catwalk gives 0 here, not 1.
    // Callers have to ask IsCatwalkComplete first.
    return place.denominator > 0 ? float(place.numerator) / float(place.denominator) : 0;
}
int CatwalkEvent::GetTierDenominatorForIndex(int index) const {
    auto* catwalk = GetCatwalk();
    bool isThere = catwalk && index >= 0 && index < int(catwalk->ProgressTiers.size());
    return isThere ? catwalk->ProgressTiers[std::size_t(index)] : 0;
}

// ---------------------------------------------------------------------- Its days

void CatwalkEvent::loadExistingData() {
    auto name = PlayerState::GetString(EventKey() + LINE_KEY);
    auto known = std::ranges::find(_config.FashionLines, name, &FashionLine::Name);
    // A name that is empty or no longer configured leaves the event without a line, and thereby
    // inactive.
    _fashionLine = name.empty() || known == _config.FashionLines.end() ? nullptr : &*known;
    if (_fashionLine) PlayerState::SetValue(StateKey(EventKey(), "lines", name), true);
    // Both start from the saved count, so what was collected before loading isn't animated as new.
    NumCollected = _lastCollected = GetCollected();
}
bool CatwalkEvent::GetLineLoaded(std::string_view lineName) {
    return PlayerState::GetBool(StateKey("fs_event", "lines", lineName));
}

// How many clothes of that fashion the player doesn't own.
static std::ptrdiff_t LeftOf(const FashionLine& line) {
    return std::ranges::count_if(line.Rewards, [](auto& reward) {
        auto outfit = FashionLine::OutfitOf(reward.Id);
        // A reward whose id names no outfit counts as not owned, so a line that holds one has
        // something left in any case.
        return !outfit || !InventoryManager::IsOutfitUnlocked(*outfit);
    });
}
bool CatwalkEvent::HasFashionLeft() const {
    return std::ranges::any_of(_config.FashionLines,
                               [](auto& line) { return line.Name != FIRST_LINE && LeftOf(line) > 0; });
}

// Prefers a random line of which the player owns nothing, and otherwise takes the one with most
// left. With 1 of 3 left in one line and 2 of 4 in another, the second is chosen; on a tie the
// earlier one stays. The first line is passed over.
const FashionLine* CatwalkEvent::selectFashionLine() const {
    std::vector<const FashionLine*> untouched;
    const FashionLine* richest = nullptr;
    std::ptrdiff_t most = 0;
    for (auto& line : _config.FashionLines) {
        if (line.Name == FIRST_LINE) continue;
        auto left = LeftOf(line);
        if (left == std::ssize(line.Rewards)) untouched.push_back(&line);
        if (left <= most) continue;
        most = left;
        richest = &line;
    }
    // Who has something of every fashion goes on where most is left to win. With nothing left there is no catwalk.
    return untouched.empty() ? richest : CGUtil::PickRandom(untouched);
}

void CatwalkEvent::loadNewData() {
    _isActive = true;
    _fashionLine = selectFashionLine();
    PlayerState::SetValue(EventKey() + LINE_KEY, _fashionLine ? _fashionLine->Name : "");
    setEventTime();
    PlayerState::SetValue(EventKey() + CATWALK_KEY, 0);
    // The marks that CollectReward sets lie under this key. Left there, they would keep those
    // rewards out of the new run.
    PlayerState::Remove(StateKey(EventKey(), "rewards"));
    SetComplete(false);
    SetCollected(0);
    // A level may be played meanwhile, and adds to what there was.
    SyncLastCollected();
    // Each run may offer its last chance once, so the mark of the run before is cleared.
    PlayerState::SetValue(EventKey() + LASTCHANCE_KEY, false);
    EventStatusChanged().Invoke();
}

void CatwalkEvent::onTick() {
    if (!_eventSchedule) return;
    // Here _isActive is what makes the end happen once: End clears it, and the next tick goes past
    // this branch.
    if (_fashionLine && _isActive && IsOver()) {
        // What is offered then would cover the board.
        if (!GameManager->ActionFSM || GameManager->State() == GameState::BOARD) return;
        End();
        if (canOfferLastChance()) offerLastChance();
    } else if (!_isActive && _eventSchedule->IsTimeForNewEvent() && !CanCollectReward()) {
        // A new run sets the count to zero, so it doesn't begin while CanCollectReward still
        // holds.
        loadNewData();
    }
}

// Clears just what is held in memory. The saved count, the line and the marks stay, and
// canOfferLastChance reads them right after this.
void CatwalkEvent::End() {
    _isActive = false;
    _numFeedback = NumCollected = LevelProgress = NumBonus = 0;
    EventStatusChanged().Invoke();
}

// ---------------------------------------------------------------------- Yarn

int CatwalkEvent::GetMaxOnBoardStarting() const {
    auto* catwalk = GetCatwalk();
    return catwalk ? catwalk->MaxOnStartingBoard : 0;
}
float CatwalkEvent::GetSpawnRateStarting() const {
    auto* catwalk = GetCatwalk();
    return catwalk ? catwalk->StartingBoardSpawnRate : 0;
}
int CatwalkEvent::GetMaxOnBoard() const {
    auto* catwalk = GetCatwalk();
    // Of the configured rates the first one applies, and an empty list means that none appear.
    return catwalk && !catwalk->SpawnRates.empty() ? catwalk->SpawnRates[0].MaxOnBoard : 0;
}
float CatwalkEvent::GetSpawnRate() const {
    auto* catwalk = GetCatwalk();
    return catwalk && !catwalk->SpawnRates.empty() ? catwalk->SpawnRates[0].SpawnRate : 0;
}
bool CatwalkEvent::CanSpawnBahBahPiece() const {
    // This answers and doesn't count: OnBoard is lowered in onCollect for each piece found, and
    // set to zero when a level starts.
    return IsCollecting() && OnBoard < GetMaxOnBoard() && engine::Random->Share() <= GetSpawnRate();
}

void CatwalkEvent::onStartLevel(LevelLocation) {
    LevelProgress = NumBonus = OnBoard = 0;
    // The saved count becomes the base for this level. AddLevel adds to it, so a missing sync
    // would count from an older base.
    NumCollected = GetCollected();
    SyncLastCollected();
}
void CatwalkEvent::onCollect(const std::shared_ptr<BlockModel>& piece, const std::string& animal) {
    if (!piece || !piece->Has(BlockModel::BlockModifier::BAHBAH) || !IsCollecting()) return;
    LevelProgress++;
    _numFeedback++;
    OnBoard--;
    // Before the win the finds wait in LevelProgress. After it, each further piece has the level's
    // sum worked out anew.
    if (IsLevelWon()) AddLevel(animal);
}
void CatwalkEvent::onFeedback() {
    // The count is set to zero before the listeners hear of it, so a call that comes back here
    // from one of them reports nothing twice.
    if (_numFeedback > 0) FeedbackEvent.Invoke({}, std::exchange(_numFeedback, 0));
}

bool CatwalkEvent::IsInVogue(const std::string& animal) const {
    auto* outfit = OutfitOn(animal);
    auto isWorn = [&](const std::string& clothes) { return clothes == "outfitUnlock-" + std::to_string(outfit->ID); };
    // The outfit is checked before the comparison reads its ID. The line isn't checked here:
    // onWinLevel does that itself, and onCollect gets this far only in an active event.
    return outfit && std::ranges::any_of(_fashionLine->FashionTrend, isWorn);
}
void CatwalkEvent::onWinLevel(const std::string& animal, int) {
    // The time may have ended during the level.
    if (_fashionLine && !IsComplete()) AddLevel(animal);
}
void CatwalkEvent::AddLevel(const std::string& animal) {
    // May run several times for one level, since it starts from _lastCollected and not from the
    // present count. With a base of 10, 6 finds and a bonus factor of 0.5, the count is 10 + 6 + 3
    // = 19. A seventh find gives 10 + 7 + 3 = 20, as the fraction of the bonus is cut off.
    NumBonus = IsInVogue(animal) ? int(_config.FashionTrendBonus.HatBonus * float(LevelProgress)) : 0;
    SetCollected(_lastCollected + LevelProgress + NumBonus);
}
// The saved count needs no correction, because finds are added to it only with a win.
void CatwalkEvent::onLoseLevel() { LevelProgress = NumBonus = 0; }

// ---------------------------------------------------------------------- Rewards

static std::string PaidKey(const std::string& eventKey, std::string_view reward) {
    return StateKey(eventKey, "rewards", reward);
}

// Leaves out what this run has paid and what can't be redeemed. An empty answer ends the run in
// CollectReward and rules out a last chance.
CatwalkEvent::Rewards CatwalkEvent::GetAvailableRewards() const {
    Rewards left;
    if (!_fashionLine) return left;
    for (auto& reward : _fashionLine->Rewards) {
        if (GetRewardCollected(reward.Id)) continue;
        if (auto item = RedeemableItem::Create(reward); item->CanRedeem()) left.push_back(std::move(item));
    }
    return left;
}
bool CatwalkEvent::GetRewardCollected(std::string_view id) const {
    return PlayerState::GetBool(PaidKey(EventKey(), id));
}

void CatwalkEvent::CollectReward(const std::shared_ptr<RedeemableItem>& item) {
    int next = PlayerState::GetInt(EventKey() + CATWALK_KEY) + 1;
    // With three catwalks, the reward of index 1 leads on to index 2, and that of index 2 ends the
    // run. Without an item there is nothing to pay, and the run ends as well.
    bool goesOn = item && _fashionLine && next < int(_fashionLine->Catwalks.size());
    {
        PlayerChange payment;
        if (item) {
            PlayerState::AddGameBonus(item, "ZaduduvAzuzodReward", false);
            PlayerState::SetValue(PaidKey(EventKey(), item->Type()), true);
        }
        // Asked after the item was marked as paid, so that it doesn't count as something still to
        // be won.
        goesOn = goesOn && !GetAvailableRewards().empty();
        if (goesOn) {
            // The count goes back to zero before the sync, so that the next catwalk starts empty
            // and its first level is added to 0.
            SetCollected(0);
            SyncLastCollected();
            PlayerState::SetValue(EventKey() + CATWALK_KEY, next);
        } else {
            SetComplete(true);
        }
    }
    // The payment has left its scope by now, so listeners that End calls find it closed.
    if (!goesOn) End();
}

// ---------------------------------------------------------------------- What is left

std::int64_t CatwalkEvent::LastChanceTimeLeft() const {
    auto left = _lastChanceEndTime - CGUtil::GetUTCSeconds();
    // It began with a clock that was ahead.
    if (left > _config.LastChanceSeconds) return 0;
    return std::max<std::int64_t>(left, 0);
}

bool CatwalkEvent::canOfferLastChance() const {
    // The saved window is what has to be over. An offer made before, a finished run or an empty
    // list of rewards rules it out.
    return !PlayerState::GetBool(EventKey() + LASTCHANCE_KEY) && _fashionLine && _eventSchedule && !IsComplete() &&
           _eventSchedule->IsSavedTimeExpired() && !GetAvailableRewards().empty();
}

// Opens a menu that leaves the world as it was.
static void ChainMenu(const char* menu) {
    // The steps run in this order: the buttons go, the menu opens, and resources and buttons
    // return after it. The caller still has to push the chain.
    Chain<ActionSetHUDState>(HUDState::NONE);
    Chain<ActionMenu>(menu, GameStateGroup::NONE);
    Chain<ActionShowResourcesHUD>(true);
    Chain<ActionSetHUDState>(HUDState::ALL);
}

void CatwalkEvent::offerLastChance() {
    // Noted before the wait, so the run makes no second offer even if the menu never gets to open.
    PlayerState::SetValue(EventKey() + LASTCHANCE_KEY, true);
    _lastChanceEndTime = CGUtil::GetUTCSeconds() + _config.LastChanceSeconds;
    // With a menu or a story before it, the buttons that it brings back would come too early.
    WhenWorldIsQuiet([] {
        // The world may be quiet much later, so the event is fetched again and asked whether the
        // last chance still runs and no new run has begun.
        auto event = instance();
        if (!event || event->IsActive() || !event->IsActiveLastChance()) return;
        ChainMenu(GameConst::Menu_FashionLastChanceMenu);
        GameManager->ActionFSM->PushChain();
    });
}

void CatwalkEvent::Tapped() {
    if (IsActive() && !IsCatwalkComplete()) {
        // It brings the buttons back itself.
        Chain<ActionSetHUDState>(HUDState::NONE);
        Chain<ActionMenu>(GameConst::Menu_CatwalkMenu, GameStateGroup::NONE);
    } else if (IsActive()) {
        ChainMenu(GameConst::Menu_CatwalkRewardsMenu);
    } else if (IsActiveLastChance()) {
        ChainMenu(GameConst::Menu_FashionLastChanceMenu);
    } else {
        // Nothing was chained, so nothing may be pushed.
        return;
    }
    GameManager->ActionFSM->PushChain();
}

// ---------------------------------------------------------------------- Notices

void CatwalkEvent::registerForNotifications() {
    AnswerFor(NotificationCategory::FS_Start);
    AnswerFor(NotificationCategory::FS_End);
}

// An empty answer means no notice. The end is announced an hour ahead: a window that closes at
// 1,000,000 gives a notice at 996,400.
std::vector<NotificationDispatchInfo> CatwalkEvent::SetupNotifications(const DynamicDelayNotificationData& data) {
    constexpr int beforeTheEnd = 3600;
    bool isStart = data.Category == NotificationCategory::FS_Start;
    if (!IsEnabled() || !_eventSchedule || (!isStart && data.Category != NotificationCategory::FS_End)) return {};
    // Nobody is called to a catwalk that stays closed, or misses one that has given all it had.
    if ((isStart || !_fashionLine) && !HasFashionLeft()) return {};
    // A finished run needs no reminder of its end, unless its window has closed and the end in
    // question is that of a later one.
    if (!isStart && IsComplete() && !IsTimeOver()) return {};
    // A window from the first of the month on is always the next month's.
    auto moment = isStart ? TimeOfStartNotice() : _eventSchedule->GetScheduledEndTime() - beforeTheEnd;
    // A saved window that reaches to the next start or past it already covers that start, so no
    // opening is announced for it.
    if (isStart && _eventSchedule->GetSavedEndTime() >= _scheduleConfig->GetNextStartTime()) return {};
    auto image = isStart ? PictureOf(data, _config.NoteImageUrl) : _config.NoteImageUrl;
    return NoticeAt(moment, data, image, NOTIFICATION_LINK_CONTEXT);
}
