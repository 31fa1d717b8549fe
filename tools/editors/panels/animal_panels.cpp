/*
 * Shows the numbers of a HippoModeManager in rows of text fields, reads edited ones back, and
 * picks the spawner to place. Row 0 holds the totals, each later row the numbers of one
 * AnimalType. ShowManager fills the rows; TakeManager answers an edited copy, or nothing if a
 * field could not be taken. HippoModePanel follows Editing->Changed and writes the copy into the
 * board, while FocalHippoModePanel leaves storing it to its caller.
 */
#include "tools/editors/panels/animal_panels.h"
#include "board/obstacles/hippo_mode.h"
#include "board/rules/board_model.h"
#include "engine/base/text.h"
#include "engine/ui/toggle.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/goal_edits.h"

static const Register<AnimalSettingsPanel> settings("AnimalSettingsPanel");
static const Register<HippoModePanel> hippoModePanel("HippoModePanel");
static const Register<FocalHippoModePanel> focalHippoModePanel("FocalHippoModePanel");
static const Register<HippoSpawnerPickerPanel> picker("HippoSpawnerPickerPanel");

// ---------------------------------------------------------------------- A row

void AnimalSettingsPanel::Describe(Fields& fields) {
    ENGINE_FIELDS(MaxOnBoardInput, TotalSpawnsInput, MaxBubblesOnBoardInput, TotalBubblesInput, AnimalType);
}
// A missing field, a text without a number and a number too big for an int, such as 3000000000,
// all give 0.
int AnimalSettingsPanel::NumberIn(const Ref<engine::TextField>& field) {
    auto number = field ? engine::ToInteger(engine::Trimmed(field->Text())) : std::nullopt;
    return number && *number >= INT32_MIN && *number <= INT32_MAX ? int(*number) : 0;
}

// ---------------------------------------------------------------------- All rows

void AnimalRowsPanel::Describe(Fields& fields) {
    EditorPanel::Describe(fields);
    ENGINE_FIELDS(AnimalManagers);
}

// Without a manager, or for an animal it does not have, the fields show 0.
void AnimalRowsPanel::ShowManager(HippoModeManager* manager) {
    for (std::size_t i = 1; i < AnimalManagers.size(); i++) {
        auto& row = *AnimalManagers[i];
        auto* kind = manager ? manager->Find(row.AnimalType) : nullptr;
        Show(row.MaxOnBoardInput, kind ? kind->MaxOnBoard : 0);
        Show(row.TotalSpawnsInput, kind ? kind->TotalSpawns : 0);
        Show(row.MaxBubblesOnBoardInput, kind ? kind->MaxBubblesOnBoard : 0);
        Show(row.TotalBubblesInput, kind ? kind->TotalBubbles : 0);
    }
    if (AnimalManagers.empty()) return;
    Show(AnimalManagers[0]->MaxOnBoardInput, manager ? manager->MaxOnBoard : 0);
    Show(AnimalManagers[0]->TotalSpawnsInput, manager ? manager->GetTotalSpawns() : 0);
}

// Works on a copy, so the manager passed in stays as it was, also when a field fails and nothing
// is answered.
std::optional<HippoModeManager> AnimalRowsPanel::TakeManager(const HippoModeManager* from) const {
    HippoModeManager made;
    if (from) made = *from;
    bool isRead = true;
    // With four rows i runs 3, 2, 1, leaving out the totals. With no rows the test 0 > 1 ends the
    // loop before anything is read.
    for (std::size_t i = AnimalManagers.size(); i-- > 1;) {
        auto& row = *AnimalManagers[i];
        // A row nobody edited keeps its numbers, and no empty entry is made for an animal that has
        // none.
        if (!IsEdited(row.MaxOnBoardInput) && !IsEdited(row.TotalSpawnsInput) &&
            !IsEdited(row.MaxBubblesOnBoardInput) && !IsEdited(row.TotalBubblesInput))
            continue;
        if (!made.Find(row.AnimalType)) {
            HippoModeAnimalManager fresh(row.AnimalType, 0, 0);
            fresh.DefaultBirdAmount = 5;
            made.AddAnimalManager(fresh);
        }
        auto& kind = *made.Find(row.AnimalType);
        // &= does not stop at the first failure, so the remaining fields are taken too.
        isRead &= Take(row.MaxOnBoardInput, kind.MaxOnBoard);
        isRead &= Take(row.TotalSpawnsInput, kind.TotalSpawns);
        isRead &= Take(row.MaxBubblesOnBoardInput, kind.MaxBubblesOnBoard);
        isRead &= Take(row.TotalBubblesInput, kind.TotalBubbles);
        // Drops the entry that kind refers to, so kind must not be used after this.
        if (!kind.IsValid())
            std::erase_if(made.AnimalManagers, [&](auto& other) { return other.Type == row.AnimalType; });
    }
    // Only the limit is taken from row 0; its total of spawns is a sum and is never read back.
    if (!AnimalManagers.empty()) isRead &= Take(AnimalManagers[0]->MaxOnBoardInput, made.MaxOnBoard);
    return isRead ? std::optional(made) : std::nullopt;
}

// ---------------------------------------------------------------------- Of the board

void HippoModePanel::OnStart() { Editing->Changed.Register(this, &HippoModePanel::InitWithData); }
// Undoes what OnStart registered, so that Changed does not call a panel that is gone.
void HippoModePanel::OnDestroyed() { Editing->Changed.UnRegister(this, &HippoModePanel::InitWithData); }

void HippoModePanel::InitWithData() {
    ShowManager(Editing->Board().HippoModeMgr.get());
    UpdateTotal();
}

// Replaces the total that ShowManager put in row 0 by the sum of the rows: 3 and 4 show 7.
void HippoModePanel::UpdateTotal() {
    int total = 0;
    for (std::size_t i = 1; i < AnimalManagers.size(); i++) total += AnimalManagers[i]->GetTotalSpawns();
    if (!AnimalManagers.empty()) Show(AnimalManagers[0]->TotalSpawnsInput, total);
}
int HippoModePanel::GetGoalCount() const {
    int hits = 0;
    for (std::size_t i = 1; i < AnimalManagers.size(); i++)
        hits += HippoModeManager::GetBreaksForAnimalType(AnimalManagers[i]->AnimalType);
    return hits;
}

// A field that fails leaves board and goals untouched. As manager is a reference to the board's
// own pointer, assigning it changes the board, and null takes the hippo mode away.
void HippoModePanel::Write() {
    auto& level = *Editing->LevelDef;
    auto& manager = Editing->Board().HippoModeMgr;
    auto made = TakeManager(manager.get());
    if (!made) return;
    // Has to be counted before the manager is exchanged, or there would be nothing to compare
    // with.
    int before = GoalEdits::CountOnBoard(level, "hippo");
    manager = made->IsValid() ? std::make_shared<HippoModeManager>(*made) : nullptr;
    int now = GoalEdits::CountOnBoard(level, "hippo");
    if (now == before) return;
    // Going from 0 to 5 switches the goal and asks for 5; going from 5 to 0 only asks for 0.
    if (now > 0) GoalEdits::SwitchGoal(level, "hippo");
    GoalEdits::AskForAnimals(level, now);
}

// ---------------------------------------------------------------------- Of an area

void FocalHippoModePanel::Describe(Fields& fields) {
    AnimalRowsPanel::Describe(fields);
    fields("OnNumberEdited", &FocalHippoModePanel::OnNumberEdited);
}

// Shares the manager with the caller. Edits do not reach it, since GetManager builds a new one.
void FocalHippoModePanel::Fill(std::shared_ptr<HippoModeManager> manager) {
    _manager = std::move(manager);
    ShowManager(_manager.get());
}

// Has two kinds of nothing: no value means a field could not be taken, a null pointer inside means
// the fields were taken but leave no valid manager. Callers have to tell them apart.
std::optional<std::shared_ptr<HippoModeManager>> FocalHippoModePanel::GetManager() const {
    auto made = TakeManager(_manager.get());
    if (!made) return std::nullopt;
    Log::Info(this, "Frogs for focal point = {0}", made->GetGoalCount());
    return made->IsValid() ? std::make_shared<HippoModeManager>(*made) : nullptr;
}

// ---------------------------------------------------------------------- Where they emerge

void HippoSpawnerPickerPanel::Describe(Fields& fields) {
    ENGINE_FIELDS(NumberedToggle);
    fields("OnSelectSpawner", &HippoSpawnerPickerPanel::OnSelectSpawner);
    fields("OnSelectSpawnerType", &HippoSpawnerPickerPanel::OnSelectSpawnerType);
}
// Resets flag and toggle together, so that they agree whenever the picker is enabled.
void HippoSpawnerPickerPanel::OnEnabled() {
    NumberedSpawnerMode = false;
    if (NumberedToggle) NumberedToggle->SetSilently(false);
}
void HippoSpawnerPickerPanel::Open() {
    Object().SetActive(true);
    Object().SetSiblingIndex(INT32_MAX);
}

static constexpr std::string_view numbered = "_num";

void HippoSpawnerPickerPanel::OnSelectSpawner(const std::string& spawner) {
    Editing->MyState = LevelEditing::State::PLACING;
    Editing->SetTypePlacing("hippospawner_" + spawner + std::string(NumberedSpawnerMode ? numbered : ""));
}

// Also changes a spawner already chosen: "hippospawner_up" becomes "hippospawner_up_num" and back.
// Other types being placed stay as they are.
void HippoSpawnerPickerPanel::OnSelectSpawnerType(bool isNumbered) {
    NumberedSpawnerMode = isNumbered;
    std::string placing = Editing->TypePlacing();
    if (placing.find("hippospawner") == placing.npos) return;
    if (isNumbered && placing.find(numbered) == placing.npos) placing += numbered;
    if (!isNumbered)
        for (auto at = placing.find(numbered); at != placing.npos; at = placing.find(numbered))
            placing.erase(at, numbered.size());
    // Sets the type only if it differs, so choosing the same mode again does nothing here.
    if (placing != Editing->TypePlacing()) Editing->SetTypePlacing(placing);
}
