#include "engine/ui/drop_down.h"
#include "engine/input/input.h"
#include "engine/render/label.h"
#include "engine/scene/template.h"
#include "engine/ui/toggle.h"

namespace engine {

static const Register<DropDown> registered("DropDown");

void DropDown::Describe(Fields& fields) {
    Control::Describe(fields);
    fields("Options", Options);
    fields("Index", _index);
    fields("Caption", Caption);
    fields("List", List);
    fields("ItemTemplate", ItemTemplate);
    fields("Change", Change);
    fields("Set", &DropDown::Set);
}

// ---- The choice

int DropDown::Index() const { return std::clamp(_index, 0, std::max(0, int(Options.size()) - 1)); }

void DropDown::SetSilently(int index) {
    _index = index;
    _index = Index();
    Show();
}
void DropDown::Set(int index) {
    int old = Index();
    SetSilently(index);
    if (_index == old) return;
    Raise(Change, _index);
    Changed.Invoke(_index);
}

void DropDown::SetOptions(std::vector<std::string> options) {
    int old = Index();
    Close();
    Options = std::move(options);
    SetSilently(old);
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
    _open ? Close() : Open();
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
        if (auto toggle = item->Find<Toggle>()) {
            toggle->SetSilently(i == Index());
            toggle->Changed.Register(this, [this, i](bool) { Pick(i); });
        }
        item->SetActive(true);
    }
    List->SetActive(true);
}

void DropDown::Close() {
    if (!std::exchange(_open, false)) return;
    for (auto& item : std::exchange(_items, {})) Destroy(item);
    if (List) List->SetActive(false);
}

void DropDown::Pick(int index) {
    Close();
    Set(index);
}

// A press beside it closes the list.
void DropDown::OnUpdate() {
    if (!_open || !Input->WasPressed(Key::Mouse0)) return;
    auto elements = Pointer->ElementsAt(Input->MousePosition());
    if (elements.empty() || !(elements[0] == Object() || elements[0]->IsBelow(Object()))) Close();
}
}
