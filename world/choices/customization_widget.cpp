/*
 * Lets the player try the looks of one task and settles the result. Init makes a button for each
 * choice, ChoicePressed shows a pick in the world, and SubmitPressed pays for it and saves it.
 * Closing by other ways ends in OnMenuPopped, which answers the task with SaveNoChoice.
 * _choiceTask tells the two apart: it is set while an answer is owed, and whoever gives the answer
 * takes it out first. The action opens the menu and then passes the task to Init.
 */
#include "world/choices/customization_widget.h"
#include "app/config/animals/animal_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_tutorials.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "core/constants/menus.h"
#include "core/constants/story_words.h"
#include "core/constants/tutorials.h"
#include "core/util/lists.h"
#include "core/util/objects.h"
#include "engine/render/tweens.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/tutorials.h"
#include "world/choice_task.h"
#include "world/choices/customization_choice.h"
#include "world/story_items.h"
#include "world/task_state_manager.h"
#include "world/world_manager.h"

static const Register<CustomizationWidget> widget("CustomizationWidget");
static const Register<ActionCustomizationWidget> action("ActionCustomizationWidget");

void CustomizationWidget::Describe(Fields& fields) {
    ENGINE_FIELDS(CloseButton, SubmitButton, ChoicePrefab, ButtonsParent, ChoiceScreenImage, ChoiceScreenImageBG, Purse,
                  AutoSelect);
    fields("SubmitPressed", &CustomizationWidget::SubmitPressed);
    fields("ClosePressed", &CustomizationWidget::ClosePressed);
}

// The first time somebody picks a look, a few words tell how. Answers whether this is that time.
static bool Explain(const ChoiceTask& task) {
    auto tutorials = Tutorials::instance();
    if (!tutorials || task.TaskId != GameConst::CH1_TASK3) return false;
    // Completion is recorded as soon as the words start, so leaving halfway does not bring them
    // back.
    if (PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_ChoiceFTUE_1)) return false;
    tutorials->PlayTutorial(GameConst::TUTORIAL_ChoiceFTUE_1, false, true);
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_ChoiceFTUE_1, true, true);
    ServiceManager::Analytics().TutorialStep(GameConst::TUTORIAL_LiamDoorChoices, GameConst::GAME_TUTORIALSTEP_FTUE);
    return true;
}

// Who can pay for none has the first look for nothing. Otherwise the story would wait for ever.
static void HelpWhoIsPoor(const ChoiceTask& task) {
    // One look within reach is enough to change nothing. With 50 coins and prices of 100 and 80,
    // look 0 is marked as bought and costs 0 from then on.
    for (int i = 0; i < int(task.Choices.size()); i++)
        if (ChoiceCosts::GetCost(task.TaskId, i) <= PlayerState::GetCoinCurrency()) return;
    TaskStateManager::SetTaskChoicePurchased(task.TaskId, 0);
}

// With the animals that a story has left there, which don't live in the world yet.
void CustomizationWidget::HideAnimals(bool hide) {
    _animals.Hide(hide);
    auto world = GameManager->CurrentWorld;
    // A repeated call with the same value fades nothing, which lets both OnMenuPopped and
    // OnDestroyed bring the animals back. Without a world the flag stays as it was.
    if (!world || std::exchange(_hasHidden, hide) == hide) return;
    auto config = AnimalConfig::instance();
    for (auto* animals : {&config->AnimalList, &config->BoardAnimals})
        for (auto& animal : *animals)
            if (auto guest = world->WorldObjects.Get(animal.Name)) engine::Fade(guest, hide ? 0 : 1, 0.3f);
}

void CustomizationWidget::Init(const Ref<ChoiceTask>& choiceTask, bool force) {
    _choiceTask = choiceTask;
    _force = force;
    if (CloseButton) CloseButton->Object().SetActive(!force);
    // Nothing can be confirmed until ChoicePressed has set a pick.
    if (SubmitButton) SubmitButton->SetInteractable(false);
    if (!choiceTask || !ChoicePrefab) return;
    MenuManager->MenuPoppedEvent.Register(this, &CustomizationWidget::OnMenuPopped);
    HideAnimals(true);
    _isExplained = Explain(*choiceTask);
    // Comes before the buttons are made, so that a look given for nothing counts as bought by
    // then.
    if (force) HelpWhoIsPoor(*choiceTask);
    // The present look stays the player's, also if it got a price later.
    if (!force) TaskStateManager::SetTaskChoicePurchased(choiceTask->TaskId, choiceTask->GetChoiceIndex());
    // Button i stands for choice i. ChoicePressed and SubmitPressed use the same index for both
    // lists.
    for (int i = 0; i < int(choiceTask->Choices.size()); i++) {
        auto button = engine::Instantiate(ChoicePrefab, ButtonsParent)->Find<CustomizationChoice>();
        button->Init(this, *choiceTask, i, _isExplained);
        _choices.push_back(button);
    }
    // Whoever reads prices wants to know what can be paid. The counters of the world would hide the place.
    ResourcesHUD::ShowAll(false);
    CGUtil::SetActive(Purse, std::ranges::any_of(_choices, [](auto& choice) { return choice->IsPurchaseable(); }));
    int present = choiceTask->GetChoiceIndex();
    // The present look only gets its bubble and is not pressed. _pickIndex stays -1, so there is
    // nothing to submit until the player picks.
    if (choiceTask->IsRechoosing()) {
        if (CGUtil::CheckIndex(_choices, present)) _choices[std::size_t(present)]->ShowSpeechBubble(true, true);
    } else if (AutoSelect && !_choices.empty()) {
        // Set before the press, because ChoicePressed uses the flag up to tell this pick from the
        // player's own.
        _isAutoSelectChoice = true;
        _choices[0]->Pressed();
    }
}

void CustomizationWidget::ChoicePressed(int index) {
    _pickIndex = index;
    SoundManager::PlaySFX("customization_switch");
    if (_choiceTask) _choiceTask->ChoiceSelected(index);
    ShowPreview(_choiceTask ? CGUtil::SafeGet(_choiceTask->Choices, index).ChoiceScreenSprite : nullptr);
    // The automatic pick must leave the arrow and the tutorial alone, as the player has not acted
    // yet. Exchange clears the flag, so the next press counts as the player's.
    bool isOwnPick = !std::exchange(_isAutoSelectChoice, false);
    for (int i = 0; i < int(_choices.size()); i++) {
        auto& choice = _choices[std::size_t(i)];
        if (isOwnPick) choice->ShowArrow(false);
        choice->ShowSpeechBubble(i == index, true);
    }
    if (SubmitButton) SubmitButton->SetInteractable(true);
    if (isOwnPick) Tutorials::EndCurrentTutorial();
}

void CustomizationWidget::ShowPreview(const std::shared_ptr<engine::Picture>& picture) {
    // A look without a picture hides both the image and what lies behind it, so the last look's
    // picture doesn't linger.
    if (!ChoiceScreenImage) return;
    if (picture) ChoiceScreenImage->SetPicture(picture);
    CGUtil::SetActive(ChoiceScreenImage, bool(picture));
    CGUtil::SetActive(ChoiceScreenImageBG, bool(picture));
}

void CustomizationWidget::SubmitPressed() {
    if (_pickIndex == -1 || !_choiceTask) return;
    Tutorials::EndCurrentTutorial();
    // The price is asked for again here, so it is the one that holds at the moment of paying.
    int cost = ChoiceCosts::GetCost(_choiceTask->TaskId, _pickIndex);
    auto look = std::make_shared<TaskChoiceItem>(_choiceTask->TaskId, _pickIndex);
    // Who can't pay keeps the pick, and nothing else changes.
    if (cost > 0 && !PlayerState::Exchange(look->Type(), ResourceType::Coins, cost, {look}))
        return _choices[std::size_t(_pickIndex)]->PointAtPrice();
    // Taken out before closing, or OnMenuPopped would find the task and call SaveNoChoice. The
    // local reference is what SaveChoice is called on afterwards.
    auto task = std::exchange(_choiceTask, nullptr);
    Close();
    task->SaveChoice();
}

void CustomizationWidget::ClosePressed() {
    // Otherwise no answer is given here: the popped menu leads to OnMenuPopped, which finds the
    // task still set.
    if (_force) return;
    Close();
}

void CustomizationWidget::OnMenuPopped(const std::string& name) {
    // The event comes for other menus too, and only this widget's own name matters.
    if (name != Object().Name()) return;
    HideAnimals(false);
    // Empty after a confirmed choice, which has given its answer already.
    auto task = std::exchange(_choiceTask, nullptr);
    if (!task || task->Doomed()) return;
    if (_isExplained) Tutorials::EndCurrentTutorial();
    task->SaveNoChoice();
}
void CustomizationWidget::OnDestroyed() {
    // Covers a widget that is destroyed without its menu having been popped.
    HideAnimals(false);
    MenuManager->MenuPoppedEvent.UnRegister(this, &CustomizationWidget::OnMenuPopped);
}

void CustomizationWidget::Close() {
    ResourcesHUD::ShowAll(false);
    MenuManager->PopMenu(&Object(), 0.15f);
}

ActionCustomizationWidget::ActionCustomizationWidget(const Ref<ChoiceTask>& choiceTask, bool force)
    : ActionMenu(GameConst::Menu_CustomizationWidget, GameStateGroup::WORLD), _choiceTask(choiceTask), _force(force) {}

void ActionCustomizationWidget::OnEnter() {
    // With no task the step ends at once and no menu is opened.
    if (!_choiceTask) return ExitState();
    // Has to run first, since _menuGO is read right after it.
    ActionMenu::OnEnter();
    auto widget = _menuGO ? _menuGO->Find<CustomizationWidget>() : nullptr;
    if (!widget) return;
    GameManager->SetHUDState(HUDState::NONE);
    widget->Init(_choiceTask, _force);
}

// Nothing is left to choose from, and a first choice has no button that leaves it.
void ActionCustomizationWidget::OnUpdate() {
    if (!_choiceTask) MenuManager->PopMenu(_menuGO);
    ActionMenu::OnUpdate();
}
