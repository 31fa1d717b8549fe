#pragma once
#include "core/flow/fsm.h"
#include "engine/scene/object.h"

namespace engine {
class AudioSource;
class Camera;
class FilmPlayer;
class Label;
}

// What only new players see, and what brings the progress of others up to date.

// Mends what earlier versions of the game have left in the player's progress.
class ActionPatchProgression : public FSMBase {
public:
    void OnEnter() override;
};

// Gives new players what they begin with, once.
class ActionFirstRun : public FSMBase {
public:
    void OnEnter() override;
};

// The film at the very start. A double tap ends it. Clouds then cover the screen, and stay until the first story opens
// them.
class ActionIntroVideo : public FSMBase {
public:
    // Only once for each player.
    static bool CanPlayVideo();

    void OnEnter() override;
    void OnUpdate() override;
    void OnResume() override;
    void OnExit() override;

private:
    static std::string GetUrl();
    bool Open();
    void FindLabels(const engine::Ref<engine::SceneObject>& screen);
    void Prepared();
    void VideoEndReached();
    void UpdateText(double time);
    static bool WantsToSkip();
    void Shutdown();
    void DestroyVideoPlayer();

    engine::Ref<engine::FilmPlayer> _videoPlayer;
    engine::Ref<engine::Label> _videoText, _finalText, _skipText;
    bool _isFromSettings = false;

    // The film is over. Its end begins once the step is on top.
    bool _isOver = false, _isEnding = false;
};
