/*
 * Turns broken pieces into points and tells listeners when the score crosses a mark in either
 * direction. AddPoints updates the score and its share first, so listeners read the new values.
 */
#include "board/level/score_model.h"
#include "board/rules/board_model.h"
#include "core/constants/scores.h"
#include "core/util/numbers.h"

ScoreModel::ScoreModel(BoardModel& board, std::vector<int> benchmarks)
    : _benchmarkScores(benchmarks.empty() ? std::vector{1000, 2000, 3000} : std::move(benchmarks)) {
    ReRegister(board);
}
void ScoreModel::ReRegister(BoardModel& board) { board.BlockBreakEvent.RegisterOnce(this, &ScoreModel::OnBlockBreak); }

void ScoreModel::OnBlockBreak(TileModel*, BlockModel* block, bool, float delay) {
    int points = block ? block->Points() : GameConst::SCORE_BASIC_OBJECT;
    AddPoints(block && block->IsRainbow() ? GameConst::SCORE_RAINBOW : points, delay);
}

void ScoreModel::SetPercentComplete() {
    // With fewer than three marks, or a third one of zero, the share stays as it was.
    if (_benchmarkScores.size() > 2 && _benchmarkScores[2] > 0)
        _currentPercent = std::min(float(_score) / float(_benchmarkScores[2]), 1.f);
}

void ScoreModel::AddPoints(int numPoints, float delay) {
    if (SkippedCascade) return;
    int before = _score;
    _score = CGUtil::Sum(_score, numPoints);
    SetPercentComplete();
    ScoreChangedEvent.Invoke(before, _score, delay);
    for (int rank = 0; rank < int(_benchmarkScores.size()); rank++) {
        int mark = _benchmarkScores[std::size_t(rank)];
        // One gain can pass several marks: from 900 to 2100, with marks at 1000 and 2000, ranks 0
        // and 1 are both told.
        if (before < mark && _score >= mark) HitBenchmarkScoreEvent.Invoke(rank, delay);
        if (before >= mark && _score < mark) LostBenchmarkScoreEvent.Invoke(rank);
    }
}
