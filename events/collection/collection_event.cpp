/*
 * Counts the pieces that break in a level and adds them to the present stage once the level is
 * won. SocialCollectionEvent decides at the start of a level whether it counts, and holds the
 * counters. CollectionEvent leads through the stages in order, pays each full one and chains the
 * menus for it. The active stage is an index that moves on when a goal is full; it isn't stored,
 * but counted anew from the saved progress.
 */
#include "events/collection/collection_event.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/store/product_config.h"
#include "app/store/redeemable_item.h"
#include "board/screens/accept_decline_controller.h"
#include "board/view/block_pictures.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/read_field.h"
#include "engine/ui/image.h"
#include "events/social_events_manager.h"
#include "events/steps/collection_steps.h"
#include "gs/data/data.h"
#include "services/service_manager.h"
#include "story/steps/presentation_steps.h"
#include "ui/menu_manager.h"

static const engine::Register<CollectionEvent> registered("CollectionEvent");

// ---------------------------------------------------------------------- Levels

void SocialCollectionEvent::HandleLevelStart(const CurrentLevel& level) {
    // Comes first because it also sets _isCounted to false.
    ClearLevel();
    // With _newLevelsOnly and 40 levels won, level 41 counts and a replay of level 40 doesn't.
    // Once the last playable level is won there are no new ones, so replays count as well.
    int won = PlayerState::MaxLevelCompleted();
    // A run on the endless path isn't won, and brings nothing.
    _isCounted = level.LevelLocation != LevelLocation::ENDOFCONTENT &&
                 (!_newLevelsOnly || level.Num > won || won >= GameConfig::MaxPlayableLevel());
}

bool SocialCollectionEvent::canCollect() const { return IsActive() && _isCounted; }

void SocialCollectionEvent::WarnOfLoss(const std::string& goal, std::function<void()> accept,
                                       std::function<void()> decline) const {
    // decline runs at once if the goal has no text or the menu or its question can't be had, so
    // the caller gets an answer in these cases too. A missing picture only leaves the image
    // unchanged.
    auto text = CollectionGoal::GetTextFromBlockName(goal);
    auto menu = text.empty() ? nullptr : MenuManager->PushMenu(GameConst::Menu_WarnEventInProgressPopup, true);
    auto question = menu ? menu->Find<AcceptDeclineController>() : nullptr;
    if (!question) return decline();
    auto picture = CGUtil::FindChildRecursive(menu, "GameplayImage");
    if (auto image = picture ? picture->Find<engine::Image>() : nullptr)
        image->SetPicture(LevelEditorUtil::GetSpriteForBlockType(goal));
    question->Init(std::move(accept), std::move(decline),
                   Localizer::Key("collection_quit_warning", {std::to_string(_levelProgress), text}));
}

bool CollectionEvent::IsWanted(std::string_view blockName) const {
    auto* goal = GetActiveGoal();
    return goal && !goal->IsComplete() && GoalNameFromBlockName(goal->Name) == GoalNameFromBlockName(blockName);
}

void CollectionEvent::Collect(std::string_view blockName) {
    // Goes on counting past the goal's amount, since only the stored progress decides whether the
    // goal is complete. FillStage cuts off the surplus.
    if (!IsWanted(blockName) || !canCollect()) return;
    _levelProgress++;
    _collectedForFeedbackCount++;
    Log::Debug(this, "Collected {0} {1} for this level", _levelProgress, GetActiveGoal()->Name);
}

// Unlike Collect, takes the present level into account: with 15 of 20 stored and 4 from this level
// it is true, with 5 it is false.
bool CollectionEvent::Needs(std::string_view blockName) const {
    return IsWanted(blockName) && canCollect() && GetActiveGoal()->Progress + _levelProgress < GetActiveGoal()->Amount;
}

void CollectionEvent::ResetCollectedForFeedback() {
    int count = std::exchange(_collectedForFeedbackCount, 0);
    if (auto* goal = GetActiveGoal(); goal && count > 0) SendFeedbackEvent.Invoke(goal->Name, count);
}

// What a level brings beyond the stage is lost.
void CollectionEvent::FillStage(int pieces) {
    // One call fills one stage at most: 18 of 20 plus 5 pieces gives 20, and the other 3 don't
    // pass to the next stage. The index moves on as soon as the goal is full, before the reward is
    // paid.
    if (GetActiveTier()) {
        auto& goal = _tiers[std::size_t(_activeIndex)].Goal;
        goal.Progress = std::min(goal.Amount, goal.Progress + pieces);
        if (goal.IsComplete()) {
            Log::Debug(this, "Completed goal! {0}/{1} {2}", goal.Progress, goal.Amount, goal.Name);
            _activeIndex++;
        }
    }
    savePersistedData();
}
void CollectionEvent::HandleLevelComplete(bool won, const CurrentLevel&) {
    // Emptied first, as the pieces are added to the stage below. Left in place, they would be
    // added again by LoadPersistedData.
    _kept = 0;
    if (won && _levelProgress > 0) FillStage(_levelProgress);
    ClearLevel();
}

void CollectionEvent::ShowWarningOnGameEnd(std::function<void()> accept, std::function<void()> decline) {
    auto* goal = GetActiveGoal();
    WarnOfLoss(goal ? goal->Name : "", std::move(accept), std::move(decline));
}

// ---------------------------------------------------------------------- Stages

CollectionEvent::CollectionEvent(CollectionEventConfig config)
    : SocialCollectionEvent(config, config._newLevelsOnly), _tiers(std::move(config.Tiers)),
      _upsellRewards(std::move(config.UpsellRewards)), _productId(std::move(config.ProductId)) {
    for (std::size_t i = 0; i < _tiers.size(); i++) _tiers[i].Index = int(i);
}

engine::Ref<CollectionEvent> CollectionEvent::Get() {
    auto events = SocialEventsManager::instance();
    return events ? events->GetActiveEvent<CollectionEvent>() : nullptr;
}

// After the last stage the index equals the number of stages, which gives null.
const CollectionTier* CollectionEvent::GetActiveTier() const {
    return std::size_t(_activeIndex) < _tiers.size() ? &_tiers[std::size_t(_activeIndex)] : nullptr;
}
const CollectionGoal* CollectionEvent::GetActiveGoal() const {
    auto* tier = GetActiveTier();
    return tier ? &tier->Goal : nullptr;
}

std::vector<std::shared_ptr<RedeemableItem>> CollectionEvent::UpsellRewards() const {
    return RedeemableItem::Create(_upsellRewards);
}
bool CollectionEvent::HasOffer() const {
    auto& products = GameConfig::instance().Product->ProductDefinitions;
    return !_productId.empty() &&
           std::ranges::find(products, _productId, &ProductDefinition::ProductId) != products.end();
}

static bool IsOwed(const CollectionTier& tier) { return tier.Goal.IsComplete() && !tier.Collected; }

bool CollectionEvent::CanShowRewards() const { return std::ranges::any_of(_tiers, &IsOwed); }
void CollectionEvent::ShowRewards() {
    // Pays the first stage that is owed, and only that one, so with two owed a second call is
    // needed. It is marked before the save, so that the stored record has it as paid, and the
    // menus are chained after the payment.
    auto tier = std::ranges::find_if(_tiers, &IsOwed);
    if (tier == _tiers.end()) return;
    PlayerChange payment;
    tier->Collected = true;
    GiveRewards(tier->Rewards());
    savePersistedData();
    Chain<ActionLetterBox>(true);
    Chain<ActionCollectionEventRewards>(*tier);
}

// ---------------------------------------------------------------------- Beginning and end

void CollectionEvent::SetActive(bool active) {
    SocialEvent::SetActive(active);
    GlobalEvent->CollectionEventChanged.Invoke(active);
    if (!active) return;
    Log::Debug(this, "Collection event activated!");
    auto* tier = GetActiveTier();
    if (tier && ServiceManager::WorldTouch().IsWorldIdle() && CanShowIntro())
        GameManager->PushState(std::make_shared<ActionCollectionEventIntro>(*tier, false));
}

// After the thanks for a stage the next one is introduced anyway, and before them it would speak of other pieces.
void CollectionEvent::ShowIntro() {
    if (CanShowRewards()) return;
    if (auto* tier = GetActiveTier()) Chain<ActionCollectionEventIntro>(*tier, false);
}
void CollectionEvent::ShowEventInfo() {
    if (auto* tier = GetActiveTier()) GameManager->PushState(std::make_shared<ActionCollectionEventIntro>(*tier, true));
}

void CollectionEvent::PrintEventStatus() const {
    SocialEvent::PrintEventStatus();
    if (auto* goal = GetActiveGoal())
        Log::Debug(this, "Goal {0} : {1} {2}/{3}", _activeIndex + 1, goal->Name, goal->Progress, goal->Amount);
}

// The stages are stored by position, without the active index, which LoadPersistedData counts
// again.
gs::data::Dictionary CollectionEvent::ToPersistedObject() const {
    auto record = SocialEvent::ToPersistedObject();
    auto tiers = gs::data::List::New();
    for (auto& tier : _tiers)
        tiers.Add(gs::data::Data::Obj("Progress", tier.Goal.Progress, "Collected", tier.Collected));
    record.Set("Tiers", tiers);
    return record;
}

void CollectionEvent::LoadPersistedData() {
    SocialEvent::LoadPersistedData();
    // Both are taken out and set to 0 first: the index is counted up again below, and the pieces
    // in _kept are added once only.
    int kept = std::exchange(_kept, 0), stage = std::exchange(_activeIndex, 0);
    auto known = PlayerState::GetValue(_eventDataTag() + ".Tiers").AsList();
    // The stages may have changed meanwhile.
    bool isKnown = known && known.Count() == _tiers.size();
    for (std::size_t i = 0; i < _tiers.size(); i++) {
        auto& tier = _tiers[i];
        // With another number of stages the stored values are not used, as they are matched by
        // position alone.
        auto stored = isKnown ? known[i].AsDictionary() : nullptr;
        tier.Goal.Progress = CGUtil::ReadField<int>(stored, "Progress");
        tier.Collected = CGUtil::ReadField<bool>(stored, "Collected");
        // A stage that has been paid stays full, however much it wants by now. Else the nest would begin again, and pay nothing.
        if (tier.Collected) tier.Goal.Progress = std::max(tier.Goal.Progress, tier.Goal.Amount);
        // Counts the full stages, which gives the active one because they are filled in order:
        // 20/20, 5/15 and 0/10 give index 1.
        if (tier.Goal.IsComplete()) _activeIndex++;
    }
    // FillStage also saves and may move the index, so this comes before the comparison with the
    // old stage.
    if (isKnown && kept > 0) FillStage(kept);
    // Another device was at another stage, which wants other pieces than those that the present level has brought so far.
    if (_activeIndex != stage) _levelProgress = _collectedForFeedbackCount = 0;
    // The app may have ended among the last menus.
    if (GoalsMet() && !CanShowRewards() && !RewardsReceived()) SetRewardsReceived(true);
}
