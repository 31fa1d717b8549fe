#pragma once
#include "core/engine.h"
#include "services/social/social_player.h"
#include <cstdint>
#include <vector>

class AnimalIcon;
class NameFieldDetection;
namespace engine {
class GridLayout;
class Image;
class Label;
class Picture;
class ScrollView;
}

// A player and the score that counts, with the rank that it gives. Without a score there is no rank.
struct BasicLeaderboardModel {
    SocialPlayer Player;
    std::int64_t Score = 0;
    int Rank = 0;

    // Where the row moves to once it was seen at its old place. 0 when it stays.
    std::int64_t NewScore = 0;
    int NewRank = 0;

    bool IsNewScore() const { return NewScore > 0; }

    // It is the player who plays here.
    bool IsLocal() const;

    // The icon that the player has chosen. None when nothing is known.
    std::shared_ptr<engine::Picture> Icon() const;
};

// A row of a list that ranks players. What its template lacks isn't shown.
class BasicLeaderboardItem : public Component {
public:
    void Describe(Fields& fields) override;
    virtual void Init(const BasicLeaderboardModel& model);

    // These show the present Rank and Score.
    virtual void SetRank();
    void SetScore();

    bool IsNewScore() const { return MyModel.IsNewScore(); }
    std::int64_t NewHighScore() const { return MyModel.NewScore; }

    Ref<engine::Label> ScoreText, RankText;
    Ref<NameFieldDetection> NameText;
    Ref<AnimalIcon> FavoriteAnimalIcon;
    Ref<engine::Image> ProfilePicture;

    // What it was made of.
    BasicLeaderboardModel MyModel;
    std::int64_t Score = 0;
    int Rank = 0;
    bool IsLocal = false;

protected:
    virtual void setLocal();

private:
    void ShowName();
    void ShowIcon();
    void ShowAnimal();
};

// A list that ranks players. The screen makes a row of each entry, the best first, and hands them over:
//     BasicLeaderboard::SortAndRank(entries);
//     for (auto& entry : entries) rows.push_back(leaderboard->AddRow(entry));
//     leaderboard->Init(rows);
class BasicLeaderboard : public Component {
public:
    using Rows = std::vector<Ref<BasicLeaderboardItem>>;

    // The highest score first, at a tie the player's own. Equal scores share a rank, and none is left out.
    static void SortAndRank(std::vector<BasicLeaderboardModel>& entries);

    void Describe(Fields& fields) override;
    void OnEnabled() override { _enabled = true; }
    void OnDestroyed() override;

    // Shows these rows, and destroys those that it has shown before.
    virtual void Init(Rows rows);

    // The model of the rows.
    Ref<BasicLeaderboardItem> LeaderboardItem;

    Ref<engine::ScrollView> ScrollRect;
    Rows Items;

protected:
    virtual void scaleContentPanel();
    virtual void clearItems();
    Ref<engine::GridLayout> _gridLayoutGroup;
    bool _enabled = false;
};
