/*
 * Writes a template or scene back as JSON text. TemplateWriter first builds it without line
 * breaks, walking the tree from Object and leaving out what equals the usual value, either a
 * default or what the contained template's tree has. Entries collects the pieces, and an empty one
 * mostly tells its caller to leave the key out. For references, WriteValue calls back into Write,
 * which needs the _object, _in and _by that Value has just set. Layout then breaks the finished
 * text into indented lines where it is too long.
 */
#include "engine/base/text.h"
#include "engine/render/layers.h"
#include "engine/scene/component.h"
#include "engine/scene/references.h"
#include "engine/scene/template.h"
#include "engine/scene/tree_copy.h"
#include "engine/scene/tree_path.h"

namespace engine {

namespace {

std::string Quoted(std::string_view text) {
    std::string json;
    AppendQuoted(json, text);
    return json;
}

// Breaks JSON into lines as a hand would: what fits on one line stays there.
class Layout {
public:
    // The JSON has to be well formed and without blanks between its tokens, since the steps below
    // pass ',' and ':' as single characters. It is just viewed, so it must live while the
    // constructor runs.
    explicit Layout(std::string_view json) : _json(json) { Value(0); }
    std::string Text;

private:
    static constexpr std::size_t Width = 120;

    // The place behind the closing quote of the text that begins here.
    std::size_t EndOfText(std::size_t at) const {
        at++;
        while (_json[at] != '"') at += _json[at] == '\\' ? 2 : 1;
        return at + 1;
    }

    // The place behind the value that begins here.
    std::size_t End(std::size_t at) const {
        // In '[1,2],3' the first comma is passed because open is 1, and the walk ends at 5, on the
        // second. Texts are skipped whole, so brackets in them don't count; continue goes on to
        // the loop's condition, which also ends a value that is just a text.
        int open = 0;
        do {
            char c = _json[at];
            if (c == '"') {
                at = EndOfText(at);
                continue;
            }
            if (c == '{' || c == '[') open++;
            if (c == '}' || c == ']') open--;
            at++;
        } while (open || (at < _json.size() && _json[at] != ',' && _json[at] != '}' && _json[at] != ']'));
        return at;
    }

    void Value(std::size_t depth) {
        std::size_t end = End(_at);
        // How far the present line is filled. At column 4, 103 characters of JSON count as 115 and
        // stay on the line with 119; 104 count as 117 and are broken with 121.
        std::size_t column = Text.size() - (Text.rfind('\n') + 1);
        // The blanks that Line adds make a value about an eighth longer.
        bool broken = (_json[_at] == '{' || _json[_at] == '[') && column + (end - _at) * 9 / 8 > Width;
        if (!broken) return Line(end);
        Text += _json[_at];
        _at++;
        bool isLast = false;
        while (!isLast) {
            if (Text.back() != '{' && Text.back() != '[') Text += ',';
            Text += "\n" + std::string((depth + 1) * 4, ' ');
            if (_json[_at] == '"' && _json[EndOfText(_at)] == ':') {
                Text += _json.substr(_at, EndOfText(_at) - _at);
                Text += ": ";
                _at = EndOfText(_at) + 1;
            }
            Value(depth + 1);
            // A comma follows, or the closing bracket.
            isLast = _json[_at] != ',';
            _at++;
        }
        // _at was moved past the closing bracket in the last round, so that bracket is at _at - 1.
        Text += "\n" + std::string(depth * 4, ' ') + _json[_at - 1];
    }

    // Writes all up to a place on one line.
    void Line(std::size_t end) {
        while (_at < end) {
            // Texts are copied whole, so a comma or colon inside gets no blank. {"a":1,"b":2}
            // becomes {"a": 1, "b": 2}.
            std::size_t next = _json[_at] == '"' ? EndOfText(_at) : _at + 1;
            Text += _json.substr(_at, next - _at);
            if (_json[_at] == ',' || _json[_at] == ':') Text += ' ';
            _at = next;
        }
    }

    std::string_view _json;
    std::size_t _at = 0;
};

// The keys and values of a JSON object, or the values of a list, as they come.
struct Entries {
    std::string text;
    void Add(std::string_view value) {
        if (!text.empty()) text += ',';
        text += value;
    }
    void Add(std::string_view key, std::string_view value) { Add(Quoted(key) + ":" + std::string(value)); }
    std::string In(const char* brackets) const { return brackets[0] + text + brackets[1]; }
};

}

// Writes what a hand would write: only what differs from the usual, which is the default or what a contained template
// says.
struct TemplateWriter final : AssetReferences {
    explicit TemplateWriter(const Template& from) : _template(from), _root(from.Root()) {}

    std::string Write() {
        if (!_template._isScene) return Object(_root);
        // A scene's root just holds the trees and isn't written; the brackets [ ] tell the reader
        // to make it again.
        Entries trees;
        for (auto& tree : _root.Children()) trees.Add(Object(*tree));
        return trees.In("[]");
    }

private:
    // Those deeper inside others are written as their changes.
    const Template* ContainedAt(const SceneObject& object) const {
        for (auto& contained : _template._contained)
            if (contained.root == &object) return contained.from.get();
        return nullptr;
    }

    std::string Object(const SceneObject& object) {
        Entries entries;
        if (auto* from = ContainedAt(object)) {
            const SceneObject& usual = from->Root();
            entries.Add("template", Quoted(from->Path()));
            AddOwn(entries, object, &usual, &usual);
            Entries changes;
            AddChanges(changes, object, usual, usual);
            if (!changes.text.empty()) entries.Add("changes", changes.In("{}"));
            // The template's children come first in the object. If it has 2 and the object 3, just
            // the child at index 2 is written as this file's own.
            AddChildren(entries, object, usual.ChildCount());
        } else {
            AddOwn(entries, object, nullptr, &_root);
            AddChildren(entries, object, 0);
        }
        Entries names;
        for (auto& [name, written, part, field] : _template._names) names.Add(name, Quoted(written));
        if (&object == &_root && !names.text.empty()) entries.Add("fields", names.In("{}"));
        return entries.In("{}");
    }

    void AddChildren(Entries& entries, const SceneObject& object, int first) {
        Entries children;
        for (int i = first; i < object.ChildCount(); i++) children.Add(Object(*object.Child(i)));
        if (!children.text.empty()) entries.Add("children", children.In("[]"));
    }

    // What differs below the root of a contained template, by the paths that it has there.
    void AddChanges(Entries& changes, const SceneObject& object, const SceneObject& usual,
                    const SceneObject& usualRoot) {
        // Pairs the children by index, so object must still have at least those of usual, in the
        // same order.
        for (int i = 0; i < usual.ChildCount(); i++) {
            auto& child = *object.Child(i);
            auto& usualChild = *usual.Child(i);
            Entries entries;
            AddOwn(entries, child, &usualChild, &usualRoot);
            AddChildren(entries, child, usualChild.ChildCount());
            // The path is taken in the template's own tree, because the reader looks it up before
            // new names are set.
            if (!entries.text.empty()) changes.Add(PathTo(usualChild, usualRoot, usualRoot), entries.In("{}"));
            // Objects further down get entries beside this one, not nested in it, even if this one
            // had none.
            AddChanges(changes, child, usualChild, usualRoot);
        }
    }

    // An object's own values and components.
    void AddOwn(Entries& entries, const SceneObject& object, const SceneObject* usual, const SceneObject* usualRoot) {
        auto add = [&](const char* key, const auto& value, const auto& usualValue) {
            if (value == usualValue) return;
            std::string text;
            WriteValue(text, &value, KindOf<std::remove_cvref_t<decltype(value)>>::kind);
            entries.Add(key, text);
        };
        if (!usual || object.Name() != usual->Name()) entries.Add("name", Quoted(object.Name()));
        add("tag", object.Tag(), usual ? usual->Tag() : std::string());
        // A layer is left out when the object merely inherits it, or when the usual object has the
        // same one of its own.
        bool isUsualLayer = usual && usual->HasOwnLayer() && usual->Layer() == object.Layer();
        if (object.HasOwnLayer() && !isUsualLayer) entries.Add("layer", Quoted(Layers->ObjectName(object.Layer())));
        add("active", object.Active(), usual ? usual->Active() : true);
        add("position", object.LocalPosition(), usual ? usual->LocalPosition() : Vector3());
        add("angles", object.LocalAngles(), usual ? usual->LocalAngles() : Vector3());
        add("scale", object.LocalScale(), usual ? usual->LocalScale() : Vector3(1, 1, 1));

        std::vector<Ref<Component>> parts = object.Components(), usualParts;
        if (usual) usualParts = usual->Components();
        std::unordered_map<const Type*, int> count;
        for (std::size_t i = 0; i < parts.size(); i++) {
            auto& type = parts[i]->GetType();
            std::string key(type.Name());
            // Counts by class: the first Image is written as "Image", the third as "Image#3", as
            // AddPart reads them.
            int number = ++count[&type];
            if (number > 1) key += "#" + ToText(std::int64_t(number));
            bool isUsual = i < usualParts.size();
            Entries fields = isUsual ? Changed(*parts[i], object, *usualParts[i], *usual, *usualRoot)
                                     : Changed(*parts[i], object, DefaultOf(type), object, _root);
            // A component that the template lacks is written even with no fields, as {}, because
            // the key alone makes the reader add it.
            if (!isUsual || !fields.text.empty()) entries.Add(key, fields.In("{}"));
        }
    }

    // The fields of a component that differ from the usual one.
    Entries Changed(const Component& part, const SceneObject& object, const Component& usual,
                    const SceneObject& usualObject, const SceneObject& usualRoot) {
        Entries fields;
        if (part.Enabled() != usual.Enabled()) fields.Add("enabled", part.Enabled() ? "true" : "false");
        // The two sides may lie in different trees, so they are compared as written JSON, with
        // references as places: a reference to the same place is equal, though the pointers differ
        // or an object on the way was renamed. What differs is then written with names.
        for (auto& field : part.GetType().AllFields())
            if (Value(field, part, object, _root, PathBy::Places) !=
                Value(field, usual, usualObject, usualRoot, PathBy::Places))
                fields.Add(field.name, Value(field, part, object, _root, PathBy::Names));
        return fields;
    }

    std::string Value(const Field& field, const Component& part, const SceneObject& object, const SceneObject& root,
                      PathBy by) {
        _object = &object;
        _in = &root;
        _by = by;
        std::string json;
        WriteValue(json, field.In(&part), *field.kind, 0, this);
        return json;
    }
    void Write(std::string& json, const void* reference, const Kind& kind) override {
        if (kind.group == Kind::Asset) return AssetReferences::Write(json, reference, kind);
        WriteText(json, PathTo(reference, kind, *_object, *_in, _by));
    }

    const Template& _template;
    const SceneObject& _root;

    // The object whose value is being written, and the root of the tree in which its references are.
    const SceneObject* _object = nullptr;
    const SceneObject* _in = nullptr;
    PathBy _by = PathBy::Names;
};

// The string from Write lives until the end of this statement, long enough for the view that
// Layout holds.
std::string Template::Write() const { return Layout(TemplateWriter(*this).Write()).Text + "\n"; }
}
