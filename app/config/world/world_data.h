#pragma once
#include "core/records/config.h"
#include "engine/base/math.h"
#include <string>
#include <vector>

// What a tile is. The four lowest bits are its state.
struct TileFlags {
    enum : std::uint32_t {
        // No part of the world that is played.
        Inactive = 0,
        Active = 1,

        // No fog lies over it.
        Revealed = 2,
        StateMaskFlag = 15,

        // It costs nothing, so nobody can open it, and no animal walks there.
        Locked = 16,

        // A locked tile without a zone that stays under fog when its neighbours are revealed.
        Persistent = 32,
        Independent = 64
    };
};

// One of the hexagonal tiles that the world consists of.
struct WorldTile {
    // The highest values of `trans` and `upgradeState`.
    static constexpr int TransLevels = 255, UpgradeStateLevels = 255;

    // Its place in the list.
    int index = 0;

    std::string name;
    std::uint32_t flags = TileFlags::Inactive;

    // The place in the layout, whose x and z run against those of the world.
    engine::Vector3 place;

    // From corner to opposite corner.
    float size = 0;

    // The same in the layout and in the world, set once the tile is loaded.
    engine::Matrix4 matrix, lwMatrix;

    // An index into the list of zones. 0 is none.
    int zone = 0;

    // In leaves, when its zone isn't bought as a whole.
    int cost = 0;

    // Its fog lifts with that chapter. 0 is none.
    int chapter = 0;

    // What a locked tile waits for.
    std::string dependency;

    std::string descLocKey;

    // How far the fog has lifted, and how much of it is lit.
    std::uint8_t trans = 0, upgradeState = 0;

    std::string Story = "none", StoryGUID;

    bool IsActive() const { return State() != 0; }
    bool IsRevealed() const { return flags & TileFlags::Revealed; }
    bool IsLocked() const { return flags & TileFlags::Locked; }
    bool IsPersistent() const { return flags & TileFlags::Persistent; }
    bool IsIndependent() const { return flags & TileFlags::Independent; }
    std::uint32_t State() const { return flags & TileFlags::StateMaskFlag; }
    void SetState(std::uint32_t state) {
        flags = (flags & ~TileFlags::StateMaskFlag) | (state & TileFlags::StateMaskFlag);
    }

    // Its middle in the world.
    engine::Vector3 position() const { return lwMatrix.Point({}); }

    void Describe(engine::Fields& fields);
};

// Tiles that belong together. The first of the list stands for no zone.
struct WorldZone {
    std::string name;

    // Of the whole zone when it is grouped.
    int cost = 0;

    // Its tiles are bought and revealed together.
    bool grouped = false;

    engine::Color color;
    void Describe(engine::Fields& fields);
};

// The heights of the land, row by row.
struct HeightMap {
    // Units between two samples.
    static constexpr float GRID_SCALE = 4;

    std::vector<float> map;

    // Samples on each side.
    int gridSize = 0;

    engine::Vector2 scale;
    float offset = 0;
    void Describe(engine::Fields& fields);
};

// A view of the world that lies behind some levels. The rotation is in degrees.
struct LevelSnapshot {
    // What the names of these levels begin with.
    std::string Name;
    engine::Vector3 Position, Rotation;
    void Describe(engine::Fields& fields);
};

// The layout of a world. Lengths are in units, angles in degrees.
class WorldData : public engine::Record {
public:
    int Version = 101;

    // Along each side. Tiles that are made for a layout without any are active within it.
    float Size = 500;

    // How many rings of tiles are made around the middle when TileList is empty, and how wide each tile is.
    int RingCount = 0;
    float TileSize = 27;

    engine::Vector3 CameraStartPosition, CameraStartRotation;

    // How far the camera leans while it zooms.
    float ZoomTiltAmount = 30;

    float MinHeight = 0, MaxHeight = 0;
    std::vector<WorldTile> TileList;
    std::vector<WorldZone> ZoneList;
    HeightMap Heights;

    // The indices of tiles in the order in which players open them.
    std::vector<int> UnlockOrder;

    std::vector<LevelSnapshot> LevelBackgroundSnapshots;

    void Describe(engine::Fields& fields) override;
};
