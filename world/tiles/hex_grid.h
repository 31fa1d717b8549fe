#pragma once
#include "core/log/log.h"
#include <array>
#include <optional>
#include <string>
#include <unordered_map>

// Values on a field of hexagons. A cell is known by its column x, and by y, which grows to the north; or by both as a
// text such as "3,-2".
template <class T> class HexGrid {
public:
    static std::string KeyOf(int x, int y) { return std::to_string(x) + "," + std::to_string(y); }

    // None for an empty cell.
    std::optional<T> Get(const std::string& key) const {
        auto cell = _cells.find(key);
        return cell == _cells.end() ? std::nullopt : std::optional<T>(cell->second);
    }
    std::optional<T> Get(int x, int y) const { return Get(KeyOf(x, y)); }
    bool Contains(const std::string& key) const { return _cells.contains(key); }
    bool Contains(int x, int y) const { return Contains(KeyOf(x, y)); }

    // Only into an empty cell.
    void Add(const std::string& key, T value) {
        if (!_cells.emplace(key, std::move(value)).second) Log::Warning("HexGrid", "Add - value already exists at key");
    }
    void Add(int x, int y, T value) { Add(KeyOf(x, y), std::move(value)); }
    void Set(const std::string& key, T value) { _cells.insert_or_assign(key, std::move(value)); }
    void Set(int x, int y, T value) { Set(KeyOf(x, y), std::move(value)); }
    void Remove(const std::string& key) {
        if (!_cells.erase(key)) Log::Warning("HexGrid", "Remove - value does not exist");
    }
    void Remove(int x, int y) { Remove(KeyOf(x, y)); }

    // All cells with a value, by key.
    const std::unordered_map<std::string, T>& Cells() const { return _cells; }

    // North, south, north-east, south-east, north-west and south-west.
    std::array<std::optional<T>, 6> GetNeighbors(int x, int y) const {
        return {Get(x, y + 1), Get(x, y - 1), Get(x + 1, y), Get(x + 1, y - 1), Get(x - 1, y + 1), Get(x - 1, y)};
    }

private:
    std::unordered_map<std::string, T> _cells;
};
