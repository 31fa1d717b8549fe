#pragma once
#include "board/model/tile_model.h"
#include "core/engine.h"

class QuboClientInterface;
namespace engine {
class Label;
class Picture;
class Sprite;
}

// The test bench around a level that is being tried out: all boosters are free, nothing of it reaches the player's own
// progress, and buttons do what its maker would otherwise have to wait for.
class TestBoardManager : public Component {
public:
    static bool Active();
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    void ReturnToLevelEditor();
    void RestartLevel();
    void NextLevel() { GoTo(1); }
    void PreviousLevel() { GoTo(-1); }
    void ToggleGodMode();
    void Shuffle();
    void Convey();
    void X2Mode();

    int Moves() const { return _moves; }

    std::shared_ptr<engine::Picture> DefaultBG, ScoreCheckBG;
    Ref<engine::Sprite> Background;
    Ref<engine::Label> GodModeButtonText, LevelNameLabel, CascadeLastNum, CascadeAvgNum;

private:
    void OnClosing(bool& isKept);
    void toggleBackground(const bool& on);
    void handleBlockBreak(const BlockModel& block);
    void handleBalanceDone() { ShowAverage(); }
    void movesLeftChanged(int from, int to, float duration);
    void ShowAverage();
    void ShowName();
    void setBoardNull();
    void GoTo(int step);
    Ref<BoardModel> _board;
    int _lastCascadeBreak = 0, _totalCascadeBreaks = 0, _moves = 0;
    bool _boardFound = false;

    // The game's own client, which comes back with the editor.
    Ref<QuboClientInterface> _ownClient;
    Ref<SceneObject> _fakeClient;
    float _ownSpeed = 1;
};
