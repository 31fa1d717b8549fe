#pragma once
#include "engine/base/curve.h"
#include "engine/base/ordered_map.h"
#include "engine/scene/component.h"
#include "engine/scene/resources.h"
#include "engine/scene/template.h"

namespace engine {

class Animator;

// A movement as data (.clip): curves on the parts of a figure, and events. A stand-in needs no more than a length.
class Clip : public Asset {
public:
    struct Track {
        std::string path, field; // "Body/Head", "angles.z" or "Sprite.tint.a"
        Curve curve;
        void Describe(Fields& fields);
    };
    struct Event {
        float time = 0;
        std::string operation; // called on the animator's object
        Argument argument;
        void Describe(Fields& fields);
    };
    struct Swap { // exchanges a picture at a time: mouths, eyes
        float time = 0;
        std::string path;
        std::shared_ptr<class Picture> picture;
        void Describe(Fields& fields);
    };
    std::string Name;
    float Length = 1;
    bool Looping = false;
    std::vector<Track> Tracks;
    std::vector<Event> Events;
    std::vector<Swap> Swaps;
};

// Hears a state of a controller. A registered class with fields that the controller file sets; one instance per animator.
class StateHook : public Owner {
public:
    virtual ~StateHook() = default;
    virtual void Describe(Fields&) {}
    virtual void OnEntered(Animator&, int) {}
    virtual void OnUpdated(Animator&, int) {}
    virtual void OnLeft(Animator&, int) {} // once, whenever another state takes over, also in mid-clip
};

ENGINE_ENUM(ParameterKind, Bool, Int, Float, Trigger)
ENGINE_ENUM(Comparison, IsTrue, IsFalse, Greater, Less, Equal, NotEqual)

// States, clips, transitions, layers and parameters (.controller).
class Controller : public Asset {
public:
    struct State {
        std::string name;
        std::shared_ptr<Clip> clip;
        float speed = 1;
        std::vector<OrderedMap<std::string>> hooks; // as written: class name and fields
    };
    const std::vector<std::shared_ptr<Clip>>& Clips() const; // in order; equal names occur

private:
    friend class Animator;
    friend struct ControllerReader;
    struct Data;
    std::shared_ptr<Data> _data;
};

// Plays a controller on the figure below its object. It runs without a display, since whole flows wait for its hooks.
class Animator : public Component {
public:
    Animator();
    ~Animator() override;
    void Describe(Fields& fields) override;
    const std::shared_ptr<Controller>& GetController() const;
    void SetController(std::shared_ptr<Controller> controller);
    float Speed = 1;

    // The state asked for is the current one from the next line on; its hooks come in the animation phase.
    // Without a start point a state that still plays goes on, and one that has run out starts again.
    static constexpr float NoStart = -1e30f;
    void Play(std::string_view state, int layer = 0, float start = NoStart);
    void CrossFade(std::string_view state, float shareOfLength, int layer = 0, float start = NoStart);
    void CrossFadeSeconds(std::string_view state, float seconds, int layer = 0, float startSeconds = NoStart);

    bool HasState(std::string_view state, int layer = 0) const;
    const std::string& State(int layer = 0) const;
    float StateLength(int layer = 0) const;
    float StatePosition(int layer = 0) const; // in lengths; keeps growing over loops
    bool InTransition(int layer = 0) const;

    bool HasParameter(std::string_view name) const;
    void SetBool(std::string_view name, bool value);
    void SetInt(std::string_view name, int value);
    void SetFloat(std::string_view name, float value);
    void SetTrigger(std::string_view name);
    void ResetTrigger(std::string_view name);
    bool GetBool(std::string_view name) const;
    int GetInt(std::string_view name) const;
    float GetFloat(std::string_view name) const;
    void SetLayerWeight(int layer, float weight);
    void Advance(float seconds); // for the frame loop

    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct Data;
    std::unique_ptr<Data> _data;
};

// Plays named clips, without states.
class ClipPlayer : public Component {
public:
    void Describe(Fields& fields) override;
    std::vector<std::shared_ptr<Clip>> Clips;
    std::string Default;
    bool PlayOnStart = true;
    float Speed = 1; // 0 holds the picture
    void Play(std::string_view clip = {});
    void CrossFade(std::string_view clip, float seconds);
    void Stop();
    void Rewind();
    bool Playing() const { return _current >= 0; }
    bool Has(std::string_view clip) const;
    float LengthOf(std::string_view clip) const;
    void Advance(float seconds);
    void OnEnabled() override;

private:
    int _current = -1, _last = -1;
    float _time = 0, _lastTime = 0, _fade = 0, _fadeLength = 0;
};
}
