#pragma once
#include "engine/animation/clip.h"

namespace engine {

class Animator;
class Type;

// Hears a state of a controller. A registered class with fields that the controller file sets; one instance per
// animator and state.
class StateHook : public Owner {
public:
    virtual ~StateHook() = default;
    virtual void Describe(Fields&) {}

    // The number says in which layer the state is.
    virtual void OnEntered(Animator&, int) {}

    // Called in each later frame, once time has gone on.
    virtual void OnUpdated(Animator&, int) {}

    // Called once, whenever another state takes over, also in mid-clip.
    virtual void OnLeft(Animator&, int) {}

    // Its own state. The animator's present one may be another already: any hook can ask for one.
    const std::string& StateName() const { return _state; }

    // In seconds.
    float StateLength() const { return _length; }

    // In lengths of the state. It keeps growing over loops.
    float StatePosition() const { return _position; }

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

        // The value at first.
        double value = 0;
    };
    struct Condition {
        int parameter = 0;
        Comparison comparison = Comparison::IsTrue;
        double value = 0;
    };
    struct Transition {
        int to = 0;

        // The transition waits for this position, in lengths of the state.
        float after = 0;

        // In seconds.
        float fade = 0;

        std::vector<Condition> when;
    };
    struct Hook {
        const Type* type = nullptr;

        // Carries the fields that the file sets.
        std::shared_ptr<StateHook> authored;

        // Makes the hook of one animator.
        std::unique_ptr<StateHook> MakeCopy() const;
    };
    struct State {
        std::string name;
        std::shared_ptr<Clip> clip;
        float speed = 1;
        std::vector<Hook> hooks;

        // The first one that fits is taken.
        std::vector<Transition> transitions;
    };
    struct Layer {
        std::string name;

        // How much it covers the layers before it.
        float weight = 1;

        int start = 0;
        std::vector<State> states;
        std::vector<Transition> fromAny;

        // Answers -1 when it has no such state.
        int Find(std::string_view state) const;
    };

    // One for each state, in order. Equal names occur.
    const std::vector<std::shared_ptr<Clip>>& Clips() const { return _clips; }

    const std::vector<Parameter>& Parameters() const { return _parameters; }
    const std::vector<Layer>& Layers() const { return _layers; }

private:
    friend struct ControllerReader;
    std::vector<Parameter> _parameters;
    std::vector<Layer> _layers;
    std::vector<std::shared_ptr<Clip>> _clips;
};
}
