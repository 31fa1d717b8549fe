#pragma once
#include "core/engine.h"
#include "services/social/social_player.h"
#include <cstdint>
#include <vector>

class NameFieldDetection;
namespace engine {
class Label;
}

// A player and the score that counts, with the rank that it gives. Without a score there is no rank.
struct BasicLeaderboardModel {
    SocialPlayer Player;
    std::int64_t Score = 0;
    int Rank = 0;

    // Where the row moves to once it was seen at its old place. 0 when it stays.
    std::int64_t NewScore = 0;
    int NewRank = 0;
};

namespace BasicLeaderboard {
// The highest score first. Equal scores share a rank, and none is left out.
void SortAndRank(std::vector<BasicLeaderboardModel>& rows);
}

// A row of a list that ranks players.
class BasicLeaderboardItem : public Component {
public:
    void Describe(Fields& fields) override;
    virtual void Init(const BasicLeaderboardModel& model);
    Ref<engine::Label> ScoreText, RankText;
    Ref<NameFieldDetection> NameText;
    int Rank = 0;
    bool IsLocal = false;

protected:
    virtual void setLocal();
    virtual void SetRank(int rank);
    BasicLeaderboardModel _model;
};
