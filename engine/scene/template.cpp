/*
 * Reads templates from JSON, makes them from live trees and instantiates them. A template owns a
 * tree that is in no scene; Plan works out once how to copy it, the Instantiate functions make
 * copies by that plan, and build::Enter brings these into the scene. Copy works out a new plan
 * each time, since a live tree may have changed since the last one. Once ShuttingDown is true,
 * neither makes anything.
 */
#include "engine/scene/template.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/scene/build.h"
#include "engine/scene/frame.h"
#include "engine/scene/template_reader.h"
#include "engine/scene/tree_copy.h"
#include "engine/scene/tree_path.h"

namespace engine {

Template::Template() : _root(build::Object("", nullptr)) {}
Template::~Template() { build::Discard(*_root); }

namespace {

std::shared_ptr<Asset> ReadTemplate(std::string text, std::string_view file) {
    auto made = std::make_shared<Template>();
    Resources->Announce(made);
    TemplateReader(*made, file).ReadTree(Json::Parse(text, file));
    return made;
}
const AssetLoader templates(typeid(Template), ".template .scene", ReadTemplate);

}

// Unlike ReadTemplate, this doesn't announce the template, and it turns a JsonError into a line in
// the log and none as the answer.
std::shared_ptr<Template> Template::Read(std::string_view text, std::string_view file) {
    try {
        auto made = std::make_shared<Template>();
        TemplateReader(*made, file).ReadTree(Json::Parse(text, file));
        return made;
    } catch (const JsonError& error) {
        Log->Error(error.what());
        return nullptr;
    }
}

// A copy of a live tree, built aside.
static SceneObject* CopyOf(const SceneObject& object, std::string name) {
    SceneObject* made = TreeCopy(object).Make(std::move(name));
    for (auto& mover : object.FindAllBelow<PartMover>(Self::Include, Hidden::Include)) mover->UndoInCopy(*made, object);
    return made;
}

std::shared_ptr<Template> Template::From(Ref<SceneObject> object) {
    if (!object) return nullptr;
    auto made = std::make_shared<Template>();
    // The constructor has already made an empty root, so that one is swapped out and discarded.
    build::Discard(*std::exchange(made->_root, CopyOf(*object, object->Name())));
    made->_whole = true;
    return made;
}

const Template* Template::ContainedAt(const SceneObject& object) const {
    // The nearest contained root, going up from the object, decides. Say this tree contains a
    // Panel, and the Panel a Button: from the Button's root the climb ends at the Panel's root,
    // the path between them is followed in the Panel's own tree, and the Panel is asked there and
    // answers Button.
    for (const SceneObject* above = &object; above; above = above->Parent().Get())
        for (auto& contained : _contained) {
            if (contained.root != above) continue;
            auto& from = *contained.from;
            if (above == &object) return &from;
            auto* original = ObjectAt(PathTo(object, *above, *above, PathBy::Places), from.Root(), from.Root());
            return original ? from.ContainedAt(*original) : nullptr;
        }
    return nullptr;
}

const TreeCopy& Template::Plan() const {
    if (!_plan) _plan = std::make_unique<TreeCopy>(*_root);
    return *_plan;
}

const std::vector<const Asset*>& Template::HeldTemplates() const {
    // This sets _isHeldKnown to _whole and tests its old value. Until the template is whole, each
    // call gathers anew; the first call after that gathers once more, and later ones return the
    // list as it is.
    if (std::exchange(_isHeldKnown, _whole)) return _held;
    _held.clear();
    for (auto& contained : _contained) _held.push_back(contained.from.get());
    VisitAssetFields(*_root, [this](void* reference, const Kind& kind, auto&) {
        auto* asset = static_cast<Asset*>(kind.Target(reference));
        if (dynamic_cast<Template*>(asset)) _held.push_back(asset);
    });
    return _held;
}

void Template::ForgetAssets() {
    _contained.clear();
    // _held has bare pointers, which may dangle once the assets are let go, so the old list must
    // not be returned again.
    _isHeldKnown = false;
    VisitAssetFields(*_root, [](void* reference, const Kind& kind, auto&) { kind.Refer(reference, nullptr); });
}

// Lets a new tree come into the scene. The answer may be none at once, since its hooks may destroy it.
template <class... Place> static Ref<SceneObject> Enter(SceneObject* root, Place... place) {
    Ref<SceneObject> made = root;
    return build::Enter(*root, place...) ? made : nullptr;
}
static std::string NameOfCopy(const SceneObject& original, std::string given = {}) {
    return given.empty() ? original.Name() + "(Clone)" : given;
}

Ref<SceneObject> Instantiate(const std::shared_ptr<Template>& from, Ref<SceneObject> parent, std::string name) {
    if (!from || ShuttingDown()) return {};
    return Enter(from->Plan().Make(NameOfCopy(from->Root(), std::move(name))), parent);
}
Ref<SceneObject> Instantiate(const std::shared_ptr<Template>& from, Vector3 position, Quaternion rotation,
                             Ref<SceneObject> parent) {
    if (!from || ShuttingDown()) return {};
    return Enter(from->Plan().Make(NameOfCopy(from->Root())), parent, position, rotation);
}
Ref<SceneObject> Instantiate(std::string_view path, Ref<SceneObject> parent, ResourceStore::Asker asker) {
    return Instantiate(Resources->Load<Template>(path, asker), parent);
}

Ref<SceneObject> Copy(Ref<SceneObject> object, Ref<SceneObject> parent, std::string name) {
    if (!object || ShuttingDown()) return {};
    return Enter(CopyOf(*object, NameOfCopy(*object, std::move(name))), parent);
}
Ref<SceneObject> Copy(Ref<SceneObject> object, Vector3 position, Quaternion rotation, Ref<SceneObject> parent) {
    if (!object || ShuttingDown()) return {};
    return Enter(CopyOf(*object, NameOfCopy(*object)), parent, position, rotation);
}

std::vector<Ref<SceneObject>> InstantiateScene(const std::shared_ptr<Template>& scene) {
    if (!scene || ShuttingDown()) return {};
    auto trees = scene->Plan().MakeChildren();
    // The handles are taken before the hooks run, because a bare pointer in `trees` can't tell
    // that its object is gone.
    std::vector<Ref<SceneObject>> made(trees.begin(), trees.end());
    build::Enter(trees);
    // Their hooks may have destroyed some at once.
    std::erase(made, nullptr);
    return made;
}
}
