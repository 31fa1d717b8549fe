/*
 * Moves the numbers and pictures of a figure as its clips say, and puts them back afterwards.
 * Binding turns the paths and fields of a clip into indices of channels and faces, which clips
 * that move the same thing share. A pose runs through Begin, then Add for each clip of a layer and
 * EndLayer after each layer, and at last Apply, which alone writes to the figure. What stood there
 * before the first clip is kept as the rest value, from which Apply, UndoInCopy and Release
 * restore it.
 */
#include "engine/animation/rig.h"
#include "engine/base/log.h"
#include "engine/render/renderer.h"
#include "engine/scene/tree_path.h"
#include <set>

namespace engine {

namespace {

// Says once what a clip moves in vain, however many figures play it.
struct Complaints {
    std::set<std::string> said;
};
Global<Complaints> complaints;
void Complain(const Clip& clip, const std::string& what, const SceneObject& figure) {
    std::string text = "The clip '" + clip.Name + "' moves '" + what + "', which ";
    // The figure's name is not part of the remembered text, so ten figures with the same lack make
    // one line in the log, with the name of the first.
    if (complaints->said.insert(text).second) Log->Error(text + figure.Name() + " doesn't have");
}

// Takes the first word off the text. "Sprite.Tint.a" gives "Sprite" and leaves "Tint.a"; a text
// without a dot is given whole and leaves an empty one.
std::string_view UpToDot(std::string_view& text) {
    auto dot = std::min(text.find('.'), text.size());
    auto first = text.substr(0, dot);
    text.remove_prefix(std::min(dot + 1, text.size()));
    return first;
}

float& PartOf(Vector3& vector, int axis) {
    if (axis == 0) return vector.x;
    return axis == 1 ? vector.y : vector.z;
}

template <class T> float Read(const void* place) { return float(*static_cast<const T*>(place)); }
template <class T> void Write(void* place, float number) {
    double whole = std::nearbyint(double(number));
    // A number that T can't hold is dropped and the old one stays, since converting it would be
    // undefined. So 200 never reaches an 8-bit field, and neither does NaN, which fails both
    // comparisons.
    if (whole >= double(std::numeric_limits<T>::min()) && whole <= double(std::numeric_limits<T>::max()))
        *static_cast<T*>(place) = T(whole);
}
}

// ---- Single numbers

float Rig::Channel::Get() const {
    auto part = [&](Vector3 vector) { return PartOf(vector, axis); };
    switch (what) {
    case Position: return part(object->WrittenPosition());
    case Angles: return part(object->LocalAngles());
    case Scale: return part(object->LocalScale());
    case Active: return object->Active();
    case OwnValue: return static_cast<const Renderer&>(*component).Value(name);
    case Value: break;
    }
    // Only channels of the kind Value come this far, and only they have a type and a place. Parts
    // of vectors and colours are read as floats.
    if (type->group == Kind::Bool) return Read<bool>(place);
    if (type->group != Kind::Int && type->group != Kind::Enum) return Read<float>(place);
    if (type->size == 4) return Read<std::int32_t>(place);
    return type->size == 2 ? Read<std::int16_t>(place) : Read<std::int8_t>(place);
}

bool Rig::Channel::Differs(float number) const {
    float now = Get();
    if (what == Angles) return std::abs(DeltaAngle(now, number)) > 1e-4f;
    // The same threshold as in Set: 0.3 on a part that is off changes nothing, so its hooks don't
    // run in vain.
    if (what == Active) return (now > 0) != (number >= 0.5f);
    // This compares exactly. A whole number of 3 that a pose moves to 3.2 counts as different, and
    // Set writes 3 again.
    return now != number;
}

void Rig::Channel::Set(float number) const {
    // Reads the whole vector and exchanges one axis, so the channels for x, y and z of one part
    // can be set one after the other without undoing each other.
    auto with = [&](Vector3 vector) {
        PartOf(vector, axis) = number;
        return vector;
    };
    switch (what) {
    case Position: return object->SetWrittenPosition(with(object->WrittenPosition()));
    case Angles: return object->SetLocalAngles(with(object->LocalAngles()));
    case Scale: return object->SetLocalScale(with(object->LocalScale()));
    case Active: return object->SetActive(number >= 0.5f);
    case OwnValue: return static_cast<Renderer&>(*component).SetValue(name, number);
    case Value: break;
    }
    if (type->group == Kind::Bool)
        *static_cast<bool*>(place) = number >= 0.5f;
    else if (type->group != Kind::Int && type->group != Kind::Enum)
        *static_cast<float*>(place) = number;
    else if (type->size == 4)
        Write<std::int32_t>(place, number);
    else if (type->size == 2)
        Write<std::int16_t>(place, number);
    else
        Write<std::int8_t>(place, number);
}

// ---- Binding

bool Rig::FindPose(Channel& channel, std::string_view field) {
    static constexpr struct {
        std::string_view name;
        What what;
    } poses[] = {{"position", Position}, {"angles", Angles}, {"scale", Scale}};
    if (field == "active") {
        channel.what = Active;
        return true;
    }
    std::string_view rest = field;
    std::string_view name = UpToDot(rest);
    if (rest.size() != 1 || rest[0] < 'x' || rest[0] > 'z') return false;
    for (auto& pose : poses) {
        if (pose.name != name) continue;
        channel.what = pose.what;
        channel.axis = std::uint8_t(rest[0] - 'x');
        return true;
    }
    return false;
}

// "Sprite.Tint.a": a component of the part, a field that it describes, and of a vector or a colour one number.
bool Rig::FindField(Channel& channel, std::string_view field) {
    std::string_view className = UpToDot(field);
    std::string_view fieldName = UpToDot(field);
    const Type* type = Type::Find(className);
    if (!type) return false;
    for (auto& component : channel.object->Components()) {
        // The first component of that class decides, also one of a derived class. If it lacks the
        // field, later components aren't tried.
        if (!component->GetType().Is(type->Info())) continue;
        const Field* found = component->GetType().FindField(fieldName);
        if (!found) return false;
        if (fieldName == "Values" && !field.empty() && component->GetType().Is(typeid(Renderer))) {
            channel.what = OwnValue;
            channel.component = component;
            // This is a view into the clip's own text. It stays valid because _clips holds the
            // clip for as long as the channel exists.
            channel.name = field;
            return true;
        }
        const Kind& kind = *found->kind;
        std::string_view parts = kind.group == Kind::Color ? "rgba" : "xyzw";
        bool hasParts = kind.group == Kind::Color || (kind.group >= Kind::Vector2 && kind.group <= Kind::Vector4);
        bool isNumber = kind.group == Kind::Bool || kind.group == Kind::Int || kind.group == Kind::Enum ||
                        kind.group == Kind::Float;
        auto part = hasParts && field.size() == 1 ? parts.find(field[0]) : parts.npos;
        // A part must lie inside the field: in a Vector2 of 8 bytes "y" begins at 4 and is taken,
        // "z" would begin at 8 and is refused. An unknown letter gives npos, whose product wraps
        // to a huge number and is refused too. Single numbers must have nothing after their name
        // and fit into 4 bytes.
        if (hasParts ? part * sizeof(float) >= kind.size : !isNumber || !field.empty() || kind.size > 4) return false;
        channel.component = component;
        channel.type = &kind;
        // The address points into the component itself, so it may be used only while Alive holds.
        // The "a" of a colour lies 12 bytes behind its start.
        channel.place = static_cast<char*>(found->In(component.Get())) + (hasParts ? part * sizeof(float) : 0);
        return true;
    }
    return false;
}

int Rig::BindTrack(const Clip& clip, const Clip::Track& track, SceneObject& figure) {
    std::string name = track.path + ":" + track.field;
    // Clips that move the same number get the same channel, which is what lets Add mix them.
    // _names and _channels run in parallel and must grow and be cleared together.
    for (std::size_t i = 0; i < _channels.size(); i++)
        if (_names[i] == name) return int(i);
    Channel channel;
    channel.object = ObjectAt(track.path, figure, figure);
    if (!channel.object || !(FindPose(channel, track.field) || FindField(channel, track.field))) {
        Complain(clip, channel.object ? name : track.path, figure);
        // The -1 is kept in the binding, so Add skips this track without searching for it again.
        return -1;
    }
    _names.push_back(std::move(name));
    _channels.push_back(channel);
    return int(_channels.size()) - 1;
}

int Rig::BindSwap(const Clip& clip, const Clip::Swap& swap, SceneObject& figure) {
    // All swaps of one path share a face: the first picture field of the first renderer there that
    // has one.
    for (std::size_t i = 0; i < _faces.size(); i++)
        if (_faces[i].path == swap.path) return int(i);
    if (auto* part = ObjectAt(swap.path, figure, figure))
        for (auto& component : part->Components()) {
            if (!component->GetType().Is(typeid(Renderer))) continue;
            for (auto& field : component->GetType().AllFields())
                if (field.kind->group == Kind::Asset && *field.kind->info == typeid(Picture)) {
                    _faces.push_back(
                        {swap.path, component, static_cast<std::shared_ptr<Picture>*>(field.In(component.Get()))});
                    return int(_faces.size()) - 1;
                }
        }
    Complain(clip, swap.path, figure);
    return -1;
}

// The result is a reference into _clips, which the next new clip may move. The bindings hold
// indices because _channels and _faces grow as well.
const Rig::Bound& Rig::Bind(const std::shared_ptr<Clip>& clip, SceneObject& figure) {
    for (auto& bound : _clips)
        if (bound.clip == clip) return bound;
    Bound bound{clip, {}, {}};
    for (auto& track : clip->Tracks) bound.channels.push_back(BindTrack(*clip, track, figure));
    for (auto& swap : clip->Swaps) bound.faces.push_back(BindSwap(*clip, swap, figure));
    _clips.push_back(std::move(bound));
    return _clips.back();
}

// ---- Poses

void Rig::Begin() {
    for (auto& channel : _channels) {
        // For positions and angles this is 0, for scales 1, for the rest the remembered value. If
        // no clip touches the channel afterwards, Apply writes exactly its rest.
        channel.below = channel.Neutral();
        channel.used = channel.inLayer = false;
    }
    for (auto& face : _faces) {
        face.below = face.shown = nullptr;
        face.used = false;
    }
}

void Rig::Add(const std::shared_ptr<Clip>& clip, double position, float weight, SceneObject& figure) {
    const Bound& bound = Bind(clip, figure);
    float time = clip->At(position);
    // Channels of the layer first fade towards what lies below, also those that this clip doesn't
    // move. The loop after it adds the clip's own share. With 10 so far, 0 below and a clip at 20
    // with weight 0.25, 10 becomes 7.5 and then 12.5.
    for (auto& channel : _channels)
        if (channel.inLayer) channel.value = weight < 1 ? Lerp(channel.value, channel.below, weight) : channel.below;
    for (std::size_t i = 0; i < bound.channels.size(); i++) {
        if (bound.channels[i] < 0) continue;
        Channel& channel = _channels[std::size_t(bound.channels[i])];
        if (!channel.Alive()) continue;
        // The rest is read before Apply writes here for the first time. Begin ran before it was
        // known, so the neutral value is taken again.
        if (!channel.moved) {
            channel.moved = true;
            channel.rest = channel.Get();
            channel.below = channel.Neutral();
        }
        if (!channel.inLayer) {
            channel.inLayer = channel.used = true;
            channel.value = channel.below;
        }
        float value = clip->Tracks[i].curve.At(time);
        channel.value = weight < 1 ? channel.value + (value - channel.below) * weight : value;
    }
    for (int face : bound.faces)
        if (face >= 0) _faces[std::size_t(face)].used = true;
    // Pictures can't fade. They change half-way, with the parts that are switched on or off.
    if (weight < 0.5f) return;
    // From half weight on this clip covers the pictures of those before it in the layer. Its own
    // faces show their rest picture until their first swap is due.
    for (auto& face : _faces) face.shown = face.below;
    for (int face : bound.faces)
        if (face >= 0) _faces[std::size_t(face)].shown = nullptr;
    // The last due swap in the list wins, so swaps of one path must be sorted by time. With swaps
    // at 0 and 0.5, a time of 0.7 shows the second.
    for (std::size_t i = 0; i < bound.faces.size(); i++)
        if (bound.faces[i] >= 0 && clip->Swaps[i].time <= time)
            _faces[std::size_t(bound.faces[i])].shown = &clip->Swaps[i].picture;
}

// Makes the result of the layer the ground for the next one. Clearing inLayer lets the next Add
// start from it. Pictures are taken over whole, whatever the weight.
void Rig::EndLayer(float weight) {
    for (auto& channel : _channels)
        if (std::exchange(channel.inLayer, false))
            channel.below = weight < 1 ? Lerp(channel.below, channel.value, weight) : channel.value;
    for (auto& face : _faces) face.below = face.shown;
}

void Rig::Apply() {
    // Switching a part on or off runs hooks, which may exchange all of this.
    for (std::size_t i = 0; i < _channels.size(); i++) {
        Channel channel = _channels[i];
        if (!channel.moved || !channel.Alive()) continue;
        // A channel that no clip used is written once more, back to its rest, and then left alone.
        // This is set before the write because a hook in Set may change the list.
        _channels[i].moved = channel.used;
        float value = channel.below;
        // With a rest of 2, a position of 0.5 in the clip gives 2.5 and a scale of 1.5 gives 3.
        // The comparison relies on Position and Angles coming first in What.
        if (channel.what <= Angles) value = channel.rest + channel.below;
        if (channel.what == Scale) value = channel.rest * channel.below;
        if (channel.Differs(value)) channel.Set(value);
    }
    for (auto& face : _faces) {
        if (!face.component || !(face.used || face.moved)) continue;
        // The figure's own picture is remembered when a face comes into use. When it goes out of
        // use, shown is null since Begin, and that picture returns.
        if (!std::exchange(face.moved, face.used)) face.rest = *face.place;
        auto& picture = face.shown ? *face.shown : face.rest;
        if (*face.place != picture) *face.place = picture;
    }
}

// ---- Copies

// The part of the copy that stands where this one does in the original. Null when it isn't in there.
static SceneObject* InCopy(SceneObject& copy, const SceneObject& original, const SceneObject& part) {
    if (&part == &original) return &copy;
    auto above = part.Parent();
    SceneObject* copied = above ? InCopy(copy, original, *above) : nullptr;
    if (!copied) return nullptr;
    auto siblings = above->Children();
    return copied->Child(int(std::ranges::find(siblings, &part, &Ref<SceneObject>::Get) - siblings.begin())).Get();
}
static Component* InCopy(SceneObject& copy, const SceneObject& original, const Ref<Component>& component) {
    auto* part = component ? InCopy(copy, original, component->Object()) : nullptr;
    if (!part) return nullptr;
    auto components = component->Object().Components(), copied = part->Components();
    auto place = std::size_t(std::ranges::find(components, component) - components.begin());
    return place < copied.size() ? copied[place].Get() : nullptr;
}
// Carries an address over by its distance from the component's start: 48 bytes into the one
// becomes 48 bytes into the other. Both must be of the same class.
template <class T> static T* Moved(T* place, const Component& from, Component& to) {
    return reinterpret_cast<T*>(reinterpret_cast<char*>(&to) +
                                (reinterpret_cast<char*>(place) - reinterpret_cast<const char*>(&from)));
}

void Rig::UndoInCopy(SceneObject& copy, const SceneObject& original) const {
    // Each channel is a copy, so that pointing it at the other tree leaves the rig bound to the
    // original. The second Alive asks whether the copied tree has that part.
    for (Channel channel : _channels) {
        if (!channel.moved || !channel.Alive()) continue;
        auto component = channel.component;
        if (channel.what >= Value)
            channel.component = InCopy(copy, original, component);
        else
            channel.object = InCopy(copy, original, *channel.object);
        if (!channel.Alive()) continue;
        if (channel.what == Value)
            channel.place = Moved(static_cast<char*>(channel.place), *component, *channel.component);
        channel.Set(channel.rest);
    }
    for (auto& face : _faces)
        if (auto* component = face.moved ? InCopy(copy, original, face.component) : nullptr)
            *Moved(face.place, *face.component, *component) = face.rest;
}

void Rig::Release() {
    // After Begin nothing is in use, so Apply puts back all that was moved and is still alive. The
    // lists must last until then, as they hold the rest values.
    Begin();
    Apply();
    _names.clear();
    _channels.clear();
    _faces.clear();
    _clips.clear();
}
}
