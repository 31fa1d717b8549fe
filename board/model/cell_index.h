#pragma once
#include <bit>
#include <cstddef>
#include <cstdint>
#include <vector>

// What a board knows of its cells without a look at them: where the gaps are, into which pieces fall, and which cells
// have changed since somebody looked. Each cell tells it what becomes of it (TileLayers::Tell).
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
    // The first gap of the row, from that column on to the right or to the left. Without one it answers a column beside
    // the board.
    int FindGap(int x, int y, bool rightwards) const {
        while (x >= 0 && x < _width) {
            auto gaps = _gaps[WordOf(x, y)];
            int bit = x & 63;
            if (rightwards) {
                if (gaps >> bit) return x + std::countr_zero(gaps >> bit);
                x += 64 - bit;
            } else {
                if (gaps << (63 - bit)) return x - std::countl_zero(gaps << (63 - bit));
                x -= bit + 1;
            }
        }
        return x;
    }

    // ------------------------------------------------------------------ Changes
    // How many there were. Whoever keeps this number can ask later what has changed since then.
    std::uint64_t Changes() const { return _changes; }
    bool HasRowChanged(int y, std::uint64_t since) const { return _rowChanges[std::size_t(y)] > since; }
    bool HasChanged(int x, int y, std::uint64_t since) const {
        return _cellChanges[std::size_t(y * _width + x)] > since;
    }

private:
    std::size_t WordOf(int x, int y) const { return std::size_t(y * _words + (x >> 6)); }
    int _width = 0;
    // A bit for each cell, in so many words a row.
    int _words = 0;
    std::vector<std::uint64_t> _gaps;
    // The number of the last change in each.
    std::vector<std::uint64_t> _cellChanges, _rowChanges;
    std::uint64_t _changes = 0;
};
