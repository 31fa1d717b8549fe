#pragma once
#include "board/obstacles/layered_blocks.h"

class JsonWriter;

// Covers a piece, or one that is drawn from a loot pool, and hands it over when its last layer goes.
class BlockHiderModel : public LayeredBlockModel {
public:
    static constexpr const char *JSON_HIDDEN_POOL = "hid", *JSON_HIDDEN_BLOCK = "hblock";
    static constexpr int DEFAULT_BREAKS = 3;
    BoardEvent<BlockModel*, float> BlockUncoveredEvent;
    BlockPtr HiddenBlock;

    // Which of the board's loot pools its piece comes from. It is -1 without one.
    int BlockPoolId = -1;

    BlockHiderModel();
    bool CountAsOne() const override { return true; }
    std::string ToString() const override { return ShortName(); }
    bool Break(float delay, bool ignoreEffect) override;
    void FinalizeSpawn(const ColorRatio& colorRatios) override;
    void ToJson(JsonWriter& writer) const override;
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const BlockHiderModel& from) {
        LayeredBlockModel::TakeOver(from);
        BlockPoolId = from.BlockPoolId;
        HiddenBlock = from.HiddenBlock ? from.HiddenBlock->Copy() : nullptr;
    }

protected:
    // Its cell takes the hidden piece.
    void Uncover(float delay);
};

// A hider that the player swaps like a piece. It keeps its last break until the board sets off what has queued up.
class WildboxModel : public BlockHiderModel {
public:
    bool IsDelayingBreak = false;

    WildboxModel() { _pointValue = GameConst::SCORE_LAYER_OBJECT; }
    bool AdjacentlyBreakable() const override { return false; }
    std::string ShortName() const override;
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }

private:
    // The pieces around it count for more from a moment on.
    void RaiseCounts(int by, float delay);
};

// Fills a slice for each colour that matches beside it, and explodes when it is full.
class ColoredPieModel : public LayeredBlockModel {
public:
    static constexpr int MAX_SLICES = 6, MIN_SLICES = 3;
    std::vector<BlockColors> FilledColors;
    BoardEvent<> ExplodedEvent;

    ColoredPieModel() { _pointValue = 2000; }
    explicit ColoredPieModel(int breaks);
    bool CountAsOne() const override { return true; }
    std::string ShortName() const override { return "colored_pie"; }
    std::string ToString() const override { return ShortName(); }

    // Only colours fill it.
    bool Break(float, bool) override { return false; }
    bool BreakForColor(BlockColors color, Vector2Int source, float delay);

    // Its turn to go off has come.
    void ExplodeEvent();
    Vector2Int GetLasBreakSource() const { return _lastBreakSource; }
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const ColoredPieModel& from) {
        LayeredBlockModel::TakeOver(from);
        FilledColors = from.FilledColors;
    }

private:
    Vector2Int _lastBreakSource;
};
