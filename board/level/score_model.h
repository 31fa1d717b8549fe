#pragma once
#include "board/model/block_model.h"
#include "core/events/callback_event.h"

// The score of a level, with the marks that earn its stars.
class ScoreModel : public engine::Owner {
public:
    // The player skipped the end, so there are no more points.
    bool SkippedCascade = false;

    // Tells from, to and the delay.
    CallbackEvent<int, int, float> ScoreChangedEvent;

    // Tells which mark was reached, and the delay.
    CallbackEvent<int, float> HitBenchmarkScoreEvent;
    CallbackEvent<int> LostBenchmarkScoreEvent;

    ScoreModel(BoardModel& board, std::vector<int> benchmarks);
    void ReRegister(BoardModel& board);
    void AddPoints(int numPoints, float delay);
    int Score() const { return _score; }

    // The share of the third mark, up to 1.
    float CurrentPercent() const { return _currentPercent; }
    void SetPercentComplete();
    const std::vector<int>& BenchmarkScores() const { return _benchmarkScores; }

private:
    void OnBlockBreak(TileModel* tile, BlockModel* block, bool ignoreEffect, float delay);
    int _score = 0;
    float _currentPercent = 0;
    std::vector<int> _benchmarkScores;
};
