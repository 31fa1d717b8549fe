/*
 * Reads parsed JSON into a new tree and puts it in place of the template's old one. ReadTree first
 * has MakeObject, ReadObject and their helpers build objects and components, while field values
 * are just queued in _values with pointers into the JSON. Then the names for inner fields are
 * resolved, the queue is read in order, and bindings are checked against the finished tree. While
 * a field is read, _holder and _root tell the Read callback where paths begin. Mistakes below the
 * top are logged through Complain and reading goes on.
 */
#include "engine/scene/template_reader.h"
#include "engine/render/layers.h"
#include "engine/scene/build.h"
#include "engine/scene/component.h"
#include "engine/scene/tree_copy.h"
#include "engine/scene/tree_path.h"
#include "engine/scene/world.h"
#include <algorithm>

namespace engine {

namespace {

std::string Quoted(std::string_view text) { return "'" + std::string(text) + "'"; }

// The name in a path: "Settings" of "content/Menus/Settings.template".
std::string NameOfFile(std::string_view file) {
    // Without a slash rfind gives npos, and npos + 1 wraps to 0, so nothing is cut. Without a dot,
    // substr takes npos as the length and keeps the whole name.
    file.remove_prefix(file.rfind('/') + 1);
    return std::string(file.substr(0, file.rfind('.')));
}

// The layer holds for all below that names none, whether that was read before or comes later.
void SetLayer(SceneObject& object, int layer) {
    object.SetLayer(layer);
    for (auto& child : object.Children()) child->InheritLayer(layer);
}

bool IsPartName(std::string_view key) { return !key.empty() && key[0] >= 'A' && key[0] <= 'Z'; }

// "Click": "PlayPressed" stands for that operation of the tree's top, which is what most controls call.
bool IsShortBinding(const Kind& kind, const Json& json) {
    return json.kind == Json::Text && kind.group == Kind::List && kind.element->group == Kind::Record &&
           *kind.element->info == typeid(Binding);
}

}

template <class T> T TemplateReader::ReadAs(T usual, const Json& from) {
    ReadValue(&usual, KindOf<T>::kind, from, _file, UnknownKeys::Report, this);
    return usual;
}

void TemplateReader::ReadTree(const Json& json) {
    _template._isScene = json.kind == Json::List;
    if (_template._isScene) {
        // A scene's root is made up here and isn't written in the JSON. Since it is set before the
        // trees are read, MakeObject doesn't take the first tree for the root.
        _root = build::Object(NameOfFile(_file), nullptr);
        for (auto& tree : json.items) MakeObject(tree, _root, "Object");
    } else {
        if (json.kind != Json::Object)
            throw JsonError(std::string(_file) + ":" + std::to_string(json.line) +
                            ": expected a tree in { } or a scene in [ ]");
        _root = MakeObject(json, nullptr, NameOfFile(_file));
    }
    // The order counts: names, paths and bindings may point anywhere in the tree, so its objects
    // and components have to exist by now. Where two queued values go to the same field, the later
    // one is read on top of the earlier.
    if (_names) ReadNames(*_names);
    for (auto& value : _values) ReadField(value);
    for (auto& value : _values) {
        _holder = value.holder;
        CheckBindings(value.Place(), *value.field->kind, *value.json);
    }
    build::Discard(*std::exchange(_template._root, _root));
    // Contain turns down a template that isn't whole, so a file that reaches itself while it is
    // being read is reported instead of being copied half built.
    _template._whole = true;
}

SceneObject* TemplateReader::MakeObject(const Json& json, SceneObject* parent, std::string usualName) {
    if (json.kind != Json::Object) {
        Complain(json, "expected an object of the tree, in { }");
        return nullptr;
    }
    const Json* path = json.Find("template");
    SceneObject* object = path ? Contain(*path, parent) : nullptr;
    // Without its template, an object is empty, and changes find nothing in it.
    bool missing = path && !object;
    if (!object) object = build::Object(std::move(usualName), parent);
    // This has to come before ReadObject, where "fields" is accepted just for the object that is
    // _root.
    if (!_root) _root = object;
    ReadObject(json, *object, !missing);
    return object;
}

SceneObject* TemplateReader::Contain(const Json& path, SceneObject* parent) {
    std::shared_ptr<Template> from;
    AssetReferences::Read(&from, KindOf<std::shared_ptr<Template>>::kind, path, _file);
    if (!from) return nullptr;
    if (!from->IsWhole()) {
        Complain(path, Quoted(path.text) + " would contain itself");
        return nullptr;
    }
    if (from->_isScene) {
        Complain(path, Quoted(path.text) + " is a scene, no single tree");
        return nullptr;
    }
    auto* object = from->Plan().Make(from->Name(), parent);
    // The layer is passed down before the object's own keys are read, so a "layer" beside
    // "template" still replaces it.
    if (parent) object->InheritLayer(parent->Layer());
    // The entry keeps the contained template alive and ties it to the object at its top. from is
    // moved away here, so this stays its last use.
    _template._contained.push_back({object, std::move(from)});
    return object;
}

// Changes of a contained template find its objects by the names that they have there, so they come before the names of
// this file.
void TemplateReader::ReadObject(const Json& json, SceneObject& object, bool withChanges) {
    if (auto* changes = json.Find("changes"); changes && withChanges) ReadChanges(*changes, object);
    for (std::size_t i = 0; i < json.keys.size(); i++) {
        auto& key = json.keys[i];
        auto& value = json.items[i];
        auto here = json.keys.begin() + std::ptrdiff_t(i);
        // Looks for the key among those before it. The first stands and later ones are reported
        // unread: with "Image" written twice, the second is refused with the hint 'Image#2'.
        if (std::find(json.keys.begin(), here, key) != here) {
            std::string hint = IsPartName(key) ? "; the second of its kind is called '" + key + "#2'" : "";
            Complain(value, Quoted(key) + " stands here twice" + hint);
        } else if (IsPartName(key)) {
            // Classes go first: a key that names one is a component, and other keys are tried as
            // names given by a contained template. If neither fits, AddPart runs and reports that
            // no such component exists.
            if (Type::Find(NumberedName(key).name) || !AddNamed(key, value, object)) AddPart(key, value, object);
        } else if (!ReadTreeKey(key, value, object)) {
            Complain(value, "unknown key " + Quoted(key) +
                                "; expected a component or name, tag, layer, active, position, angles, scale, "
                                "template, changes, fields or children");
        }
    }
}

bool TemplateReader::ReadTreeKey(std::string_view key, const Json& value, SceneObject& object) {
    if (key == "name") {
        object.SetName(ReadAs(object.Name(), value));
    } else if (key == "tag") {
        object.SetTag(ReadAs(object.Tag(), value));
    } else if (key == "active") {
        object.SetActive(ReadAs(object.Active(), value));
    } else if (key == "position") {
        object.SetLocalPosition(ReadAs(object.LocalPosition(), value));
    } else if (key == "angles") {
        object.SetLocalAngles(ReadAs(object.LocalAngles(), value));
    } else if (key == "scale" && value.kind == Json::Number) {
        object.SetLocalScale(ReadAs(1.f, value));
    } else if (key == "scale") {
        object.SetLocalScale(ReadAs(object.LocalScale(), value));
    } else if (key == "layer") {
        int layer = Layers->Object(ReadAs(std::string(), value));
        if (layer >= 0)
            SetLayer(object, layer);
        else if (value.kind == Json::Text)
            Complain(value, "there is no object layer " + Quoted(value.text));
    } else if (key == "fields") {
        if (&object != _root || _template._isScene || value.kind != Json::Object)
            Complain(value, "only the top of a template names fields, in { }");
        else
            _names = &value;
    } else if (key == "children") {
        if (value.kind != Json::List) {
            Complain(value, "expected a list of children, in [ ]");
            return true;
        }
        for (auto& child : value.items) MakeObject(child, &object, "Object");
    } else {
        // These two were read before.
        return key == "template" || key == "changes";
    }
    return true;
}

void TemplateReader::ReadChanges(const Json& changes, SceneObject& object) {
    if (changes.kind != Json::Object) return Complain(changes, "expected paths and what changes there, in { }");
    // All are found before any of them gets a new name.
    std::vector<SceneObject*> targets;
    // A path that finds nothing stays in the list as null, which keeps targets and changes.items
    // at the same index.
    for (auto& path : changes.keys) targets.push_back(ObjectAt(path, object, object));
    for (std::size_t i = 0; i < targets.size(); i++) {
        auto& change = changes.items[i];
        if (!targets[i])
            Complain(change, "there is nothing at " + Quoted(changes.keys[i]) + " in " + Quoted(object.Name()));
        else if (change.kind != Json::Object)
            Complain(change, "expected what changes at " + Quoted(changes.keys[i]) + ", in { }");
        else if (auto* path = change.Find("template"))
            Complain(*path, "a template that is contained deeper can't be exchanged");
        else
            ReadObject(change, *targets[i], true);
    }
}

void TemplateReader::AddPart(const std::string& key, const Json& fields, SceneObject& object) {
    NumberedName numbered(key);
    const Type* type = Type::Find(numbered.name);
    if (!type || !type->IsComponent()) return Complain(fields, "no component is called " + Quoted(numbered.name));
    if (fields.kind != Json::Object) return Complain(fields, "expected the fields of " + key + ", in { }");
    int count = 0;
    Component* component = nullptr;
    World::ForEachPart(object, [&](Component& part) {
        if (&part.GetType() != type) return;
        count++;
        if (count == numbered.number) component = &part;
    });
    // Numbers may not be skipped: with one Image present, count is 1, so "Image#2" passes and is
    // built, while "Image#3" is more than count + 1 and is reported.
    if (!component && numbered.number > count + 1)
        return Complain(fields, "there is no " + std::string(numbered.name) + " before " + Quoted(key));
    if (!component) component = build::Part(object, *type);
    if (!component) return Complain(fields, std::string(numbered.name) + " is only a base of components");
    for (std::size_t i = 0; i < fields.keys.size(); i++) {
        auto& name = fields.keys[i];
        auto& value = fields.items[i];
        // The address of the JSON value is queued, so the JSON must live until ReadTree is done.
        // "enabled" is a state of the component rather than a queued field and is set at once.
        if (auto* field = type->FindField(name))
            _values.push_back({component, field, &value, &object});
        else if (name == "enabled")
            component->SetEnabled(ReadAs(component->Enabled(), value));
        else
            Complain(value, std::string(type->Name()) + " has no field " + Quoted(name));
    }
}

void TemplateReader::ReadField(const Value& value) {
    _holder = value.holder;
    auto& kind = *value.field->kind;
    // The one binding replaces the whole list, with the tree's top as its target. The cast holds
    // because IsShortBinding has compared the element's type.
    if (IsShortBinding(kind, *value.json))
        *static_cast<std::vector<Binding>*>(value.Place()) = {{_root, value.json->text, {}}};
    else
        ReadValue(value.Place(), kind, *value.json, _file, UnknownKeys::Report, this);
}

// "Term": "Label:Localize.Term" lets users of the template write "Term": "play" beside its name.
void TemplateReader::ReadNames(const Json& names) {
    for (std::size_t i = 0; i < names.keys.size(); i++) {
        auto& name = names.keys[i];
        auto& to = names.items[i];
        // For "Label:Localize.Term" dot is 14, which gives the path "Label:Localize" and the field
        // "Term". Without a dot it becomes the size of the text, and no field is found below.
        auto dot = std::min(to.text.rfind('.'), to.text.size());
        std::string path = to.text.substr(0, dot);
        if (path.find(':') == path.npos) path = ".:" + path;
        Ref<Component> part;
        ReferTo(&part, KindOf<Ref<Component>>::kind, path, *_root, *_root);
        auto* field = part && dot < to.text.size() ? part->GetType().FindField(to.text.substr(dot + 1)) : nullptr;
        // A name must also be one that ReadObject can pass to AddNamed: it does so just for keys
        // with a capital that name no class.
        if (!field)
            Complain(to, "expected a field inside, such as 'Icon:Image.Picture'");
        else if (!IsPartName(name) || Type::Find(name))
            Complain(to, Quoted(name) + " is no name for a field; it begins with a capital and is no class");
        else
            _template._names.push_back({name, to.text, part.Get(), field});
    }
}

// Finds what a contained template calls by a name of its own. One that is a variant has the names of its original, too.
bool TemplateReader::AddNamed(std::string_view name, const Json& value, SceneObject& object) {
    // Begins with the template contained at this object. The loop then goes on to the one its root
    // contains in turn, so a variant's own name hides the same name of its original.
    const Template* from = _template.ContainedAt(object);
    for (; from; from = from->ContainedAt(from->Root()))
        for (auto& named : from->_names) {
            if (named.name != name) continue;
            // named.part belongs to the template's own tree, not to the copy in this one. The way
            // to it is taken by places, which hold even if names were changed here, and is then
            // followed from object.
            auto& original = named.part->Object();
            auto* target = ObjectAt(PathTo(original, from->Root(), from->Root(), PathBy::Places), object, object);
            auto parts = original.Components();
            // The component is found by its index, as the copy has the template's components first
            // and in the same order.
            auto place = std::ranges::find(parts, named.part, [](auto& part) { return part.Get(); }) - parts.begin();
            // Paths in the value begin at the contained template's top, where the key is written,
            // not at the inner object.
            _values.push_back({target->Components()[std::size_t(place)].Get(), named.field, &value, &object});
            return true;
        }
    return false;
}

void TemplateReader::Read(void* reference, const Kind& kind, const Json& from, std::string_view file) {
    if (kind.group == Kind::Asset || from.kind == Json::Null) return AssetReferences::Read(reference, kind, from, file);
    if (from.kind != Json::Text) return Complain(from, "expected a path in this tree, in quotes");
    if (ReferTo(reference, kind, from.text, *_holder, *_root)) return;
    // The path is looked up again just to choose the message: the object may be there without such
    // a component.
    if (ObjectAt(from.text, *_holder, *_root))
        Complain(from, Quoted(from.text) + " has no " + std::string(ClassName(*kind.info)));
    else
        Complain(from, "there is nothing at " + Quoted(from.text) + ", seen from " + Quoted(_holder->Name()));
}

// Operations are names too. They are looked for when the whole tree is known.
void TemplateReader::CheckBindings(const void* value, const Kind& kind, const Json& json) {
    if (IsShortBinding(kind, json)) return CheckBinding(static_cast<const std::vector<Binding>*>(value)->front(), json);
    if (kind.group == Kind::Record && *kind.info == typeid(Binding))
        return CheckBinding(*static_cast<const Binding*>(value), json);
    if (kind.group == Kind::Record) {
        for (std::size_t i = 0; i < json.keys.size(); i++)
            if (auto* field = MembersOf(kind).FindField(json.keys[i]))
                CheckBindings(field->In(value), *field->kind, json.items[i]);
    } else if (kind.group == Kind::List && kind.element->group == Kind::Record &&
               kind.items->Count(value) == json.items.size()) {
        // The counts are equal here, so item i of the JSON belongs to value i. Had an item been
        // left out in reading, the two would be shifted.
        for (std::size_t i = 0; i < json.items.size(); i++)
            CheckBindings(kind.items->At(const_cast<void*>(value), i), *kind.element, json.items[i]);
    }
}

void TemplateReader::CheckBinding(const Binding& binding, const Json& json) {
    if (!binding.target || binding.operation.empty()) {
        if (!json.Find("target") || !json.Find("operation")) Complain(json, "expected a target and an operation");
        // A path that leads nowhere was reported when it was read.
        return;
    }
    bool known = false;
    auto isNumber = [](Argument::Which which) { return which == Argument::Int || which == Argument::Float; };
    for (auto& part : binding.target->Components()) {
        auto* operation = part->GetType().FindOperation(binding.operation);
        if (!operation) continue;
        known = true;
        auto given = binding.argument.which;
        auto takes = operation->takes;
        // A missing argument on either side fits, and Int and Float stand for each other: Int
        // given where Float is taken passes, Int for any other kind doesn't.
        bool fits = !given || !takes || given == takes || (isNumber(given) && isNumber(takes));
        if (!fits) Complain(json, Quoted(binding.operation) + " takes an argument of another kind");
    }
    if (!known)
        Complain(json, "no component of " + Quoted(binding.target->Name()) + " has an operation " +
                           Quoted(binding.operation));
}
}
