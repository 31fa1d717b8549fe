#pragma once
#include "board/level/in_game_model.h"

// Plays a level by itself, as an idle player would watch it: on the events of its board and on delayed calls, one move
// each time the board waits for one.
//     LevelPlayer player(LevelDefinition::FromJson(text), LevelPlayer::Style::HINT);
//     while (player.Playing() && engine::Schedule->JumpToNext()) {}
class LevelPlayer : public engine::Owner {
public:
    // All levels are played by themselves, not by a person. For tests and scenes that only show.
    static inline constinit engine::Global<bool> PlaysAll;

    // HINT plays the best moves that it sees, RANDOM any.
    ENGINE_INNER_ENUM(Style, HINT, RANDOM)
    // NO_MOVE means that no order of the pieces leaves one, MOVE_REFUSED that the board didn't take the last one.
    ENGINE_INNER_ENUM(Result, PLAYING, GOALS_MET, OUT_OF_MOVES, NO_MOVE, MOVE_REFUSED)

    // Sets the level up and starts it.
    LevelPlayer(std::shared_ptr<LevelDefinition> level, Style style);

    // Joins a level that has its views. It waits until that can be played.
    LevelPlayer(InGameModel& running, Style style);
    ~LevelPlayer();

    // Tells the cells of its swap.
    BoardEvent<Vector2Int, Vector2Int> MovedEvent;

    // The board has settled after its move.
    BoardEvent<> TurnEndedEvent;

    // In seconds, so that one can follow.
    float PauseBeforeMove = 0;
    Result GetResult() const { return _result; }
    bool Playing() const { return _result == Result::PLAYING; }
    InGameModel& Level() { return *_level; }
    BoardModel& Board() { return *_level->MyBoardModel; }

private:
    using Swap = std::pair<Vector2Int, Vector2Int>;
    void Join();
    void OnPlayable();
    void OnBoardState(BoardModel::BoardState state);
    void OnCascadeFinished(int cascades);
    void OnNextArea();
    void OnGoalsMet() { _result = Result::GOALS_MET; }
    void OnOutOfMoves() { _result = Result::OUT_OF_MOVES; }
    void OnShuffle(const BoardModel::Tiles* tiles);
    void Choose();
    engine::RecycledVector<Swap> Moves();

    // Only for a level that it started itself.
    std::shared_ptr<InGameModel> _own;
    engine::Ref<InGameModel> _level;
    Style _style;
    Result _result = Result::PLAYING;
    bool _moved = false;

    // Whether it may begin.
    bool _isPlayable = true;
};
