/*
 * Searches the active board for power-ups, rainbows or pieces of one colour, and answers yes or
 * no, lists them, or puts them in the board's ExplodeQueue. Every method goes through ForPieces:
 * the two tests stop at the first hit, while the two collectors answer false throughout to see
 * each piece. Queueing breaks nothing by itself.
 */
#include "board/rules/specials/fanfare.h"
#include "board/model/board_game.h"
#include "board/rules/board_model.h"

using enum BlockTypes;

namespace {
// Column by column from the top, until it answers true.
template <class F> void ForPieces(const BoardModel& board, F&& op) {
    for (int x = board.ActiveMinX; x < board.ActiveMaxX; x++)
        for (int y = board.ActiveMaxY - 1; y >= board.ActiveMinY; y--)
            if (auto* tile = board.GetTile(x, y); tile->Active && tile->SwappableBlock() && op(*tile->SwappableBlock()))
                return;
}
}

bool Fanfare::HasPowerUp() const {
    bool found = false;
    ForPieces(Board, [&](BlockModel& piece) {
        found = piece.IsPowerUp() || piece.IsRainbow();
        return found;
    });
    return found;
}
void Fanfare::QueuePowerUps() {
    ForPieces(Board, [&](BlockModel& piece) {
        if (!piece.IsPowerUp() && !piece.IsRainbow()) return false;
        // Pieces are appended behind whatever the queue already holds, and the queue keeps its own
        // handle to each.
        Board.ExplodeQueue.push_back(piece.Keep());
        IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Light);
        return false;
    });
}
BlockQueue Fanfare::GetBoosterBlocks(PostGameBoardTrackingType type) const {
    BlockQueue blocks;
    ForPieces(Board, [&](BlockModel& piece) {
        auto kind = piece.Type();
        bool wanted = false;
        // An unsupported type is logged for each piece seen, and the list stays empty.
        switch (type) {
        case PostGameBoardTrackingType::ButterflyBreaker: wanted = kind == ROCKET; break;
        case PostGameBoardTrackingType::LineBreaker: wanted = kind == ROW_BREAKER || kind == COLUMN_BREAKER; break;
        case PostGameBoardTrackingType::CrossBreaker: wanted = kind == CROSS_BREAKER; break;
        case PostGameBoardTrackingType::BombBreaker: wanted = kind == BOMB_BREAKER; break;
        case PostGameBoardTrackingType::RainbowBreaker: wanted = kind == RAINBOW; break;
        default: Log::Debug(&Board, "Unsupported case type:" + std::string(engine::NameOf(type)));
        }
        if (wanted) blocks.push_back(piece.Keep());
        return false;
    });
    return blocks;
}
bool Fanfare::HasResourceBlock(BlockColors color) const {
    bool found = false;
    ForPieces(Board, [&](BlockModel& piece) {
        found = piece.Color == color;
        return found;
    });
    return found;
}
