#pragma once
#include "core/engine.h"
#include "world/tiles/world_data_util.h"
#include "world/world_base.h"
#include <functional>

namespace engine {
class Camera;
class Material;
class Mesh;
class Spline;
}
class BoundaryMesh;
class FogMaskBlur;
class TileAnim;

// The fog over the world, and the heights of its land. Tiles that are clear or lit are drawn onto a mask, which the
// world's shaders read. Those that look alike are one mesh, a bucket. What changes in a frame is drawn once, at its end.
class WorldRender : public WorldBase {
public:
    struct FogMesh {
        std::shared_ptr<engine::Mesh> mesh;
        std::uint32_t bucketKey = 0;
    };

    void Init(WorldManager& manager) override;
    void Shutdown();

    // Brings the fog up to date: all of it, or with a hint one bucket. A fast one leaves the lights as they are.
    void UpdateMeshes(std::uint32_t bucketKeyHint, bool fast, bool anim);

    // Changes the fog over a tile.
    void ChangeTile(const WorldTile& tile, const std::function<void()>& change);

    // Lights up the tiles of the present chapter, and those that can be opened more.
    void UpdateUpgradeStates(bool animate);

    // The fog over the tiles lifts. With 0 seconds it is gone at once.
    void FadeOutTiles(const WorldTiles& chapterTiles, float fadeDuration);

    // Tiles with the same key share a bucket.
    static std::uint32_t GetTileBucket(const WorldTile& tile);

    // How clear it is in red, how lit in green and blue.
    static Color GetColorForFogTile(const WorldTile& tile);

    const std::vector<FogMesh>& FogMeshes() const { return _fogMeshes; }
    void DrawFogMesh(engine::Camera& camera) const;

    // For the end of the frame.
    void RebuildChanged();

    // A line around the zone of a tile, or along the spline.
    Ref<BoundaryMesh> CreateZoneSelection(int tileIndex, const engine::Spline* spline);

    // Lifts the fog of the tiles around what was opened last, and answers how long that takes.
    float ClearBoundary();
    void ClearFogEffects();
    void ClearEffects();
    Ref<TileAnim> BoundaryAnim;

    // Whether the fog ends some way before the place.
    bool IsClear(Vector3 place, float distance = 1) const;

    float GetMapHeight(Vector3 place) const;

private:
    bool IsLit(Vector3 place) const;
    Ref<TileAnim> Animate(const char* name, WorldTiles tiles, WorldTiles selectionTiles);
    void Rebuild(std::uint32_t bucketKey);
    float HeightSample(int x, int y) const;

    std::vector<FogMesh> _fogMeshes;

    // Buckets that have changed in this frame, and whether all of them have.
    std::vector<std::uint32_t> _changed;
    bool _allChanged = false;

    std::vector<Ref<TileAnim>> _anims;
    Ref<FogMaskBlur> _maskCam;
    std::shared_ptr<const engine::Material> _fogMaskMat;
    HeightMap _heights;
};
