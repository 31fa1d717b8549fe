/*
 * A small value type for pairs of whole numbers, with arithmetic, comparison and a hash, so that
 * it can be a key in unordered containers. Operators return new values, and the methods that
 * change a vector build on them or on the static functions. Where floating point comes in,
 * components are cut toward zero on the way back.
 */
#pragma once
#include "engine/base/math.h"
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {
class Fields;
}

// Whole positions and offsets, above all the column and row of a board cell.
struct Vector2Int {
    int x = 0, y = 0;

    // Only declared here, because the type is still incomplete inside its own body. The values
    // follow below the struct.
    static const Vector2Int Zero, One, Right, Left, Up, Down, Minimum;

    constexpr Vector2Int() = default;
    constexpr Vector2Int(int x, int y) : x(x), y(y) {}
    // (1.9, -1.9, 7) becomes (1, -1). Explicit, since fractions and z are lost.
    explicit Vector2Int(engine::Vector3 v) : x(engine::RoundToZero(v.x)), y(engine::RoundToZero(v.y)) {}
    // Implicit, so a cell can be passed wherever a Vector3 is expected. z is 0.
    operator engine::Vector3() const { return {float(x), float(y), 0}; }
    void Set(int newX, int newY) {
        x = newX;
        y = newY;
    }

    // 0 is x, 1 is y, and any other index is out of range.
    int& operator[](int index);

    // Shares the range check of the other operator. The cast is harmless because the element is
    // only read and returned as a copy.
    int operator[](int index) const { return const_cast<Vector2Int&>(*this)[index]; }

    constexpr bool operator==(const Vector2Int&) const = default;
    friend constexpr Vector2Int operator+(Vector2Int a, Vector2Int b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vector2Int operator-(Vector2Int a, Vector2Int b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr Vector2Int operator-(Vector2Int a) { return {-a.x, -a.y}; }
    // Each component is cut on its own: (3, -3) * 0.5 is (1, -1).
    friend Vector2Int operator*(Vector2Int a, float f) {
        return {engine::RoundToZero(float(a.x) * f), engine::RoundToZero(float(a.y) * f)};
    }
    friend Vector2Int operator*(float f, Vector2Int a) { return a * f; }
    friend Vector2Int operator/(Vector2Int a, float f) {
        return {engine::RoundToZero(float(a.x) / f), engine::RoundToZero(float(a.y) / f)};
    }
    Vector2Int& operator+=(Vector2Int b) { return *this = *this + b; }
    Vector2Int& operator-=(Vector2Int b) { return *this = *this - b; }

    float SqrMagnitude() const;
    float Magnitude() const;

    // Keeps only directions along an axis: (5, 0) becomes (1, 0), but (3, 4) becomes (0, 0).
    Vector2Int Normalized() const;

    void Normalize() { *this = Normalized(); }
    void Scale(Vector2Int by) { *this = Scale(*this, by); }

    static float Distance(Vector2Int a, Vector2Int b);
    static float Dot(Vector2Int a, Vector2Int b);

    // In degrees, between the normalised directions.
    static float Angle(Vector2Int from, Vector2Int to);

    static Vector2Int ClampMagnitude(Vector2Int vector, float maxLength);
    static constexpr Vector2Int Scale(Vector2Int a, Vector2Int b) { return {a.x * b.x, a.y * b.y}; }
    // Works on each component, so the result may equal neither argument: (1, 5) and (3, 2) give
    // (1, 2).
    static constexpr Vector2Int Min(Vector2Int a, Vector2Int b) {
        return {a.x < b.x ? a.x : b.x, a.y < b.y ? a.y : b.y};
    }
    static constexpr Vector2Int Max(Vector2Int a, Vector2Int b) {
        return {a.x > b.x ? a.x : b.x, a.y > b.y ? a.y : b.y};
    }
    static engine::Vector2 Lerp(Vector2Int from, Vector2Int to, float t);

    // Written as in "(3.0, -2.0)".
    std::string ToString() const { return ToString("F1"); }

    std::string ToString(std::string_view format) const;

    void Describe(engine::Fields& fields);
};
inline constexpr Vector2Int Vector2Int::Zero{0, 0}, Vector2Int::One{1, 1}, Vector2Int::Right{1, 0},
    Vector2Int::Left{-1, 0}, Vector2Int::Up{0, 1}, Vector2Int::Down{0, -1}, Vector2Int::Minimum{INT32_MIN, INT32_MIN};

// Unsigned arithmetic keeps the shift well defined for negative components. Different vectors may
// collide, as (4, 0) and (0, 1) both give 4, and then operator== tells them apart.
template <> struct std::hash<Vector2Int> {
    std::size_t operator()(Vector2Int v) const { return std::uint32_t(v.x) ^ (std::uint32_t(v.y) << 2); }
};
