#pragma once

// The size of a board, and the part of it that is played. Minima are inclusive, maxima exclusive.
struct BoardArea {
    int ActiveMinX = 0, ActiveMinY = 0, ActiveMaxX = 0, ActiveMaxY = 0;
    int TileWidth = 0, TileHeight = 0;
    bool IsActiveRange(int x, int y) const {
        return x >= ActiveMinX && x < ActiveMaxX && y >= ActiveMinY && y < ActiveMaxY;
    }
};
