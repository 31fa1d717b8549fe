/*
 * Carries one task row from its first showing to its end. InitTask comes first, since the other
 * methods rely on the task, cost and journal it stores. A press leads either to a level that
 * brings leaves, or to a flight of leaves after which SpendLeaf closes the journal and starts the
 * story. The balance isn't touched then: the journal finds the told story later and calls
 * SetComplete, which pays, and then AnimateAllChecks and AnimateOut. SetComplete has to come
 * before AnimateOut, as it stores where the chapter's bar starts.
 */
#include "progression/journal/adventure_task.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "board/screens/board_steps.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/constants/state_keys.h"
#include "core/constants/story_words.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/lists.h"
#include "core/util/objects.h"
#include "effects/flights/arc_movements.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/scene/tweens.h"
#include "engine/ui/controls.h"
#include "progression/adventure_menu.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_base.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/reward_steps.h"
#include "ui/text_fixer.h"
#include "ui/tutorials.h"
#include "world/story_util.h"

static const Register<AdventureTaskController> registered("AdventureTaskController");

void AdventureTaskController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainAnim, AnimPanel, TaskIcon, DescriptionLabel, CostLabel, EarnLabel, MainButton, EarnButton, Checks,
                  SpendLocator, SpendObject);
    fields("ButtonPressed", &AdventureTaskController::ButtonPressed);
}

void AdventureTaskController::InitTask(const Ref<AdventureMenuController>& journal, TaskNode& task) {
    _controller = journal;
    _currTask = &task;
    _cost = task.GetCost();
    _isTutorial = AdventureMenuController::IsNew();
    // While the journal is new, the first row made leaves its button with FMan. Later rows find
    // the place taken.
    if (_isTutorial && MainButton && _controller->FMan && !_controller->FMan->FirstTaskButton)
        _controller->FMan->FirstTaskButton = MainButton->Object().Find<engine::UIRect>();
    auto* chapter = StoryUtil::GetChapterNode();
    // A task without an icon borrows its chapter's picture. With neither, the picture stays null
    // and the row keeps the one it has.
    auto picture = task.TaskIcon || !chapter ? task.TaskIcon : RedeemableItem::Sprite(chapter->ImageName);
    if (TaskIcon && picture) TaskIcon->SetPicture(picture);
    FixedText(DescriptionLabel, Localizer::Key(task.LocKey));
    for (auto& label : {CostLabel, EarnLabel}) CGUtil::SetText(label, std::to_string(_cost));
    ShowWhetherItCanBePaid();
    auto* part = dynamic_cast<const MultiTaskNode*>(&task);
    // Part counts from 1 and the earlier parts are done: part 3 of 4 starts with two ticks. A
    // plain task passes 0, and ShowChecks hides all its checks.
    ShowChecks(part ? part->Part - 1 : 0);
}

// Shows one of the two buttons; a balance equal to the cost is enough. A tutorial row keeps the
// main button even when leaves are short, so ButtonPressed asks for the balance again.
void AdventureTaskController::ShowWhetherItCanBePaid() {
    bool canPay = _isTutorial || PlayerState::GetLeavesBalance() >= _cost;
    CGUtil::SetActive(MainButton, canPay);
    CGUtil::SetActive(EarnButton, !canPay);
}

// Shows as many checks as the task has parts and ticks the first ones. With five checks, three
// parts and done at 2, three are visible and the first two are ticked.
void AdventureTaskController::ShowChecks(int done) {
    auto* part = dynamic_cast<const MultiTaskNode*>(_currTask);
    for (int i = 0; i < int(Checks.size()); i++) {
        auto& check = Checks[std::size_t(i)];
        CGUtil::SetActive(check, part && i < part->TotalParts);
        if (check) check->SetSilently(i < done);
    }
}
void AdventureTaskController::PopIn(int check, float delay) {
    constexpr float popping = 0.35f;
    if (!CGUtil::CheckIndex(Checks, check)) return;
    auto& mark = Checks[std::size_t(check)]->Mark;
    // Set at once, not after the delay, or the mark would be seen at full size before it pops in.
    mark->SetLocalScale(0);
    engine::Scale(mark, 1, popping).With(Ease::OutBack).Delay(delay);
}

// Rows follow each other by 0.2, so index 2 starts after 0.4. Only the inner panel is hidden until
// then; the row itself stays active.
void AdventureTaskController::SlideIn(int index) {
    constexpr float apart = 0.2f;
    CGUtil::SetActive(AnimPanel, false);
    After(float(index) * apart, [this] {
        CGUtil::SetActive(AnimPanel, true);
        if (MainAnim) MainAnim->Play("SlideIn");
    });
}

// ---------------------------------------------------------------------- Its story has been told

void AdventureTaskController::SetComplete() {
    // Read before the task is completed: afterwards the progress includes this task, and the bar
    // would have nothing to fill.
    _previousCompletionPercentage = StoryUtil::GetChapterProgress();
    _currTask->SetComplete();
    PlayerState::Exchange(_currTask->NodeName, ResourceType::Leaves, _cost);
    // A paid row stays for a while to play its animations and mustn't be bought again.
    for (auto& button : {MainButton, EarnButton}) CGUtil::SetActive(button, false);
}
void AdventureTaskController::AnimateLastCheck() {
    constexpr float seen = 0.4f;
    // Part counts from 1 and checks from 0, so the part before this one is at Part - 2: for part 3
    // that is index 1. Part 1 gives -1, which PopIn turns away.
    if (auto* part = dynamic_cast<const MultiTaskNode*>(_currTask)) PopIn(part->Part - 2, seen);
}
void AdventureTaskController::AnimateAllChecks() {
    constexpr float first = 0.3f, apart = 0.1f;
    auto* part = dynamic_cast<const MultiTaskNode*>(_currTask);
    if (!part) return;
    ShowChecks(part->Part);
    // The marks follow one another: for three parts they start at 0.3, 0.4 and 0.5.
    for (int i = 0; i < part->Part; i++) PopIn(i, first + float(i) * apart);
}
void AdventureTaskController::AnimateOut() {
    // The journal gets the progress from before SetComplete and the one that holds now, and fills
    // its bar between the two.
    if (_controller) _controller->AnimateBar(_previousCompletionPercentage, StoryUtil::GetChapterProgress());
    if (MainAnim) MainAnim->Play("SlideOut");
}

// ---------------------------------------------------------------------- It is bought

void AdventureTaskController::ButtonPressed() {
    constexpr float SPEND_ANIM_TIME = 1.5f;
    if (!_controller || _controller->IsAnimating()) return;
    // It may have pointed at this button, and would darken whatever comes next.
    Tutorials::EndCurrentTutorial();
    if (PlayerState::GetLeavesBalance() < _cost) return OfferLevel();
    // Keeps the journal open while the leaves fly. The test at the top then also stops a second
    // press, on this row or another.
    _controller->SetCloseEnabled(false);
    AnimateLeafBuy();
    // Runs by the clock and doesn't wait for the leaves to report. With a cost of 3 they land at
    // 1, 1.15 and 1.3, before the journal closes at 1.5.
    After(SPEND_ANIM_TIME, [this] { SpendLeaf(); });
}

// Levels bring leaves.
void AdventureTaskController::OfferLevel() {
    auto& machine = GameManager->ActionFSM;
    bool isOver = PlayerState::MaxLevelCompleted() >= GameConfig::MaxPlayableLevel();
    // No level can be started from here, so the journal just closes. If the levels have run out,
    // the end of content menu says so.
    if (isOver || PlayerState::GetBool(GameConst::PLAY_BUTTON_LOCKED)) {
        _controller->ClosePressed();
        if (isOver) machine->PushState(std::make_shared<ActionEndOfContentMenu>(false));
        return;
    }
    // Has to be told before the menu is popped, since the journal sets its next state as it is
    // destroyed. ClosePressed isn't used, because it would give the world back first.
    _controller->SetNextGameState(GameState::PREGAME_SELECT);
    MenuManager->PopNow(GameConst::Menu_AdventureMenu);
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    // The row may be gone with its journal by now, so from here on no member is used, just the
    // machine.
    machine->PopAll();
    machine->Chain(std::make_shared<ActionStartLatestLevel>(false));
    machine->Chain(std::make_shared<ActionSetGameState>(GameState::PREGAME_SELECT));
    machine->PushChain();
}

void AdventureTaskController::AnimateLeafBuy() {
    constexpr float apart = 0.15f;
    // Changes what the HUD shows; the exchange itself waits for SetComplete.
    ResourcesHUD::FakeLeafRemove(true, _cost);
    // Without a place to fly to the leaves are left out, and the purchase goes on by the timer in
    // ButtonPressed.
    if (!SpendLocator) return;
    SoundManager::PlaySFX("extra_moves_fly");
    for (int i = 0; i < _cost; i++) After(float(i) * apart, [this] { SendLeaf(); });
}

void AdventureTaskController::SendLeaf() {
    constexpr float flying = 1, large = 1.2f;
    Vector3 start = ResourcesHUD::GetLeavesPosition(), end = SpendLocator->Position();
    // Start and end share one depth, so the leaf flies within a plane.
    start.z = end.z;
    auto leaf = ParticleManager::Play(EffectId::SpendLeafEffect, start, {}, -1, &_controller->Object());
    // A leaf that wasn't made doesn't arrive either. The closing tick then stays away, but
    // SpendLeaf still comes.
    if (!leaf) return;
    auto object = Ref(&leaf->Object());
    object->SetLocalScale(large);
    engine::Scale(object, 1, flying);
    ArcMovements::Horizontal(object, start, end, flying).Then(this, [this, object] {
        engine::Destroy(object);
        LeafArrived();
    });
}

void AdventureTaskController::LeafArrived() {
    SoundManager::PlaySFX("postgame_leaf_counter");
    if (auto light = ParticleManager::Play(EffectId::PostGameLeafIconEffect, SpendLocator->Position(), {}, -1,
                                           &_controller->Object()))
        light->SetSimulationSpeed(1.5f);
    // The button gives way to the tick with the last leaf only.
    if (++_arrived < _cost) return;
    // The tick grows where the button shrinks away.
    constexpr float seconds = 0.12f;
    if (MainButton) engine::Scale(&MainButton->Object(), 0, seconds);
    if (!SpendObject) return;
    SpendObject->SetActive(true);
    SpendObject->SetLocalScale(0);
    engine::Scale(SpendObject, 1, 2 * seconds).Delay(seconds).With(Ease::OutBack);
}

// The world is safe: what else was to be said after the first levels isn't said any more.
static void EndFirstWinStories() {
    // Starts at the event for a won game and completes one story after another, asking each for
    // the next. The walk ends when there is none, or when a node names itself, which would
    // otherwise go round for ever.
    GlobalEvent->StoryNextCompleteEvent.Invoke();
    BaseNode* node = StoryUtil::GetEventNode(NodeEventType::EVENT_WIN_GAME);
    while (auto* story = node ? node->GetNextStory() : nullptr) {
        if (story == node) return;
        story->SetComplete();
        node = story;
    }
}

// Closes the journal and starts the story. No leaves are taken here: the task stays unfinished
// until the journal next opens and finds that it has no story left.
void AdventureTaskController::SpendLeaf() {
    _controller->Object().Find<MenuBase>()->Close();
    // The story has the world at once, while the book still fades.
    GameManager->SetState(GameState::WORLD);
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    // Another device of the player has finished it meanwhile.
    if (_currTask->IsComplete()) return AdventureMenuController::GiveWorldBack();
    if (_isTutorial) ServiceManager::Analytics().TutorialStep("AdventureGuide-3", GameConst::GAME_TUTORIALSTEP_FTUE);
    if (_currTask->TaskId == GameConst::CH1_TASK1) EndFirstWinStories();
    ServiceManager::Analytics().TutorialStep("leafSpend_" + _currTask->TaskId, GameConst::GAME_TUTORIALSTEP_LEAF_SPEND);
    GlobalEvent->TaskPlayed.Invoke();
    // With no story to play, nothing else would bring back the HUD, so it is done here.
    if (!_currTask->PlayNextStory()) AdventureMenuController::GiveWorldBack();
}
