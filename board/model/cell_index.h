#pragma once
#include "board/model/board_area.h"
#include <bit>
#include <cstddef>
#include <cstdint>
#include <vector>

// What a board knows of its cells without a look at them: where there is room for a piece (TileRules::IsGap), and which
// cells have changed since somebody looked. Each cell tells it what becomes of it (TileLayers::Tell).
class CellIndex {
public:
    void SetSize(int width, int height) {
        _width = width;
        _words = (width + 63) / 64;
        _gaps.assign(std::size_t(_words * height), 0);
        _cellChanges.assign(std::size_t(width * height), 0);
        _rowChanges.assign(std::size_t(height), 0);
    }
    void Note(int x, int y, bool isGap) {
        _changes++;
        _cellChanges[std::size_t(y * _width + x)] = _changes;
        _rowChanges[std::size_t(y)] = _changes;
        auto& word = _gaps[WordOf(x, y)];
        word = (word & ~(std::uint64_t(1) << (x & 63))) | std::uint64_t(isGap) << (x & 63);
    }

    // ------------------------------------------------------------------ Gaps
    bool IsGap(int x, int y) const { return _gaps[WordOf(x, y)] >> (x & 63) & 1; }

    // Most rows have none.
    bool HasGaps(int y) const {
        for (int i = 0; i < _words; i++)
            if (_gaps[std::size_t(y * _words + i)]) return true;
        return false;
    }

    // Calls the operation with each gap that the row has now between two columns, the second one left out.
    template <class F> void ForGaps(int y, int from, int to, bool rightwards, F&& op) const {
        for (int i = 0; i < _words; i++) {
            int word = rightwards ? i : _words - 1 - i, first = word * 64;
            auto gaps = _gaps[std::size_t(y * _words + word)] & Below(to - first) & ~Below(from - first);
            // Chance decides about the side, so it is asked only once.
            if (rightwards)
                for (; gaps; gaps &= gaps - 1) op(first + std::countr_zero(gaps));
            else
                while (gaps) {
                    int bit = 63 - std::countl_zero(gaps);
                    gaps ^= std::uint64_t(1) << bit;
                    op(first + bit);
                }
        }
    }

    // ------------------------------------------------------------------ Changes
    // How many there were. Whoever keeps this number can ask later what has changed since then.
    std::uint64_t Changes() const { return _changes; }

    // Calls the operation with each cell of the part that is played which has changed since then, row by row.
    template <class F> void ForChanged(const BoardArea& area, std::uint64_t since, F&& op) const {
        for (int y = area.ActiveMinY; y < area.ActiveMaxY; y++) {
            if (_rowChanges[std::size_t(y)] <= since) continue;
            auto* row = &_cellChanges[std::size_t(y * _width)];
            for (int x = area.ActiveMinX, end = area.ActiveMaxX; x < end; x++)
                if (row[x] > since) op(x, y);
        }
    }

private:
    // The bits before that one.
    static std::uint64_t Below(int bit) {
        if (bit <= 0) return 0;
        return bit < 64 ? (std::uint64_t(1) << bit) - 1 : ~std::uint64_t(0);
    }
    std::size_t WordOf(int x, int y) const { return std::size_t(y * _words + (x >> 6)); }
    int _width = 0;

    // A bit for each cell, in so many words a row.
    int _words = 0;
    std::vector<std::uint64_t> _gaps;

    // The number of the last change in each.
    std::vector<std::uint64_t> _cellChanges, _rowChanges;
    std::uint64_t _changes = 0;
};
