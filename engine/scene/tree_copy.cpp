/*
 * Copies an object tree as often as needed from one recording. The constructor of TreeCopy walks
 * the source once and notes its objects, components and those values that differ from an untouched
 * component of the same class, which DefaultOf keeps. Make then builds objects, components and
 * values, and last points references inside the tree to the copies of their targets. The notes
 * hold pointers into the source, so it must stay alive while copies are made. Visit walks nested
 * values to find the references in them, for the recording and for VisitAssetFields.
 */
#include "engine/scene/tree_copy.h"
#include "engine/base/record.h"
#include "engine/scene/build.h"
#include "engine/scene/world.h"

namespace engine {

namespace {

bool IsPlain(const Kind& kind) {
    // The comparisons rest on the order of the groups in Kind; a group added inside one of these
    // ranges would be copied as bare bytes.
    return kind.group <= Kind::Float || (kind.group >= Kind::Enum && kind.group <= Kind::Rect);
}

// Whether a walk through such values can meet a reference. Records are walked to see.
bool MayRefer(const Kind& kind) {
    return kind.group >= Kind::Object || kind.group == Kind::Record || (kind.element && MayRefer(*kind.element));
}

// A walk through a value, with the steps that lead to where it is.
struct Visit {
    const ReferenceVisitor& visit;
    // One empty step is there from the start, so back() has something to change. A list in a field
    // at offset 16, whose item 2 has a reference at 8, gives two steps: offset 16, then item 2
    // with offset 8.
    std::vector<ValueStep> steps{{}};

    void Value(void* value, const Kind& kind) {
        if (kind.group == Kind::Argument) {
            steps.back().offset += offsetof(Argument, object);
            visit(&static_cast<Argument*>(value)->object, KindOf<Ref<SceneObject>>::kind, steps);
            steps.back().offset -= offsetof(Argument, object);
        } else if (kind.group >= Kind::Object) {
            visit(value, kind, steps);
        } else if (kind.group == Kind::Record) {
            for (auto& field : MembersOf(kind).AllFields()) {
                if (!MayRefer(*field.kind)) continue;
                steps.back().offset += field.offset;
                Value(field.In(value), *field.kind);
                steps.back().offset -= field.offset;
            }
        } else if (kind.items && MayRefer(*kind.element)) {
            for (std::size_t i = 0, count = kind.items->Count(value); i < count; i++) {
                steps.push_back({kind.items, i});
                Value(kind.items->At(value, i), *kind.element);
                steps.pop_back();
            }
        }
    }
};

// One untouched component of every class that was asked for, on an object in no scene.
struct Defaults {
    SceneObject* shelf = build::Object("defaults", nullptr);
    std::unordered_map<const Type*, const Component*> known;
    ~Defaults() { build::Discard(*shelf); }
};
constinit Global<Defaults> defaults;

}

void VisitReferences(void* value, const Kind& kind, const ReferenceVisitor& visit) {
    if (MayRefer(kind)) Visit{visit}.Value(value, kind);
}

void VisitAssetFields(const SceneObject& root, const ReferenceVisitor& visit) {
    const ReferenceVisitor visitAsset = [&](void* reference, const Kind& kind, auto& steps) {
        if (kind.group == Kind::Asset && kind.Target(reference)) visit(reference, kind, steps);
    };
    // One walk serves for all fields, since Value takes back its steps. They tell the way inside a
    // field, without the field's own offset.
    Visit walk{visitAsset};
    auto look = [&](auto& self, const SceneObject& object) -> void {
        World::ForEachPart(object, [&](Component& component) {
            for (auto& field : component.GetType().AllFields())
                if (MayRefer(*field.kind)) walk.Value(field.In(&component), *field.kind);
        });
        World::ForEachChild(object, [&](SceneObject& child) { self(self, child); });
    };
    look(look, root);
}

const Component& DefaultOf(const Type& type) {
    const Component*& known = defaults->known[&type];
    // The class must be one that can be built, which holds for callers that pass the type of a
    // living component. The reference into the map stays valid when other classes are added.
    if (!known) known = build::Part(*defaults->shelf, type);
    return *known;
}

TreeCopy::TreeCopy(const SceneObject& root) {
    AddObject(root, -1);
    // Place searches by halves, so the addresses are sorted before values are read. The objects
    // are gathered first because a reference may point further down the tree.
    std::ranges::sort(_places);
    // Counts up in the order in which AddObject filled _parts, so part is the index there.
    int part = 0;
    for (auto& object : _objects)
        World::ForEachPart(*object.from, [&](Component& component) {
            AddValues(part, component);
            part++;
        });
    _places = {};
}

void TreeCopy::AddObject(const SceneObject& object, int parent) {
    int place = int(_objects.size());
    _places.push_back({&object, place});
    // Angles that give exactly this rotation are copied as they are written; otherwise SetUp
    // copies the rotation itself.
    bool byAngles = FromAngles(object.LocalAngles()) == object.LocalRotation();
    bool hasPose = object.WrittenPosition() != Vector3() || object.LocalRotation() != Quaternion() ||
                   object.LocalScale() != Vector3(1, 1, 1);
    _objects.push_back({&object, parent, hasPose, byAngles});
    World::ForEachPart(object, [&](Component& component) {
        _places.push_back({&component, int(_parts.size())});
        _parts.push_back({.type = &component.GetType(), .object = place, .enabled = component.Enabled()});
    });
    World::ForEachChild(object, [&](SceneObject& child) { AddObject(child, place); });
}

void TreeCopy::AddValues(int part, const Component& from) {
    auto& source = const_cast<Component&>(from);
    auto& usual = DefaultOf(from.GetType());
    for (auto& field : from.GetType().AllFields())
        AddValue(part, field.offset, field.In(&source), field.In(&usual), *field.kind);
    // The ends are running totals: with 3 runs of bytes for the first part and 2 for the second
    // they are 3 and 5, and the second owns runs 3 and 4.
    _parts[std::size_t(part)].bytesEnd = std::uint32_t(_bytes.size());
    _parts[std::size_t(part)].valuesEnd = std::uint32_t(_values.size());
}

void TreeCopy::AddValue(int part, std::ptrdiff_t offset, void* from, const void* usual, const Kind& kind) {
    if (kind.group == Kind::Record) {
        for (auto& field : MembersOf(kind).AllFields())
            AddValue(part, offset + field.offset, field.In(from), field.In(usual), *field.kind);
        return;
    }
    if (EqualValues(from, usual, kind)) return;
    if (kind.group == Kind::Object || kind.group == Kind::Component) {
        // A target outside the tree, or none, gives -1 and falls through to be copied as it is.
        if (int target = Place(kind, from); target >= 0)
            return _references.push_back({&kind, part, target, offset, {}});
    }
    if (IsPlain(kind)) {
        // Values that lie side by side are copied at once.
        std::size_t first = part ? _parts[std::size_t(part) - 1].bytesEnd : 0;
        // Fields of 4 bytes at offsets 16 and 20 become one run of 8 if both differ from the
        // usual. first keeps a run of the part before from being extended.
        bool follows = _bytes.size() > first && _bytes.back().offset + std::ptrdiff_t(_bytes.back().size) == offset;
        if (follows && static_cast<const char*>(_bytes.back().from) + _bytes.back().size == from)
            _bytes.back().size += kind.size;
        else
            _bytes.push_back({offset, from, kind.size});
        return;
    }
    _values.push_back({offset, from, &kind});
    VisitReferences(from, kind, [&](void* reference, const Kind& inner, auto& steps) {
        if (inner.group == Kind::Asset) return;
        if (int target = Place(inner, reference); target >= 0)
            _references.push_back({&inner, part, target, offset, steps});
    });
}

int TreeCopy::Place(const Kind& kind, const void* reference) const {
    const void* target = kind.Target(reference);
    auto found = std::ranges::lower_bound(_places, target, {}, &std::pair<const void*, int>::first);
    return found == _places.end() || found->first != target ? -1 : found->second;
}

SceneObject* TreeCopy::Make(std::string name, SceneObject* parent) const {
    SceneObject* root = build::Object(std::move(name), parent);
    SetUp(*root, _objects.front());
    Make(root);
    return root;
}

std::vector<SceneObject*> TreeCopy::MakeChildren() const {
    // Without a root, the objects right below it are built with no parent. The recorded root must
    // have no components, as there is no object here to put them on.
    auto made = Make(nullptr);
    std::vector<SceneObject*> children;
    for (std::size_t i = 1; i < made.size(); i++)
        if (_objects[i].parent == 0) children.push_back(made[i]);
    return children;
}

void TreeCopy::SetUp(SceneObject& made, const Object& as) {
    const SceneObject& from = *as.from;
    World::MakeRoom(made, from);
    if (!from.Tag().empty()) made.SetTag(from.Tag());
    if (from.HasOwnLayer())
        made.SetLayer(from.Layer());
    else
        made.InheritLayer(from.Layer());
    if (!from.Active()) made.SetActive(false);
    if (!as.hasPose) return;
    made.SetLocalPosition(from.WrittenPosition());
    if (as.byAngles)
        made.SetLocalAngles(from.LocalAngles());
    else
        made.SetLocalRotation(from.LocalRotation());
    made.SetLocalScale(from.LocalScale());
}

std::vector<SceneObject*> TreeCopy::Make(SceneObject* root) const {
    std::vector<SceneObject*> objects{root};
    std::vector<Component*> parts;
    objects.reserve(_objects.size());
    parts.reserve(_parts.size());
    // Parents stand before their children in _objects, so the parent's copy is there already.
    for (std::size_t i = 1; i < _objects.size(); i++) {
        objects.push_back(build::Object(_objects[i].from->Name(), objects[std::size_t(_objects[i].parent)]));
        SetUp(*objects.back(), _objects[i]);
    }
    std::uint32_t bytes = 0, values = 0;
    for (auto& part : _parts) {
        auto* made = build::Part(*objects[std::size_t(part.object)], *part.type);
        parts.push_back(made);
        if (!part.enabled) made->SetEnabled(false);
        // Offsets count from the start of the whole object, which dynamic_cast to void* gives; its
        // Component part may lie elsewhere in it.
        char* whole = static_cast<char*>(dynamic_cast<void*>(made));
        for (; bytes < part.bytesEnd; bytes++)
            std::memcpy(whole + _bytes[bytes].offset, _bytes[bytes].from, _bytes[bytes].size);
        for (; values < part.valuesEnd; values++)
            CopyValue(whole + _values[values].offset, _values[values].from, *_values[values].kind);
    }
    // References come last: a target may belong to a later part, and the list items that steps
    // lead to exist only after CopyValue.
    for (auto& reference : _references) {
        char* at = static_cast<char*>(dynamic_cast<void*>(parts[std::size_t(reference.part)])) + reference.offset;
        for (auto& step : reference.steps) {
            if (step.items) at = static_cast<char*>(step.items->At(at, step.index));
            at += step.offset;
        }
        auto target = std::size_t(reference.target);
        if (reference.kind->group == Kind::Object)
            reference.kind->Refer(at, objects[target]);
        else
            reference.kind->Refer(at, parts[target]);
    }
    return objects;
}
}
