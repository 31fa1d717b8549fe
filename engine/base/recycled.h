#pragma once
#include <cstddef>
#include <memory>
#include <utility>
#include <vector>

// Memory for small things that come and go in large numbers: what one gives back, the next of its size takes. Each
// thread keeps its own, for good.
//     auto piece = engine::MakeRecycled<Piece>(color);           // a std::shared_ptr
//     engine::RecycledVector<Vector2> path;

namespace engine {

// Large things are not kept.
void* TakeMemory(std::size_t bytes);
void GiveMemoryBack(void* memory, std::size_t bytes);

// As the allocator of a container.
template <class T> struct Recycled {
    using value_type = T;
    Recycled() = default;
    template <class U> Recycled(const Recycled<U>&) {}
    T* allocate(std::size_t count) { return static_cast<T*>(TakeMemory(count * sizeof(T))); }
    void deallocate(T* memory, std::size_t count) { GiveMemoryBack(memory, count * sizeof(T)); }
    template <class U> bool operator==(const Recycled<U>&) const { return true; }
};

template <class T> using RecycledVector = std::vector<T, Recycled<T>>;

// As the base of a class whose objects are made with new.
struct InRecycledMemory {
    static void* operator new(std::size_t bytes) { return TakeMemory(bytes); }
    static void operator delete(void* memory, std::size_t bytes) { GiveMemoryBack(memory, bytes); }
};

template <class T, class... Args> std::shared_ptr<T> MakeRecycled(Args&&... arguments) {
    return std::allocate_shared<T>(Recycled<T>(), std::forward<Args>(arguments)...);
}
}
