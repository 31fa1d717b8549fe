#pragma once
#include "core/engine.h"
#include "engine/animation/timeline_player.h"

class CutsceneManager;

// What a clip of a cutscene does with the game, as a class that its timeline names:
//     {"name": "Sounds", "clips": [{"start": 1, "length": 0.5, "SFXBehaviour": {"SFXName": "cutscene_knock"}}]}
// A clip begins once and ends once, also when the cutscene stands still inside of it.
class BaseTimelineBehaviour : public engine::TimelineBehaviour {
public:
    void OnFrame(float weight, Ref<SceneObject> object) override;
    void OnPaused(double time, double frame) override;

protected:
    virtual void StartClipAction() {}
    virtual void EndClipAction() {}

    // The cutscene that the timeline belongs to, or none.
    Ref<CutsceneManager> Cutscene() const;

    // It has begun and has not ended.
    bool clipPlayed = false;
};

// One that acts on the object to which its track is bound.
class BoundBehaviour : public BaseTimelineBehaviour {
public:
    void OnFrame(float weight, Ref<SceneObject> object) override {
        _go = object;
        BaseTimelineBehaviour::OnFrame(weight, object);
    }

protected:
    Ref<SceneObject> _go;
};
