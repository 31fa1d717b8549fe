#pragma once
#include "engine/ui/ui_rect.h"

namespace engine {

ENGINE_ENUM(LayoutAlign, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter, LowerRight)

// Places the children of its object in the layout phase, or at once on request. While it is switched off, children keep the places that code gives them.
class Layout : public Component {
public:
    void Describe(Fields& fields) override;
    float Left = 0, Right = 0, Top = 0, Bottom = 0; // padding
    LayoutAlign Align = LayoutAlign::UpperLeft;
    bool FitWidth = false, FitHeight = false; // its own rectangle takes the size of what is in it
    virtual void LayOut() = 0;
};

class LineLayout : public Layout { // a row or a column
public:
    void Describe(Fields& fields) override;
    bool Vertical = false, Reversed = false;
    float Spacing = 0;
    bool StretchWidth = false, StretchHeight = false; // children fill the room
    void LayOut() override;
};

class GridLayout : public Layout {
public:
    void Describe(Fields& fields) override;
    Vector2 CellSize{100, 100}, Spacing;
    int Columns = 0, Rows = 0; // 0: as many as fit
    void LayOut() override;
};

// What a layout should know of one element. Without it a label counts with its preferred size, everything else with its rectangle.
class LayoutSize : public Component {
public:
    void Describe(Fields& fields) override;
    float Width = -1, Height = -1; // -1: as without
    float Grow = 0;                // share of the room that is left
    bool Ignored = false;
};
}
