/*
 * Turns the text of a .controller file into parameters, layers, states, transitions and hooks. The
 * loader at the end parses the bytes and hands the tree to ControllerReader, which fills the
 * controller through a reference. Parameters come before layers, and the names of a layer's states
 * before their contents, because conditions and transitions are stored as indexes into those
 * lists. An entry that doesn't fit is complained about, and reading goes on with the next.
 */
#include "engine/animation/controller.h"
#include "engine/base/text.h"
#include "engine/scene/asset_reader.h"
#include "engine/scene/tree_path.h"

namespace engine {

int Controller::Layer::Find(std::string_view state) const {
    for (std::size_t i = 0; i < states.size(); i++)
        if (states[i].name == state) return int(i);
    return -1;
}

// Makes a new hook of the same type and copies the authored one field by field. Members that the
// type doesn't list as fields keep the value that construction gives them. The type must be able
// to make a StateHook, which ReadHook has checked before it stores a hook.
std::unique_ptr<StateHook> Controller::Hook::MakeCopy() const {
    std::unique_ptr<StateHook> made(type->MakeAs<StateHook>());
    for (auto& field : type->AllFields()) CopyValue(field.In(made.get()), field.In(authored.get()), *field.kind);
    return made;
}

struct ControllerReader : AssetReader {
    Controller& controller;

    void Read(const Json& json) {
        // A file with "like" takes its parameters and layers from another controller, so none of
        // the steps below apply to it.
        if (auto* like = json.Find("like")) return ReadLike(*like, json);
        if (auto* parameters = json.Find("parameters"))
            for (std::size_t i = 0; i < parameters->keys.size(); i++)
                ReadParameter(parameters->keys[i], parameters->items[i]);
        for (std::size_t i = 0; i < json.keys.size(); i++) {
            auto& key = json.keys[i];
            if (key != "parameters" && key != "layers" && !IsOfLayer(key))
                Complain(json.items[i], "a controller has no '" + key + "'");
        }
        // The top level of the file is itself a layer, which is why the check above lets the keys
        // of a layer pass. It is read first and so gets index 0, ahead of those under "layers".
        ReadLayer("Base", json);
        if (auto* layers = json.Find("layers"))
            for (std::size_t i = 0; i < layers->keys.size(); i++) {
                for (std::size_t n = 0; n < layers->items[i].keys.size(); n++)
                    if (auto& key = layers->items[i].keys[n]; !IsOfLayer(key))
                        Complain(layers->items[i].items[n], "a layer has no '" + key + "'");
                ReadLayer(layers->keys[i], layers->items[i]);
            }
        ListClips();
    }

    // The same states, of which some play other clips, and perhaps more of its own.
    void ReadLike(const Json& like, const Json& json) {
        std::shared_ptr<Controller> other;
        ReadAs(other, like);
        if (!other) return;
        // These are copies, so states added here don't reach the other controller. The hooks in
        // them still share their authored objects with it. Transitions and conditions stay valid
        // because they hold indexes, and the order of both lists is kept.
        controller._parameters = other->_parameters;
        controller._layers = other->_layers;
        for (std::size_t i = 0; i < json.keys.size(); i++)
            if (json.keys[i] != "like" && json.keys[i] != "clips" && json.keys[i] != "states")
                Complain(json.items[i], "a controller that is like another one has no '" + json.keys[i] + "'");
        auto* clips = json.Find("clips");
        for (std::size_t i = 0; clips && i < clips->keys.size(); i++) {
            // The name is looked up in each layer, so one entry exchanges the clip of every layer
            // that has such a state. A count of 0 means that none has it.
            int changed = 0;
            for (auto& layer : controller._layers)
                if (int state = layer.Find(clips->keys[i]); state >= 0) {
                    ReadAs(layer.states[std::size_t(state)].clip, clips->items[i]);
                    changed++;
                }
            if (!changed) Complain(clips->items[i], "there is no state '" + clips->keys[i] + "'");
        }
        // New states go behind the inherited ones of the first layer, which leaves existing
        // indexes untouched. A name that this layer already has is refused as a duplicate, so
        // "states" can add but not replace.
        if (auto* states = json.Find("states")) ReadStates(controller._layers.front(), *states);
        ListClips();
    }
    // Must run last, once the clips are final: it stores the pointers as they are then, layer by
    // layer.
    void ListClips() {
        for (auto& layer : controller._layers)
            for (auto& state : layer.states) controller._clips.push_back(state.clip);
    }
    static bool IsOfLayer(std::string_view key) {
        return key == "states" || key == "start" || key == "fromAny" || key == "weight";
    }

    void ReadParameter(const std::string& name, const Json& json) {
        using enum ParameterKind;
        // The way a number is written decides its kind: 2 makes an Int, 2.0 and 2e1 make a Float.
        // The value is kept as a double in both cases. True begins as 1, and a trigger as 0.
        if (json.kind == Json::Bool)
            controller._parameters.push_back({name, Bool, double(json.boolean)});
        else if (json.kind == Json::Number)
            controller._parameters.push_back(
                {name, json.text.find_first_of(".eE") == json.text.npos ? Int : Float, json.number});
        else if (json.kind == Json::Text && json.text == "trigger")
            controller._parameters.push_back({name, Trigger});
        else
            Complain(json, "a parameter begins as true, false or a number, or is a \"trigger\"");
    }

    void ReadLayer(const std::string& name, const Json& json) {
        // The reference stays valid because no other layer is added while this one is read.
        auto& layer = controller._layers.emplace_back();
        layer.name = name;
        if (auto* weight = json.Find("weight")) ReadAs(layer.weight, *weight);
        auto* states = json.Find("states");
        if (!states || states->keys.empty()) return Complain(json, "the layer " + name + " needs states");
        ReadStates(layer, *states);
        // Needs the states to be read already. An unknown name gives -1, which becomes 0, so the
        // layer then starts in its first state.
        if (auto* start = json.Find("start")) layer.start = std::max(FindState(layer, *start), 0);
        if (auto* fromAny = json.Find("fromAny")) layer.fromAny = ReadTransitions(layer, *fromAny, 0);
    }

    // All names first: a transition may lead to a state that stands further down.
    void ReadStates(Controller::Layer& layer, const Json& states) {
        // Runs in step with the new states: written[i] belongs to states[first + i]. A duplicate
        // goes into neither list, so the pairs don't shift. If a layer has 3 inherited states,
        // first is 3 and the first new one is states[3].
        std::vector<const Json*> written;
        std::size_t first = layer.states.size();
        for (std::size_t i = 0; i < states.keys.size(); i++) {
            if (layer.Find(states.keys[i]) >= 0) {
                Complain(states.items[i], "there are two states '" + states.keys[i] + "'");
                continue;
            }
            layer.states.push_back({states.keys[i]});
            written.push_back(&states.items[i]);
        }
        // The list has stopped growing here, so the reference that ReadState fills can't be moved
        // away.
        for (std::size_t i = 0; i < written.size(); i++) ReadState(layer.states[first + i], layer, *written[i]);
    }

    int FindState(const Controller::Layer& layer, const Json& name) {
        int found = name.kind == Json::Text ? layer.Find(name.text) : -1;
        if (found < 0) Complain(name, "there is no state '" + name.text + "'");
        return found;
    }

    void ReadState(Controller::State& state, const Controller::Layer& layer, const Json& json) {
        // The keys are taken in the order of the file. "clip" and "length" both set the clip, so
        // the later of the two wins. A capital letter from A to Z at the start marks the name of a
        // hook.
        for (std::size_t i = 0; i < json.keys.size(); i++) {
            auto& key = json.keys[i];
            auto& part = json.items[i];
            if (key == "clip" && part.kind == Json::Text)
                ReadAs(state.clip, part);
            else if (key == "clip")
                state.clip = Clip::Read(part, state.name, file);
            else if (key == "length") {
                // The length is written into a clip made for this state alone, so no clip that
                // others share is changed.
                state.clip = StandIn(state.name);
                ReadAs(state.clip->Length, part);
            } else if (key == "speed")
                ReadAs(state.speed, part);
            else if (key == "transitions")
                state.transitions = ReadTransitions(layer, part, 1);
            else if (key[0] >= 'A' && key[0] <= 'Z')
                ReadHook(state, key, part);
            else
                Complain(part, "a state has no '" + key + "'");
        }
        // Without a clip the flow of the game goes on all the same.
        if (!state.clip) state.clip = StandIn(state.name);
    }

    // The clip has no tracks, events or swaps and lasts one second unless "length" says otherwise,
    // so transitions that wait for its end still have an end to reach.
    static std::shared_ptr<Clip> StandIn(const std::string& name) {
        auto clip = std::make_shared<Clip>();
        clip->Name = name;
        return clip;
    }

    void ReadHook(Controller::State& state, const std::string& key, const Json& json) {
        NumberedName name(key);
        const Type* type = Type::Find(name.name);
        Controller::Hook hook{type, std::shared_ptr<StateHook>(type ? type->MakeAs<StateHook>() : nullptr)};
        // One check covers both a name without a type and a type for which MakeAs gives nothing.
        if (!hook.authored) return Complain(json, "no state hook is called '" + std::string(name.name) + "'");
        for (std::size_t i = 0; i < json.keys.size(); i++)
            if (auto* field = type->FindField(json.keys[i]))
                ReadValue(field->In(hook.authored.get()), *field->kind, json.items[i], file, UnknownKeys::Report);
            else
                Complain(json.items[i], std::string(name.name) + " has no field '" + json.keys[i] + "'");
        state.hooks.push_back(std::move(hook));
    }

    // Without a condition a transition waits for the end of the clip.
    std::vector<Controller::Transition> ReadTransitions(const Controller::Layer& layer, const Json& json, float end) {
        std::vector<Controller::Transition> transitions;
        for (auto& written : json.items) {
            Controller::Transition transition;
            auto* to = written.Find("to");
            auto* when = written.Find("when");
            // Without "to" the entry itself is taken for the name, so the complaint points at it.
            transition.to = FindState(layer, to ? *to : written);
            // Counted in lengths of the state. In a state, a transition without "when" gets 1, the
            // end of the clip; with "when" it gets 0 and can be taken as soon as its conditions
            // hold. For "fromAny" the value is 0 either way. An "after" in the file, such as 0.5
            // for the middle, replaces this below.
            transition.after = when ? 0 : end;
            bool fits = transition.to >= 0;
            for (std::size_t i = 0; i < written.keys.size(); i++) {
                auto& key = written.keys[i];
                if (key == "after")
                    ReadAs(transition.after, written.items[i]);
                else if (key == "fade")
                    ReadAs(transition.fade, written.items[i]);
                else if (key != "to" && key != "when")
                    Complain(written.items[i], "a transition has no '" + key + "'");
            }
            // Each condition is read even after one has failed, so all mistakes are reported at
            // once. A single bad one drops the whole transition, as it would otherwise be taken
            // with fewer conditions than written.
            if (when)
                for (auto& condition : when->items) fits &= ReadCondition(transition, condition);
            if (fits) transitions.push_back(std::move(transition));
        }
        return transitions;
    }

    // "Worried", "!Worried", "Mood > 2", "Mood = 2", "Mood != 2"
    bool ReadCondition(Controller::Transition& transition, const Json& json) {
        using enum Comparison;
        // "!=" has to come before "=". Otherwise "Mood != 2" would be split at the "=" and look
        // for a parameter called "Mood !".
        static constexpr struct {
            std::string_view sign;
            Comparison comparison;
        } signs[] = {{"!=", NotEqual}, {"=", Equal}, {">", Greater}, {"<", Less}};
        std::string_view text = Trimmed(json.text);
        Controller::Condition condition;
        if (text.starts_with('!')) {
            condition.comparison = IsFalse;
            text.remove_prefix(1);
        }
        for (auto& [sign, comparison] : signs) {
            auto at = text.find(sign);
            if (at == text.npos) continue;
            auto value = ToNumber(Trimmed(text.substr(at + sign.size())));
            if (!value) {
                Complain(json, "'" + json.text + "' compares with no number");
                return false;
            }
            // For "Mood > 2" the value is 2 and the text shrinks to "Mood ", whose blank is
            // trimmed for the search below. Text without a sign keeps IsTrue, or IsFalse after a
            // leading "!".
            condition.comparison = comparison;
            condition.value = *value;
            text = text.substr(0, at);
            break;
        }
        auto& parameters = controller._parameters;
        auto found = std::ranges::find(parameters, Trimmed(text), &Controller::Parameter::name);
        if (found == parameters.end()) {
            Complain(json, "there is no parameter '" + std::string(Trimmed(text)) + "'");
            return false;
        }
        // An index still fits after ReadLike has copied the list into another controller, where a
        // pointer would lead back to the old one.
        condition.parameter = int(found - parameters.begin());
        transition.when.push_back(condition);
        return true;
    }
};

// Registers the loader when the program starts. The file's name goes to the reader's base, and the
// controller is returned even if parts of it were refused.
static const AssetLoader controllers(typeid(Controller), ".controller",
                                     [](std::string bytes, std::string_view file) -> std::shared_ptr<Asset> {
                                         auto controller = std::make_shared<Controller>();
                                         ControllerReader{{file}, *controller}.Read(Json::Parse(bytes, file));
                                         return controller;
                                     });
}
