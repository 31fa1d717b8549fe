#pragma once
#include "board/model/blocks/block_model.h"
#include "core/callback_event.h"

// The score of a level, with the marks that earn its stars.
class ScoreModel : public engine::Owner {
public:
    bool SkippedCascade = false;                      // the player skipped the end: no more points
    CallbackEvent<int, int, float> ScoreChangedEvent; // from, to, delay
    CallbackEvent<int, float> HitBenchmarkScoreEvent; // which mark
    CallbackEvent<int> LostBenchmarkScoreEvent;

    ScoreModel(BoardModel& board, std::vector<int> benchmarks);
    void ReRegister(BoardModel& board);
    void AddPoints(int numPoints, float delay);
    int Score() const { return _score; }
    float CurrentPercent() const { return _currentPercent; } // of the third mark, up to 1
    void SetPercentComplete();
    const std::vector<int>& BenchmarkScores() const { return _benchmarkScores; }

private:
    void OnBlockBreak(TileModel* tile, BlockModel* block, bool ignoreEffect, float delay);
    int _score = 0;
    float _currentPercent = 0;
    std::vector<int> _benchmarkScores;
};
