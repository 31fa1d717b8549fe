#pragma once
#include "engine/render/camera.h"
#include "engine/render/draw_list.h"
#include "engine/render/drawable.h"
#include "engine/render/renderer.h"
#include "engine/scene/roles.h"
#include "engine/scene/world.h"
#include <functional>

namespace engine {

// Finds what a camera sees, brings it into its order and lets it paint.
class ScenePainter {
public:
    // Without a camera it paints what lies over everything.
    void Paint(DrawList& list, const Camera* camera);

private:
    // What is sorted: a renderer, a canvas, a renderer that has left its canvas, a mesh without an object, or a group
    // that counts as one.
    struct Item {
        Renderer* renderer;
        Drawable* drawable;
        int layer, order;

        // In thousandths of a unit, so that equal distances are exactly equal.
        int distance;

        // The items of a group follow it, up to this one. 0 for everything else.
        std::size_t end;

        const LooseMesh* mesh = nullptr;

        // Whether it is out of view, and far from it.
        bool isBeyond = false, isFar = false;
    };
    struct Shape {
        SpriteMask* mask;

        // -1 stands for any layer.
        int fromLayer, toLayer;
    };
    enum class Role : std::uint8_t { None, Renderer, Drawable, Group, Mask };
    static Role RoleOf(const Type& type);
    struct Group {
        SceneObject* object;
        std::size_t item;

        // The distances of what lies in it count from here: else those of a flat figure's parts would now and then be
        // rounded to both sides, and its face would cover its eyes.
        float ahead;
    };

    // A component that has to do with drawing. Those of one object follow each other, in the order of the tree.
    struct Part {
        SceneObject* object;
        Component* component;
        Role role;
    };
    void FindParts();
    void Collect();
    void EnterObject(std::size_t begin, std::size_t end);
    void EndGroups(const SceneObject* next);
    void Add(Component& component, Role role);
    void AddRenderer(Renderer& renderer);
    bool Sees(const Bounds& bounds, float share = 1) const;
    int DistanceOf(Vector3 place) const;
    void PaintItems(std::size_t begin, std::size_t end);
    void PaintRenderer(const Item& item);
    std::uint64_t MasksFor(const Item& item) const;
    void PaintMasks(std::uint64_t wanted);

    // What FindParts found when the scene had this shape.
    std::vector<Part> _parts;
    std::uint32_t _shape = 0;

    const Camera* _camera = nullptr;
    DrawList* _list = nullptr;
    Matrix4 _view, _viewBefore;

    // For how many frames in a row a camera in the world has moved.
    int _movedFrames = 0;

    // Half of what the camera sees; for a perspective one at a distance of 1.
    Vector2 _halfView;

    // The canvas whose tree is being walked.
    SceneObject* _canvas = nullptr;
    Drawable* _canvasPart = nullptr;

    // The groups that are being walked, the innermost last.
    std::vector<Group> _groups;

    // In the order of the tree.
    std::vector<Item> _items;

    std::vector<std::size_t> _order;
    std::vector<Shape> _shapes;

    // The masks that are painted now, one bit each.
    std::uint64_t _masks = 0;

    Roles<Role> _roles{RoleOf};
};

// Whether all pictures that are asked for while something is painted, for a camera or over everything, are there. Those
// that are missing are drawn from now on. Nothing shows on the screen.
bool HasPictures(const Camera* camera, const std::function<void(Painter& painter)>& paint);

// Paints for a camera, or over everything, into a texture as large as its target. None without a display.
std::shared_ptr<RenderTexture> DrawAside(const Camera* camera, const std::function<void(Painter& painter)>& paint);

// Draws the whole screen, for the engine's frame.
void DrawCameras();

// Draws at once, with every picture at its best.
void DrawOnce(Camera& camera);

// Draws a mesh over what a camera has just drawn. False outside of the camera's AfterDraw.
bool DrawOver(Camera& camera, const LooseMesh& mesh);
}
