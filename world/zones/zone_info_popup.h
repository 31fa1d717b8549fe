#pragma once
#include "core/engine.h"
#include "engine/geometry/spline.h"
#include "world/tiles/world_data_util.h"

class BoundaryMesh;
class WorldManager;
namespace engine {
class Canvas;
class Label;
}

// Runs around the land of a chapter. The chapter names the object that has it.
class ZoneSpline : public Component {
public:
    engine::Spline Line;
    void Describe(Fields& fields) override;
};

// Tells what opens a part of the land that is still under fog, and draws a line around it. It closes when the player drags
// the map.
class ZoneInfoPopup : public Component {
public:
    Ref<engine::Canvas> UICanvas;
    Ref<engine::Label> LockText;

    void Describe(Fields& fields) override;
    void OnUpdate() override;
    void OnDestroyed() override;
    void Init(const Ref<WorldManager>& manager, const TilePtr& tile);
    void Close();

    // To where the whole zone can be seen.
    void MoveCamera();

    void ClearEffects();

    // The last one that was made.
    static Ref<ZoneInfoPopup> instance();
    void OnCreated() override;

private:
    void OnMenuPushed(const std::string& menuName);
    Ref<WorldManager> _worldManager;
    TilePtr _tile;
    Ref<BoundaryMesh> _boundaryMesh;

    // Dragged since it opened, in shares of the screen.
    Vector2 _cameraMoveAmount;
};
