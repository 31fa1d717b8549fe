#pragma once
#include "board/model/mechanic.h"

// Lies under ice on a rectangle of cells, of which its own is the lower left. It comes free once no ice is left on
// them.
class PopsicleModel : public BlockModel {
public:
    static constexpr const char *JSON_WIDTH = "pWidth", *JSON_HEIGHT = "pHeight", *JSON_POP_ID = "pId";
    int Width = 1, Height = 1, PopsicleId = 0;
    BoardEvent<> CollectEvent;

    PopsicleModel();
    bool Collected() const { return _collected; }
    void Collect();

    // It is only ever collected.
    bool Break(float, bool) override { return true; }
    std::string ToString() const override { return "popsicle"; }
    void ToJson(JsonWriter& writer) const override;
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const PopsicleModel& from) {
        BlockModel::TakeOver(from);
        Width = from.Width;
        Height = from.Height;
        PopsicleId = from.PopsicleId;
        _collected = from._collected;
    }

private:
    bool _collected = false;
};

// The popsicles of a board, also collected ones.
class Popsicles : public MechanicOf<PopsicleModel, TileModel::POPSICLE_LAYER> {
public:
    using MechanicOf::MechanicOf;
    void SetUp() override;
    void TakeUp(TileModel& tile) override;

    // The level was read or changed.
    void PopulatePopsicles();

    // The ice on a cell is gone: collects what has come free there.
    void CheckPopsiclesRevealed(int x, int y);

    // It may have been the last ice.
    void Remove(const BlockModel& gone) override;

    bool HasPopsicles() const { return !OnBoard.empty(); }
    int NumPopsicles() const { return int(OnBoard.size()); }
    bool IsPopsicleHere(int x, int y) const;
    PopsicleModel* GetPopsicleIntersectingTile(int x, int y) const;
    bool ArePopsiclesCovered() const;
    int GetHighestPopsicleId() const;

private:
    // None where a cell isn't there.
    TileModel::Tiles PopsicleTiles(const PopsicleModel& popsicle) const;
};
