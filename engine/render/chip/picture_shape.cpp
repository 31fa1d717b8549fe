/*
 * Finds out which part of a picture shows at all and which part hides what lies behind it. ShapeOf
 * goes over the alpha values twice: SolidPart seeks the largest opaque rectangle, and FilledRows
 * notes how far each row reaches, which gives the box around all that shows and the outline
 * without its empty corners. Inside, everything is counted in whole pixels with rows from the top;
 * InShares and AddOutline turn that into shares of the picture, measured from the bottom.
 */
#include "engine/render/chip/picture_shape.h"
#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// Whole pixels, rows from the top.
struct Part {
    int left = 0, top = 0, right = 0, bottom = 0;
    int Area() const { return (right - left) * (bottom - top); }
};

// Rows count from the top but shares from the bottom, so the lower edge becomes y: in a picture 40
// high, a part from row 10 to row 30 begins at (40 - 30) / 40 = 0.25 and is 0.5 high.
Rect InShares(const Part& part, const Pixels& pixels) {
    auto share = [](int pixel, int all) { return float(pixel) / float(all); };
    return {share(part.left, pixels.width), share(pixels.height - part.bottom, pixels.height),
            share(part.right - part.left, pixels.width), share(part.bottom - part.top, pixels.height)};
}

// The largest part through which nothing shows.
Part SolidPart(const Pixels& pixels) {
    Part largest;
    // For each column how many solid pixels end in this row, and the columns at which a part may still begin.
    std::vector<int> heights(std::size_t(pixels.width) + 1), begun;
    for (int y = 0; y < pixels.height; y++) {
        const std::uint8_t* row = &pixels.rgba[std::size_t(y) * std::size_t(pixels.width) * 4];
        begun.clear();
        // The step beyond the last column counts as not solid, and its height of 0 closes all
        // parts that are still open in this row.
        for (int x = 0; x <= pixels.width; x++) {
            int& height = heights[std::size_t(x)];
            bool isSolid = x < pixels.width && row[x * 4 + 3] == 255;
            height = isSolid ? height + 1 : 0;
            // Heights rise along begun, so a column that is lower or equal ends those before it.
            // With heights 2, 1, 0, column 1 closes a part 1 wide and 2 high, and column 2 closes
            // one that reaches back to column 0, 2 wide and 1 high.
            while (!begun.empty() && heights[std::size_t(begun.back())] >= height) {
                int top = y + 1 - heights[std::size_t(begun.back())];
                begun.pop_back();
                Part part{begun.empty() ? 0 : begun.back() + 1, top, x, y + 1};
                if (part.Area() > largest.Area()) largest = part;
            }
            begun.push_back(x);
        }
    }
    return largest;
}

// How far each row reaches. Pictures are drawn smoothly, so a pixel shows as far as its neighbours.
std::vector<Part> FilledRows(const Pixels& pixels) {
    // Left starts beyond right, so that min and max work from the first pixel on, and a row that
    // nothing reaches can be told by it below.
    std::vector<Part> rows(std::size_t(pixels.height), {pixels.width, 0, 0, 0});
    for (int y = 0; y < pixels.height; y++) {
        const std::uint8_t* row = &pixels.rgba[std::size_t(y) * std::size_t(pixels.width) * 4];
        int left = 0, right = pixels.width;
        while (left < right && !row[left * 4 + 3]) left++;
        while (left < right && !row[right * 4 - 1]) right--;
        if (left == right) continue;
        for (int near = std::max(y - 1, 0); near <= std::min(y + 1, pixels.height - 1); near++) {
            Part& part = rows[std::size_t(near)];
            part.left = std::min(part.left, std::max(left - 1, 0));
            part.right = std::max(part.right, std::min(right + 1, pixels.width));
        }
    }
    for (int y = 0; y < pixels.height; y++) {
        rows[std::size_t(y)].top = y;
        rows[std::size_t(y)].bottom = y + 1;
    }
    // This has to wait until each row knows its top, since the index no longer tells it once rows
    // are gone.
    std::erase_if(rows, [](const Part& row) { return row.left >= row.right; });
    return rows;
}

// The largest empty triangle at a corner: how far it reaches along both edges.
Vector2 EmptyCorner(const std::vector<Part>& rows, const Part& filled, bool isRight, bool isTop) {
    // Turns of 0 and of a quarter circle are left out, because reach divides by both cosine and
    // sine.
    constexpr int slopes = 16;
    Vector2 size{float(filled.right - filled.left), float(filled.bottom - filled.top)}, largest;
    for (int i = 1; i < slopes; i++) {
        float turn = float(i) / slopes * Pi / 2;
        Vector2 away{std::cos(turn), std::sin(turn)};
        float nearest = 1e9f;
        for (auto& row : rows) {
            auto x = float(isRight ? filled.right - row.right : row.left - filled.left);
            auto y = float(isTop ? row.top - filled.top : filled.bottom - row.bottom);
            // The cutting line moves away from the corner until it touches the first row. In a box
            // of 100 by 100, touching where x + y is 50, the turn of 45 degrees gives 0.354 here
            // and a reach of 50 along both edges.
            nearest = std::min(nearest, away.x * x / size.x + away.y * y / size.y);
        }
        Vector2 reach{nearest / away.x * size.x, nearest / away.y * size.y};
        if (reach.x * reach.y > largest.x * largest.y) largest = reach;
    }
    return largest;
}

// Cuts off the empty corners, if that is worth the triangles.
void AddOutline(PictureShape& shape, const std::vector<Part>& rows, const Part& filled, const Pixels& pixels) {
    // Of a filled part of 100 by 100, the four corners together must free more than 500 pixels.
    constexpr float least = 0.05f;
    Vector2 outline[8];
    float empty = 0;
    for (int i = 0; i < 4; i++) {
        bool isRight = i == 1 || i == 2, isTop = i >= 2;
        Vector2 reach = EmptyCorner(rows, filled, isRight, isTop);
        empty += reach.x * reach.y / 2;
        auto at = [&](float x, float y) {
            x = isRight ? float(filled.right) - x : float(filled.left) + x;
            y = isTop ? float(filled.top) + y : float(filled.bottom) - y;
            return Vector2{x / float(pixels.width), 1 - y / float(pixels.height)};
        };
        // The corners go left bottom, right bottom, right top, left top. Swapping the two points
        // at every other corner keeps all eight in order around the shape.
        bool comesFromSide = i % 2 == 0;
        outline[2 * i + !comesFromSide] = at(0, reach.y);
        outline[2 * i + comesFromSide] = at(reach.x, 0);
    }
    if (empty > least * float(filled.Area())) std::ranges::copy(outline, shape.outline);
}
}

PictureShape ShapeOf(const Pixels& pixels) {
    PictureShape shape;
    if (Part solid = SolidPart(pixels); solid.Area()) {
        // What shows beyond it reaches half a pixel into it.
        solid.left += solid.left > 0;
        solid.top += solid.top > 0;
        solid.right -= solid.right < pixels.width;
        solid.bottom -= solid.bottom < pixels.height;
        if (solid.left < solid.right && solid.top < solid.bottom) shape.solid = InShares(solid, pixels);
    }
    auto rows = FilledRows(pixels);
    // Where no pixel shows, none is solid either, so the shape goes back as it began.
    if (rows.empty()) return shape;
    Part filled{pixels.width, rows.front().top, 0, rows.back().bottom};
    for (auto& row : rows) {
        filled.left = std::min(filled.left, row.left);
        filled.right = std::max(filled.right, row.right);
    }
    shape.filled = InShares(filled, pixels);
    AddOutline(shape, rows, filled, pixels);
    return shape;
}
}
