/*
 * Keeps one index into a list of options and shows its text on the button. Opening makes a copy of
 * the template for each option, lays the list out and places it on the side with room; a change of
 * any copy's toggle closes the list and sets the index. Closing destroys the copies, so they are
 * made afresh each time.
 */
#include "engine/ui/drop_down.h"
#include "engine/render/text/label.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/toggle.h"

namespace engine {

static const Register<DropDown> registered("DropDown");

void DropDown::Describe(Fields& fields) {
    Control::Describe(fields);
    ENGINE_FIELDS(Options, Caption, List, ItemTemplate, Change);
    fields("Index", _index);
    fields("Set", &DropDown::Set);
    fields("Close", &DropDown::Close);
}

// ---- The choice

int DropDown::Index() const { return std::clamp(_index, 0, std::max(0, int(Options.size()) - 1)); }

void DropDown::SetSilently(int index) {
    _index = index;
    // Index() clamps what was just stored: with three options 7 becomes 2 and -1 becomes 0.
    _index = Index();
    Show();
}
void DropDown::Set(int index) {
    int old = Index();
    SetSilently(index);
    // Compares clamped values, so setting 7 while the last of three options is chosen raises
    // nothing.
    if (_index == old) return;
    Raise(Change, _index);
    Changed.Invoke(_index);
}

void DropDown::SetOptions(std::vector<std::string> options) {
    int old = Index();
    // The open items carry the indices of the old options, so they have to go first.
    Close();
    Options = std::move(options);
    SetSilently(old);
    // Only the index counts: going from five options to three moves 4 to 2 and raises the change,
    // while 1 stays 1 silently, even if its text is new.
    if (_index == old) return;
    Raise(Change, _index);
    Changed.Invoke(_index);
}

void DropDown::Show() {
    if (Caption) Caption->SetText(Options.empty() ? "" : Options[std::size_t(Index())]);
}

// ---- The list

void DropDown::OnEnabled() {
    if (List) List->SetActive(false);
    if (ItemTemplate) ItemTemplate->SetActive(false);
    SetSilently(_index);
}
void DropDown::OnDisabled() {
    Close();
    Control::OnDisabled();
}

void DropDown::OnPointerClick(const PointerEvent&) {
    if (!Interactable()) return;
    if (_open)
        Close();
    else
        Open();
}

void DropDown::Open() {
    if (_open || !List || !ItemTemplate) return;
    _open = true;
    for (int i = 0; i < int(Options.size()); i++) {
        const std::string& option = Options[std::size_t(i)];
        auto item = Copy(ItemTemplate, ItemTemplate->Parent(), option);
        if (!item) continue;
        _items.push_back(item);
        if (auto label = item->FindBelow<Label>(Self::Include, Hidden::Include)) label->SetText(option);
        auto picture = i < int(Pictures.size()) ? item->Child("Picture") : nullptr;
        if (auto image = picture ? picture->Find<Image>() : nullptr) image->SetPicture(Pictures[std::size_t(i)]);
        if (auto toggle = item->Find<Toggle>()) {
            // Marked before the handler is registered, or marking the present choice would pick
            // it.
            toggle->SetSilently(i == Index());
            // The toggle's new value is ignored. Switching off the present choice picks it again,
            // which closes the list and raises nothing.
            toggle->Changed.Register(this, [this, i](bool) { Pick(i); });
        }
        item->SetActive(true);
    }
    List->SetActive(true);
    PlaceList();
}

void DropDown::PlaceList() {
    auto button = Object().Find<UIRect>(), list = List->Find<UIRect>();
    auto canvas = button ? button->GetCanvas() : nullptr;
    if (!list || !canvas) return;
    // The sizes read below must already include the new items.
    LayOutCanvases();
    Vector3 screen[4];
    canvas->Root()->Object().Find<UIRect>()->WorldCorners(screen);
    Rect rect = button->LocalRect();
    // The room between the button's lower edge and the bottom of the root canvas, in the button's
    // own units: with the edge at -20 and the bottom at -220 it is 200.
    float below = rect.y - Object().ToLocal(screen[0]).y;
    float above = Object().ToLocal(screen[2]).y - rect.y - rect.height;

    auto view = List->FindBelow<ScrollView>();
    // The length at which nothing would need scrolling. A list of 200 with a view of 180 and
    // content of 500 needs 520; with 200 below and 280 above it opens upwards and is cut to 280.
    float length = list->Size().y + (view && view->Content ? view->Content->Size().y - view->View()->Size().y : 0);
    bool isUp = length > below && above > below;
    // The list is turned over around the button's middle.
    if (isUp != (list->Pivot().y < 0.5f)) {
        // Anchors at 0, a pivot of 1 and a position of -4 become 1, 0 and 4. Doing it again
        // restores them, so the list can change sides at each opening.
        Vector2 low = list->AnchorMin();
        Vector2 high = list->AnchorMax();
        Vector2 pivot = list->Pivot();
        Vector2 position = list->Position();
        list->SetAnchors({low.x, 1 - high.y}, {high.x, 1 - low.y});
        list->SetPivot({pivot.x, 1 - pivot.y});
        list->SetPosition({position.x, -position.y});
    }
    if (!view) return;
    list->SetSize({list->Size().x, std::min(length, isUp ? above : below)});
    // The present choice is in view.
    view->SetPositionSilently({0, 1 - float(Index()) / float(std::max(int(Options.size()) - 1, 1))});
}

void DropDown::Close() {
    if (!std::exchange(_open, false)) return;
    for (auto& item : std::exchange(_items, {})) Destroy(item);
    if (List) List->SetActive(false);
}

void DropDown::Pick(int index) {
    // Closes first, so the handlers of the change find the list closed.
    Close();
    Set(index);
}
}
