/*
 * Fills a list with a button for each level file and acts on the one that is pressed. OnStart
 * calls LoadType, which sorts the names with IsBefore and copies a template button for each, while
 * OnFilterUpdated only shows and hides those copies. Choose makes the level current through
 * assignLevel, then either starts it or keeps it in a static variable until TakeChosen fetches it.
 */
#include "board/screens/level_select_controller.h"
#include "app/config/levels_resource_manager.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "board/screens/board_steps.h"
#include "core/util/objects.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"
#include "engine/scene/scenes.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"

static const Register<LevelSelectController> registered("LevelSelectController");

void LevelSelectController::Describe(Fields& fields) {
    ENGINE_FIELDS(LevelButtonClone, ContentRT, FilterInput);
    fields("LoadType", &LevelSelectController::LoadType);
    fields("OnFilterUpdated", &LevelSelectController::OnFilterUpdated);
}

// ---------------------------------------------------------------------- The order of the list

namespace {
// The sort key of a level name. "12_3" becomes world 12 and level 3 and comes before "12_10",
// since numbers aren't compared as text. "cave_7" has no numbered world and comes before both, and
// "12_x" comes after them because it lacks a number. It holds a view of the name, which must
// outlive it.
struct Place {
    explicit Place(std::string_view name) : text(name) {
        auto parts = engine::Split(name, '_');
        worldText = parts.front();
        if (auto number = engine::ToInteger(worldText)) {
            hasNumberedWorld = true;
            world = *number;
            // Cleared so that only the number counts in a numbered world, and not how it is
            // spelled.
            worldText = {};
        }
        auto number = parts.size() > 1 ? engine::ToInteger(parts[1]) : std::nullopt;
        lacksNumber = !number;
        level = number.value_or(0);
    }
    // Compares the fields from top to bottom, so moving one changes the order of the list. The
    // full text comes last and separates names with equal numbers, such as "12_3" and "12_3_b".
    auto operator<=>(const Place&) const = default;

    // In the order in which they count.
    bool hasNumberedWorld = false;
    std::int64_t world = 0;
    std::string_view worldText;
    bool lacksNumber = false;
    std::int64_t level = 0;
    std::string_view text;
};
}

bool LevelSelectController::IsBefore(std::string_view x, std::string_view y) { return Place(x) < Place(y); }

// ---------------------------------------------------------------------- The list

void LevelSelectController::OnStart() {
    // Where the list comes before the game, the choice would find no player's state.
    ServiceManager::QuboClient().InitService();
    LoadType(int(LevelSelectType::Select));
}

void LevelSelectController::LoadType(int type) {
    constexpr float rowHeight = 46;
    // Tested before the old buttons are destroyed, so a type out of range leaves the list as it
    // was.
    if (!LevelButtonClone || type < 0 || type > int(LevelSelectType::SelectAndPlay)) return;
    for (auto& button : _buttons) engine::Destroy(button);
    _buttons.clear();
    std::vector<std::string> names;
    for (auto& level : LevelsResourceManager::GetLevelsJsonCompressed()) names.emplace_back(level->FileName());
    std::ranges::sort(names, &LevelSelectController::IsBefore);
    for (auto& name : names) {
        auto button = engine::Copy(LevelButtonClone, LevelButtonClone->Parent());
        // The template is switched off at the end of each run, so a copy made in a later run has
        // to be switched on.
        button->SetActive(true);
        CGUtil::SetText(button->FindBelow<engine::Label>(), name);
        // The name is captured by value, because the list of names is gone when the button is
        // pressed.
        button->Find<engine::Button>()->Clicked.Register(this,
                                                         [this, name, type] { Choose(name, LevelSelectType(type)); });
        _buttons.push_back(button);
    }
    LevelButtonClone->SetActive(false);
    // The height has to fit all rows: 100 levels need 4600.
    if (ContentRT) ContentRT->SetSize({ContentRT->Size().x, rowHeight * float(names.size())});
}

void LevelSelectController::OnFilterUpdated() {
    if (!FilterInput) return;
    for (auto& button : _buttons) {
        // Hidden ones are included, or a button that an earlier filter hid could never come back.
        auto label = button->FindBelow<engine::Label>(Self::Include, Hidden::Include);
        // The case of letters matters. An empty filter is found in each name and shows the whole
        // list.
        button->SetActive(label && label->Text().find(FilterInput->Text()) != std::string::npos);
    }
    if (ContentRT) ContentRT->SetPosition({0, 0});
}

// ---------------------------------------------------------------------- The choice

void LevelSelectController::assignLevel(const std::string& name) {
    auto parts = engine::Split(name, '_');
    int number = parts.size() == 2 ? int(engine::ToInteger(parts[1]).value_or(1)) : 1;
    PlayerState::SetMaxLevelCompleted(number - 1);
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>(name, number, LevelLocation::NONE);
}

// The game begins anew meanwhile, and forgets its current level.
static constinit Global<std::shared_ptr<CurrentLevel>> chosen;

std::shared_ptr<CurrentLevel> LevelSelectController::TakeChosen() { return std::exchange(*chosen, nullptr); }

void LevelSelectController::Choose(const std::string& name, LevelSelectType type) {
    auto menu = Object().FindAbove<engine::Canvas>();
    // The result tells whether the list was open as a menu or stands in a scene of its own, which
    // decides how the game goes on.
    bool wasMenu = MenuManager->PopMenu(menu ? &menu->Object() : &Object());
    assignLevel(name);
    // A level that is played now must not be kept as well, or TakeChosen would hand it out a
    // second time.
    bool isPlayedNow = wasMenu && type == LevelSelectType::SelectAndPlay;
    *chosen = isPlayedNow ? nullptr : GameManager->CurrentLevel;
    // The list in a scene of its own leads back into the game.
    if (!wasMenu) {
        engine::LoadScene("GameMain");
        return;
    }
    if (isPlayedNow && GameManager->WorldFSM) GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
}
