#pragma once
#include "engine/render/camera.h"
#include "engine/render/draw_list.h"
#include "engine/render/drawable.h"
#include "engine/render/renderer.h"
#include "engine/render/roles.h"
#include "engine/scene/world.h"

namespace engine {

// Finds what a camera sees, brings it into its order and lets it paint.
class ScenePainter {
public:
    // null: what lies over everything
    void Paint(DrawList& list, const Camera* camera);

private:
    // What is sorted: a renderer, a canvas, a renderer that has left its canvas, or a group that counts as one.
    struct Item {
        Renderer* renderer;
        Drawable* drawable;
        int layer, order;
        // in thousandths, so that equal ones are equal
        int distance;
        // of a group: what follows it up to here belongs to it; else 0
        std::size_t end;
    };
    struct Shape {
        SpriteMask* mask;
        // -1: any
        int fromLayer, toLayer;
    };
    enum class Role : std::uint8_t { None, Renderer, Drawable, Group, Mask };
    static Role RoleOf(const Type& type);
    struct Group {
        SceneObject* object;
        std::size_t item;
    };
    void Collect(TreeWalk& walk);
    void EnterObject(TreeWalk& walk, std::size_t step);
    void EndGroups(const SceneObject* next);
    void Add(Component& component, Role role);
    void AddRenderer(Renderer& renderer);
    bool Sees(const Bounds& bounds) const;
    int DistanceOf(Vector3 place) const;
    void PaintItems(std::size_t begin, std::size_t end);
    void PaintRenderer(const Item& item);
    std::uint64_t MasksFor(const Item& item) const;
    void PaintMasks(std::uint64_t wanted);

    const Camera* _camera = nullptr;
    DrawList* _list = nullptr;
    Matrix4 _view;
    // at a distance of 1 for a perspective camera
    Vector2 _halfView;
    // whose tree is being walked
    SceneObject* _canvas = nullptr;
    Drawable* _canvasPart = nullptr;
    // that are being walked, innermost last
    std::vector<Group> _groups;
    // in the order of the tree
    std::vector<Item> _items;
    std::vector<std::size_t> _order;
    std::vector<Shape> _shapes;
    // those that are painted now
    std::uint64_t _masks = 0;
    Roles<Role> _roles{RoleOf};
};

// all of the screen, for the engine's frame
void DrawCameras();
// at once, with every picture at its best
void DrawOnce(Camera& camera);
}
