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
    // Calls the operation with each gap that the row has now between two columns, the second one left out.
    template <class F> void ForGaps(int y, int from, int to, bool rightwards, F&& op) const {
        for (int i = 0; i < _words; i++) {
            int word = rightwards ? i : _words - 1 - i, first = word * 64;
            auto gaps = _gaps[std::size_t(y * _words + word)] & Below(to - first) & ~Below(from - first);
            while (gaps) {
                int bit = rightwards ? std::countr_zero(gaps) : 63 - std::countl_zero(gaps);
                gaps &= ~(std::uint64_t(1) << bit);
                op(first + bit);
            }
        }
    }

    // ------------------------------------------------------------------ Changes
    // How many there were. Whoever keeps this number can ask later what has changed since then.
    std::uint64_t Changes() const { return _changes; }
    bool HasRowChanged(int y, std::uint64_t since) const { return _rowChanges[std::size_t(y)] > since; }
    bool HasChanged(int x, int y, std::uint64_t since) const {
        return _cellChanges[std::size_t(y * _width + x)] > since;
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
