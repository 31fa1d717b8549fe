#pragma once

// The size of a board, and the part of it that is played. Minima are inclusive, maxima exclusive.
struct BoardArea {
    int ActiveMinX = 0;
    int ActiveMinY = 0;
    int ActiveMaxX = 0;
    int ActiveMaxY = 0;
    int TileWidth = 0;
    int TileHeight = 0;
    bool operator==(const BoardArea&) const = default;

    // Answers false and changes nothing if the board is smaller.
    bool SetActiveBoardArea(int minX, int maxX, int minY, int maxY) {
        if (minX < 0 || minY < 0 || maxX > TileWidth || maxY > TileHeight) return false;
        ActiveMinX = minX;
        ActiveMaxX = maxX;
        ActiveMinY = minY;
        ActiveMaxY = maxY;
        return true;
    }
    bool IsBoardRange(int x, int y) const {
        // What is negative counts as very large.
        return unsigned(x) < unsigned(TileWidth) && unsigned(y) < unsigned(TileHeight);
    }
    bool IsActiveRange(int x, int y) const {
        return x >= ActiveMinX && x < ActiveMaxX && y >= ActiveMinY && y < ActiveMaxY;
    }
};
