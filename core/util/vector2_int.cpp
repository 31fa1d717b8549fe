/*
 * Does the vector arithmetic that goes beyond single components: lengths, angles, interpolation
 * and text. Results that are vectors of whole numbers lose their fractions, while lengths and Lerp
 * stay in floating point.
 */
#include "core/util/vector2_int.h"
#include "engine/base/registry.h"
#include "gs/data/errors.h"
#include "gs/data/format.h"

int& Vector2Int::operator[](int index) {
    if (index != 0 && index != 1) throw gs::IndexOutOfRangeError("Invalid Vector2Int index!");
    return index == 0 ? x : y;
}

// Lengths are found in double precision: the squares of large components don't fit into whole numbers.
float Vector2Int::SqrMagnitude() const { return float(double(x) * x + double(y) * y); }
float Vector2Int::Magnitude() const { return std::hypot(float(x), float(y)); }
float Vector2Int::Distance(Vector2Int a, Vector2Int b) {
    return float(std::hypot(double(a.x) - b.x, double(a.y) - b.y));
}
float Vector2Int::Dot(Vector2Int a, Vector2Int b) { return float(double(a.x) * b.x + double(a.y) * b.y); }

Vector2Int Vector2Int::Normalized() const {
    float length = Magnitude();
    // The threshold keeps a zero vector from being divided by its length.
    return length > 0.00001f ? *this / length : Zero;
}

float Vector2Int::Angle(Vector2Int from, Vector2Int to) {
    // Rounding could push the product just past 1, where acos has no result. The factor turns
    // radians into degrees.
    return std::acos(std::clamp(Dot(from.Normalized(), to.Normalized()), -1.f, 1.f)) * 57.29578f;
}

Vector2Int Vector2Int::ClampMagnitude(Vector2Int vector, float maxLength) {
    // (5, 0) with a limit of 2.5 becomes (1, 0) * 2.5, cut to (2, 0).
    return vector.SqrMagnitude() > maxLength * maxLength ? vector.Normalized() * maxLength : vector;
}

engine::Vector2 Vector2Int::Lerp(Vector2Int from, Vector2Int to, float t) {
    return engine::Lerp(engine::Vector3(from).XY(), engine::Vector3(to).XY(), std::clamp(t, 0.f, 1.f));
}

std::string Vector2Int::ToString(std::string_view format) const {
    // "F1" makes the pattern "({0:F1}, {1:F1})".
    std::string place(format);
    return gs::data::Format("({0:" + place + "}, {1:" + place + "})", x, y);
}

void Vector2Int::Describe(engine::Fields& fields) { ENGINE_FIELDS(x, y); }
