#pragma once
#include "core/engine.h"
#include "social/friends/basic_leaderboard_item.h"

class AnimalIcon;
namespace engine {
class Image;
class Label;
class UIRect;
}

// The lane of a runner: who it is, and how far on the way to the finish. Dots mark the way.
class RaceLane : public Component {
public:
    int PointsPerDot = 50;

    // The finish lies at so many points.
    void Init(const BasicLeaderboardModel& runner, int finish, bool isLocal);

    // The portrait runs on.
    void RunTo(std::int64_t score);

    void Describe(Fields& fields) override;
    Ref<engine::Label> Points;
    Ref<AnimalIcon> Face;
    Ref<engine::UIRect> Portrait;

    // Stands in for the face of an animal that has no figure. May be missing.
    Ref<engine::Image> Likeness;

    // The model of all dots, at the start of the way, which is so long.
    Ref<SceneObject> Dot;
    float Length = 0;

    // The dots that the runner has passed, and those of the player.
    Color Passed = {1, 1, 1, 1}, OwnPassed = {0.31f, 0.722f, 0.235f, 1};

    // Around the player's own portrait. May be missing.
    Ref<SceneObject> OwnRing;

private:
    void ShowFace(const PlayerData& data);
    void ShowScore(std::int64_t score);
    Vector2 PlaceOf(std::int64_t score) const;
    Vector2 _start;
    int _finish = PointsPerDot;
    std::vector<Ref<SceneObject>> _dots;
};
