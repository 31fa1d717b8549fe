#pragma once
#include "engine/animation/clip.h"

namespace engine {

class Animator;
class Type;

// Hears a state of a controller. A registered class with fields that the controller file sets; one instance per animator and state.
class StateHook : public Owner {
public:
    virtual ~StateHook() = default;
    virtual void Describe(Fields&) {}
    virtual void OnEntered(Animator&, int) {} // with the layer
    virtual void OnUpdated(Animator&, int) {} // in each later frame, once time has gone on
    virtual void OnLeft(Animator&, int) {}    // once, whenever another state takes over, also in mid-clip

    // Its own state. The animator's present one may be another already: any hook can ask for one.
    const std::string& StateName() const { return _state; }
    float StateLength() const { return _length; }     // in seconds
    float StatePosition() const { return _position; } // in lengths; keeps growing over loops

private:
    friend class Animator;
    std::string _state;
    float _length = 0, _position = 0;
};

ENGINE_ENUM(ParameterKind, Bool, Int, Float, Trigger)
ENGINE_ENUM(Comparison, IsTrue, IsFalse, Greater, Less, Equal, NotEqual)

// States, clips, transitions, layers and parameters (.controller). docs/figures-and-sounds.md says how to write one.
class Controller : public Asset {
public:
    struct Parameter {
        std::string name;
        ParameterKind kind = ParameterKind::Bool;
        double value = 0; // at first
    };
    struct Condition {
        int parameter = 0;
        Comparison comparison = Comparison::IsTrue;
        double value = 0;
    };
    struct Transition {
        int to = 0;
        float after = 0; // not before this position, in lengths
        float fade = 0;  // seconds
        std::vector<Condition> when;
    };
    struct Hook {
        const Type* type = nullptr;
        std::shared_ptr<StateHook> authored;         // with the fields of the file
        std::unique_ptr<StateHook> MakeCopy() const; // for one animator
    };
    struct State {
        std::string name;
        std::shared_ptr<Clip> clip;
        float speed = 1;
        std::vector<Hook> hooks;
        std::vector<Transition> transitions; // the first that fits is taken
    };
    struct Layer {
        std::string name;
        float weight = 1; // how much it covers those before it
        int start = 0;
        std::vector<State> states;
        std::vector<Transition> fromAny;
        int Find(std::string_view state) const; // -1: it has no such state
    };
    const std::vector<std::shared_ptr<Clip>>& Clips() const { return _clips; } // one for each state, in order; equal names occur
    const std::vector<Parameter>& Parameters() const { return _parameters; }
    const std::vector<Layer>& Layers() const { return _layers; }

private:
    friend struct ControllerReader;
    std::vector<Parameter> _parameters;
    std::vector<Layer> _layers;
    std::vector<std::shared_ptr<Clip>> _clips;
};
}
