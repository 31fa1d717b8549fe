/*
 * Fills the rows in which the player sees goals, claims rewards or is led to where a goal goes on.
 * Init of either kind of row gathers the facts in a Goal, which Show paints, and then adjusts what
 * is special to its kind. A row that can be claimed asks for a higher place and moves there when
 * QuestsAllShown is told. A claim pays first, then sends off copies of the reward pictures and
 * shrinks the row: a goal of the day is destroyed, a long goal is filled again with Init.
 */
#include "progression/journal/quest_rows.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "effects/flights/arc_movements.h"
#include "engine/render/text/label.h"
#include "engine/scene/template.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "progression/adventure_menu.h"
#include "progression/feat_chain.h"
#include "progression/quest_tracker.h"
#include "services/daily_quest_manager.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/base_meter.h"
#include "ui/resources_hud.h"
#include "ui/reward_cluster.h"
#include "ui/reward_view.h"
#include "ui/world_buttons.h"

static const Register<QuestDailyController> daily("QuestDailyController");
static const Register<QuestFeatController> feat("QuestFeatController");

// In seconds. The coin counter is held back for as long as a picture flies, so its number changes
// when the first one lands.
constexpr float shrinking = 0.2f, growing = 0.5f, flying = 0.7f;

// ---------------------------------------------------------------------- What both have

void QuestRow::Describe(Fields& fields) {
    ENGINE_FIELDS(ClaimButton, NormalButton, Checkmark, Icon, Progress, ProgressDescriptionLabel,
                  NormalDescriptionLabel, RewardCluster);
}
// A row may go before the event comes, which would then call a row that is gone.
void QuestRow::OnDestroyed() { GlobalEvent->QuestsAllShown.UnRegister(this, &QuestRow::SortTop); }

void QuestRow::Show(const Goal& goal) {
    constexpr Color complete{0.137f, 0.51f, 0.1f, 1}, open{0.227f, 0.173f, 0.125f, 1};
    CGUtil::SetActive(ClaimButton, goal.IsComplete);
    CGUtil::SetActive(NormalButton, !goal.IsComplete);
    CGUtil::SetActive(Checkmark, goal.IsComplete);
    // Without an icon of its own the goal keeps the picture that the row already has.
    if (Icon && !goal.Icon.empty()) Icon->SetPicture(RedeemableItem::Sprite(goal.Icon));

    bool hasBar = goal.Target > 1;
    CGUtil::SetActive(Progress, hasBar);
    // What was counted beyond the target is nobody's concern.
    int progress = std::min(goal.Progress, goal.Target);
    // A bar means a target of at least 2, so nothing is divided by zero. With 7 counted of 5,
    // progress is 5 and the bar is just full.
    if (hasBar && Progress) Progress->SetFill(float(progress) / float(goal.Target), goal.Target);
    for (auto& label : {ProgressDescriptionLabel, NormalDescriptionLabel}) {
        // Exactly one of the two labels is shown: with a bar the first, without it the second.
        // Both get the text.
        CGUtil::SetActive(label, hasBar == (label == ProgressDescriptionLabel));
        CGUtil::SetText(label, goal.Description);
        if (label) label->SetTint(goal.IsComplete ? complete : open);
    }
    if (RewardCluster) RewardCluster->Init(goal.Rewards);
}

// None for what has no counter on the screen.
static std::optional<Vector3> CounterOf(const RedeemableItem& reward) {
    if (reward.Type() == engine::NameOf(ResourceType::Coins)) return ResourcesHUD::GetGoldPosition();
    if (reward.Type() == engine::NameOf(ResourceType::Leaves)) return ResourcesHUD::GetLeavesPosition();
    return {};
}

// A picture of the reward, which outlives the row.
static Ref<SceneObject> PictureOf(const RewardView& view, const Ref<SceneObject>& journal, float seconds) {
    // The copy starts beside the original and then moves to the journal, since as a child of the
    // row it would shrink with it in 0.2 seconds and be destroyed before its flight of 0.7 is
    // over.
    auto picture = engine::Copy(&view.Icon->Object(), view.Icon->Object().Parent());
    picture->SetParent(journal);
    engine::DestroyAfter(picture, seconds);
    return picture;
}

// Coins and leaves fly to their counter as several pictures. A reward without a counter rises 40
// units, swells to 1.8 times its size in 0.35 seconds and shrinks to nothing in the other 0.35.
static void SendReward(const RewardView& view, const Ref<SceneObject>& journal) {
    constexpr float rising = 0.35f, apart = 0.09f;
    // A single coin is hardly seen.
    constexpr int most = 4;
    if (!view.Reward || !view.Icon) return;
    if (auto counter = CounterOf(*view.Reward)) {
        // An amount of 2 sends two pictures, an amount of 50 sends four. They start at 0, 0.09,
        // 0.18 and 0.27 seconds, and each lives for its delay plus its flight, the fourth for
        // 0.97.
        for (int i = 0; i < std::min(view.Reward->Amount(), most); i++) {
            float late = apart * float(i);
            auto picture = PictureOf(view, journal, flying + late);
            // The flight stays at the picture's own depth; only x and y come from the counter.
            counter->z = picture->Position().z;
            ArcMovements::Horizontal(picture, picture->Position(), *counter, flying).Delay(late);
        }
        // Sounds once for the whole group, when the first picture arrives.
        engine::After(engine::Nobody, flying, [] { SoundManager::PlaySFX("postgame_coin_counter"); });
        return;
    }
    auto picture = PictureOf(view, journal, flying);
    engine::MoveLocalY(picture, picture->LocalPosition().y + 40, rising).With(Ease::OutSine);
    engine::Scale(picture, picture->LocalScale() * 1.8f, rising).With(Ease::OutBack).Then(picture, [picture] {
        engine::Scale(picture, 0, flying - rising).With(Ease::InBack);
    });
}

void QuestRow::SendRewards() {
    SoundManager::PlaySFX("receive_reward");
    if (!_controller) return;
    // Leave asks the controller about this, so that a press right after a claim doesn't close the
    // journal.
    _controller->NoteReward();
    if (!RewardCluster) return;
    for (auto& view : RewardCluster->ActiveRewards())
        if (view->Object().Active()) SendReward(*view, &_controller->Object());
}

// Only notes the place. Moving has to wait, because rows that are added or moved in the meantime
// would shift the order again.
void QuestRow::RiseTo(int place) {
    _topPlace = place;
    GlobalEvent->QuestsAllShown.Register(this, &QuestRow::SortTop);
}
void QuestRow::SortTop() {
    // One request moves the row once; a later QuestsAllShown leaves it where it is.
    GlobalEvent->QuestsAllShown.UnRegister(this, &QuestRow::SortTop);
    Object().SetSiblingIndex(_topPlace);
}

void QuestRow::Leave(bool leadsToLevel) {
    // The finger was on its way to the next reward.
    if (_controller && _controller->HasJustRewarded()) return;
    // The journal closes in either case. Only then is the play button of the world pressed, if the
    // world has its buttons.
    if (_controller) _controller->ClosePressed();
    auto hud = WorldButtons::instance();
    if (leadsToLevel && hud) hud->PlayButtonPressed();
}

// ---------------------------------------------------------------------- Goals of the day

void QuestDailyController::Describe(Fields& fields) {
    QuestRow::Describe(fields);
    ENGINE_FIELDS(RefreshPanel, RefreshTimer);
    fields("ClaimPressed", &QuestDailyController::ClaimPressed);
    fields("NormalButtonPressed", &QuestDailyController::NormalButtonPressed);
}
// Replaces the base version, so it has to call it, or the request to rise would stay registered.
void QuestDailyController::OnDestroyed() {
    QuestRow::OnDestroyed();
    GlobalEvent->Tick.UnRegister(this, &QuestDailyController::RefreshTimeUpdate);
}

void QuestDailyController::Init(const std::shared_ptr<QuestTracker>& questTracker,
                                const Ref<AdventureMenuController>& controller) {
    _questTracker = questTracker;
    _controller = controller;
    auto& quest = questTracker->Quest();
    bool isComplete = questTracker->IsComplete();
    Show({quest.IconName, questTracker->GetDescription(), questTracker->Progress(), quest.Criteria.Quantity, isComplete,
          RedeemableItem::Create(quest.Rewards)});
    // The goal that asks for all others keeps place 0, so an ordinary one that can be claimed
    // rises to place 1, right below it.
    if (quest.Type != DailyQuest::QuestType::COMPLETE_ALL_QUESTS) {
        if (isComplete) RiseTo(1);
        return;
    }
    Object().SetSiblingIndex(0);
    if (isComplete) return;
    // Must follow Show, which has just switched the normal button on for an unfinished goal. This
    // one has nowhere to lead to and shows the time left instead.
    CGUtil::SetActive(NormalButton, false);
    CGUtil::SetActive(RefreshPanel, true);
    // Fills in the time at once, since the first tick comes later.
    RefreshTimeUpdate();
    GlobalEvent->Tick.Register(this, &QuestDailyController::RefreshTimeUpdate);
}
void QuestDailyController::RefreshTimeUpdate() {
    CGUtil::SetText(RefreshTimer, ServiceManager::DailyQuestManager().GetTimeLeft());
}

void QuestDailyController::ClaimPressed() {
    // The row can still be pressed while it shrinks; by then the quest is collected and a second
    // press does nothing.
    if (!_questTracker || !_questTracker->IsComplete() || _questTracker->IsCollected()) return;
    // Comes before the payment, or the counter would show the new coins before their pictures
    // arrive.
    ResourcesHUD::PauseCoinUpdateFor(flying);
    _questTracker->CollectReward();
    SendRewards();
    engine::Scale(&Object(), 0, shrinking).Then(&Object(), [this] {
        engine::Destroy(&Object());
        if (_controller) _controller->UpdateListCheck();
    });
}

void QuestDailyController::NormalButtonPressed() {
    using enum DailyQuest::QuestType;
    if (!_questTracker) return;
    auto type = _questTracker->Quest().Type;
    // The kinds whose counting goes on inside levels. For the others it is enough to close the
    // journal, as the player goes on in the world.
    auto inLevels = {COLLECT_MAGIC_LEAVES, COLLECT_PIECES, COMBINE_PIECES,        CREATE_PIECES,
                     MOVES_REMAINING,      USE_BOOSTER,    USE_ROARBURST_ABILITY, WIN_LEVELS_WITH_ANIMAL};
    Leave(std::ranges::find(inLevels, type) != inLevels.end());
}

// ---------------------------------------------------------------------- Long goals

void QuestFeatController::Describe(Fields& fields) {
    QuestRow::Describe(fields);
    ENGINE_FIELDS(Taken);
    fields("ClaimPressed", &QuestFeatController::ClaimPressed);
    fields("NormalButtonPressed", &QuestFeatController::NormalButtonPressed);
}

// An id that names no animal counts as not locked, so goals without an animal keep their button
// usable.
static bool IsAnimalLocked(const std::string& id) {
    auto* animal = AnimalConfig::Find(id);
    return animal && !PlayerState::IsAnimalUnlocked(animal->Name);
}

// Called without animation when the list is filled, and with it after each claim, when the same
// row takes up the step that is current by then.
void QuestFeatController::Init(const std::shared_ptr<FeatChain>& featChain,
                               const Ref<AdventureMenuController>& controller, bool animate) {
    _featTracker = featChain;
    _controller = controller;
    _featTier = featChain->GetCurrentFeat();
    auto state = AchievementExtensions::GetState(_featTier);
    // None can be seen yet.
    Object().SetActive(bool(_featTier));
    if (!_featTier) return;

    // The last step stays when all are done.
    bool canClaim = state == AchievementState::Completed, isTaken = state == AchievementState::RewardsGranted;
    auto description = _featTier->ProgressTarget > 1
                           ? Localizer::Key(_featTier->Name, {std::to_string(_featTier->ProgressTarget)})
                           : Localizer::Key(_featTier->Name);
    // A step already paid counts as complete here too, which gives it the checkmark and the green
    // text.
    Show({_featTier->Icon, description, AchievementExtensions::Progress(_featTier), _featTier->ProgressTarget,
          canClaim || isTaken, _featTier->Rewards});
    // Show has switched the claim button on for a paid step as well, so this has to come after it.
    CGUtil::SetActive(ClaimButton, canClaim);
    CGUtil::SetActive(Taken, isTaken);
    CGUtil::SetActive(RewardCluster, !isTaken);
    if (NormalButton) NormalButton->SetInteractable(canClaim || !IsAnimalLocked(_featTier->TargetId));
    if (!animate) {
        // Noted before the row rises. A row filled at place 3 rises to 0 to be claimed; if the
        // next step isn't done yet, it returns to 3, otherwise it stays on top for the next claim.
        _place = Object().SiblingIndex();
        if (canClaim) RiseTo(0);
        return;
    }
    // The last step has risen to be claimed.
    if (!canClaim) Object().SetSiblingIndex(_place);
    Object().SetLocalScale(0);
    engine::Scale(&Object(), 1, growing).With(Ease::OutBack);
}

void QuestFeatController::ClaimPressed() {
    if (AchievementExtensions::GetState(_featTier) != AchievementState::Completed) return;
    ResourcesHUD::PauseCoinUpdateFor(flying);
    AchievementExtensions::Collect(_featTier);
    // Where its rewards can't be read, it can still be claimed later.
    if (AchievementExtensions::GetState(_featTier) != AchievementState::RewardsGranted) return;
    // Has to run before Init fills the row again, because the pictures are copied from the rewards
    // of the step just claimed.
    SendRewards();
    if (_controller) _controller->UpdateListCheck();
    // The row is at size 0 when it changes its content, so the player doesn't see the switch; Init
    // lets it grow again.
    engine::Scale(&Object(), 0, shrinking).Then(&Object(), [this] { Init(_featTracker, _controller, true); });
}

void QuestFeatController::NormalButtonPressed() {
    // These two kinds go on in levels, the others only close the journal.
    if (_featTier) Leave(_featTier->FeatType == FeatType::AnimalWins || _featTier->FeatType == FeatType::Collection);
}
