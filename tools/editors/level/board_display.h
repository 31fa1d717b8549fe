#pragma once
#include "board/view/board_view.h"
#include "tools/editors/level/tile_edits.h"

// Shows the working level with the game's own board.
class BoardDisplay {
public:
    // Makes all views anew.
    void UpdateBoardView();

    // Makes those of some cells anew.
    void Show(const TileEdits::Redraw& redraw);

    const Ref<BoardView>& View() const { return _boardView; }

    // The cell at a point of the screen, as the editor's camera sees it.
    TileModel* CellAt(Vector2 screenPoint) const;

private:
    void ShowWalkers() const;
    void addNumberText(int number, Vector2Int cell) const;
    void ShowNumbers(const std::vector<Vector2Int>* only) const;
    Ref<SceneObject> _boardObject;
    Ref<BoardView> _boardView;
};
