/*
 * Fills the developers' list in three ways, with cutscenes, levels and visits to animals, and
 * draws the buttons that open it. A press on a button pushes the menu and puts the wanted selector
 * in the place of the plain one, whereupon Fill builds chapters and entries. A press on an entry
 * closes the menu, gathers steps with Chain and hands them over with PushChain. Animals need two
 * presses, one for the animal and one for the kind of visit, and _animalName carries the first
 * over to the second.
 */
#include "tools/devtools/selectors/selectors.h"
#include "app/config/animals/animal_config.h"
#include "app/config/events/event_configs.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/world_touch.h"
#include "app/player/player_animals.h"
#include "board/screens/board_steps.h"
#include "core/constants/menus.h"
#include "core/util/text.h"
#include "engine/animation/timeline.h"
#include "engine/base/text.h"
#include "engine/ui/gui.h"
#include "services/service_manager.h"
#include "story/steps/animal_menu_steps.h"
#include "story/steps/cutscene_steps.h"
#include "tools/devtools/selectors/text_selectors.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/transition_steps.h"
#include "world/world_manager.h"

static const Register<CutsceneSelectController> cutscenes("CutsceneSelectController");
static const Register<EocLevelSelectController> levels("EocLevelSelectController");
static const Register<AnimalInteractSelectController> animals("AnimalInteractSelectController");

// ---------------------------------------------------------------------- Cutscenes

void CutsceneSelectController::Fill() {
    Begin("Cutscenes Select");
    std::string chapter = "-";
    for (auto& timeline : engine::Resources->LoadFolder<engine::Timeline>("Cutscenes")) {
        std::string path(timeline->Path());
        auto name = path.rfind('/');
        std::string in = path.substr(0, name);
        if (in != "Cutscenes" && !in.starts_with("Cutscenes/Chapter")) continue;
        // Only neighbours are compared, so the files of a folder have to come one after another; a
        // folder that came up again later would get a second head. Cutscenes/Chapter2/Intro gives
        // the folder Cutscenes/Chapter2 and the entry Intro.
        if (std::exchange(chapter, in) != in) AddChapter();
        AddEntry(path.substr(name + 1), [this](auto& cutscene) { playCutscene(cutscene); });
    }
    Resize();
    ClearPrefabs();
}

void CutsceneSelectController::playCutscene(const std::string& name) {
    CloseMenu();
    Chain<ActionShowResourcesHUD>(false);
    Chain<ActionSetHUDState>(HUDState::NONE);
    Chain<ActionCutscene>(name);
    Chain<ActionTransitionOutro>();
    Chain<ActionSetHUDState>(HUDState::ALL);
    Chain<ActionShowResourcesHUD>(true);
    GameManager->ActionFSM->PushChain();
}

// ---------------------------------------------------------------------- Levels

void EocLevelSelectController::Fill() {
    Begin("EoC Level Select");
    _prefixes.clear();
    auto& event = GameConfig::instance().OutOfLevelsEvent;
    for (auto& pool : event ? event->LevelPools : std::vector<EoCLevelPool>()) {
        AddChapter();
        for (auto& name : pool.Names()) AddEntry(name, [this](auto& level) { playEoCLevel(level); });
        _prefixes.push_back(pool.Prefix);
    }
    Resize();
    ClearPrefabs();
}

// The first prefix found in the name decides, and it is cut out: with the prefix "Pool", "Pool12"
// leaves "12" and gives 12. A rest that is no number gives -1, without a try at the later
// prefixes. So the order of the pools matters if one prefix is part of another.
int EocLevelSelectController::parseLevel(const std::string& levelName) const {
    for (auto& prefix : _prefixes)
        if (!prefix.empty() && CGUtil::Contains(levelName, prefix))
            return int(engine::ToInteger(CGUtil::ReplaceAll(levelName, prefix, "")).value_or(-1));
    return -1;
}

void EocLevelSelectController::playEoCLevel(const std::string& levelName) {
    // First, since nothing may be left on the chain for a name that is none.
    int number = parseLevel(levelName);
    CloseMenu();
    if (number < 1) return;
    Chain<ActionSetGameState>(GameState::PREGAME_SELECT);
    GameManager->SetHUDState(HUDState::NONE);
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>(levelName, number, LevelLocation::MAIN);
    Chain<ActionPreGameMenu>(GameManager->CurrentLevel);
    GameManager->ActionFSM->PushChain();
}

// ---------------------------------------------------------------------- Animals

void AnimalInteractSelectController::Fill() {
    Begin("Animal Select");
    auto config = AnimalConfig::instance();
    // A copy, as the sort must not change the order in the shared config. The sort is stable, so
    // that animals of one chapter keep the order they have there.
    std::vector<AnimalData> list = config ? config->AnimalList : std::vector<AnimalData>();
    std::ranges::stable_sort(list, {}, &AnimalData::UnlockChapter);
    for (auto& animal : list) {
        if (!animal.UnlockChapter || animal.HiResWorldPrefabName.empty()) continue;
        // Chapters without animals have a head that nobody sees, so that each stands for the one of its number.
        while (Chapters() < animal.UnlockChapter) AddChapter(false);
        // Heads are only added at the end, which is why the list is sorted. If the first animal is
        // of chapter 2, heads 0 and 1 are hidden and head 2 is shown; a second one of chapter 2
        // finds three heads and adds none.
        if (Chapters() == animal.UnlockChapter) AddChapter();
        AddEntry(animal.Name, [this](auto& name) { loadInteractions(name); });
    }
    Resize();
    // Only hidden and not cleared, since loadInteractions still makes copies of them.
    SetPrefabButtonsActive(false);
}

void AnimalInteractSelectController::loadInteractions(const std::string& animalName) {
    _animalName = animalName;
    ClearButtons();
    if (Title) Title->SetText(animalName + " Interactions");
    // Collections has to stay the last kind, and the values have to run from 0 without gaps, or
    // kinds are missed.
    for (int kind = 0; kind <= int(AnimalInteractManager::OpenType::Collections); kind++)
        AddEntry(std::string(engine::NameOf(AnimalInteractManager::OpenType(kind))),
                 [this](auto& name) { playInteraction(name); });
    Resize();
    ClearPrefabs();
}

void AnimalInteractSelectController::playInteraction(const std::string& kind) {
    // The entry's text is the enumerator's name from loadInteractions, so it turns back into the
    // value; any other text would mean Washing.
    auto type = engine::EnumOf<AnimalInteractManager::OpenType>(kind);
    CloseMenu();
    Chain<ActionTransitionIntro>(TransitionType::LEAVES);
    Chain<ActionAnimalInteract>(_animalName, type.value_or(AnimalInteractManager::OpenType::Washing));
    Chain<ActionTransitionOutro>();
    Chain<ActionSetHUDState>(HUDState::ALL);
    GameManager->ActionFSM->PushChain();
}

// ---------------------------------------------------------------------- Where they open

namespace {

// Offers the selectors over the world, in a scene for developers.
class SelectorButtons : public Component {
public:
    void OnStart() override {
        // Scenes come and go below it.
        Object().SetPersistent(true);
        engine::Gui->Drawing.Register(this, [] {
            if (!GameManager->Initialized() || !ServiceManager::WorldTouch().IsWorldIdle()) return;
            Offer<AnimalInteractSelectController>(0, "Animals");
            Offer<CutsceneSelectController>(1, "Cutscenes");
            Offer<EocLevelSelectController>(2, "Last levels");
            Offer<StorySelectController>(3, "Stories");
            Offer<LanguageSelectController>(4, "Languages");
            // No way in the game leads to these yet.
            if (IsPressed(5, "Playgrounds")) MenuManager->PushMenu("PlaygroundMenu", true);
            if (IsPressed(6, "Goals")) MenuManager->PushMenu(GameConst::Menu_QuestMenu, true);
            if (IsPressed(7, "Everybody")) BringEverybody();
        });
    }

private:
    // Draws the button as well as asking about it, so it has to run each time the GUI is drawn.
    // Row 3 starts at 120 + 46 * 3 = 258, and a height of 40 leaves 6 to the next.
    static bool IsPressed(int row, const char* name) {
        return engine::Gui->Button({10, 120 + 46 * float(row), 160, 40}, name);
    }
    // All animals, also those that the player hasn't met. They are clean, and none of them is his for it.
    static void BringEverybody() {
        for (auto* animal : AnimalConfig::instance()->GetAnimalList(false)) {
            PlayerState::CleanAnimal(animal->Name, {}, true);
            GameManager->CurrentWorld->Animals.SpawnAnimal(animal, {}, {}, false);
        }
    }
    // The menu comes with a selector of the base class, and Load puts T in its place and fills it.
    // Without a menu or a selector nothing more happens.
    template <class T> static void Offer(int row, const char* name) {
        if (!IsPressed(row, name)) return;
        auto menu = MenuManager->PushMenu("CheatSelectMenu", true);
        if (auto selector = menu ? menu->Find<CheatSelectController>() : nullptr) selector->template Load<T>();
    }
};
const Register<SelectorButtons> selectorButtons("SelectorButtons");
}
