#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

// A map from text that keeps the order in which its keys came. For the small maps of records; lookups walk the keys.
template <class T> class OrderedMap {
public:
    using Entry = std::pair<std::string, T>;
    OrderedMap() = default;
    OrderedMap(std::initializer_list<Entry> entries) : _entries(entries) {}

    T* Find(std::string_view key) {
        for (auto& entry : _entries)
            if (entry.first == key) return &entry.second;
        return nullptr;
    }
    const T* Find(std::string_view key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    bool Has(std::string_view key) const { return Find(key); }

    // Appends a key that is missing.
    T& operator[](std::string_view key) {
        if (T* found = Find(key)) return *found;
        return _entries.emplace_back(std::string(key), T()).second;
    }
    bool Remove(std::string_view key) {
        return std::erase_if(_entries, [&](auto& entry) { return entry.first == key; });
    }

    void Clear() { _entries.clear(); }
    std::size_t Count() const { return _entries.size(); }
    bool Empty() const { return _entries.empty(); }
    auto begin() { return _entries.begin(); }
    auto end() { return _entries.end(); }
    auto begin() const { return _entries.begin(); }
    auto end() const { return _entries.end(); }
    bool operator==(const OrderedMap&) const = default;

private:
    std::vector<Entry> _entries;
};
}
