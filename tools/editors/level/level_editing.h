#pragma once
#include "app/game/level_selection.h"
#include "board/level/level_definition.h"
#include "core/engine.h"
#include "core/events/event.h"
#include "engine/scene/resources.h"
#include "tools/editors/level/board_resize.h"
#include "tools/editors/level/level_file.h"
#include "tools/editors/level/undo_manager.h"
#include "tools/editors/panels/editor_template_model.h"
#include <map>

// The settings of the editor, in content/EditorConfig.record.
class LevelEditorConfig : public engine::Record {
public:
    // Of the files that it writes.
    int Version = 1;
    void Describe(Fields& fields) override { ENGINE_FIELDS(Version); }
};

// What the level editor works on: the level, what a click does to it, and the steps back. It outlives the editor's scene,
// so that the level is still there after a test play.
//     Editing->SetTypePlacing("tile");
//     Editing->LevelDef->Moves = 25;
//     Editing->Record();
class LevelEditing {
public:
    ENGINE_INNER_ENUM(State, PLACING, REMOVING, EDITING, TUTORIAL, GOAL_SELECT)

    // What a removal takes off a cell.
    ENGINE_INNER_ENUM(RemoveState, GAME_PIECES, TILES, SPAWNERS, WAFFLE, ICE, POPSICLE, COLLECTOR, GOO, FALLING_GOO,
                      INVISIBLE_BRICK, GOO_SPAWNER, COMPANION_TILE, RIVAL_TILE, STATIONARY, GOLD, ROPE, FLAN, COMPANION,
                      PLUS_TWO, EMPTY_BRICK, CONVEYOR, RANDOM_PIECE, STUN, LARGE_OBSTACLE, CAGE, ICE_CAGE,
                      HIPPO_SPAWNER, SPREADABLE, OBSTACLE_CARRIER, MOVING_CAGE, GATEWAY, GENERATOR, OBSTACLE_BUILDER,
                      WAYPOINT, ALL_BLOCKS, ALL_OBSTACLES, NO_SHUFFLE, NO_REPLACE, VINE, MINI_AMULET, PITFALL, COIN,
                      METER, GRASS, CONVEYOR_BLOCKER, FLOWER, DROP)

    LevelEditing();

    // ------------------------------------------------------------------ The level
    std::shared_ptr<LevelDefinition> LevelDef;
    BoardModel& Board() const { return *LevelDef->BoardModel; }

    // Where it came from, and where a save will go.
    LevelFile File;

    // Levels that were read from other places in this run.
    std::map<std::string, CachedLevel, std::less<>> LocalLevels;

    std::shared_ptr<LevelEditorConfig> EditorConfig;

    // The level with which the editor begins. Without one it begins with a new level.
    std::string CurrentLevelStr;

    // What the level is called that is being tried out.
    std::string TestedLevel;

    // Somebody closes the window during a test play. The editor asks what shall become of the level.
    bool IsClosing = false;

    // The page of the right column that is in front.
    std::string Page;

    // Where the eye stood when the board was left, and the board for which it was placed.
    struct Eye {
        Vector3 Place;
        float Size = 0;
    };
    std::optional<Eye> LastEye;
    Vector2Int SizeInView;

    // Makes a level the working one. Without one it is the editor's usual new level.
    void NewBoard(std::shared_ptr<LevelDefinition> level = nullptr);

    // How many levels were opened or made. A form that was filled before the last one belongs to another level.
    int Opened() const { return _opened; }

    // These can't be undone. False, with a warning: the board would be too large or too small, and stays as it is.
    bool Resize(ResizeDirection side, bool extend);
    static void WarnBoardSize(int width, int height);

    // False, and the working level stays: there is no such level, or its file has a mistake, which is told.
    bool ImportLevelCompressed(const std::string& name);
    bool ImportLevelFrom(const std::string& name, const std::string& folder);
    bool ImportLocalLevel(const std::string& name);

    // Whether there is something to save.
    bool IsUnsaved() const { return _isUnsaved; }

    // So there is, and more than a level that nobody has touched.
    bool HasWorkToLose() const { return _isUnsaved && (undoManager.CanUndo() || _isResized || File.IsInProject()); }

    // ------------------------------------------------------------------ Steps
    UndoManager undoManager;

    // The edits since a button of the mouse was pressed.
    int DragCount = 0;

    // Whoever changed the level ends its step. False, and there is none: the level is as it was.
    bool Record(int dragCount = 0);
    void Undo() { GoTo(undoManager.GetUndoState()); }
    void Redo() { GoTo(undoManager.GetRedoState()); }

    // ------------------------------------------------------------------ What a click does
    State MyState = State::PLACING;
    RemoveState MyRemoveState = RemoveState::GAME_PIECES;

    // What takes such a block off its cell again: whatever lies on its layer, with few exceptions.
    static RemoveState WhatRemoves(const BlockModel& block);

    // What is placed without a piece: "tile", "spawner", "random_3".
    const std::string& TypePlacing() const { return _typePlacing; }
    void SetTypePlacing(std::string name);

    // The piece in hand. Each cell gets a copy.
    const BlockPtr& BlockPlacing() const { return _blockPlacing; }
    void SetBlockPlacing(BlockPtr block);

    // The group of cells that will have the same colour.
    int RandomGroupID() const { return _randomGroupID; }
    void SetRandomGroupID(int group);

    EditorTemplateModel EditorTemplate;

    // What "spawner" places.
    std::shared_ptr<SpawnerModel> SelectedSpawner;

    int popsiclePlaceWidth = 1, popsiclePlaceHeight = 1;
    int claimNextPopsicleId() { return _nextPopsicleId++; }

    // ------------------------------------------------------------------ What it tells
    // Another level is the working one, or another state of it. Views and panels are made anew.
    OzmEvent<> LevelReplaced;
    OzmEvent<> LevelImportedEvent;

    // A step is over, or the level was saved.
    OzmEvent<> Changed;

    // More of the board changed than a few cells, so all of it is drawn anew.
    OzmEvent<> BoardChanged;

    // What is placed now.
    OzmEvent<const std::string&> PlacingChanged;

    // A message to the maker.
    OzmEvent<const std::string&> Message;

    // The level was saved under that name.
    void Saved(const std::string& name);

private:
    void initPopsicleId();
    void Begin(std::shared_ptr<LevelDefinition> level);
    void Import(LevelFile file, bool showsWarning);
    void GoTo(const UndoManager::Entry& level);
    void Compare(const std::string& level);
    std::string _typePlacing;
    BlockPtr _blockPlacing;
    int _randomGroupID = -1, _nextPopsicleId = 0, _opened = 0;
    bool _isUnsaved = false, _isResized = false;
};
inline constinit Global<LevelEditing> Editing;
