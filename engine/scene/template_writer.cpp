#include "engine/base/text.h"
#include "engine/render/layers.h"
#include "engine/scene/component.h"
#include "engine/scene/references.h"
#include "engine/scene/template.h"
#include "engine/scene/tree_copy.h"
#include "engine/scene/tree_path.h"

namespace engine {

// Writes what a hand would write: only what differs from the usual, or from the contained template.
struct TemplateWriter final : AssetReferences {
    explicit TemplateWriter(const Template& from) : _template(from), _root(from.Root()) {}

    std::string Write() {
        if (!_template._isScene) return Object(_root, 0) + "\n";
        std::string json = "[";
        for (auto& tree : _root.Children()) json += (json.size() > 1 ? ",\n    " : "\n    ") + Object(*tree, 1);
        return json + "\n]\n";
    }

private:
    // The lines of an object in { }, a key each.
    struct Lines {
        std::string text;
        void Add(int depth, std::string_view key, std::string_view value) {
            text += text.empty() ? "\n" : ",\n";
            text.append(std::size_t(depth + 1) * 4, ' ');
            AppendQuoted(text, key);
            text += ": ";
            text += value;
        }
        std::string In(int depth) const { return text.empty() ? "{}" : "{" + text + "\n" + std::string(std::size_t(depth) * 4, ' ') + "}"; }
    };

    const Template* ContainedAt(const SceneObject& object) const {
        for (auto& contained : _template._contained)
            if (contained.root == &object) return contained.from.get();
        return nullptr;
    }
    static std::string PathOf(const Template& from) {
        std::string path;
        AppendQuoted(path, from.Path());
        return path;
    }

    std::string Object(const SceneObject& object, int depth) {
        Lines lines;
        if (auto* from = ContainedAt(object)) {
            lines.Add(depth, "template", PathOf(*from));
            WriteChanges(lines, object, from->Root(), depth);
        } else {
            WriteOwn(lines, object, nullptr, nullptr, depth);
            WriteChildren(lines, object, 0, depth);
        }
        return lines.In(depth);
    }

    void WriteChildren(Lines& lines, const SceneObject& object, int first, int depth) {
        std::string list;
        for (int i = first; i < object.ChildCount(); i++)
            list += (list.empty() ? "" : ",") + ("\n" + std::string(std::size_t(depth + 2) * 4, ' ')) + Object(*object.Child(i), depth + 2);
        if (!list.empty()) lines.Add(depth, "children", "[" + list + "\n" + std::string(std::size_t(depth + 1) * 4, ' ') + "]");
    }

    // Of a contained template: what differs at its root, then deeper, then what was added.
    void WriteChanges(Lines& lines, const SceneObject& object, const SceneObject& usual, int depth) {
        WriteOwn(lines, object, &usual, &usual, depth);
        Lines changes;
        WriteDeeper(changes, object, usual, usual, depth + 1);
        if (!changes.text.empty()) lines.Add(depth, "changes", changes.In(depth + 1));
        WriteChildren(lines, object, usual.ChildCount(), depth);
    }
    void WriteDeeper(Lines& changes, const SceneObject& object, const SceneObject& usual, const SceneObject& usualRoot, int depth) {
        for (int i = 0; i < usual.ChildCount(); i++) {
            auto &child = *object.Child(i), &usualChild = *usual.Child(i);
            Lines lines;
            WriteOwn(lines, child, &usualChild, &usualRoot, depth + 1);
            WriteChildren(lines, child, usualChild.ChildCount(), depth + 1);
            if (!lines.text.empty()) changes.Add(depth, PathTo(usualChild, usualRoot, usualRoot, true), lines.In(depth + 1));
            WriteDeeper(changes, child, usualChild, usualRoot, depth);
        }
    }

    // An object's own values and components, as far as they differ from the usual object or, without one, from the defaults.
    void WriteOwn(Lines& lines, const SceneObject& object, const SceneObject* usual, const SceneObject* usualRoot, int depth) {
        auto add = [&](const char* key, const auto& value, const auto& usualValue) {
            if (value == usualValue) return;
            std::string text;
            WriteValue(text, &value, KindOf<std::remove_cvref_t<decltype(value)>>::kind);
            lines.Add(depth, key, text);
        };
        if (!usual || object.Name() != usual->Name()) lines.Add(depth, "name", Quoted(object.Name()));
        add("tag", object.Tag(), usual ? usual->Tag() : std::string());
        if (object.Layer() != (usual ? usual->Layer() : 0)) lines.Add(depth, "layer", Quoted(Layers->ObjectName(object.Layer())));
        add("active", object.Active(), usual ? usual->Active() : true);
        add("position", object.LocalPosition(), usual ? usual->LocalPosition() : Vector3());
        add("angles", object.LocalAngles(), usual ? usual->LocalAngles() : Vector3());
        add("scale", object.LocalScale(), usual ? usual->LocalScale() : Vector3(1, 1, 1));

        std::unordered_map<const Type*, int> count;
        std::vector<Ref<Component>> usualParts;
        if (usual) usualParts = usual->Components();
        std::size_t place = 0;
        for (auto& part : object.Components()) {
            auto& type = part->GetType();
            std::string key(type.Name());
            if (int number = ++count[&type]; number > 1) key += "#" + ToText(std::int64_t(number));
            bool isUsual = place < usualParts.size();
            Component& usualPart = isUsual ? *usualParts[place] : const_cast<Component&>(DefaultOf(type));
            place++;
            Lines fields;
            if (part->Enabled() != usualPart.Enabled()) fields.Add(depth + 1, "enabled", part->Enabled() ? "true" : "false");
            for (auto& field : type.AllFields()) {
                bool same = Text(field, *part, object, _root, true) == Text(field, usualPart, isUsual ? *usual : object, isUsual ? *usualRoot : _root, true);
                if (!same) fields.Add(depth + 1, field.name, Text(field, *part, object, _root, false));
            }
            if (!isUsual || !fields.text.empty()) lines.Add(depth, key, fields.In(depth + 1));
        }
    }

    static std::string Quoted(std::string_view text) {
        std::string json;
        AppendQuoted(json, text);
        return json;
    }

    // Relative references compare equal in a contained template and in the tree that contains it.
    std::string Text(const Field& field, Component& part, const SceneObject& holder, const SceneObject& root, bool relative) {
        _holder = &holder;
        _in = &root;
        _relative = relative;
        std::string json;
        WriteValue(json, field.In(&part), *field.kind, 4, this);
        return json;
    }
    void Write(std::string& json, const void* reference, const Kind& kind) override {
        if (kind.group == Kind::Asset) return AssetReferences::Write(json, reference, kind);
        WriteText(json, PathTo(const_cast<void*>(reference), kind, *_holder, *_in, _relative));
    }

    const Template& _template;
    const SceneObject& _root;
    const SceneObject *_holder = nullptr, *_in = nullptr;
    bool _relative = false;
};

std::string Template::Write() const { return TemplateWriter(*this).Write(); }
}
