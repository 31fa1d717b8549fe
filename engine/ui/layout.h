#pragma once
#include "engine/ui/ui_rect.h"

namespace engine {

ENGINE_ENUM(LayoutAlign, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft,
            LowerCenter, LowerRight)

// Places the children of its object in the layout phase, or at once on request. While it is switched off, children keep
// the places that code gives them. Hidden children take no room.
class Layout : public Component {
public:
    void Describe(Fields& fields) override;

    // The room that it leaves free along its edges.
    float Left = 0, Right = 0, Top = 0, Bottom = 0;

    LayoutAlign Align = LayoutAlign::UpperLeft;

    // Whether its own rectangle takes the size of what is in it.
    bool FitWidth = false, FitHeight = false;

    // Lays out its children now, with all layouts below it.
    void LayOut();

    void OnCreated() override;
    Layout();
    ~Layout() override;

protected:
    // Widths are worked out before heights, since texts wrap. Places are counted from the left and from the top.
    enum Axis { Across, Down };

    struct Item {
        UIRect* rect;

        // What it needs, and its share of the room that is left.
        float size, grow;

        // Whether it keeps its own size when it could be stretched.
        bool hasOwnSize;

        // A text, which makes do with less width.
        bool canWrap;

        float begin = 0;
    };
    bool Fits(Axis axis) const { return axis == Across ? FitWidth : FitHeight; }
    float AlignShare(Axis axis) const { return float(axis == Across ? int(Align) % 3 : int(Align) / 3) / 2; }
    virtual float Needed(Axis axis, const std::vector<Item>& items) const = 0;

    // Gives each item its begin and its size.
    virtual void Arrange(Axis axis, float room, std::vector<Item>& items) const = 0;

private:
    friend struct LayoutRun;
    struct TextSize;
    void Place(Axis axis);
    float Needed(Axis axis);
    void Collect(Axis axis);
    float Padding(Axis axis) const { return axis == Across ? Left + Right : Top + Bottom; }
    std::vector<Item> _items;
    std::vector<TextSize> _texts;
};

// Places its children in a row or a column.
class LineLayout : public Layout {
public:
    void Describe(Fields& fields) override;
    bool Vertical = false, Reversed = false;
    float Spacing = 0;

    // Whether children are stretched to fill the room.
    bool StretchWidth = false, StretchHeight = false;

protected:
    float Needed(Axis axis, const std::vector<Item>& items) const override;
    void Arrange(Axis axis, float room, std::vector<Item>& items) const override;
};

// Places its children in a grid that is filled row by row.
class GridLayout : public Layout {
public:
    void Describe(Fields& fields) override;
    Vector2 CellSize{100, 100}, Spacing;

    // 0 stands for as many as fit.
    int Columns = 0, Rows = 0;

protected:
    float Needed(Axis axis, const std::vector<Item>& items) const override;
    void Arrange(Axis axis, float room, std::vector<Item>& items) const override;

private:
    int ColumnsFor(int count) const;
};

// What a layout should know of one element. Without it a label counts with its preferred size, everything else with its
// rectangle.
class LayoutSize : public Component {
public:
    void Describe(Fields& fields) override;

    // -1 means the same as without this component.
    float Width = -1, Height = -1;

    // Its share of the room that is left.
    float Grow = 0;

    bool Ignored = false;
};
}
