/*
 * Shows the keys, chests and time of the event for players without main levels, and starts its
 * next level. It has two faces: during the rest it shows a countdown and an offer to buy new
 * levels, otherwise the chests and a Play button. OnStart draws it once, the event's status signal
 * redraws or closes it, and the tick updates the clocks. A popup at the end announces new levels
 * and leads here. Both mark the event as told, so the announcement does not come again.
 */
#include "events/keys/out_of_levels_event_menu.h"
#include "app/game/current_level.h"
#include "app/store/redeemable_item.h"
#include "board/screens/board_steps.h"
#include "board/screens/pregame_menu_controller.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "core/util/time.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "events/event_menu.h"
#include "events/out_of_levels_event.h"
#include "story/flow/promotion_steps.h"
#include "ui/menu_base.h"
#include "ui/reward_view.h"
#include "ui/steps/common_steps.h"

static const Register<OutOfLevelsEventMenu> registered("OutOfLevelsEventMenu");

void OutOfLevelsEventMenu::Describe(Fields& fields) {
    ENGINE_FIELDS(ExtendedTimeParent, ExtendedTimer, CooldownParent, Purse, CooldownTimer, ResetCost, RewardWindow,
                  PlayButton, MilestoneKeyAmounts, MilestoneChests, MilestonePointers, MilestonesReached, OpenChests,
                  MilestoneTrays, RewardClone, KeysParent, TotalKeyProgress, ButtonText, DesaturateMat);
    fields("PlayButtonPressed", &OutOfLevelsEventMenu::PlayButtonPressed);
    fields("ResetButtonPressed", &OutOfLevelsEventMenu::ResetButtonPressed);
    fields("ClosePressed", &OutOfLevelsEventMenu::Close);
}

void OutOfLevelsEventMenu::OnStart() {
    _event = OutOfLevelsEvent::instance();
    // Leaves before anything is registered, so no signal reaches a menu without a running event.
    if (!_event || !_event->IsActive()) return Leave();
    CGUtil::SetText(ResetCost, _event->Config().ResetCost);
    setTimeLeft();
    GlobalEvent->OutOfLevelsEventChanged.Register(this, &OutOfLevelsEventMenu::handleEventStatusChanged);
    GlobalEvent->Tick.Register(this, &OutOfLevelsEventMenu::onTick);
    setLayout();
}
void OutOfLevelsEventMenu::OnDestroyed() {
    GlobalEvent->OutOfLevelsEventChanged.UnRegister(this, &OutOfLevelsEventMenu::handleEventStatusChanged);
    GlobalEvent->Tick.UnRegister(this, &OutOfLevelsEventMenu::onTick);
}

// ---------------------------------------------------------------------- What it shows

// Play leads back to the level that waits below. On a day that was added it may be a main one, which then makes way.
static bool IsLevelBelow() {
    // A main level makes way only while the world is not in "StateBoard". On the board itself Play
    // returns to that level.
    bool makesWay = CurrentLevel::IsLocation(LevelLocation::MAIN) && GameManager->GetWorldStateName() != "StateBoard";
    return EventMenu::IsAroundLevel() && !makesWay;
}

void OutOfLevelsEventMenu::handleEventStatusChanged() { _event && _event->IsActive() ? setLayout() : Leave(); }

void OutOfLevelsEventMenu::setLayout() {
    if (!_event || !CooldownParent || !ExtendedTimeParent || !RewardWindow || !KeysParent || !PlayButton ||
        !TotalKeyProgress)
        return;
    // Whoever sees the new levels here needs no word about them afterwards.
    _event->IsTold = true;
    bool rests = _event->IsOnCooldown();
    CooldownParent->SetActive(rests);
    CGUtil::SetActive(Purse, rests);
    ExtendedTimeParent->SetActive(!rests && _event->GetEventExtended());
    RewardWindow->SetActive(!rests);
    PlayButton->SetActive(!rests);
    CGUtil::SetText(ButtonText, EventMenu::PlayText(!IsLevelBelow()));
    // Hides the parent of each label, so that what surrounds the number goes with it.
    for (auto& amount : MilestoneKeyAmounts) CGUtil::SetActive(amount ? amount->Object().Parent() : nullptr, !rests);
    KeysParent->SetActive(!rests);
    setMilestoneProgress();
}

void OutOfLevelsEventMenu::setMilestoneProgress() {
    constexpr Color open{1, 1, 1, 1}, reached{0.3f, 0.3f, 0.3f, 1};
    // The layout is set again at each change of status, so the earlier copies have to go or the
    // rewards would pile up. The list is emptied before its objects are destroyed.
    for (auto& reward : std::exchange(_rewards, {}))
        if (reward) engine::Destroy(&reward->Object());
    int keys = _event->GetPlayerWins();
    auto& milestones = _event->Milestones();
    // The loop indexes these four lists directly, so it stops at the shortest. The other lists may
    // be shorter still and go through a check of their size.
    std::size_t shown =
        std::min({milestones.size(), MilestoneKeyAmounts.size(), MilestoneChests.size(), MilestonePointers.size()});
    bool isNextShown = false;
    auto show = [](const std::vector<Ref<SceneObject>>& parts, std::size_t i, bool isShown) {
        if (i < parts.size()) CGUtil::SetActive(parts[i], isShown);
    };
    for (std::size_t i = 0; i < shown; i++) {
        // With milestones at 3, 7 and 12 wins and 5 keys, the first is reached, the second is next
        // and the third is merely open.
        bool isOpen = keys < milestones[i].Wins;
        CGUtil::SetText(MilestoneKeyAmounts[i], milestones[i].Wins);
        if (auto& chest = MilestoneChests[i]) {
            chest->SetSharedMaterial(isOpen ? nullptr : DesaturateMat);
            chest->SetTint(isOpen ? open : reached);
            // The closed chest is hidden only where an opened one can take its place. Otherwise it
            // stays, darkened.
            if (i < OpenChests.size()) chest->Object().SetActive(isOpen);
        }
        show(OpenChests, i, !isOpen);
        show(MilestonesReached, i, !isOpen);
        // True just for the first open milestone. There exchange returns the old false and stores
        // true, and later open ones get that true back. For reached ones the exchange is not run
        // at all.
        bool isNext = isOpen && !std::exchange(isNextShown, isNextShown || isOpen);
        CGUtil::SetActive(MilestonePointers[i], isNext);
        show(MilestoneTrays, i, isNext);
        if (isNext) ShowRewards(int(i));
    }
    // There may be fewer than the menu has room for.
    for (std::size_t i = milestones.size(); i < MilestoneChests.size(); i++)
        if (auto& chest = MilestoneChests[i]) CGUtil::SetActive(chest->Object().Parent(), false);
    TotalKeyProgress->SetText(std::to_string(keys) + "/" + std::to_string(_event->GetWinsToCompleteAllMilestones()));
}

void OutOfLevelsEventMenu::ShowRewards(int milestone) {
    if (!RewardClone) return;
    auto place = RewardClone->Object().Parent();
    // The first child of the tray holds the rewards. Without a tray they go next to the object
    // they are copied from.
    if (milestone < int(MilestoneTrays.size()) && MilestoneTrays[milestone])
        place = MilestoneTrays[milestone]->Child(0);
    for (auto& reward : RedeemableItem::Create(_event->Milestones()[milestone].Rewards)) {
        auto copy = engine::Copy(&RewardClone->Object(), place);
        auto view = copy->Find<RewardView>();
        view->InitFromReward(reward);
        // Remembered so that the next layout can destroy the copies.
        _rewards.push_back(view);
    }
}

void OutOfLevelsEventMenu::setTimeLeft() {
    if (!_event) return;
    auto left = _event->TimeLeft();
    if (_event->IsOnCooldown() && CooldownTimer) {
        CooldownTimer->SetText(CGUtil::GetTimerString(double(left)));
    } else if (_event->GetEventExtended() && ExtendedTimer) {
        // An added day that has run out closes the menu. The countdown of the rest simply stays at
        // zero, since new levels may follow.
        if (left > 0)
            ExtendedTimer->SetText(CGUtil::GetTimerString(double(left)));
        else
            Leave();
    }
}

// ---------------------------------------------------------------------- What it leads to

void OutOfLevelsEventMenu::PlayButtonPressed() {
    if (IsLevelBelow()) return Leave();
    auto name = _event ? _event->GetLevel() : "";
    // No name means that the event is inactive, resting or out of levels, so the menu stays as it
    // is.
    if (name.empty()) return;
    auto& machine = GameManager->ActionFSM;
    if (auto before = PregameMenuController::instance()) before->CloseMenu();
    // Waiting steps are dropped before the new one is pushed. In the other order the step that
    // opens the level would be lost too.
    machine->PopAll();
    Leave();
    // The level is numbered by wins plus one, so after 3 wins it is the fourth. The location makes
    // the event count the attempt and the key.
    GameManager->CurrentLevel =
        std::make_shared<CurrentLevel>(name, _event->GetPlayerWins() + 1, LevelLocation::OUT_OF_LEVELS);
    machine->PushNext(std::make_shared<ActionPreGameMenu>(GameManager->CurrentLevel));
}

void OutOfLevelsEventMenu::ResetButtonPressed() {
    // The checks run from left to right, so nothing is bought unless the event rests. The menu
    // closes only when the purchase fails, and stays open to show the new levels when it succeeds.
    if (_event && _event->IsActive() && _event->IsOnCooldown() && !_event->PurchaseReset()) Close();
}

static void CloseWithNews(SceneObject& menu) {
    // Away from a level, the check for the end of content follows once the player closes the menu.
    // Leave skips this, as it serves moves to a level and events that are over.
    if (!EventMenu::IsAroundLevel()) GameManager->ActionFSM->PushNext(std::make_shared<ActionEndOfContentCheck>());
    if (auto base = menu.Find<MenuBase>()) base->Close();
}
void OutOfLevelsEventMenu::Close() { CloseWithNews(Object()); }
void OutOfLevelsEventMenu::Leave() {
    if (auto menu = Object().Find<MenuBase>()) menu->Close();
}

namespace {

// New levels are there. It leads to the menu of the event.
class OutOfLevelsEventPopup : public Component {
public:
    void Describe(Fields& fields) override {
        fields("LookForKeysPressed", &OutOfLevelsEventPopup::LookForKeysPressed);
        fields("ClosePressed", &OutOfLevelsEventPopup::Close);
    }
    void OnStart() override {
        // Set as soon as the popup shows, so another announcement still waiting for a quiet world
        // finds it told and stays away.
        if (auto event = OutOfLevelsEvent::instance()) event->IsTold = true;
    }
    void LookForKeysPressed() {
        // Clears the waiting steps before Tapped pushes the menu of the event. Done afterwards, it
        // would remove that menu as well.
        GameManager->ActionFSM->PopAll();
        Object().Find<MenuBase>()->Close();
        if (auto event = OutOfLevelsEvent::instance()) event->Tapped();
    }
    void Close() { CloseWithNews(Object()); }
};
const Register<OutOfLevelsEventPopup> popup("OutOfLevelsEventPopup");
}
