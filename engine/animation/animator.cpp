/*
 * Runs the layers of a controller, tells the hooks of their states what happens and poses the
 * figure. Calls about states and parameters go through Ready, which builds the layers or begins
 * them anew when the controller changed or the object was hidden. Asking for a state only switches
 * the layer and raises its visit count; the hooks hear of it when Advance comes to that layer.
 * Advance moves the layers on, raising clip events and taking transitions, and then poses them all
 * through the rig. Callbacks may change everything in between, so a run number is compared after
 * them.
 */
#include "engine/animation/animator.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include <algorithm>
#include <cmath>

namespace engine {

static const Register<Animator> animator("Animator");

using HookList = std::vector<std::unique_ptr<StateHook>>;

// The hooks know the present state when toldVisit equals visit. A difference means that a change
// is still to be told, even if it leads to the same state again.
struct Animator::Layer {
    const Controller::Layer* states = nullptr;
    ClipStack clips;
    float weight = 1;

    // The current state.
    int state = 0;

    // Counts how many states have begun.
    std::uint32_t visit = 1;

    // The state whose hooks were told last that it began, and which visit that was. -1 when none was told yet.
    int toldState = -1;
    std::uint32_t toldVisit = 0;

    // The hooks of each state.
    std::vector<HookList> hooks{};

    const Controller::State& State() const { return states->states[std::size_t(state)]; }
    double Share() const { return clips.Top()->position / clips.Top()->clip->Duration(); }
    // An entry into the same state counts as a new visit too. The hooks of the state that is left
    // get its last position first, while its clip is still on top. Hooks that were not yet told of
    // this visit are passed over.
    void Enter(int next, double position, float fadeSeconds) {
        if (clips.Top() && toldVisit == visit)
            for (auto& hook : hooks[std::size_t(state)]) hook->_position = float(Share());
        state = next;
        visit++;
        clips.Start(State().clip, position, State().speed, fadeSeconds);
    }
};

struct Animator::Data {
    // The controller that all this was made for.
    std::shared_ptr<Controller> controller;

    std::vector<Layer> layers;
    // In the order of the controller's parameters. Bools and triggers are kept as 0 or 1.
    std::vector<double> parameters;
    std::vector<ClipStack::Due> due;

    // Hooks of exchanged controllers whose "left" is still to come.
    std::vector<std::pair<int, HookList>> left;

    // Layers of exchanged controllers. They are kept, since one of their hooks may be running.
    std::vector<Layer> retired;

    bool advancing = false;
    std::uint32_t timesHidden = 0;

    // Counts how often all has begun anew.
    std::uint32_t run = 0;

    // The new run number makes a frame under way stop at its next check. As toldState is cleared,
    // no hook hears that its old state was left. Parameters go back to the controller's values, so
    // a trigger set before is lost. Without a controller there are neither layers nor parameters
    // to go through.
    void Begin() {
        run++;
        due.clear();
        left.clear();
        for (auto& layer : layers) {
            layer.clips.Clear();
            layer.toldState = -1;
            layer.weight = layer.states->weight;
            layer.Enter(layer.states->start, 0, 0);
        }
        for (std::size_t i = 0; i < parameters.size(); i++) parameters[i] = controller->Parameters()[i].value;
    }
};

Animator::Animator() : _data(std::make_unique<Data>()) {}
// Stands here because Data is complete only in this file, and the unique_ptr needs that to delete
// it.
Animator::~Animator() = default;

void Animator::Describe(Fields& fields) {
    fields("Controller", _controller);
    ENGINE_FIELDS(Speed);
    fields("SetTrigger", &Animator::SetTrigger);
}

// ---- The controller

static float LengthOf(const Controller::State& state) {
    // A clip of 2 seconds at speed 0.5 takes 4. A speed of 0 or below counts as 1, so nothing is
    // divided by 0.
    return float(state.clip->Duration() / (state.speed > 0 ? double(state.speed) : 1));
}

// References and pointers into the layers hold only until the controller is exchanged, as the
// layers are then built anew.
Animator::Data& Animator::Ready() const {
    Data& data = *_data;
    bool wasHidden = std::exchange(data.timesHidden, Object().TimesHidden()) != Object().TimesHidden();
    if (data.controller == _controller) {
        if (wasHidden) data.Begin();
        return data;
    }
    _rig.Release();
    auto old = std::exchange(data.layers, {});
    data.controller = _controller;
    data.parameters.clear();
    if (_controller) {
        for (auto& states : _controller->Layers()) {
            // Later layers are dropped too, so that the indices of those kept still match the
            // controller's.
            if (states.states.empty()) break;
            auto& layer = data.layers.emplace_back(Layer{.states = &states});
            for (auto& state : states.states) {
                auto& hooks = layer.hooks.emplace_back();
                for (auto& hook : state.hooks) {
                    // Each animator has copies of its own, so what a hook remembers belongs to one
                    // figure.
                    hooks.push_back(hook.MakeCopy());
                    hooks.back()->_state = state.name;
                    hooks.back()->_length = LengthOf(state);
                }
            }
        }
        data.parameters.resize(_controller->Parameters().size());
    }
    data.Begin();
    // This comes after Begin, which empties the list. Only hooks that were told of their state are
    // owed an OnLeft.
    for (std::size_t i = 0; i < old.size(); i++)
        if (old[i].toldState >= 0)
            data.left.emplace_back(int(i), std::move(old[i].hooks[std::size_t(old[i].toldState)]));
    if (data.advancing) std::ranges::move(old, std::back_inserter(data.retired));
    return data;
}

void Animator::SetController(std::shared_ptr<Controller> controller) {
    // Giving the same controller again doesn't restart it, because Ready compares the pointers.
    _controller = std::move(controller);
    Ready();
}

void Animator::OnCreated() { Ready(); }

void Animator::OnEnabled() {
    ClipPlaying::OnEnabled();
    for (auto& layer : Ready().layers) layer.clips.Wait();
}

Animator::Layer* Animator::LayerAt(int layer) const {
    auto& layers = Ready().layers;
    return layer >= 0 && std::size_t(layer) < layers.size() ? &layers[std::size_t(layer)] : nullptr;
}

std::vector<StateHook*> Animator::AllHooks() const {
    std::vector<StateHook*> all;
    for (auto& layer : Ready().layers)
        for (auto& state : layer.hooks)
            for (auto& hook : state) all.push_back(hook.get());
    return all;
}

// ---- States

void Animator::Ask(std::string_view state, int index, double start, float fadeSeconds, float fadeShare) {
    Layer* layer = LayerAt(index);
    int found = layer ? layer->states->Find(state) : -1;
    if (found < 0) return;
    // An explicit start of 0 gets past this and begins the state again.
    if (start == double(NoStart) && found == layer->state && !layer->clips.Top()->HasRunOut()) return;
    // Worked out before Enter, while the layer still has the old state. A share of 0.25 of 2
    // seconds fades for 0.5.
    float fade = fadeSeconds + fadeShare * LengthOf(layer->State());
    // The position is in seconds of the clip, whatever the speed of the state: a start of 0.5 in a
    // clip of 2 seconds is position 1. NoStart is below 0 and so begins at 0.
    layer->Enter(found, start > 0 ? start * layer->states->states[std::size_t(found)].clip->Duration() : 0, fade);
}
void Animator::Play(std::string_view state, int layer, float start) { Ask(state, layer, double(start), 0, 0); }
void Animator::CrossFade(std::string_view state, float shareOfLength, int layer, float start) {
    Ask(state, layer, double(start), 0, shareOfLength);
}
void Animator::CrossFadeSeconds(std::string_view state, float seconds, int layer, float startSeconds) {
    Layer* found = LayerAt(layer);
    // The state is looked up only for a start above 0. Otherwise the length is 1, so that NoStart
    // reaches Ask unchanged and is still recognised there. In a state that takes 4 seconds, a
    // start of 1 second becomes 0.25.
    int next = found && startSeconds > 0 ? found->states->Find(state) : -1;
    double length = next < 0 ? 1 : double(LengthOf(found->states->states[std::size_t(next)]));
    Ask(state, layer, double(startSeconds) / length, seconds, 0);
}

bool Animator::HasState(std::string_view state, int layer) const {
    Layer* found = LayerAt(layer);
    return found && found->states->Find(state) >= 0;
}
const std::string& Animator::State(int layer) const {
    static const std::string none;
    Layer* found = LayerAt(layer);
    return found ? found->State().name : none;
}
float Animator::StateLength(int layer) const {
    Layer* found = LayerAt(layer);
    return found ? LengthOf(found->State()) : 0;
}
float Animator::StatePosition(int layer) const {
    Layer* found = LayerAt(layer);
    return found ? float(found->Share()) : 0;
}
bool Animator::InTransition(int layer) const {
    Layer* found = LayerAt(layer);
    return found && found->clips.Fading();
}

// ---- Parameters

double* Animator::Parameter(std::string_view name, ParameterKind kind) const {
    Data& data = Ready();
    // The first parameter of that name decides. If it is of another kind, the search ends with
    // null.
    for (std::size_t i = 0; i < data.parameters.size(); i++)
        if (auto& parameter = _controller->Parameters()[i]; parameter.name == name)
            return parameter.kind == kind ? &data.parameters[i] : nullptr;
    return nullptr;
}
void Animator::SetParameter(std::string_view name, ParameterKind kind, double value) {
    if (double* found = Parameter(name, kind)) *found = value;
}
void Animator::SetBool(std::string_view name, bool value) { SetParameter(name, ParameterKind::Bool, value); }
void Animator::SetInt(std::string_view name, int value) { SetParameter(name, ParameterKind::Int, value); }
void Animator::SetFloat(std::string_view name, float value) { SetParameter(name, ParameterKind::Float, double(value)); }
void Animator::SetTrigger(std::string_view name) { SetParameter(name, ParameterKind::Trigger, 1); }
void Animator::ResetTrigger(std::string_view name) { SetParameter(name, ParameterKind::Trigger, 0); }
bool Animator::GetBool(std::string_view name) const {
    double* found = Parameter(name, ParameterKind::Bool);
    return found && *found != 0;
}
int Animator::GetInt(std::string_view name) const {
    double* found = Parameter(name, ParameterKind::Int);
    return found ? int(*found) : 0;
}
float Animator::GetFloat(std::string_view name) const {
    double* found = Parameter(name, ParameterKind::Float);
    return found ? float(*found) : 0;
}

bool Animator::Holds(const Controller::Transition& transition) const {
    // With no conditions the answer is true, so such a transition goes by its time alone.
    return std::ranges::all_of(transition.when, [&](const Controller::Condition& condition) {
        double now = _data->parameters[std::size_t(condition.parameter)];
        switch (condition.comparison) {
        case Comparison::IsTrue: return now != 0;
        case Comparison::IsFalse: return now == 0;
        case Comparison::Greater: return now > condition.value;
        case Comparison::Less: return now < condition.value;
        case Comparison::Equal: return now == condition.value;
        case Comparison::NotEqual: return now != condition.value;
        }
        return false;
    });
}

// ---- The frame

bool Animator::GoesOn(std::uint32_t run) const { return _data->run == run && !Doomed() && ActiveAndEnabled(); }

// Stops as soon as a hook has ended the run, before it looks at the list again, because an
// exchange of the controller may have moved the hooks out of it.
template <class List>
bool Animator::Tell(const List& hooks, int layer, void (StateHook::*hook)(Animator&, int), std::uint32_t run) {
    for (auto& each : hooks) {
        Guard("a state hook", [&] { ((*each).*hook)(*this, layer); });
        if (!GoesOn(run)) return false;
    }
    return true;
}

// Tells hooks of the old state that it was left, then those of the new one that it was entered. What these hooks ask
// for is told in the next frame. Answers false when nothing more may happen in this frame.
bool Animator::TellChange(int index, std::uint32_t run) {
    Layer& layer = _data->layers[std::size_t(index)];
    if (layer.toldVisit == layer.visit && layer.toldState >= 0) return true;
    auto visit = layer.visit;
    // Cleared before the hooks run, so that the old state is left only once, even if one of them
    // asks for another state or exchanges the controller.
    int old = std::exchange(layer.toldState, -1);
    if (old >= 0 && !Tell(layer.hooks[std::size_t(old)], index, &StateHook::OnLeft, run)) return false;
    // A hook of the old state asked for yet another one. The state in between is never told, and
    // the next call enters the newest.
    if (layer.visit != visit) return true;
    // Set before the hooks run, so that if one of them exchanges the controller, Ready finds that
    // this state is owed an OnLeft.
    layer.toldState = layer.state;
    layer.toldVisit = visit;
    auto& entered = layer.hooks[std::size_t(layer.state)];
    for (auto& hook : entered) hook->_position = float(layer.Share());
    return Tell(entered, index, &StateHook::OnEntered, run);
}

// The first transition that is due within the time, which is cut to when that is.
const Controller::Transition* Animator::NextTransition(const Layer& layer, double& seconds) const {
    const Controller::Transition* found = nullptr;
    auto& top = *layer.clips.Top();
    auto takesTrigger = [&](const Controller::Condition& condition) {
        return _controller->Parameters()[std::size_t(condition.parameter)].kind == ParameterKind::Trigger;
    };
    auto look = [&](const std::vector<Controller::Transition>& transitions, int except) {
        for (auto& transition : transitions) {
            if (transition.to == except && !std::ranges::any_of(transition.when, takesTrigger)) continue;
            // The time of a transition is a share of the clip's length. With 0.75 of 2 seconds,
            // position 1 and speed 0.5, the clip lacks 0.5 and the wait is 1 second. At speed 0
            // the point never comes, unless it is already passed.
            double missing = double(transition.after) * top.clip->Duration() - top.position;
            double wait = top.speed > 0 ? missing / double(top.speed) : HUGE_VAL;
            if (missing <= 0) wait = 0;
            // On a tie the one looked at first wins, so those from any state go before the state's
            // own.
            bool isNext = found ? wait < seconds : wait <= seconds;
            if (isNext && Holds(transition)) {
                found = &transition;
                seconds = wait;
            }
        }
    };
    // Without a trigger, a transition from any state must not lead to the present one: it would begin again and again.
    look(layer.states->fromAny, layer.state);
    // No state is -1, so a state's own transition may lead back to itself.
    look(layer.State().transitions, -1);
    return found;
}

// Covered clips come first, then hook calls still to be made, then the current state with its
// transitions. After a callback has ended the run, the layer must not be touched any more, hence
// the return after each check.
bool Animator::AdvanceLayer(int index, double seconds, std::uint32_t run) {
    Data& data = *_data;
    Layer& layer = data.layers[std::size_t(index)];
    auto raise = [&] {
        ClipStack::Raise(data.due, this);
        return GoesOn(run);
    };
    layer.clips.AdvanceCovered(seconds, data.due);
    if (!raise()) return false;
    // The visit that the hooks knew before this call, or 0, as visits count from 1. A state
    // entered during the call thus gets OnEntered, but no OnUpdated yet.
    auto known = layer.toldState >= 0 ? layer.toldVisit : 0;
    if (!TellChange(index, run)) return false;
    // A clip asked for in this very frame gets no time yet. The loop still runs, so a transition
    // that is due at once is taken.
    if (layer.clips.Top()->asked == Time->Frame()) seconds = 0;

    // The time is used up piece by piece. With 0.5 seconds to go and a transition due in 0.2, the
    // old state plays for 0.2 and the new one gets the remaining 0.3. A state asked for by a
    // callback ends the loop, since its hooks must be told first.
    for (int changes = 0; layer.toldVisit == layer.visit; changes++) {
        double step = seconds;
        // A circle of states that last no time would never end.
        const Controller::Transition* next = changes < 16 ? NextTransition(layer, step) : nullptr;
        layer.clips.AdvanceTop(step, data.due, next ? double(next->after) * layer.State().clip->Duration() : 0);
        seconds -= step;
        if (!raise()) return false;
        if (!next || layer.toldVisit != layer.visit) break;
        // An event may have changed the condition.
        if (!Holds(*next)) continue;
        // The transition uses up its triggers, so that they don't cause another one.
        for (auto& condition : next->when)
            if (_controller->Parameters()[std::size_t(condition.parameter)].kind == ParameterKind::Trigger)
                data.parameters[std::size_t(condition.parameter)] = 0;
        layer.Enter(next->to, 0, next->fade);
        layer.clips.Top()->asked = 0;
        layer.clips.AdvanceCovered(seconds, data.due, true);
        if (!raise() || !TellChange(index, run)) return false;
    }
    if (layer.toldVisit != layer.visit || layer.toldVisit != known) return true;
    auto& hooks = layer.hooks[std::size_t(layer.state)];
    for (auto& hook : hooks) hook->_position = float(layer.Share());
    return Tell(hooks, index, &StateHook::OnUpdated, run);
}

bool Animator::AdvanceLayers(double seconds) {
    Data& data = *_data;
    auto run = data.run;
    // Taken out of the data first, since a hook may exchange the controller, which fills the list
    // anew.
    for (auto left = std::exchange(data.left, {}); auto& [layer, hooks] : left)
        if (!Tell(hooks, layer, &StateHook::OnLeft, run)) return false;
    for (std::size_t i = 0; i < data.layers.size(); i++)
        if (!AdvanceLayer(int(i), seconds, run)) return false;
    return true;
}

void Animator::Advance(float seconds) {
    Data& data = Ready();
    // One of its own hooks may call this.
    if (std::exchange(data.advancing, true)) return;
    // Callbacks may exchange the controller, so it is kept alive here.
    auto controller = data.controller;
    // A frame that a callback has cut short is not posed. A negative Speed counts as 0.
    if (AdvanceLayers(std::max(0., double(seconds) * double(Speed)))) {
        _rig.Begin();
        for (std::size_t i = 0; i < data.layers.size(); i++) {
            data.layers[i].clips.Pose(_rig, Object());
            // The first layer is the base and gets full weight, whatever the controller says.
            _rig.EndLayer(i ? data.layers[i].weight : 1);
        }
        _rig.Apply();
    }
    // No hook is running any more, so the exchanged layers can go.
    data.retired.clear();
    data.advancing = false;
}
}
