#pragma once
#include "engine/base/registry.h"
#include "engine/scene/component.h"
#include <functional>
#include <string>
#include <vector>

namespace engine {

// One step from a value to another inside it: into the element of a container, then to a field.
struct ValueStep {
    const Items* items = nullptr;
    std::size_t index = 0;
    std::ptrdiff_t offset = 0;
};

// Calls `visit` for every reference in a value: to objects, components and assets, in records and containers too. The
// steps lead to it.
using ReferenceVisitor = std::function<void(void* reference, const Kind& kind, const std::vector<ValueStep>& steps)>;
void VisitReferences(void* value, const Kind& kind, const ReferenceVisitor& visit);

// The same for the assets that the components of a tree hold.
void VisitAssetFields(const SceneObject& root, const ReferenceVisitor& visit);

// A component of the class as it is when nothing was set.
const Component& DefaultOf(const Type& type);

// How to copy a tree, worked out once for a template and anew for each copy of a live object. It reads the tree where
// it stands, which must outlive it.
class TreeCopy {
public:
    explicit TreeCopy(const SceneObject& root);

    // Makes a new tree, built aside.
    SceneObject* Make(std::string name, SceneObject* parent = nullptr) const;

    // Makes a tree of each of the root's children, without the root.
    std::vector<SceneObject*> MakeChildren() const;

private:
    // One object to make. The parent is its index among the objects.
    struct Object {
        const SceneObject* from;
        int parent;
        bool hasPose;
        bool byAngles;
    };

    // One component to make. Its object is an index among the objects.
    struct Part {
        const Type* type;
        int object;

        // Where its share of the bytes and the values ends. It begins where that of the part before ends.
        std::uint32_t bytesEnd = 0, valuesEnd = 0;
        bool enabled;
    };

    // Plain values to copy. Neighbours are joined.
    struct Bytes {
        std::ptrdiff_t offset;
        const void* from;
        std::size_t size;
    };

    // A value that can't be copied as bytes.
    struct Value {
        std::ptrdiff_t offset;
        const void* from;
        const Kind* kind;
    };

    // A reference to something in the tree itself. In the copy it must point to the copy's own.
    struct Reference {
        const Kind* kind;
        int part;
        int target;
        std::ptrdiff_t offset;
        std::vector<ValueStep> steps;
    };

    // Answers all objects of the new tree.
    std::vector<SceneObject*> Make(SceneObject* root) const;
    static void SetUp(SceneObject& made, const Object& as);
    void AddObject(const SceneObject& object, int parent);
    void AddValues(int part, const Component& from);
    void AddValue(int part, std::ptrdiff_t offset, void* from, const void* usual, const Kind& kind);

    // The place of a reference's target among the objects or parts, or -1 when it lies outside the tree.
    int Place(const Kind& kind, const void* reference) const;

    std::vector<Object> _objects;
    std::vector<Part> _parts;
    std::vector<Bytes> _bytes;
    std::vector<Value> _values;
    std::vector<Reference> _references;

    // The places of objects and components, in the order of their addresses. Needed while the plan is made.
    std::vector<std::pair<const void*, int>> _places;
};
}
