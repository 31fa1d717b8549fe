#include "engine/base/math.h"

namespace engine {

namespace {

constexpr double Degree = 3.14159265358979323846 / 180;

// An angle from 0 up to, but not at, 360. What lies just below 360 is a zero with the noise of single precision.
float Turned(double degrees) {
    double turned = std::fmod(degrees, 360.0);
    if (turned < 0) turned += 360;
    return turned < 359.9999 ? float(turned) : 0.f;
}

// Divides by the largest part first, so that neither tiny nor huge vectors are lost.
template <class V> V UnitOf(V v, float largest) {
    if (!(largest > 0) || !std::isfinite(largest)) return {};
    v = v / largest;
    return v / Length(v);
}
Quaternion UnitOf(Quaternion q) {
    double length = std::sqrt(double(q.x) * q.x + double(q.y) * q.y + double(q.z) * q.z + double(q.w) * q.w);
    if (!(length > 0) || !std::isfinite(length)) return {};
    return {float(q.x / length), float(q.y / length), float(q.z / length), float(q.w / length)};
}
bool IsZero(Quaternion q) { return q == Quaternion{0, 0, 0, 0}; }

// Any direction at a right angle to this one.
Vector3 AnyAcross(Vector3 unit) {
    Vector3 other = std::abs(unit.x) < 0.9f ? Vector3(1, 0, 0) : Vector3(0, 1, 0);
    return Normalized(Cross(unit, other));
}

// The rotation that turns the axes of space into these.
Quaternion FromAxes(Vector3 x, Vector3 y, Vector3 z) {
    // It is worked out from the largest of its four parts, which keeps the divisions safe.
    float w4 = 1 + x.x + y.y + z.z;
    float x4 = 1 + x.x - y.y - z.z;
    float y4 = 1 - x.x + y.y - z.z;
    float z4 = 1 - x.x - y.y + z.z;
    float largest = std::max({w4, x4, y4, z4});
    if (largest == w4) return UnitOf({y.z - z.y, z.x - x.z, x.y - y.x, w4});
    if (largest == x4) return UnitOf({x4, x.y + y.x, z.x + x.z, y.z - z.y});
    if (largest == y4) return UnitOf({x.y + y.x, y4, y.z + z.y, z.x - x.z});
    return UnitOf({z.x + x.z, y.z + z.y, z4, x.y - y.x});
}
}

Vector2 Normalized(Vector2 v) { return UnitOf(v, std::max(std::abs(v.x), std::abs(v.y))); }
Vector3 Normalized(Vector3 v) { return UnitOf(v, std::max({std::abs(v.x), std::abs(v.y), std::abs(v.z)})); }

Quaternion operator*(Quaternion a, Quaternion b) {
    if (IsZero(a)) return IsZero(b) ? Quaternion() : b;
    if (IsZero(b)) return a;
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x,
            a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
Vector3 operator*(Quaternion q, Vector3 v) {
    Vector3 axis(q.x, q.y, q.z);
    Vector3 across = 2 * Cross(axis, v);
    return v + across * q.w + Cross(axis, across);
}

Quaternion FromAngles(Vector3 degrees) {
    double x = degrees.x * Degree / 2, y = degrees.y * Degree / 2, z = degrees.z * Degree / 2;
    double sx = std::sin(x), cx = std::cos(x);
    double sy = std::sin(y), cy = std::cos(y);
    double sz = std::sin(z), cz = std::cos(z);
    return {float(cy * sx * cz + sy * cx * sz), float(sy * cx * cz - cy * sx * sz), float(cy * cx * sz - sy * sx * cz),
            float(cy * cx * cz + sy * sx * sz)};
}

// The sums and differences of the half angles of y and z stand in two pairs of numbers, which keep their precision
// where x nears a right angle. There only the sum or the difference still means something; then z is 0.
Vector3 ToAngles(Quaternion q) {
    if (IsZero(q)) return {};
    double sumCos = double(q.w) - q.x, sumSin = double(q.y) + q.z;
    double differenceCos = double(q.w) + q.x, differenceSin = double(q.y) - q.z;
    double sumSize = std::hypot(sumCos, sumSin), differenceSize = std::hypot(differenceCos, differenceSin);
    double sum = std::atan2(sumSin, sumCos), difference = std::atan2(differenceSin, differenceCos);
    constexpr double Noise = 1e-6;
    if (sumSize < Noise * differenceSize) sum = difference;
    if (differenceSize < Noise * sumSize) difference = sum;
    return {Turned(2 * std::atan2(differenceSize, sumSize) / Degree - 90), Turned((sum + difference) / Degree),
            Turned((sum - difference) / Degree)};
}

Quaternion AngleAxis(float degrees, Vector3 axis) {
    axis = Normalized(axis);
    if (axis == Vector3()) return {};
    double half = degrees * Degree / 2;
    float sine = float(std::sin(half));
    return {axis.x * sine, axis.y * sine, axis.z * sine, float(std::cos(half))};
}

Quaternion LookRotation(Vector3 forward, Vector3 up) {
    forward = Normalized(forward);
    if (forward == Vector3()) return {};
    Vector3 right = Cross(Normalized(up), forward);
    if (!(Length(right) > 1e-6f)) {
        // Looking along `up` leaves the turn about that axis open. Another direction decides it.
        Vector3 usual = std::abs(forward.y) < 0.9f ? Vector3(0, 1, 0) : Vector3(0, 0, -forward.y);
        right = Cross(usual, forward);
    }
    right = Normalized(right);
    return FromAxes(right, Cross(forward, right), forward);
}

Quaternion FromTo(Vector3 from, Vector3 to) {
    from = Normalized(from);
    to = Normalized(to);
    if (from == Vector3() || to == Vector3()) return {};
    if (Dot(from, to) < -0.999999f) {
        Vector3 axis = AnyAcross(from);
        return {axis.x, axis.y, axis.z, 0};
    }
    Vector3 axis = Cross(from, to);
    return UnitOf({axis.x, axis.y, axis.z, 1 + Dot(from, to)});
}

Quaternion Slerp(Quaternion a, Quaternion b, float t) {
    a = UnitOf(a);
    b = UnitOf(b);
    float cosine = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    if (cosine < 0) {
        // The same rotation with all signs changed lies nearer, so the way is the shorter one.
        b = {-b.x, -b.y, -b.z, -b.w};
        cosine = -cosine;
    }
    float fromA = 1 - t, fromB = t;
    if (cosine < 0.9999f) {
        float angle = std::acos(cosine), sine = std::sin(angle);
        fromA = std::sin(angle * (1 - t)) / sine;
        fromB = std::sin(angle * t) / sine;
    }
    return UnitOf(
        {a.x * fromA + b.x * fromB, a.y * fromA + b.y * fromB, a.z * fromA + b.z * fromB, a.w * fromA + b.w * fromB});
}

Quaternion Inverse(Quaternion q) {
    q = UnitOf(q);
    return {-q.x, -q.y, -q.z, q.w};
}

float DeltaAngle(float from, float to) {
    double delta = std::fmod(double(to) - from, 360.0);
    if (delta > 180) delta -= 360;
    if (delta <= -180) delta += 360;
    return float(delta);
}

Matrix4 operator*(const Matrix4& a, const Matrix4& b) {
    Matrix4 product;
    for (int column = 0; column < 4; column++)
        for (int row = 0; row < 4; row++) {
            float sum = 0;
            for (int i = 0; i < 4; i++) sum += a.m[i * 4 + row] * b.m[column * 4 + i];
            product.m[column * 4 + row] = sum;
        }
    return product;
}
Vector3 Matrix4::Direction(Vector3 d) const {
    return {m[0] * d.x + m[4] * d.y + m[8] * d.z, m[1] * d.x + m[5] * d.y + m[9] * d.z,
            m[2] * d.x + m[6] * d.y + m[10] * d.z};
}
Vector3 Matrix4::Point(Vector3 p) const {
    Vector3 point = Direction(p) + Vector3(m[12], m[13], m[14]);
    float w = m[3] * p.x + m[7] * p.y + m[11] * p.z + m[15];
    return w == 1 || w == 0 ? point : point / w;
}
Matrix4 Matrix4::Pose(Vector3 position, Quaternion rotation, Vector3 scale) {
    // This is written out, since it runs for everything that moves. Turning three axes would cost seven times as much.
    auto [x, y, z, w] = rotation;
    auto [sx, sy, sz] = scale;
    float xx = 2 * x * x, yy = 2 * y * y, zz = 2 * z * z;
    float xy = 2 * x * y, xz = 2 * x * z, yz = 2 * y * z;
    float xw = 2 * x * w, yw = 2 * y * w, zw = 2 * z * w;
    return {{(1 - yy - zz) * sx, (xy + zw) * sx, (xz - yw) * sx, 0, (xy - zw) * sy, (1 - xx - zz) * sy, (yz + xw) * sy,
             0, (xz + yw) * sz, (yz - xw) * sz, (1 - xx - yy) * sz, 0, position.x, position.y, position.z, 1}};
}

Matrix4 Inverse(const Matrix4& matrix) {
    // Gauss-Jordan elimination, with the largest pivot first.
    double rows[4][8] = {};
    for (int row = 0; row < 4; row++) {
        for (int column = 0; column < 4; column++) rows[row][column] = matrix.m[column * 4 + row];
        rows[row][4 + row] = 1;
    }
    for (int i = 0; i < 4; i++) {
        int best = i;
        for (int row = i + 1; row < 4; row++)
            if (std::abs(rows[row][i]) > std::abs(rows[best][i])) best = row;
        double pivot = rows[best][i];
        if (!(std::abs(pivot) > 0) || !std::isfinite(pivot)) return {};
        std::swap(rows[i], rows[best]);
        for (double& value : rows[i]) value /= pivot;
        for (int row = 0; row < 4; row++)
            if (double factor = rows[row][i]; row != i && factor != 0)
                for (int column = 0; column < 8; column++) rows[row][column] -= factor * rows[i][column];
    }
    Matrix4 inverse;
    for (int row = 0; row < 4; row++)
        for (int column = 0; column < 4; column++) {
            float value = float(rows[row][4 + column]);
            if (!std::isfinite(value)) return {};
            inverse.m[column * 4 + row] = value;
        }
    return inverse;
}

// Gradients on a grid of whole numbers, blended smoothly. The pattern repeats every 65536 units.
float Noise(float x, float y) {
    if (!std::isfinite(x) || !std::isfinite(y)) return 0.5f;
    constexpr float Period = 65536;
    // The cell, and how far to the right and up in it the point lies.
    float left = std::floor(x), bottom = std::floor(y);
    float right = x - left, up = y - bottom;
    auto column = std::uint32_t(left - std::floor(left / Period) * Period);
    auto row = std::uint32_t(bottom - std::floor(bottom / Period) * Period);
    // Every corner of the cell has a slope along one of eight directions.
    auto slope = [&](std::uint32_t i, std::uint32_t j) {
        std::uint32_t hash = ((column + i) & 0xFFFF) * 0x9E3779B1u ^ ((row + j) & 0xFFFF) * 0x85EBCA77u;
        hash = (hash ^ hash >> 15) * 0xC2B2AE3Du;
        constexpr float D = 0.70710678f;
        constexpr Vector2 Directions[] = {{1, 0}, {D, D}, {0, 1}, {-D, D}, {-1, 0}, {-D, -D}, {0, -1}, {D, -D}};
        return Dot(Directions[hash >> 29], {right - float(i), up - float(j)});
    };
    auto smooth = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    float low = Lerp(slope(0, 0), slope(1, 0), smooth(right));
    float high = Lerp(slope(0, 1), slope(1, 1), smooth(right));
    return std::clamp(0.5f + Lerp(low, high, smooth(up)) * 0.70710678f, 0.f, 1.f);
}
}
