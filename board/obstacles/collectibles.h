#pragma once
#include "board/model/mechanic.h"

// What the player collects without matching it: eggs, flowers and pets.

// An egg or a flower on a cell.
class GoldModel : public engine::Owner {
public:
    BoardEvent<float> CollectGoldEvent;

    // Whether it lies under an obstacle.
    bool Hidden = false;
    bool Collected = false;

    GoldModel() = default;
    explicit GoldModel(bool hidden) : Hidden(hidden) {}
    void Collect(float delay) {
        Collected = true;
        CollectGoldEvent.Invoke(delay);
    }
    std::string ToString() const { return Hidden ? "gold_hidden" : "gold_showing"; }
    void ToJson(JsonWriter& writer) const;
    static std::shared_ptr<GoldModel> FromJsonData(const engine::Json& json);
};

// A pet that wants down: it is collected at the end of its column.
class DropModel : public BlockModel {
public:
    // The name of its prototype.
    std::string dropVariant;

    DropModel();
    std::string ToString() const override { return dropVariant; }
    bool Break(float delay, bool ignoreEffect) override;

    // Breaks only where it can be collected.
    void TryBreak();
    BlockPtr Copy() const override { return CopyOf(*this); }
    void Describe(engine::Fields& fields);
    void TakeOver(const DropModel& from) {
        BlockModel::TakeOver(from);
        dropVariant = from.dropVariant;
    }
};

// Collects them from a board.
class Collectibles : public Mechanic {
public:
    using Mechanic::Mechanic;

    // The pets that have come down. Answers whether there were any.
    bool ClearDroppedPets();

    // Whether a pet ever came onto the board. Most boards never see one.
    bool ExpectsPets = false;

    // Whether the column ends there, so that a pet gets no further.
    bool CanCollectPet(int x, int y) const;
    std::vector<TileModel*> GetActiveBottomTiles() const;

    void CollectEgg(TileModel& tile, float delay);
    void CollectFlower(TileModel& tile, float delay);

private:
    void CollectFlowerCallback(TileModel& tile);
};
