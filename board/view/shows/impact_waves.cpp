// Waves that run over the board when something heavy lands on it: each piece on their way is knocked out of its place and
// swings back.
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include <cmath>

// By the squared distance from where the wave began.
static float StrengthAt(float square, const BoardImpact& wave) {
    // Both falloffs take the squared distance, so no root is needed; the range is squared here to
    // match.
    float reach = wave.range * wave.range;
    // The knock falls with the square: an amount of 0.1 gives 0.1 one cell away and 0.025 two
    // cells away. The starting cell would divide by zero, so it gets 0 and Knock passes it over.
    if (wave.inverseSqrt) return square > 0 ? wave.amount / square : 0;
    // With a range of 4, a piece two cells away loses 4/16 of the amount and keeps three quarters.
    // At the range itself nothing is left.
    return reach > 0 ? wave.amount - square * wave.amount / reach : 0;
}

static void Knock(const Ref<TileView>& tile, Vector2 way, float strength, float turn, const BoardImpact& wave,
                  float delay) {
    // Holes, cells without a movable piece and a strength of 0 end here, so callers needn't check
    // for them.
    auto piece = tile ? tile->GetSwappableBlock() : nullptr;
    if (piece && strength > 0)
        piece->OnImpact(Normalized(Vector3(way.x, way.y, 0)), strength, turn, wave.duration, delay);
}

void BoardView::OnBoardImpact(Vector2 origin, const BoardImpact& wave) {
    ForAllTiles(
        [&](TileView& tile) {
            Vector2 way = Vector2(float(tile.X()), float(tile.Y())) - origin;
            float square = way.x * way.x + way.y * way.y;
            if (square < wave.range * wave.range)
                Knock(&tile, way, StrengthAt(square, wave), 50, wave, square * wave.cascade + wave.delay);
        },
        true);
}

// Rounding up is uneven: from x = 3, a way of 0.5 leads to 4, but -0.5 stays at 3.
static Vector2Int Next(Vector2Int cell, Vector2 way) {
    return {int(std::ceil(float(cell.x) + way.x)), int(std::ceil(float(cell.y) + way.y))};
}

void BoardView::singleDirectionImpact(Vector2Int origin, Vector2 direction, const BoardImpact& wave) {
    auto cell = origin;
    float square = 0, delay = wave.delay;
    while (square < wave.range * wave.range) {
        // Added before the knock, so even the first cell waits one cascade. Here each step costs
        // the same, unlike in OnBoardImpact.
        delay += wave.cascade;
        Knock(GetTile(cell.x, cell.y, false), direction, StrengthAt(square, wave), 45, wave, delay);
        auto next = Next(cell, direction);
        // A way that leads nowhere would never end.
        if (next == cell) return;
        cell = next;
        Vector2Int way = cell - origin;
        square = float(way.x * way.x + way.y * way.y);
    }
}

// The wave is a copy because its delay grows with each step of the slash.
void BoardView::boardSlashImpact(Vector2Int origin, Vector2 slashDirection, float speed, int width, BoardImpact wave) {
    if (!_board) return;
    Vector2 way = slashDirection, left(-way.y, way.x), right(way.y, -way.x);
    // Speed counts cells per second; 0 or less falls back to four.
    float step = speed > 0 ? 1 / speed : 0.25f;
    bool isSlanted = std::abs(way.x) > 1e-5f && std::abs(way.y) > 1e-5f;
    auto isInPlay = [this](Vector2Int cell) {
        return cell.x >= _board->ActiveMinX && cell.x <= _board->ActiveMaxX && cell.y >= _board->ActiveMinY &&
               cell.y <= _board->ActiveMaxY;
    };
    for (auto cell = origin; isInPlay(cell);) {
        // For a way of (1, 0) and a width of 2, cell (3, 4) sends its waves from (3, 6) and (3,
        // 2). With a width of 0 both start in the cell itself.
        auto onLeft = Next(cell, left * float(width)), onRight = Next(cell, right * float(width));
        singleDirectionImpact(onLeft, left, wave);
        singleDirectionImpact(onRight, right, wave);
        if (isSlanted) {
            // These fill the gaps between one step and the next.
            auto between = wave;
            between.delay += step / 2;
            // Going (1, -1) from (0, 8), the side waves run along one diagonal and those of the
            // next cell two diagonals further. Starting at (0, 7) and (1, 8) covers the diagonal
            // between.
            singleDirectionImpact(onLeft + Vector2Int(0, int(way.y)), left, between);
            singleDirectionImpact(onRight + Vector2Int(int(way.x), 0), right, between);
        }
        auto next = Next(cell, way);
        if (next == cell) return;
        cell = next;
        wave.delay += step;
    }
}

void BoardView::BoosterCrossImpact(Vector2Int origin, float cascade, float horizontalDelay, float verticalDelay) {
    if (!_board) return;
    // A cascade of 0.1 becomes a speed of 10, which boardSlashImpact turns back into steps of 0.1
    // seconds.
    float speed = cascade > 0 ? 1 / cascade : 1;
    BoardImpact wave{.amount = 0.1f, .duration = 0.5f, .range = 4, .inverseSqrt = true, .cascade = 0.05f};
    wave.delay = horizontalDelay;
    boardSlashImpact({_board->ActiveMinX, origin.y}, {1, 0}, speed, 0, wave);
    wave.delay = verticalDelay;
    boardSlashImpact({origin.x, _board->ActiveMaxY}, {0, -1}, speed, 0, wave);
}

void BoardView::OnZebraRoarburstImpact(float speed, int width, BoardImpact wave) {
    if (!_board) return;
    wave.inverseSqrt = true;
    wave.cascade = 0.005f;
    // The start has to be in play: on a board of fewer than nine active rows the slash ends before
    // its first step.
    boardSlashImpact({_board->ActiveMinX, _board->ActiveMinY + 8}, {1, -1}, speed, width, wave);
}
