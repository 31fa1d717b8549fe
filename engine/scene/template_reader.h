#pragma once
#include "engine/scene/references.h"
#include "engine/scene/template.h"
#include <vector>

namespace engine {

// Builds a template's tree from its JSON: first all objects and components, then their fields, which may point to any
// of them.
struct TemplateReader final : AssetReferences {
    TemplateReader(Template& into, std::string_view file) : _template(into), _file(file) {}
    void ReadTree(const Json& json);

private:
    void Read(void* reference, const Kind& kind, const Json& from, std::string_view file) override;
    void Complain(const Json& at, const std::string& text) const { AssetReferences::Complain(at, _file, text); }

    // Reads a value. What doesn't fit is logged, and the usual value stays.
    template <class T> T ReadAs(T usual, const Json& from);

    SceneObject* MakeObject(const Json& json, SceneObject* parent, std::string usualName);
    SceneObject* Contain(const Json& path, SceneObject* parent);
    void ReadObject(const Json& json, SceneObject& object, bool withChanges);
    bool ReadTreeKey(std::string_view key, const Json& value, SceneObject& object);
    void ReadChanges(const Json& changes, SceneObject& object);
    void AddPart(const std::string& key, const Json& fields, SceneObject& object);
    bool AddNamed(std::string_view name, const Json& value, SceneObject& object);
    void ReadNames(const Json& names);
    void CheckBindings(const void* value, const Kind& kind, const Json& json);
    void CheckBinding(const Binding& binding, const Json& json);

    // A field of a component, and the object from which its paths begin.
    struct Value {
        Component* part;
        const Field* field;
        const Json* json;
        const SceneObject* holder;
        void* Place() const { return field->In(part); }
    };
    void ReadField(const Value& value);

    Template& _template;
    std::string_view _file;
    SceneObject* _root = nullptr;

    // The fields that are still to be read, in the order in which they are written.
    std::vector<Value> _values;

    // The names that this template gives to fields inside.
    const Json* _names = nullptr;

    // The object from which the paths of the present field begin.
    const SceneObject* _holder = nullptr;
};
}
