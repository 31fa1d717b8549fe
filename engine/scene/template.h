#pragma once
#include "engine/scene/object.h"
#include "engine/scene/resources.h"
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// A tree of objects written as a JSON file, read once and instantiated ever after.
class Template final : public Asset {
public:
    // Logs what doesn't fit, with file and line, and builds the rest.
    static std::shared_ptr<Template> Read(std::string_view text, std::string_view file);
    static std::shared_ptr<Template> From(Ref<SceneObject> object); // of a live tree
    std::string Write() const;                                      // as text that reads back equal

    // Reading without instantiating.
    struct Node;
    const Node& Root() const { return *_root; }
    Template();
    ~Template();

private:
    friend struct TemplateBuilder;
    std::shared_ptr<Node> _root;
};

// Makes a tree from a template or copies a live one, all fields set, then all created hooks, then all enable hooks. Its name ends in "(Clone)" unless one is given.
Ref<SceneObject> Instantiate(const std::shared_ptr<Template>& from, Ref<SceneObject> parent = {}, std::string name = {}); // the template's local values stay
Ref<SceneObject> Instantiate(const std::shared_ptr<Template>& from, Vector3 position, Quaternion rotation = {}, Ref<SceneObject> parent = {});
Ref<SceneObject> Instantiate(std::string_view path, Ref<SceneObject> parent = {}); // "Menus/Settings"
Ref<SceneObject> Copy(Ref<SceneObject> object, Ref<SceneObject> parent = {});
}
