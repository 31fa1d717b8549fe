/*
 * Keeps the level being edited, its file, its undo steps and what a click places or removes. A
 * level that is opened, made new or resized goes through Begin, which sets the board, gives the
 * undo manager a starting point and tells the listeners. Later edits are kept by Record as whole
 * JSON texts, and GoTo builds a level from such a text again. Each of these ends up in Compare,
 * which decides whether the level counts as unsaved.
 */
#include "tools/editors/level/level_editing.h"
#include "board/level/board_util.h"
#include "board/level/spawner_model.h"
#include "board/obstacles/popsicles.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "engine/platform/files.h"
#include "tools/editors/level/level_names.h"
#include "tools/editors/panels/goal_edits.h"

static const Register<LevelEditorConfig> config("LevelEditorConfig");

using enum LevelEditing::RemoveState;

LevelEditing::LevelEditing() : LevelDef(std::make_shared<LevelDefinition>()) {
    // The first spawner of the template is selected, so its list must not be empty.
    SelectedSpawner = EditorTemplate.SpawnerDict.front().second;
}

// ---------------------------------------------------------------------- The level

void LevelEditing::WarnBoardSize(int width, int height) {
    Log::Warning("LevelEditorController",
                 "This board size ({0}, {1}) is not supported by analytics.  The current maximum width/height is {2}.",
                 width, height, MostSupportedCells);
}

// Null stands for a fresh default level that belongs to no file. Whoever passes a level must set
// File before, as Import does, because Begin compares the level with it.
void LevelEditing::NewBoard(std::shared_ptr<LevelDefinition> level) {
    if (!level) {
        level = LevelDefinition::EditorDefaultLevel();
        if (EditorConfig) level->LevelEditorVersion = EditorConfig->Version;
        level->LevelNumber = 0;
        level->World = 0;
        File = {};
    }
    // This belongs to opening a level and stays out of Begin, which Resize calls too: a resize
    // must keep its mark and is no new opening.
    _opened++;
    _isResized = false;
    // Wherever the eye stood, it sees all of the new board.
    SizeInView = {};
    Begin(std::move(level));
}

void LevelEditing::Begin(std::shared_ptr<LevelDefinition> level) {
    LevelDef = std::move(level);
    BoardUtil::SetBoardModel(Board());
    // One text serves both as the starting point and for the comparison, so the two can't differ.
    auto text = std::make_shared<const std::string>(LevelDef->ToJson());
    undoManager.AddStartingPoint(text);
    initPopsicleId();
    Compare(*text);
    LevelReplaced.Invoke();
    // A level that is too large still opens, with a warning. Resize is stricter and refuses to
    // make a board that large.
    if (!IsBoardSizeSupportedByAnalytics(Board().TileWidth, Board().TileHeight))
        WarnBoardSize(Board().TileWidth, Board().TileHeight);
}

bool LevelEditing::Resize(ResizeDirection side, bool extend) {
    if (!LevelDef->BoardModel) return false;
    bool isRow = side == ResizeDirection::TOP || side == ResizeDirection::BOTTOM;
    int step = extend ? 1 : -1;
    // TOP and BOTTOM change the height, other sides the width: a 9 by 9 board extended at the TOP
    // becomes 9 by 10.
    int width = Board().TileWidth + (isRow ? 0 : step), height = Board().TileHeight + (isRow ? step : 0);
    // Only growing is refused, so a board that is too large already can still be made smaller.
    if (extend && !IsBoardSizeSupportedByAnalytics(width, height)) {
        WarnBoardSize(width, height);
        return false;
    }
    if (width < 1 || height < 1) return false;
    _isResized = true;
    // The counts are taken from the old level before it is replaced. They are brought over to the
    // resized one before Begin, so that the starting point for undo already holds the updated
    // goals.
    GoalEdits::Counts counts(*LevelDef);
    auto resized = ResizedLevel(*LevelDef, side, extend);
    counts.Update(*resized);
    Begin(std::move(resized));
    return true;
}

// New popsicles are numbered after those on the board: if the highest id is 3, the next is 4.
void LevelEditing::initPopsicleId() { _nextPopsicleId = Board().Popsicles.GetHighestPopsicleId() + 1; }

// ---------------------------------------------------------------------- Levels from files

void LevelEditing::Import(LevelFile file, bool showsWarning) {
    // The order matters: the level and the name for the message are taken before the file is moved
    // away, and File is set before NewBoard compares with it.
    auto level = file.Level();
    // Another version doesn't stop the import, it is just told in a message or in the log. Without
    // a config nothing is compared.
    if (EditorConfig && level->LevelEditorVersion != EditorConfig->Version) {
        if (showsWarning)
            Message.Invoke(
                gs::data::Format("Warning: The level file '{0}' is version {1}, but the editor is version {2}.  "
                                 "When you save, the level version will be upgraded to {2}.",
                                 file.Name(), level->LevelEditorVersion, EditorConfig->Version));
        else
            Log::Error("LevelEditorController", "The level file is incompatible with this version ofthe editor");
    }
    File = std::move(file);
    NewBoard(std::move(level));
    LevelImportedEvent.Invoke();
}

bool LevelEditing::ImportLevelCompressed(const std::string& name) {
    std::string why;
    auto file = LevelFile::Open(name, &why);
    if (file)
        Import(std::move(*file), true);
    else
        Message.Invoke("The level can't be opened:\n" + why);
    return file.has_value();
}
bool LevelEditing::ImportLevelFrom(const std::string& name, const std::string& folder) {
    auto text = engine::Files->Read(engine::Files->Content() + "/" + folder + name + ".json");
    // A text that is missing or can't be read leaves the current level as it is, and the caller
    // learns it from the answer alone, without a message.
    auto file = text ? LevelFile::Read(std::move(*text), name) : std::nullopt;
    if (file) Import(std::move(*file), false);
    return file.has_value();
}
bool LevelEditing::ImportLocalLevel(const std::string& name) {
    auto cached = LocalLevels.find(name);
    auto file = cached != LocalLevels.end() ? LevelFile::Read(*cached->second.GetJson(), name) : std::nullopt;
    if (file) Import(std::move(*file), true);
    return file.has_value();
}

void LevelEditing::Saved(const std::string& name) {
    if (auto file = LevelFile::Open(name)) File = std::move(*file);
    // Set before the text is written, so that the undo step and the comparison both carry the
    // file's revision.
    LevelDef->Revision = File.Revision();
    auto text = std::make_shared<const std::string>(LevelDef->ToJson());
    // The name and the revision belong to the last step.
    undoManager.AddUndoState(text, 1);
    Compare(*text);
    Changed.Invoke();
}

// A level whose file is not in the project counts as unsaved even if nothing was changed.
void LevelEditing::Compare(const std::string& level) { _isUnsaved = !File.IsInProject() || File.Differs(level); }

// ---------------------------------------------------------------------- Steps

bool LevelEditing::Record(int dragCount) {
    auto text = std::make_shared<const std::string>(LevelDef->ToJson());
    // A click that changes nothing gives the same text, and so makes no step and tells nobody.
    if (*text == *undoManager.Now()) return false;
    undoManager.AddUndoState(text, dragCount);
    Compare(*text);
    Changed.Invoke();
    return true;
}

void LevelEditing::GoTo(const UndoManager::Entry& level) {
    // An empty entry means there is no step to go to, and the level stays.
    if (!level) return;
    // Whoever steps back during a drag, and draws on, begins another step.
    DragCount = 0;
    LevelDef = LevelDefinition::FromJson(*level);
    // The file may have been saved since.
    LevelDef->Revision = File.Revision();
    // Steps from before the first save still carry the name for new levels. Once there is a file
    // with a name, they take that one.
    if (LevelDef->FileName == LevelNames::New && !File.Name().empty()) LevelNames::Give(*LevelDef, File.Name());
    BoardUtil::SetBoardModel(Board());
    // Written anew and not taken from the step, since the revision and the name may just have
    // changed.
    Compare(LevelDef->ToJson());
    LevelReplaced.Invoke();
    Changed.Invoke();
}

// ---------------------------------------------------------------------- What a click does

void LevelEditing::SetTypePlacing(std::string name) {
    _typePlacing = std::move(name);
    // Any name but a conveyor belt's drops the piece chosen before, so SetBlockPlacing has to be
    // called after this and not ahead of it.
    if (_typePlacing.find("conveyor_belt") == _typePlacing.npos) _blockPlacing = nullptr;
    constexpr std::pair<std::string_view, RemoveState> removes[] = {
        {"plus2", PLUS_TWO},
        {"stun", STUN},
        {"tile", TILES},
        {"companion_tile", COMPANION_TILE},
        {"no_shuffle", NO_SHUFFLE},
        {"no_replace", NO_REPLACE},
    };
    for (auto& [type, state] : removes)
        if (_typePlacing == type) MyRemoveState = state;
    // The names above must match as a whole, but here a part is enough: "random_3" fits too. A
    // name that fits nowhere leaves the remove state as it was.
    if (_typePlacing.find("random") != _typePlacing.npos) MyRemoveState = RANDOM_PIECE;
    PlacingChanged.Invoke(_typePlacing);
}

LevelEditing::RemoveState LevelEditing::WhatRemoves(const BlockModel& block) {
    using T = BlockTypes;
    // Kinds that go without what else can lie on their layer, or that makers call by a name of their own.
    constexpr std::pair<T, RemoveState> own[] = {
        {T::RANDOM, RANDOM_PIECE},
        {T::FLAN, FLAN},
        {T::DROP, DROP},
        {T::CAGE, CAGE},
        {T::ICE_CAGE, ICE_CAGE},
        {T::GATEWAY, GATEWAY},
        {T::SPREADABLE, SPREADABLE},
        {T::VINE, VINE},
        {T::OBSTACLE_CARRIER, OBSTACLE_CARRIER},
        {T::GENERATOR, GENERATOR},
        {T::MINI_AMULET, MINI_AMULET},
        {T::CONVEYOR_BLOCKER, CONVEYOR_BLOCKER},
    };
    // Size goes before type, and type before layer. A large piece is thus a large obstacle
    // whatever its type, and a type from the list above wins over the layer it lies on.
    if (block.IsLarge()) return LARGE_OBSTACLE;
    for (auto& [type, state] : own)
        if (block.Type() == type) return state;
    switch (block.TileLayer) {
    case TileModel::COMPANION_LAYER: return COMPANION;
    case TileModel::WAY_POINT_LAYER: return WAYPOINT;
    case TileModel::CONVEYOR_LAYER: return CONVEYOR;
    case TileModel::STATIONARY_LAYER: return STATIONARY;
    case TileModel::ICE_LAYER: return ICE;
    case TileModel::WAFFLE_LAYER: return WAFFLE;
    case TileModel::CONTAINER_LAYER: return MOVING_CAGE;
    case TileModel::POPSICLE_LAYER: return POPSICLE;
    case TileModel::OBSTACLE_BUILDER_LAYER: return OBSTACLE_BUILDER;
    case TileModel::GRASS_LAYER: return GRASS;
    default: return GAME_PIECES;
    }
}

void LevelEditing::SetBlockPlacing(BlockPtr block) {
    _blockPlacing = std::move(block);
    // Null just clears the piece, and the remove state stays.
    if (!_blockPlacing) return;
    // Without a board the type is empty, which for a shoe counts as neither "path" nor "race".
    auto type = LevelDef->BoardModel ? LevelDef->GetLevelType() : "";
    Assert::That(_blockPlacing->Type() != BlockTypes::SHOE || type == "path" || type == "race",
                 "A Shoe block selected on a non-path level!");
    MyRemoveState = WhatRemoves(*_blockPlacing);
}

void LevelEditing::SetRandomGroupID(int group) {
    _randomGroupID = group;
    // A negative group passes without a look at the piece. From 0 on, the piece should be one that
    // can have a colour; if not, that is logged, and the group is already set by then.
    if (group >= 0 && _blockPlacing && !BlockModel::CanHaveColor(_blockPlacing->Type()))
        Log::Error("LevelEditorController", "Invalid block type for any associated group ID");
}
