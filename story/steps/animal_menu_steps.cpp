#include "story/steps/animal_menu_steps.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/player/state_key.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "core/util/safe_call.h"
#include "engine/base/registry.h"
#include "engine/base/text.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/steps/story_command.h"
#include "ui/steps/transition_steps.h"
#include "ui/world_buttons.h"

static const Register<ActionAnimalInteract> animalInteract("ActionAnimalInteract");
static const Register<ActionSaveAnimal> saveAnimal("ActionSaveAnimal");
static const Register<ActionFeedBaby> feedBaby("ActionFeedBaby");
static const Register<ActionAnimalUnlockNotification> unlockNotification("ActionAnimalUnlockNotification");
static const Register<ActionRosterFTUE> rosterFTUE("ActionRosterFTUE");

using AnimalInteractManager::OpenType;

namespace {
// Leaves that also come after a skipped talk: the visit isn't skipped, and is built behind them. One that has just ended
// takes along what all visits share, so it has to be gone first.
struct ActionCoverVisit : ActionTransitionIntro {
    ActionCoverVisit() : ActionTransitionIntro(TransitionType::LEAVES) {}
    void OnWillEnter() override {}
    void OnEnter() override {
        Invoke([this] { Cover(); }, 0.1f);
    }
    void OnUpdate() override {
        if (_isAlone) ActionTransitionIntro::OnUpdate();
    }

private:
    void Cover() {
        _isAlone = true;
        ActionTransitionIntro::OnEnter();
    }
    bool _isAlone = false;
};
const Register<ActionCoverVisit> coverVisit("ActionCoverVisit");
}

// ---------------------------------------------------------------------- What scripts say

namespace {
void Visit(const std::string& animal, OpenType openType) {
    Tell<ActionCoverVisit>();
    Tell<ActionAnimalInteract>(animal, openType);
}

// By its exact name or its number. What is no toy is the sponge.
OpenType ToyOf(const std::string& text) {
    auto toy = engine::EnumOf<OpenType>(text);
    if (auto number = engine::ToInteger(text))
        if (*number >= 0 && *number <= int(OpenType::Drink)) toy = OpenType(*number);
    return toy == OpenType::Collections ? OpenType::Washing : toy.value_or(OpenType::Washing);
}

const StoryCommand interactTutorial("play_interact_ftue", "Play Interact FTUE", {},
                                    [](const StoryLine&) { Visit(AnimalConfig::LION, OpenType::Washing); });
const StoryCommand wash("wash_animal", "Go to washing the animal", {"Animal,Animal"},
                        [](const StoryLine& line) { Visit(line.Text(1), OpenType::Washing); });
const StoryCommand play("play_with_toy", "Go to play with a toy for animal", {"Toy,Toy", "Animal,Animal"},
                        [](const StoryLine& line) { Visit(line.Text(2), ToyOf(line.Text(1))); });
const StoryCommand save("save_animal", "Save animal presentation", {"Animal,Animal"},
                        [](const StoryLine& line) { Tell<ActionSaveAnimal>(line.Text(1)); });
const StoryCommand feed("feed_baby", "Feed Baby interact sequence", {},
                        [](const StoryLine&) { Tell<ActionFeedBaby>(); });

const StoryCommand roster("roster_ftue", "Show FTUE for Liam being added to roster", {}, [](const StoryLine&) {
    Tell<ActionSetHUDState>(HUDState::ALL);
    Tell<ActionAnimalUnlockNotification>(AnimalConfig::LION);
    Tell<ActionRosterFTUE>();
});

// Older scripts hold it. Petting needs no word from them.
const StoryCommand petting("petting_ftue", "Show FTUE for Liam being added to roster", {}, [](const StoryLine&) {});
}

// ---------------------------------------------------------------------- Screens

ActionAnimalInteract::ActionAnimalInteract(std::string animal, OpenType openType)
    : ActionMenu(GameConst::Menu_Animal_Interact, GameStateGroup::WORLD),
      _animalToShow(animal.empty() ? PlayerState::GetFavoriteAnimal() : std::move(animal)), _openType(openType) {}

void ActionAnimalInteract::OnEnter() {
    ActionMenu::OnEnter();
    // Leaves cover the way there. Without that screen nobody else would take them away.
    if (!_menuGO && TransitionManager::HasTransition()) TransitionManager::End({}, 0.5f);
    auto visit = HasOpened() && _menuGO ? _menuGO->Find<AnimalVisit>() : nullptr;
    if (!visit) return;
    GameManager->SetState(GameState::ANIMAL_INTERACT);
    GameManager->SetHUDState(HUDState::NONE);
    ResourcesHUD::ShowAll(false);
    visit->Init(_animalToShow, _openType);
}

void ActionAnimalInteract::OnExit() {
    ActionMenu::OnExit();
    if (!HasOpened() || !GameManager->StoryFSM->IsEmpty()) return;
    Chain<ActionTransitionOutro>();
    if (_myFSM && !_myFSM->IsEmpty()) return GameManager->ActionFSM->PushChain();
    Chain<ActionShowResourcesHUD>(true);
    Chain<ActionSetHUDState>(HUDState::ALL);
    GameManager->ActionFSM->PushChainLast();
}

ActionSaveAnimal::ActionSaveAnimal(std::string_view animalName)
    : ActionMenu(GameConst::Menu_AnimalUnlockMenu, GameStateGroup::WORLD), _animalName(animalName) {}

void ActionSaveAnimal::OnEnter() {
    if (_animalName.empty()) return ExitState();
    ActionMenu::OnEnter();
    if (HasOpened() && _menuGO) _menuGO->Send("Init", _animalName);
}

ActionFeedBaby::ActionFeedBaby() : ActionMenu(GameConst::Menu_FeedBabyMenu, GameStateGroup::WORLD) {}

void ActionFeedBaby::OnEnter() {
    ActionMenu::OnEnter();
    if (!HasOpened() || !_menuGO) return;
    ResourcesHUD::ShowAll(false);
    _menuGO->Send("Init");
}

// ---------------------------------------------------------------------- Around the world

void ActionAnimalUnlockNotification::OnEnter() {
    _hud = WorldButtons::instance();
    if (!_hud) return ExitState();
    _hud->ShowAnimalUnlockReadyNotification(_animalName, CGUtil::SafeAction(this, [this] { ExitState(); }));
}

// Nobody else would end it when that HUD is gone.
void ActionAnimalUnlockNotification::OnUpdate() {
    if (!_hud) ExitState();
}

// Whom the player has known since the first morning needs no introduction: his card is there when the album is new.
void ActionRosterFTUE::OnEnter() {
    auto config = AnimalConfig::instance();
    if (!config) return;
    for (auto* animal : config->GetUnlockedAnimals()) {
        PlayerState::UnlockAnimalCollection(animal->Name);
        PlayerState::SetValue(StateKey(GameConst::PLAYER_ANIMALS_NOTIFY_IN_COLLECTION, animal->Name), true);
    }
}

// A menu that the player has just opened, such as the store, would lie below the panel, and neither could be closed.
void ActionRosterFTUE::Explain() {
    constexpr auto tutorial = "RosterButton-1";
    if (MenuManager->HasModal() || !GameManager->ActionFSM->IsEmpty()) return;
    // A story may be told before there is a way into the album.
    if (auto hud = WorldButtons::instance(); hud && !hud->HasAlbum()) return ExitState();
    _isExplained = true;
    PlayerState::TutorialCompleted(tutorial, true, false);
    if (auto tutorials = TutorialManager::instance()) tutorials->PlayTutorial(tutorial, false, true);
    MenuManager->MenuPoppedEvent.Register(this, &ActionRosterFTUE::OnMenuPopped);
    // Without the panel the player isn't sent there.
    if (!TutorialManager::IsPlayingTutorial()) ExitState();
}
void ActionRosterFTUE::OnMenuPopped(const std::string& name) {
    if (name == GameConst::Menu_Animal_Interact) _wasThere = true;
}
// What comes next would open under the leaves, and hold up the step that takes them away.
void ActionRosterFTUE::OnUpdate() {
    if (!_isExplained) return Explain();
    if (_wasThere && !TransitionManager::HasTransition()) ExitState();
}
void ActionRosterFTUE::OnExit() { MenuManager->MenuPoppedEvent.UnRegister(this, &ActionRosterFTUE::OnMenuPopped); }
