#pragma once
#include "engine/animation/clip_stack.h"
#include "engine/animation/controller.h"

namespace engine {

// Plays a controller on the figure below its object. It runs without a display, since whole flows wait for its hooks.
// Switched off it stands still and goes on later; after its object was inactive it begins anew, and no "left" hook
// tells of that.
class Animator : public ClipPlaying {
public:
    Animator();
    ~Animator() override;
    void Describe(Fields& fields) override;
    const std::shared_ptr<Controller>& GetController() const { return _controller; }

    // A new controller begins at its start.
    void SetController(std::shared_ptr<Controller> controller);

    // 0 holds the picture.
    float Speed = 1;

    // Without a start point a state that still plays goes on, and one that has run out starts again.
    static constexpr float NoStart = -1e30f;

    // The state asked for is the current one from the next line on; its hooks come in the animation phase. Unknown
    // states are ignored. The start point is in lengths of the state.
    void Play(std::string_view state, int layer = 0, float start = NoStart);

    // The fade lasts a share of the length of the state that the animator leaves.
    void CrossFade(std::string_view state, float shareOfLength, int layer = 0, float start = NoStart);

    void CrossFadeSeconds(std::string_view state, float seconds, int layer = 0, float startSeconds = NoStart);

    bool HasState(std::string_view state, int layer = 0) const;

    // Empty without a controller.
    const std::string& State(int layer = 0) const;

    // In seconds, at the state's own speed.
    float StateLength(int layer = 0) const;

    // In lengths of the state. It keeps growing over loops.
    float StatePosition(int layer = 0) const;

    bool InTransition(int layer = 0) const;

    // Parameters. Unknown ones, and those of another kind, are ignored and read as 0.
    void SetBool(std::string_view name, bool value);
    void SetInt(std::string_view name, int value);
    void SetFloat(std::string_view name, float value);

    // A trigger stays set until a transition takes it.
    void SetTrigger(std::string_view name);
    void ResetTrigger(std::string_view name);

    bool GetBool(std::string_view name) const;
    int GetInt(std::string_view name) const;
    float GetFloat(std::string_view name) const;

    // This animator's own instances of a class of hooks, in the order of their states, to fill in what only running
    // code knows.
    template <class T> std::vector<Ref<T>> Hooks() const {
        std::vector<Ref<T>> found;
        for (auto* hook : AllHooks())
            if (auto* fitting = dynamic_cast<T*>(hook)) found.emplace_back(fitting);
        return found;
    }

    // Called by the frame loop.
    void Advance(float seconds) override;

    void OnCreated() override;
    void OnEnabled() override;

private:
    struct Data;
    struct Layer;

    // The data with the controller's layers. They begin at their start when the controller is new or the figure was
    // hidden meanwhile.
    Data& Ready() const;

    Layer* LayerAt(int layer) const;
    std::vector<StateHook*> AllHooks() const;
    void Ask(std::string_view state, int layer, double start, float fadeSeconds, float fadeShare);
    double* Parameter(std::string_view name, ParameterKind kind) const;
    void SetParameter(std::string_view name, ParameterKind kind, double value);

    // Answers false when a callback has hidden the animator or exchanged its controller.
    bool GoesOn(std::uint32_t run) const;

    // These answer false when a callback has changed everything.
    bool AdvanceLayers(double seconds);
    bool AdvanceLayer(int layer, double seconds, std::uint32_t run);
    bool TellChange(int layer, std::uint32_t run);
    template <class List>
    bool Tell(const List& hooks, int layer, void (StateHook::*hook)(Animator&, int), std::uint32_t run);

    const Controller::Transition* NextTransition(const Layer& layer, double& seconds) const;
    bool Holds(const Controller::Transition& transition) const;
    std::shared_ptr<Controller> _controller;
    std::unique_ptr<Data> _data;
};
}
