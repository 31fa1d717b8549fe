/*
 * Gives blocks a hit count, Breaks, and builds the simple obstacles on it. Most of these classes
 * only choose their name, their score and their answers to a few virtual questions, and leave the
 * counting to LayeredBlockModel::Break. ToString joins the short name and the count into the form
 * that FromStringName takes apart again, so the two have to change together. Grass stands apart:
 * it derives from BlockModel directly and has no layers.
 */
#pragma once
#include "board/model/block_model.h"

// Obstacles that take several hits: each removes a layer. And the simple obstacles that do no more than that.

class LayeredBlockModel : public BlockModel {
public:
    static constexpr const char* JSON_BREAKS = "hit";

    // How many hits are left.
    int Breaks = 0;

    // A large one has lost a layer to this match already.
    bool LayerRemoved = false;

    // Breaks stays 0 here, and a block at 0 ignores hits, so it has to be set before the block can
    // lose a layer.
    LayeredBlockModel() { _pointValue = GameConst::SCORE_LAYER_OBJECT; }
    bool IsLayered() const override { return true; }
    // Where this is false, Break tells the board about each layer lost before the last; where it
    // is true, those layers go unreported to the board.
    bool CountAsOne() const override { return false; }
    bool AdjacentlyBreakable() const override { return true; }

    // For example "rocks".
    virtual std::string ShortName() const;
    // A rock with three hits left gives "rocks_3". Only one digit is read back, so the form holds
    // for counts up to 9.
    std::string ToString() const override { return ShortName() + "_" + std::to_string(Breaks); }
    bool Break(float delay, bool ignoreEffect) override;
    void ToJson(JsonWriter& writer) const override;
    // CopyOf sees the static type of *this, so each derived class needs this override again, or it
    // would be passed on as its base.
    BlockPtr Copy() const override { return CopyOf(*this); }
    void Describe(engine::Fields& fields);

    // "metal_rock_3" is a metal rock with three hits.
    static bool IsLayeredBlock(std::string_view name);

    // Answers none where the name or its prototype isn't layered.
    static std::shared_ptr<LayeredBlockModel> FromStringName(std::string_view name);
    // "box_2" gives "box"; a name that isn't layered comes back unchanged.
    static std::string TypeFromStringName(std::string_view name);
    // "box_2" gives 2; a name that isn't layered gives 1.
    static int BreaksFromStringName(std::string_view name);

    // Not virtual: the static type decides which version runs. A class that adds state needs its
    // own, which calls that of its base first.
    void TakeOver(const LayeredBlockModel& from) {
        BlockModel::TakeOver(from);
        Breaks = from.Breaks;
        LayerRemoved = from.LayerRemoved;
    }
};

class IceModel : public LayeredBlockModel {
public:
    bool AdjacentlyBreakable() const override { return false; }
    std::string ShortName() const override { return "ice"; }

    // Popsicles under it may come to light.
    bool Break(float delay, bool ignoreEffect) override;
    // Needed although ice adds no fields: the inherited version would pass it on as a plain
    // layered block.
    BlockPtr Copy() const override { return CopyOf(*this); }
};

class WaffleModel : public LayeredBlockModel {
public:
    WaffleModel() { _pointValue = GameConst::POINTVAL_PANDA_GOAL; }
    bool IsStationary() const override { return true; }
    // Only its last layer gets as far as BlockModel::Break; the earlier ones raise just its own
    // BreakEvent.
    bool CountAsOne() const override { return true; }
    bool AdjacentlyBreakable() const override { return false; }
    std::string ShortName() const override { return "waffle"; }
    BlockPtr Copy() const override { return CopyOf(*this); }
};

class BoxModel : public LayeredBlockModel {
public:
    BoxModel() { _pointValue = GameConst::SCORE_SIMPLE_OBSTACLE; }
    bool IsStationary() const override { return true; }
    bool CountAsOne() const override { return true; }
    std::string ShortName() const override { return "box"; }
    BlockPtr Copy() const override { return CopyOf(*this); }
};

class RockModel : public LayeredBlockModel {
public:
    RockModel() { _pointValue = GameConst::SCORE_SIMPLE_OBSTACLE; }
    bool IsStationary() const override { return true; }
    bool CountAsOne() const override { return true; }
    std::string ShortName() const override { return "rocks"; }

    // Sets free the flower that it covers.
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// Unlike RockModel it keeps CountAsOne at false, so the board hears of each layer.
class MetalRockModel : public LayeredBlockModel {
public:
    MetalRockModel();
    bool IsStationary() const override { return true; }
    bool IsPenetrable() const override { return false; }
    std::string ShortName() const override { return "metal_rock"; }
    BlockPtr Copy() const override { return CopyOf(*this); }
};

class StatueModel : public LayeredBlockModel {
public:
    StatueModel() { _pointValue = GameConst::SCORE_SIMPLE_OBSTACLE; }
    bool IsStationary() const override { return true; }
    bool CountAsOne() const override { return true; }
    bool AdjacentlyBreakable() const override { return false; }
    std::string ShortName() const override { return "statue"; }

    // Only special pieces move it.
    void BreakFromSource(float delay, const BlockModel* hitSource);
    BlockPtr Copy() const override { return CopyOf(*this); }
};

class StationaryColorBlockModel : public LayeredBlockModel {
public:
    StationaryColorBlockModel();
    bool IsStationary() const override { return true; }
    // The name depends on the current colour, so it changes when the block is recoloured.
    std::string ShortName() const override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

class MagicHatModel : public LayeredBlockModel {
public:
    MagicHatModel();
    bool IsStationary() const override { return true; }
    std::string ShortName() const override { return "magic_hat"; }
    // Leaves out the count, which hits on a hat don't change.
    std::string ToString() const override { return ShortName(); }

    // It gives something at each hit, and stays.
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

class FlanModel : public LayeredBlockModel {
public:
    FlanModel();
    bool CountAsOne() const override { return true; }
    std::string ShortName() const override { return "flan"; }
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// Inherits from flan that it can't be matched and that it counts as one; the constructor replaces
// the type that flan has set.
class MobileMetalRockModel : public FlanModel {
public:
    MobileMetalRockModel();
    bool IsPenetrable() const override { return false; }
    std::string ShortName() const override { return "mobile_metal_rock"; }
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const MobileMetalRockModel& from) {
        FlanModel::TakeOver(from);
        // A source at 0 would yield a copy that ignores hits: 0 becomes 1, while 3 stays 3.
        if (!Breaks) Breaks = 1;
    }
};

// With no hit count it has no use for the layered names, so ToString is the bare word.
class GrassModel : public BlockModel {
public:
    GrassModel();
    std::string ToString() const override { return "grass"; }
    BlockPtr Copy() const override { return CopyOf(*this); }
};
