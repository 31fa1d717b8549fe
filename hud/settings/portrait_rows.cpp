/*
 * Lays children out in rows by turns of Columns and one fewer, each centred in the room. RowOf
 * turns an item's index into its row, Needed uses it for the height and Arrange for the position
 * along both axes.
 */
#include "core/engine.h"
#include "engine/ui/layout.h"

// Places its children in rows that stand in the gaps of each other: every other one has one less.
class PortraitRows : public engine::Layout {
public:
    void Describe(Fields& fields) override {
        Layout::Describe(fields);
        ENGINE_FIELDS(CellSize, Spacing, Columns);
    }
    Vector2 CellSize{100, 100}, Spacing;

    // In the longer rows.
    int Columns = 5;

protected:
    float Needed(Axis axis, const std::vector<Item>& items) const override {
        return LengthOf(axis, axis == Across ? Columns : RowOf(int(items.size()) - 1).number + 1);
    }
    void Arrange(Axis axis, float room, std::vector<Item>& items) const override {
        for (int i = 0, count = int(items.size()); i < count; i++) {
            Row row = RowOf(i);
            Item& item = items[std::size_t(i)];
            item.size = Cell(axis);
            int before = axis == Across ? i - row.first : row.number;
            // LengthOf leaves out the gap behind its last cell, so an item with others before it
            // adds that gap here.
            item.begin = LengthOf(axis, before) + (before > 0 ? Gap(axis) : 0);
            if (axis == Across) item.begin += (room - LengthOf(axis, std::min(row.length, count - row.first))) / 2;
        }
    }

private:
    struct Row {
        int number, first, length;
    };
    // Walks down the rows until one holds the item. With Columns = 5 the rows begin at 0, 5 and 9,
    // so item 9 opens row 2. At least 2 columns keep the shorter rows from being empty, or the
    // loop wouldn't end. Index -1, from an empty list, gives row 0.
    Row RowOf(int item) const {
        Row row{0, 0, std::max(Columns, 2)};
        while (item >= row.first + row.length) {
            row.first += row.length;
            row.number++;
            row.length = std::max(Columns, 2) - row.number % 2;
        }
        return row;
    }
    float Cell(Axis axis) const { return axis == Across ? CellSize.x : CellSize.y; }
    float Gap(Axis axis) const { return axis == Across ? Spacing.x : Spacing.y; }
    float LengthOf(Axis axis, int cells) const {
        return float(cells) * Cell(axis) + float(std::max(cells - 1, 0)) * Gap(axis);
    }
};

static const Register<PortraitRows> registered("PortraitRows");
