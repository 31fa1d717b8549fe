#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

// Vectors, rotations and colours. Left-handed space: x right, y up, z forward. Angles are degrees. Nothing here yields
// NaN for zero lengths or scales.

namespace engine {

constexpr float Pi = 3.14159265f;

struct Vector2 {
    float x = 0, y = 0;
    bool operator==(const Vector2&) const = default;
    friend constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr Vector2 operator-(Vector2 a) { return {-a.x, -a.y}; }
    friend constexpr Vector2 operator*(Vector2 a, float f) { return {a.x * f, a.y * f}; }
    friend constexpr Vector2 operator*(float f, Vector2 a) { return a * f; }
    friend constexpr Vector2 operator/(Vector2 a, float f) { return {a.x / f, a.y / f}; }
    Vector2& operator+=(Vector2 b) { return *this = *this + b; }
    Vector2& operator-=(Vector2 b) { return *this = *this - b; }
};

struct Vector3 {
    float x = 0, y = 0, z = 0;
    constexpr Vector3() = default;
    constexpr Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    constexpr Vector3(Vector2 v) : x(v.x), y(v.y) {}
    constexpr Vector2 XY() const { return {x, y}; }
    bool operator==(const Vector3&) const = default;
    friend constexpr Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend constexpr Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend constexpr Vector3 operator-(Vector3 a) { return {-a.x, -a.y, -a.z}; }
    friend constexpr Vector3 operator*(Vector3 a, float f) { return {a.x * f, a.y * f, a.z * f}; }
    friend constexpr Vector3 operator*(float f, Vector3 a) { return a * f; }
    friend constexpr Vector3 operator/(Vector3 a, float f) { return {a.x / f, a.y / f, a.z / f}; }
    Vector3& operator+=(Vector3 b) { return *this = *this + b; }
    Vector3& operator-=(Vector3 b) { return *this = *this - b; }
};
constexpr Vector3 Scaled(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;
    bool operator==(const Vector4&) const = default;
};

struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    bool operator==(const Color&) const = default;
    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};

// A rectangle. x and y are its lower left corner.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rect&) const = default;
    constexpr bool Contains(Vector2 p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }
    constexpr Vector2 Center() const { return {x + width / 2, y + height / 2}; }
};

struct Bounds {
    Vector3 center, size;
    bool operator==(const Bounds&) const = default;
};

constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3 Cross(Vector3 a, Vector3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float Length(Vector2 v) { return std::sqrt(Dot(v, v)); }
inline float Length(Vector3 v) { return std::sqrt(Dot(v, v)); }
inline float Distance(Vector2 a, Vector2 b) { return Length(a - b); }
inline float Distance(Vector3 a, Vector3 b) { return Length(a - b); }

// A zero vector stays zero.
Vector2 Normalized(Vector2 v);
Vector3 Normalized(Vector3 v);

// `t` is not clamped to 0 and 1.
constexpr float Lerp(float a, float b, float t) { return a + (b - a) * t; }
constexpr Vector2 Lerp(Vector2 a, Vector2 b, float t) { return a + (b - a) * t; }
constexpr Vector3 Lerp(Vector3 a, Vector3 b, float t) { return a + (b - a) * t; }
constexpr Color Lerp(Color a, Color b, float t) {
    return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

// A rotation. All zeros mean none.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;
    bool operator==(const Quaternion&) const = default;

    // Turns by b first, then by a.
    friend Quaternion operator*(Quaternion a, Quaternion b);

    // The vector, turned.
    friend Vector3 operator*(Quaternion q, Vector3 v);
};

// Turns about z, then x, then y.
Quaternion FromAngles(Vector3 degrees);

// Each angle is from 0 to 360.
Vector3 ToAngles(Quaternion q);

Quaternion AngleAxis(float degrees, Vector3 axis);
Quaternion LookRotation(Vector3 forward, Vector3 up = {0, 1, 0});
Quaternion FromTo(Vector3 from, Vector3 to);
Quaternion Slerp(Quaternion a, Quaternion b, float t);
Quaternion Inverse(Quaternion q);

// The shorter way between two angles, from -180 to 180.
float DeltaAngle(float from, float to);

// Column-major, as the graphics library takes it.
struct Matrix4 {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    bool operator==(const Matrix4&) const = default;
    friend Matrix4 operator*(const Matrix4& a, const Matrix4& b);

    // The point where `p` comes to lie, after the perspective division.
    Vector3 Point(Vector3 p) const;
    Vector3 Direction(Vector3 d) const;
    static Matrix4 Pose(Vector3 position, Quaternion rotation, Vector3 scale);
};

// A matrix without an inverse answers the identity.
Matrix4 Inverse(const Matrix4& m);

// Smooth noise from 0 to 1, the same on every device.
float Noise(float x, float y);

// Rounding, by name: game data relies on each of them. What lies beyond the whole numbers of 32 bits becomes the last
// of them.
inline int ToWhole(double v) { return std::isnan(v) ? 0 : int(std::clamp(v, -2147483648.0, 2147483647.0)); }
inline int RoundToEven(double v) { return ToWhole(std::nearbyint(v)); }
inline int RoundToZero(double v) { return ToWhole(v); }
inline int RoundUp(double v) { return ToWhole(std::ceil(v)); }
inline int RoundDown(double v) { return ToWhole(std::floor(v)); }
}
