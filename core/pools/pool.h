#pragma once
#include <algorithm>
#include <memory>
#include <vector>

[[gnu::cold]] void WarnOutOfPoolObjects();

// Keeps plain objects for reuse. The first Get makes `initialSize` of them; a pool that may grow makes another one
// whenever it is empty. `Held` is how an object is held, for objects that belong to somebody else.
template <class T, class Held = std::unique_ptr<T>> class CorvanePool {
public:
    CorvanePool(int initialSize, bool allowGrow) : _initialSize(initialSize), _allowGrow(allowGrow) {}
    CorvanePool(const CorvanePool&) = delete;
    virtual ~CorvanePool() = default;

    // The number of idle objects.
    int Count() const { return int(_available.size()); }

    // None, with a warning, when the pool is empty and may not grow.
    Held Get() {
        if (!_used) PreAllocate();
        if (!_available.empty()) {
            Held object = std::move(_available.back());
            _available.pop_back();
            if (object != Held()) return object;
        }
        if (_allowGrow)
            if (Held object = Allocate(); object != Held()) return object;
        WarnOutOfPoolObjects();
        return {};
    }

    // Takes an object back. Call it once for each Get.
    void Free(Held object) {
        if (_used && object != Held()) _available.push_back(std::move(object));
    }

    void PreAllocate() {
        _used = true;
        _available.reserve(std::size_t(std::max(_initialSize, 4)));
        for (int i = 0; i < _initialSize; i++) _available.push_back(Allocate());
    }

    virtual Held Allocate() {
        if constexpr (std::is_same_v<Held, std::unique_ptr<T>>)
            return std::make_unique<T>();
        else
            return {};
    }
    virtual void Clear() { _available.clear(); }
    void Dispose() { Clear(); }

protected:
    std::vector<Held> _available;

private:
    int _initialSize;
    bool _allowGrow, _used = false;
};
