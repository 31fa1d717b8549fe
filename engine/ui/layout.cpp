/*
 * Works out sizes and places for the children of layout objects. Once a frame LayOutCanvases
 * refreshes rectangles, fits canvases and gathers the active layouts in TheRun, while LayOut does
 * the same for one tree on request. The run sorts them by depth and places all widths, then all
 * heights. For each axis a layout collects its children as items, may size itself after them, lets
 * its subclass arrange them, and writes the result into their rectangles.
 */
#include "engine/ui/layout.h"
#include "engine/render/text/label.h"
#include "engine/scene/frame.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"

namespace engine {

static const Register<LineLayout> lineLayout("LineLayout");
static const Register<GridLayout> gridLayout("GridLayout");
static const Register<LayoutSize> layoutSize("LayoutSize");

void Layout::Describe(Fields& fields) { ENGINE_FIELDS(Left, Right, Top, Bottom, Align, FitWidth, FitHeight); }
void LineLayout::Describe(Fields& fields) {
    Layout::Describe(fields);
    ENGINE_FIELDS(Vertical, Reversed, Spacing, StretchWidth, StretchHeight);
}
void GridLayout::Describe(Fields& fields) {
    Layout::Describe(fields);
    ENGINE_FIELDS(CellSize, Spacing, Columns, Rows);
}
void LayoutSize::Describe(Fields& fields) { ENGINE_FIELDS(Width, Height, Grow, Ignored); }

// Across is 0 and picks x, Down is 1 and picks y.
static float& Along(int axis, Vector2& vector) { return axis ? vector.y : vector.x; }
static float Along(int axis, const Vector2& vector) { return axis ? vector.y : vector.x; }

// ---- What the children need

// Measuring a text takes a thousand times as long as seeing that it is still the same.
struct Layout::TextSize {
    std::string text;
    TextStyle style;
    float width = -1;
    Vector2 size;

    // The width isn't passed on to the label; it serves to notice that the rectangle has changed
    // since the last measuring. The -1 at the start makes the first call measure.
    Vector2 Of(const Label& label, float atWidth) {
        if (text != label.Text() || width != atWidth || style != label.Style()) {
            text = label.Text();
            style = label.Style();
            width = atWidth;
            size = label.PreferredSize();
        }
        return size;
    }
};
Layout::Layout() = default;
Layout::~Layout() = default;
void Layout::OnCreated() { NeedRect(Object()); }

// Fills the items afresh for one axis. A size from LayoutSize wins, then the need of an inner
// layout that fits its content, then the preferred size of a label, then the rectangle as it is.
void Layout::Collect(Axis axis) {
    _items.clear();
    // Texts are remembered by their turn among the measured labels. If children change places,
    // entries no longer match and are measured again, so the answer stays right.
    std::size_t texts = 0;
    for (int i = 0, count = Object().ChildCount(); i < count; i++) {
        SceneObject& child = *Object().Child(i);
        auto rect = child.Find<UIRect>();
        auto given = child.Find<LayoutSize>();
        if (!rect || !child.Active() || (given && given->Ignored)) continue;
        // A size below 0 means not known yet.
        Item item{rect.Get(), -1, 0, true, false};
        if (given) {
            item.size = axis == Across ? given->Width : given->Height;
            item.grow = given->Grow;
        }
        if (item.size < 0) {
            auto inner = child.Find<Layout>();
            if (inner && inner->Enabled() && inner->Fits(axis)) {
                // Goes down the tree before the inner layout has been placed. It fills that
                // layout's own items, so the ones gathered here are untouched.
                item.size = inner->Needed(axis);
            } else if (auto label = child.Find<Label>()) {
                if (texts == _texts.size()) _texts.emplace_back();
                TextSize& known = _texts[texts];
                texts++;
                // In the pass for heights, this width is the one that the pass for widths has set.
                item.size = Along(axis, known.Of(*label, rect->Size().x));
                item.canWrap = axis == Across && label->Style().wrap;
            } else {
                item.size = Along(axis, rect->Size());
                // This size may be what an earlier frame stretched it to, so Arrange may start it
                // from 0.
                item.hasOwnSize = false;
            }
        }
        _items.push_back(item);
    }
}

float Layout::Needed(Axis axis) {
    Collect(axis);
    return Needed(axis, _items) + Padding(axis);
}

void Layout::Place(Axis axis) {
    auto rect = Object().Find<UIRect>();
    if (!rect) return;
    Collect(axis);
    auto parent = Object().Parent();
    // An outer layout has set the size of this one already.
    auto above = parent ? parent->Find<Layout>() : nullptr;
    auto given = Object().Find<LayoutSize>();
    // Sizes itself unless an enabled layout directly above has done so. One that is Ignored by the
    // layout above must do it alone.
    if (Fits(axis) && !(above && above->Enabled() && !(given && given->Ignored))) {
        Vector2 size = rect->Size();
        Along(axis, size) = Needed(axis, _items) + Padding(axis);
        rect->SetSize(size);
    }
    Arrange(axis, Along(axis, rect->Size()) - Padding(axis), _items);
    for (Item& item : _items) {
        Vector2 corner{0, 1};
        // Read before the anchors change, so that the other axis keeps its size.
        Vector2 size = item.rect->Size();
        Vector2 pivot = item.rect->Pivot();
        Vector2 position = item.rect->Position();
        if (item.rect->AnchorMin() != corner || item.rect->AnchorMax() != corner) item.rect->SetAnchors(corner, corner);
        Along(axis, size) = item.size;
        // Positions are those of the pivot, from the upper left corner with y upwards. With a
        // margin of 10, a begin of 20, a size of 40 and a pivot of 0.5, x becomes 50 and y becomes
        // -50.
        if (axis == Across)
            position.x = Left + item.begin + pivot.x * item.size;
        else
            position.y = -Top - item.begin - (1 - pivot.y) * item.size;
        item.rect->SetSizeDelta(size);
        item.rect->SetPosition(position);
    }
}

// ---- Rows and columns

float LineLayout::Needed(Axis axis, const std::vector<Item>& items) const {
    // Along the line sizes and gaps add up, across it the largest counts: 30 and 50 with a spacing
    // of 10 need 90 or 50. Vertical turns into the axis of the line, as true is Down.
    float sum = 0, largest = 0;
    for (const Item& item : items) {
        sum += item.size;
        largest = std::max(largest, item.size);
    }
    return axis == Axis(Vertical) ? sum + Spacing * float(std::max(int(items.size()) - 1, 0)) : largest;
}

void LineLayout::Arrange(Axis axis, float room, std::vector<Item>& items) const {
    bool isStretched = axis == Across ? StretchWidth : StretchHeight;
    if (axis != Axis(Vertical)) {
        for (Item& item : items) {
            // A text that can wrap gives in to the room; anything else that isn't stretched may
            // stick out.
            if (isStretched || (item.canWrap && item.size > room)) item.size = room;
            item.begin = (room - item.size) * AlignShare(axis);
        }
        return;
    }
    float shares = 0;
    for (Item& item : items) shares += std::max(item.grow, 0.f);
    // Nobody asks to grow, so all get an equal part.
    bool isEven = isStretched && shares == 0;
    if (isEven) shares = float(items.size());
    // Otherwise a stretched child would count its last size as its need and never shrink again. If
    // the layout fits its content, its own size came from these sizes, so they stay.
    for (Item& item : items)
        if ((isEven || item.grow > 0) && !item.hasOwnSize && !Fits(axis)) item.size = 0;
    float spare = room - Needed(axis, items);
    // Room 300, spacing 10, sizes 50 and 0 with a Grow of 1 and 2: 240 are spare, so the sizes
    // become 130 and 160.
    if (shares > 0 && spare > 0) {
        for (Item& item : items) item.size += spare / shares * (isEven ? 1 : std::max(item.grow, 0.f));
        spare = 0;
    }
    float texts = 0;
    for (const Item& item : items) texts += item.canWrap ? item.size : 0;
    // Texts give up what is missing, in proportion to their widths: a text of 80 and a picture of
    // 40 in a room of 100 leave the text 60. Below 0 they don't go, and the rest sticks out.
    if (texts > 0 && spare < 0) {
        float left = std::max(texts + spare, 0.f);
        for (Item& item : items)
            if (item.canWrap) item.size *= left / texts;
        spare += texts - left;
    }
    // What nobody took goes before the line by its alignment: nothing, half or all of it.
    float at = spare * AlignShare(axis);
    for (std::size_t i = 0; i < items.size(); i++) {
        Item& item = items[Reversed ? items.size() - 1 - i : i];
        item.begin = at;
        at += item.size + Spacing;
    }
}

// ---- Grids

int GridLayout::ColumnsFor(int count) const {
    // Never answers less than 1, since callers divide by it. 7 items in 3 rows need 3 columns.
    // With FitWidth the width follows from the columns and can't decide them, so all go into one
    // row.
    if (Columns > 0) return Columns;
    if (Rows > 0) return std::max((count + Rows - 1) / Rows, 1);
    if (FitWidth) return std::max(count, 1);
    float room = Object().Find<UIRect>()->Size().x - Left - Right;
    // The last cell needs no gap, so one is added to the room: 320 with cells of 100 and gaps of
    // 10 gives 330 / 110, which is 3. The 0.01 keeps rounding errors from losing a column.
    return std::max(RoundDown((room + Spacing.x + 0.01f) / std::max(CellSize.x + Spacing.x, 1.f)), 1);
}

float GridLayout::Needed(Axis axis, const std::vector<Item>& items) const {
    int count = int(items.size());
    int columns = ColumnsFor(count);
    // 2 items in 3 columns are 2 wide; 7 items are 3 high.
    int lines = axis == Across ? std::min(columns, count) : (count + columns - 1) / columns;
    return float(lines) * Along(axis, CellSize) + float(std::max(lines - 1, 0)) * Along(axis, Spacing);
}

void GridLayout::Arrange(Axis axis, float room, std::vector<Item>& items) const {
    int columns = ColumnsFor(int(items.size()));
    // Aligns the grid as a whole, so an unfinished last row begins at the left like the others.
    // Cells replace whatever size the items had.
    float first = (room - Needed(axis, items)) * AlignShare(axis);
    for (int i = 0; i < int(items.size()); i++) {
        Item& item = items[std::size_t(i)];
        item.size = Along(axis, CellSize);
        item.begin =
            first + float(axis == Across ? i % columns : i / columns) * (Along(axis, CellSize) + Along(axis, Spacing));
    }
}

// ---- The layout phase

// All layouts, or those of a tree, outer ones first.
struct LayoutRun {
    struct Entry {
        int depth;
        Layout* layout;
    };
    std::vector<Entry> entries;

    void Add(Layout& layout) {
        int depth = 0;
        // Parents have a smaller depth, so a layout finds its own size already set from above. The
        // id keeps the order among equals fixed.
        for (auto above = layout.Object().Parent(); above; above = above->Parent()) depth++;
        entries.push_back({depth, &layout});
    }
    void Place() {
        std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) {
            return a.depth != b.depth ? a.depth < b.depth : a.layout->Object().Id() < b.layout->Object().Id();
        });
        for (auto axis : {Layout::Across, Layout::Down})
            for (auto& entry : entries) Guard("laying out", [&] { entry.layout->Place(axis); });
        entries.clear();
    }
};
static constinit Global<LayoutRun> TheRun;

void Layout::LayOut() {
    // Hidden objects are laid out too, so a tree can be made ready before it shows. Layouts above
    // this one aren't run.
    for (auto& layout : Object().FindAllBelow<Layout>(Self::Include, Hidden::Include))
        if (layout->Enabled()) TheRun->Add(*layout);
    TheRun->Place();
}

void LayOutCanvases() {
    // Layouts read the sizes of rectangles, so these and the canvases come first.
    ForAll<UIRect>([](UIRect& rect) { rect.Refresh(); });
    ForAll<Canvas>([](Canvas& canvas) { canvas.Fit(); });
    ForAll<Layout>([](Layout& layout) {
        if (layout.ActiveAndEnabled()) TheRun->Add(layout);
    });
    TheRun->Place();
}
static const FrameStep layout(Phase::Layout, 100, LayOutCanvases);
}
