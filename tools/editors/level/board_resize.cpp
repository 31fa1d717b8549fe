/*
 * Makes a level one row or column larger or smaller by editing its JSON and reading that back as a
 * new level. Move works out the old size, the new size and the shift of the old cells once, in its
 * constructor, and Do applies them to whatever holds coordinates. Spawners are handled before
 * tiles, because they are looked up by the old width in the old tile list. Most helpers answer
 * whether a thing is still on the board, and their callers erase it if not.
 */
#include "tools/editors/level/board_resize.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/board_model.h"
#include "tools/editors/json_edit.h"

using engine::Json;

namespace {

Json* Member(Json& object, std::string_view key) { return const_cast<Json*>(object.Find(key)); }
// A key that isn't there reads as 0.
int Number(const Json& object, std::string_view key) {
    auto* value = object.Find(key);
    return value ? int(value->number) : 0;
}
// Keeps the parsed number and its text in step. A key that isn't there is not added.
void SetNumber(Json& object, std::string_view key, int number) {
    if (auto* value = Member(object, key)) {
        value->number = number;
        value->text = std::to_string(number);
    }
}
// Keys and items are parallel lists, so both lose the same index. Going backwards keeps the
// indices still to be visited valid.
void RemoveMember(Json& object, std::string_view key) {
    for (std::size_t i = object.keys.size(); i--;)
        if (object.keys[i] == key) {
            object.keys.erase(object.keys.begin() + std::ptrdiff_t(i));
            object.items.erase(object.items.begin() + std::ptrdiff_t(i));
        }
}
// Doesn't look for the key first, so callers make sure that it isn't there yet.
void AddMember(Json& object, std::string_view key, Json value) {
    object.keys.emplace_back(key);
    object.items.push_back(std::move(value));
}
// Only an explicit false makes a hole. A cell without "a" is in play.
bool IsHole(const Json& cell) {
    auto* active = cell.Find("a");
    return active && !active->boolean;
}

// Moves all that has a place on a board from the old one to the new one.
class Move {
public:
    // Rows count upwards and columns to the right, so only a change at the bottom or left shifts
    // the old cells. A new bottom row on a board of 9 by 9 gives _new = (9, 10) and _by = (0, 1);
    // a new top row gives the same size, but _by stays (0, 0).
    Move(Json& level, ResizeDirection side, bool extend)
        : _level(level), _board(*Member(level, LevelDefinition::BOARD_MODEL_KEY)), _side(side), _extend(extend),
          _old(Number(_board, "TileWidth"), Number(_board, "TileHeight")), _new(_old) {
        bool isRow = side == ResizeDirection::TOP || side == ResizeDirection::BOTTOM;
        Vector2Int step = isRow ? Vector2Int(0, 1) : Vector2Int(1, 0);
        if (!extend) step = {-step.x, -step.y};
        _new = _old + step;
        if (side == ResizeDirection::BOTTOM || side == ResizeDirection::LEFT) _by = step;
    }

    void Do() {
        MoveSpawners();
        MoveTiles();
        for (auto key : {"CompanionPath", "RivalPath", "ObstacleCarrierPath"}) MovePath(key);
        MoveCells(_board, "ConveyorBelts", "X", "Y");
        // A link goes when either end is lost. If the first end is outside, the second needn't be
        // moved any more.
        if (auto* links = Member(_board, "ConveyorLinks"))
            std::erase_if(links->items,
                          [this](Json& link) { return !MoveCell(link, "fx", "fy") || !MoveCell(link, "tx", "ty"); });
        if (auto* obstacles = Member(_board, "LargeObstacles:"))
            std::erase_if(obstacles->items, [this](Json& each) { return !MoveObstacle(each); });
        // Only cells are erased here. A group that loses its last one stays in the list, empty.
        if (auto* groups = Member(_board, "Randoms"))
            for (auto& group : groups->items)
                std::erase_if(group.items, [this](Json& cell) { return !MoveCell(cell, "X", "Y"); });
        if (auto* blankets = Member(_board, "Blankets"))
            std::erase_if(blankets->items, [this](Json& each) { return !MoveArea(each, "X", "Y", "W", "H"); });
        MoveAnimals(_board);
        if (auto* areas = Member(_level, "FocalPoints")) {
            // Growing comes first because it compares the area with the edges of the old board,
            // and MoveArea writes new coordinates.
            std::erase_if(areas->items, [this](Json& each) {
                if (_extend) GrowArea(each);
                return !MoveArea(each, "x", "y", "w", "h");
            });
            // Areas have animals of their own. Those of erased areas need no work, so this follows
            // the erasing.
            for (auto& area : areas->items) MoveAnimals(area);
        }
        SetNumber(_board, "TileWidth", _new.x);
        SetNumber(_board, "TileHeight", _new.y);
    }

private:
    bool IsInside(Vector2Int cell) const { return cell.x >= 0 && cell.y >= 0 && cell.x < _new.x && cell.y < _new.y; }
    bool AreInside(const std::vector<Vector2Int>& cells) const {
        return std::ranges::all_of(cells, [this](auto cell) { return IsInside(cell); });
    }
    // Tiles lie row by row in the old width: on a board 9 wide, (2, 3) is item 29. This holds only
    // until MoveTiles puts the new list in place.
    Json& Cell(int x, int y) { return Member(_board, "Tiles")->items[std::size_t(y * _old.x + x)]; }

    // Answers whether the cell is still there.
    bool MoveCell(Json& cell, std::string_view x, std::string_view y) const {
        // The new place is written even if it is outside. MoveObstacle, MoveAnimals and Moved rely
        // on that and judge for themselves.
        Vector2Int place = Vector2Int(Number(cell, x), Number(cell, y)) + _by;
        SetNumber(cell, x, place.x);
        SetNumber(cell, y, place.y);
        return IsInside(place);
    }
    void MoveCells(Json& object, std::string_view key, std::string_view x, std::string_view y) const {
        if (auto* cells = Member(object, key))
            std::erase_if(cells->items, [&](Json& cell) { return !MoveCell(cell, x, y); });
    }
    void MovePath(std::string_view key) {
        auto* path = Member(_board, key);
        if (!path) return;
        // A path with a gap is of no use, so losing one cell removes the whole member.
        auto size = path->items.size();
        MoveCells(_board, key, "x", "y");
        if (path->items.size() < size) RemoveMember(_board, key);
    }
    // An area in play that reaches the growing edge goes on doing so. Else nobody could play the new cells, nor would
    // anything fall in from above them.
    void GrowArea(Json& area) const {
        auto add = [&](std::string_view key, int number) { SetNumber(area, key, Number(area, key) + number); };
        bool isRow = _side == ResizeDirection::TOP || _side == ResizeDirection::BOTTOM;
        std::string_view place = isRow ? "y" : "x", size = isRow ? "h" : "w";
        bool isFirst = _side == ResizeDirection::BOTTOM || _side == ResizeDirection::LEFT;
        int last = isRow ? _old.y : _old.x, edge = isFirst ? 0 : last;
        // For a new top row on a board 9 high, an area with y = 0 and h = 9 ends at 9, the old
        // edge, and gets h = 10. One that ends at 8 is left alone.
        if (Number(area, place) + (isFirst ? 0 : Number(area, size)) != edge) return;
        add(size, 1);
        // Makes up for the shift that MoveArea adds next: y goes from 0 to -1 here and back to 0
        // there.
        if (isFirst) add(place, -1);
    }
    // What covers a part of the board goes on doing so.
    bool MoveArea(Json& area, const char* x, const char* y, const char* width, const char* height) const {
        // Clips the shifted area to the new board. When the left column goes, x = 0 with width 3
        // becomes the span from -1 to 2, and so x = 0 with width 2. Width 1 leaves nothing, and
        // the answer is false.
        Vector2Int low = Vector2Int(Number(area, x), Number(area, y)) + _by;
        Vector2Int high = low + Vector2Int(Number(area, width), Number(area, height));
        low = {std::max(low.x, 0), std::max(low.y, 0)};
        high = {std::min(high.x, _new.x), std::min(high.y, _new.y)};
        SetNumber(area, x, low.x);
        SetNumber(area, y, low.y);
        SetNumber(area, width, high.x - low.x);
        SetNumber(area, height, high.y - low.y);
        return high.x > low.x && high.y > low.y;
    }
    bool MoveObstacle(Json& json) const {
        // The answer is ignored, since the origin alone doesn't decide. The obstacle is built from
        // the moved JSON, and all its cells have to be inside.
        MoveCell(json, "x", "y");
        auto obstacle = LargeObstacleModel::LargeObstacleFromJson(&json);
        return obstacle && AreInside(obstacle->Locations);
    }
    void MoveAnimals(Json& object) const {
        auto* manager = Member(object, "HippoModeMgr");
        auto* kinds = manager ? Member(*manager, "Managers") : nullptr;
        if (!kinds) return;
        for (auto& kind : kinds->items)
            if (auto* places = Member(kind, "AnimalSpawns"))
                std::erase_if(places->items, [this](Json& place) {
                    // Moved first, so that the spawner read from it gives the animal's cells on
                    // the new board.
                    MoveCell(place, "X", "Y");
                    auto animal = HippoModeSpawner::FromJsonData(place);
                    return !AreInside(
                        LargeObstacleModel::GetLocationsForPos(animal.Type, animal.Origin, animal.Direction));
                });
    }

    // Those of the top row go up into a new row, or down from one that goes.
    void MoveSpawners() {
        if (_side != ResizeDirection::TOP) return;
        _spawners.resize(std::size_t(_old.x));
        for (int x = 0; x < _old.x; x++) {
            auto& top = Cell(x, _old.y - 1);
            auto* spawner = top.Find("s_t");
            // The spawner below a hole stays there.
            if (_extend && !spawner && IsHole(top)) _spawners[std::size_t(x)] = UsualSpawner();
            if (!spawner) continue;
            if (_extend) {
                // The copy has to come first: spawner points into top, and RemoveMember erases it
                // there.
                _spawners[std::size_t(x)] = *spawner;
                RemoveMember(top, "s_t");
                continue;
            }
            // The top row is about to go, so its spawner looks for the next cell in play below it.
            // With 9 rows it tries row 7, then 6 if that is a hole. A cell that has a spawner
            // keeps its own.
            int y = _old.y - 2;
            while (y >= 0 && IsHole(Cell(x, y))) y--;
            if (y >= 0 && !Cell(x, y).Find("s_t")) AddMember(Cell(x, y), "s_t", *spawner);
        }
    }

    void MoveTiles() {
        auto& tiles = Member(_board, "Tiles")->items;
        std::vector<Json> moved;
        for (int y = 0; y < _new.y; y++)
            for (int x = 0; x < _new.x; x++) {
                // Each new cell asks where it came from. With a new bottom row, (4, 1) comes from
                // (4, 0), while (4, 0) would come from (4, -1) and is made new. Cells of a removed
                // row are never asked for.
                Vector2Int from = Vector2Int(x, y) - _by;
                bool isOld = from.x >= 0 && from.y >= 0 && from.x < _old.x && from.y < _old.y;
                moved.push_back(isOld ? Moved(std::move(Cell(from.x, from.y)), {x, y}) : NewCell({x, y}));
            }
        tiles = std::move(moved);
    }
    static Json UsualSpawner() { return Json::Parse(R"("default")", "a spawner"); }
    Json NewCell(Vector2Int place) const {
        auto cell = Json::Parse(R"({"b": ["any"]})", "a new cell");
        bool isColumn = _side == ResizeDirection::LEFT || _side == ResizeDirection::RIGHT;
        // In a new column only the topmost cell gets a spawner. _spawners is filled only for
        // changes at the top, so the two cases never add the key twice.
        if (isColumn && place.y == _new.y - 1) AddMember(cell, "s_t", UsualSpawner());
        if (!_spawners.empty() && _spawners[std::size_t(place.x)].kind != Json::Null)
            AddMember(cell, "s_t", _spawners[std::size_t(place.x)]);
        return cell;
    }
    Json Moved(Json cell, Vector2Int place) const {
        if (auto* belt = Member(cell, "conv")) {
            MoveCell(*belt, "X", "Y");
            // One at the edge may lead out of the board, and goes on doing so.
            Vector2Int next(Number(*belt, "NextX"), Number(*belt, "NextY"));
            bool isKnown = next.x >= 0 && next.y >= 0, leadsOn = next.x < _old.x && next.y < _old.y;
            // MoveCell has to run before leadsOn is asked, because a target beyond the edge must
            // shift along, too. A target that was on the old board and is now off it becomes (-1,
            // -1). Negative targets aren't shifted.
            if (isKnown && !MoveCell(*belt, "NextX", "NextY") && leadsOn) {
                SetNumber(*belt, "NextX", -1);
                SetNumber(*belt, "NextY", -1);
            }
        }
        // A toy lies under several cells.
        if (auto* blocks = Member(cell, "b"))
            std::erase_if(blocks->items, [&](const Json& block) {
                // The cell holds the lower left corner, so the opposite one decides. A block 2
                // wide and 3 high at (8, 0) reaches (9, 2), and goes if the board is 9 wide.
                return block.Find("pWidth") &&
                       !IsInside(place + Vector2Int(Number(block, "pWidth") - 1, Number(block, "pHeight") - 1));
            });
        return cell;
    }

    Json &_level, &_board;
    ResizeDirection _side;
    bool _extend;
    Vector2Int _old, _new, _by;

    // Of the new top row, by column.
    std::vector<Json> _spawners;
};
}

// The given level stays as it is, since all changes are made to JSON written from it.
std::shared_ptr<LevelDefinition> ResizedLevel(const LevelDefinition& level, ResizeDirection side, bool extend) {
    auto json = Json::Parse(level.ToJson(), "a level");
    Move(json, side, extend).Do();
    return LevelDefinition::FromJson(JsonEdit().Text(json));
}
