#pragma once
#include "core/engine.h"
#include "social/friends/basic_leaderboard_item.h"

class InGameModel;
namespace engine {
class Image;
class UIRect;
}

// Somebody on the track above a path without end: the player, or a best run. A best run that the player passes flies
// into the middle of the screen, and is named there.
class PlayerOnTrack : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Without a score nobody can pass it.
    void Init(const BasicLeaderboardModel& runner, int score);
    int Score() const { return _score; }

    // A hop on the spot.
    void animateFollowThrough();

    Ref<engine::Image> Picture;

    // Points at the place on the track. The ring is for the player, and the player's best run.
    Ref<SceneObject> PointerArrow, OwnRing;

    // Shows on the board how far that run has come. None when it doesn't end there.
    Ref<SceneObject> FriendIconBoard;

private:
    void beatFriend(int steps);
    void RemoveMarker();
    void Fly();
    void Land();
    void ShowText();
    void StopListening();
    BasicLeaderboardModel _runner;
    int _score = 0;

    // Whose steps it hears.
    Ref<InGameModel> _level;
};

// A piece of the ground with its marks. Two of them take turns.
class RepeatedTrack : public Component {
public:
    // Shows the marks from that one on.
    void Init(int offset);

private:
    std::vector<Ref<SceneObject>> _ticks;
};

// The track itself: it moves on below the player, who stays where he is.
class TurtleTracksUI : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // For each new board.
    void AddRivalFriendsMarkersOnBoard();

    // The model of all others.
    Ref<PlayerOnTrack> LocalPlayer;

    // All that moves on: the others, and the two pieces of ground.
    Ref<engine::UIRect> Way;
    Ref<SceneObject> OppenentsT;
    Ref<engine::UIRect> BG1, BG2;

    // For a step: the length on the track, and its time.
    float ShiftAmount = 52, ShiftDuration = 0.3f;

private:
    void loadPlayers();
    void onStepTaken(int steps);
    void loop();
    std::vector<Ref<PlayerOnTrack>> _opponents;
    Ref<InGameModel> _level;
};
