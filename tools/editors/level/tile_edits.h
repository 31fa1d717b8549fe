#pragma once
#include "board/model/tile_model.h"

// What a click on a cell of the level editor does, as its state says (Editing). Each is a step that can be undone; those
// of one press are one step together.
namespace TileEdits {

// What has to be shown anew.
struct Redraw {
    std::vector<Vector2Int> Cells;

    // Also what lies across cells, such as ways.
    bool All = false;
};
Redraw AddToTile(TileModel& tile);
Redraw RemoveFromTile(TileModel& tile);

// Takes the cell out of its group of the same colour.
void RemoveRandomPieceInEditor(TileModel& tile);

// The size of the next toy in the ice: "1x2".
void SetPopsicleSize(std::string_view size);
}
