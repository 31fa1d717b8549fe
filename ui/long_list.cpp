/*
 * Keeps all rows as records, but makes objects only for those in sight or near it. ShowRows asks
 * InSight for a range of indexes, ends or hides what has left it, makes what has entered it, and
 * lets Place keep room for the rest. Callers know rows by number, since indexes shift when one is
 * removed. Rows are only added at the end and with rising numbers, so the records stay sorted for
 * the binary search.
 */
#include "ui/long_list.h"
#include "core/util/objects.h"
#include "engine/base/log.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "engine/ui/tweens.h"

static const Register<LongList> registered("LongList");

Ref<LongList> LongList::On(const Ref<engine::UIRect>& content) {
    if (!content) return nullptr;
    auto list = content->Object().Find<LongList>();
    return list ? list : content->Object().Add<LongList>();
}

// ---------------------------------------------------------------------- Its rows

static Ref<engine::Layout> LayoutOf(const SceneObject& list) {
    if (auto line = list.Find<engine::LineLayout>(); line && line->Enabled()) return line;
    auto grid = list.Find<engine::GridLayout>();
    return grid && grid->Enabled() ? grid : nullptr;
}

// In a grid the cell decides, whatever the template says. Elsewhere a LayoutSize that isn't
// negative goes before the rectangle. The spacing is included: 80 with a spacing of 10 counts as
// 90.
float LongList::HeightOf(const Template& kind) const {
    auto layout = LayoutOf(Object());
    if (auto* grid = dynamic_cast<engine::GridLayout*>(layout.Get())) return grid->CellSize.y + grid->Spacing.y;
    auto size = kind.Root().Find<engine::LayoutSize>();
    auto rect = kind.Root().Find<engine::UIRect>();
    float height = rect ? rect->SizeDelta().y : 0;
    if (size && size->Height >= 0) height = size->Height;
    auto* line = dynamic_cast<engine::LineLayout*>(layout.Get());
    return height + (line ? line->Spacing : 0);
}

int LongList::Add(std::shared_ptr<Template> kind, Fill fill) {
    if (!kind) return 0;
    float height = HeightOf(*kind);
    // Numbers begin at 1, which leaves 0 for "no row" and lets LengthAfter(0) cover all.
    _rows.push_back({++_lastNumber, height, std::move(kind), std::move(fill), nullptr});
    return _lastNumber;
}

const LongList::Row* LongList::Find(int number) const {
    auto row = std::ranges::lower_bound(_rows, number, {}, &Row::number);
    return row != _rows.end() && row->number == number ? &*row : nullptr;
}

void LongList::Remove(int number) {
    auto* row = Find(number);
    if (!row) return;
    // Copied first, as the pointer to the row is no longer valid after the erasing.
    auto object = row->object;
    _rows.erase(_rows.begin() + (row - _rows.data()));
    engine::Destroy(object);
}
// The count of numbers goes on, so an old number never names a new row.
void LongList::Clear() {
    _rows.clear();
    for (auto& each : CGUtil::GetChildren(&Object())) engine::Destroy(each);
}

float LongList::HeightOf(int number) const {
    auto* row = Find(number);
    return row ? row->height : 0;
}
void LongList::SetHeight(int number, float height) {
    if (auto* row = Find(number)) row->height = height;
}
// Rows side by side count once, by the first of their line. Seven rows of 100 in three columns
// give 300.
float LongList::LengthAfter(int number) const {
    float length = 0;
    std::size_t columns = Columns();
    for (std::size_t i = 0; i < _rows.size(); i += columns)
        if (_rows[i].number > number) length += _rows[i].height;
    return length;
}
Ref<SceneObject> LongList::RowOf(int number) const {
    auto* row = Find(number);
    return row ? row->object : nullptr;
}
void LongList::Hold(const SceneObject& object) {
    auto list = object.Parent() ? object.Parent()->Find<LongList>() : nullptr;
    if (!list) return;
    for (auto& row : list->_rows) row.isHeld |= row.object == &object;
}

// ---------------------------------------------------------------------- What is in sight

std::size_t LongList::Columns() const {
    auto grid = Object().Find<engine::GridLayout>();
    return grid && grid->Enabled() ? std::size_t(std::max(grid->Columns, 1)) : 1;
}

LongList::Range LongList::InSight() const {
    // Rows come a little before they are seen, so that texts have found their height by then.
    constexpr float early = 100;
    auto content = Object().Find<engine::UIRect>();
    auto view = content ? content->ParentRect() : nullptr;
    // Without a view to measure against, all rows count as being in sight.
    if (!view) return {0, _rows.size()};
    engine::Rect around = view->LocalRect(), rect = content->LocalRect();
    float scale = std::max(Object().LocalScale().y, 1e-3f);
    float top = Object().LocalPosition().y + (rect.y + rect.height) * scale;
    // How far below the upper end of the content the view begins and ends.
    float from = (top - around.y - around.height) / scale - early;
    // With a scale of 1, a view 500 high and a content scrolled up by 300, the range is 200 to
    // 900. Of rows of 90 each, those with the indexes 2 to 9 are in sight.
    float to = (top - around.y) / scale + early;
    auto layout = LayoutOf(Object());
    bool standsBelow = layout && layout->Align >= engine::LayoutAlign::LowerLeft;
    // Rows that are aligned to the lower end begin below the free room: 200 of rows in a content
    // of 500 begin at 300.
    float at = standsBelow ? rect.height - Length() : 0;
    std::size_t columns = Columns();
    Range shown{_rows.size(), _rows.size()};
    for (std::size_t i = 0; i < _rows.size() && at < to; i += columns) {
        at += _rows[i].height;
        if (at <= from) continue;
        shown.begin = std::min(shown.begin, i);
        shown.end = std::min(i + columns, _rows.size());
    }
    return shown;
}

void LongList::ShowRows() {
    // Filling a row may call this again, and the flag stops that. The check for activity comes
    // first, as leaving after the flag is set would block every later call.
    if (!Object().ActiveInTree() || std::exchange(_isShowing, true)) return;
    if (std::exchange(_wasEmpty, _rows.empty()) && !_rows.empty()) {
        auto group = Object().Find<engine::CanvasGroup>();
        if (!group) group = Object().Add<engine::CanvasGroup>();
        group->Alpha = 0;
        engine::Fade(group, 1, 0.15f);
    }
    Range shown = InSight();
    for (std::size_t i = 0; i < _rows.size(); i++) {
        auto& row = _rows[i];
        bool isInSight = i >= shown.begin && i < shown.end;
        if (row.isShown == isInSight) continue;
        row.isShown = isInSight;
        if (row.isHeld)
            CGUtil::SetActive(row.object, isInSight);
        else if (!isInSight)
            engine::Destroy(std::exchange(row.object, nullptr));
        // Stands last in the loop, since the list may grow meanwhile and the reference to the row
        // would then be invalid.
        if (isInSight && !row.object) Make(i);
    }
    Place(shown);
    _isShowing = false;
}

// A new row may change the list, also while it is made.
void LongList::Make(std::size_t index) {
    int number = _rows[index].number;
    // A copy, so that the function outlives its record if the row removes itself while it is
    // filled.
    auto fill = _rows[index].fill;
    auto made = engine::Instantiate(_rows[index].kind, &Object());
    // Looked up again by number, as the record may have moved. If it is gone, the new object goes
    // too.
    auto* row = Find(number);
    if (!made || !row) return engine::Destroy(made);
    row->object = made;
    // Counts the living rows before this one. Held rows that are hidden count as well, for they
    // are still children.
    int before = 0;
    for (auto& each : _rows) before += each.number < number && each.object;
    made->SetSiblingIndex(before);
    CGUtil::ResetTransformLocal(made);
    engine::Guard("filling a row", [&] { fill(*made, number); });
}

// The rows that aren't there leave their room free.
void LongList::Place(Range shown) {
    float above = 0, below = 0;
    std::size_t columns = Columns();
    for (std::size_t i = 0; i < _rows.size(); i += columns) {
        if (i < shown.begin) above += _rows[i].height;
        if (i >= shown.end) below += _rows[i].height;
    }
    if (auto layout = LayoutOf(Object())) {
        // The layout's own margins are read once, before the first change. Later they would
        // already contain the room added here. With 20 rows of 90, of which 2 to 9 are shown, that
        // is 180 above and 900 below.
        if (!std::exchange(_hasMargins, true)) {
            _top = layout->Top;
            _bottom = layout->Bottom;
        }
        layout->Top = _top + above;
        layout->Bottom = _bottom + below;
        return;
    }
    // Without a layout the rows are set one below the other from there on. The end is checked
    // against the size again, since making rows may have removed some.
    for (std::size_t i = shown.begin; i < std::min(shown.end, _rows.size()); i++) {
        auto& row = _rows[i].object;
        if (row && row->LocalPosition().y != -above) row->SetLocalPosition({0, -above, 0});
        above += _rows[i].height;
    }
}
