/*
 * Edits the basic values of the working level, and makes new levels from a form. BasicPanel copies
 * values from Editing->LevelDef into its fields, and Read takes the edited ones back. OnEdited
 * records a step if that changed something, while OnSave just reads. NewLevelForm checks its
 * fields, builds a LevelDefinition with a filled board and hands it to Editing->NewBoard.
 */
#include "tools/editors/level/basic_panel.h"
#include "board/obstacles/web_builders.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "engine/ui/controls.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/level/level_names.h"

static const Register<BasicPanel> basicPanel("BasicPanel");
static const Register<NewLevelForm> newLevelForm("NewLevelForm");

// ---------------------------------------------------------------------- The working level

void BasicPanel::Describe(Fields& fields) {
    ENGINE_FIELDS(NameInput, LevelInput, WorldInput, WidthInput, HeightInput, MovesInput, InfinitePathToggle);
    fields("OnEdited", &BasicPanel::OnEdited);
    fields("OnEdit", &BasicPanel::OnEdit);
    fields("AddRowTop", &BasicPanel::AddRowTop);
    fields("SubtractRowTop", &BasicPanel::SubtractRowTop);
    fields("AddRowBottom", &BasicPanel::AddRowBottom);
    fields("SubtractRowBottom", &BasicPanel::SubtractRowBottom);
    fields("AddColLeft", &BasicPanel::AddColLeft);
    fields("SubtractColLeft", &BasicPanel::SubtractColLeft);
    fields("AddColRight", &BasicPanel::AddColRight);
    fields("SubtractColRight", &BasicPanel::SubtractColRight);
}

void BasicPanel::OnCreated() {
    // NameInput isn't demanded here. If it is missing, IsEdited answers false and Read leaves the
    // name alone.
    Assert::That(bool(LevelInput), "BasicPanel: LevelInput reference not set");
    Assert::That(bool(WorldInput), "BasicPanel: WorldInput reference not set");
    Assert::That(bool(WidthInput), "BasicPanel: WidthInput reference not set");
    Assert::That(bool(HeightInput), "BasicPanel: HeightInput reference not set");
    Assert::That(bool(MovesInput), "BasicPanel: MovesInput reference not set");
    Assert::That(bool(InfinitePathToggle), "BasicPanel: InfinitePathToggle reference not set");
}

void BasicPanel::InitWithData() {
    auto& level = *Editing->LevelDef;
    Show(NameInput, LevelNames::Current());
    Show(LevelInput, level.LevelNumber);
    Show(WorldInput, level.World);
    Show(MovesInput, level.Moves);
    // Read doesn't take the size back. It changes through Resize.
    Show(WidthInput, level.BoardModel->TileWidth);
    Show(HeightInput, level.BoardModel->TileHeight);
    if (InfinitePathToggle) InfinitePathToggle->SetSilently(level.InfinitePath);
}

// Answers whether the level is another one now.
bool BasicPanel::Read() {
    auto& level = *Editing->LevelDef;
    bool isChanged = false;
    // Each field is taken on its own: a wrong one turns red and keeps the level's value, while the
    // others still count.
    auto take = [&](const Field& field, int& value) {
        if (!IsEdited(field)) return;
        auto number = field == WorldInput && field->Text().empty() ? std::optional(0) : EditorFields::Number(field);
        // Number accepts 0 moves and puts the ring out, so the ring has to be set again after this
        // check.
        bool isWrong = !number || (field == MovesInput && *number < 1);
        EditorFields::SetWrong(field, isWrong);
        if (isWrong) return Log::Warning(this, "Invalid input");
        isChanged |= value != *number;
        value = *number;
        // Remembers the new text as shown. Without this the field would count as edited at each
        // later Read.
        Show(field, value);
    };
    take(LevelInput, level.LevelNumber);
    take(WorldInput, level.World);
    take(MovesInput, level.Moves);
    if (InfinitePathToggle && InfinitePathToggle->On() != level.InfinitePath) {
        level.InfinitePath = InfinitePathToggle->On();
        isChanged = true;
    }
    // The name comes after the numbers. Give gets the whole level, so the name and number fields
    // are then filled again from what the level holds.
    if (!IsEdited(NameInput)) return isChanged;
    bool isName = LevelNames::IsValid(NameInput->Text());
    EditorFields::SetWrong(NameInput, !isName);
    if (!isName) return isChanged;
    LevelNames::Give(level, NameInput->Text());
    Show(NameInput, level.FileName);
    Show(LevelInput, level.LevelNumber);
    return true;
}
void BasicPanel::OnSave() { Read(); }
// Typing the old number in another spelling changes nothing, and so records no step.
void BasicPanel::OnEdited() {
    if (Read()) Editing->Record();
}
void BasicPanel::OnEdit() { Editing->MyState = LevelEditing::State::EDITING; }

void BasicPanel::Resize(ResizeDirection side, bool extend) { Editing->Resize(side, extend); }

// ---------------------------------------------------------------------- A new one

void NewLevelForm::Describe(Fields& fields) {
    ENGINE_FIELDS(NameInput, LevelInput, WorldInput, WidthInput, HeightInput, MovesInput, MaxObstacleLayer);
    fields("OnNew", &NewLevelForm::OnNew);
    fields("Close", &NewLevelForm::Close);
}

// Show also puts out the red rings of the last time. MaxObstacleLayer is not reset.
void NewLevelForm::Open() {
    Object().SetActive(true);
    Object().SetSiblingIndex(INT32_MAX);
    for (auto& [field, text] : {std::pair(NameInput, "NewLevel"),
                                {LevelInput, "0"},
                                {WorldInput, "0"},
                                {WidthInput, "9"},
                                {HeightInput, "9"},
                                {MovesInput, "25"}})
        EditorFields::Show(field, std::string(text));
}

void NewLevelForm::OnNew() {
    if (WorldInput && WorldInput->Text().empty()) EditorFields::Show(WorldInput, 0);
    // All five are read before the check, so that each unreadable one is marked. Any of them
    // closes the form and leads to the default board, unlike a number that is merely out of range.
    auto number = EditorFields::Number(LevelInput), world = EditorFields::Number(WorldInput);
    auto width = EditorFields::Number(WidthInput), height = EditorFields::Number(HeightInput);
    auto moves = EditorFields::Number(MovesInput);
    if (!number || !world || !width || !height || !moves) {
        Log::Warning(this, "Invalid input - creating default board");
        Close();
        return Editing->NewBoard();
    }
    // From here on the numbers could be read. A size or move count that is out of range leaves the
    // form open with its field red, so that it can be corrected.
    for (auto& [field, size] : {std::pair(WidthInput, *width), {HeightInput, *height}})
        EditorFields::SetWrong(field, size < 1 || size > MostSupportedCells);
    EditorFields::SetWrong(MovesInput, *moves < 1);
    // Asked before the plain limits, so a size that is refused here brings a warning, while 0
    // moves with a good size just return.
    if (!IsBoardSizeSupportedByAnalytics(*width, *height)) return LevelEditing::WarnBoardSize(*width, *height);
    if (*width < 1 || *height < 1 || *moves < 1) return;
    Close();
    auto level = LevelDefinition::EditorDefaultLevel();
    if (Editing->EditorConfig) level->LevelEditorVersion = Editing->EditorConfig->Version;
    // Set before Give, which so gets the level with its number in it, as in Read.
    level->LevelNumber = *number;
    LevelNames::Give(*level, NameInput ? NameInput->Text() : LevelNames::New);
    level->World = *world;
    level->Moves = *moves;
    level->BoardModel = std::make_shared<BoardModel>(*width, *height);
    level->BoardModel->FillBoardWithAnyMatchObjects();
    level->BoardModel->WebBuilders.MaxObstacleLayers = MaxObstacleLayer;
    // Emptied before the board is handed over, so that the new level doesn't go on with the file
    // of the one before.
    Editing->File = {};
    Editing->NewBoard(level);
}
