#pragma once
#include "engine/scene/binding.h"
#include "engine/scene/object.h"
#include "engine/scene/resources.h"
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A tree of objects written as a JSON file (.template), read once and instantiated ever after. docs/content.md says how
// to write one. A .scene file is a list of such trees.
class Template final : public Asset {
public:
    // Logs what doesn't fit, with file and line, and builds the rest. None for a text that isn't JSON.
    static std::shared_ptr<Template> Read(std::string_view text, std::string_view file);

    // Makes a template of a live tree.
    static std::shared_ptr<Template> From(Ref<SceneObject> object);

    // As text that reads back equal.
    std::string Write() const;

    // The tree itself, to be read without instantiating: Root().Find<BlockView>()->SpritesFromAtlas. It is in no scene,
    // and none of its hooks has run. Of a scene, the trees are its children.
    const SceneObject& Root() const { return *_root; }
    const std::string& Name() const { return _root->Name(); }

    // For the engine: how to copy the tree, worked out once.
    const class TreeCopy& Plan() const;

    Template();
    ~Template();

private:
    friend struct TemplateReader;
    friend struct TemplateWriter;
    friend class ResourceStore;

    // Another template, and the root of its copy in this tree.
    struct Contained {
        const SceneObject* root;
        std::shared_ptr<Template> from;
    };

    // A field inside, and the name by which users of the template set it.
    struct NamedField {
        std::string name;

        // As the file says it: "Label:Localize.Term".
        std::string written;

        const Component* part;
        const Field* field;
    };

    // The template that came into this tree at an object, also inside of others. Null when it is no top of one.
    const Template* ContainedAt(const SceneObject& object) const;

    bool IsWhole() const { return _whole; }

    // The templates that it holds, each as often as it does. A whole one stays as it is, so they are found once.
    const std::vector<const Asset*>& HeldTemplates() const;

    // Lets go of all assets. This opens a circle of templates that hold each other.
    void ForgetAssets();

    SceneObject* _root;
    bool _whole = false, _isScene = false;
    std::vector<Contained> _contained;
    mutable std::vector<const Asset*> _held;
    mutable bool _isHeldKnown = false;
    mutable std::unique_ptr<class TreeCopy> _plan;
    std::vector<NamedField> _names;
};

// Makes a tree from a template, or copies a live one: first all fields are set, then come all created hooks, then all
// enable hooks. Without a given place the tree keeps its local values. Its name ends in "(Clone)" unless one is given.
// The path of a template is written like "Menus/Settings".
Ref<SceneObject> Instantiate(const std::shared_ptr<Template>& from, Ref<SceneObject> parent = {},
                             std::string name = {});
Ref<SceneObject> Instantiate(const std::shared_ptr<Template>& from, Vector3 position, Quaternion rotation = {},
                             Ref<SceneObject> parent = {});
Ref<SceneObject> Instantiate(std::string_view path, Ref<SceneObject> parent = {},
                             ResourceStore::Asker asker = ResourceStore::Asker::current());
Ref<SceneObject> Copy(Ref<SceneObject> object, Ref<SceneObject> parent = {}, std::string name = {});
Ref<SceneObject> Copy(Ref<SceneObject> object, Vector3 position, Quaternion rotation = {},
                      Ref<SceneObject> parent = {});

// The trees of a scene file, at the top and with their names as written. All their created hooks run before the first
// enable hook.
std::vector<Ref<SceneObject>> InstantiateScene(const std::shared_ptr<Template>& scene);
}
