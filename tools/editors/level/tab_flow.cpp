/*
 * Leads the keyboard focus through the editor and tints the chosen tab of a bar. Controls below
 * one parent link themselves into a ring when they start. A control that is selected reports to
 * the current UIFlowController, which remembers the last one by its type. Shortcuts then follow
 * Next or Prev from there: elements get the focus, while headers have their button pressed. Tab
 * bars work apart from this, except that a default tab reports its selection once at the start.
 */
#include "tools/editors/level/tab_flow.h"
#include "engine/ui/controls.h"
#include "tools/editors/level/user_input.h"

static const Register<TabableInputComponent> tabable("TabableInputComponent");
static const Register<UIFlowController> flow("UIFlowController");
static const Register<LevelEditorTabHighlight> highlight("LevelEditorTabHighlight");
static const Register<LevelEditorHighlightParent> highlights("LevelEditorHighlightParent");
static constinit Global<Ref<UIFlowController>> current;

// ---------------------------------------------------------------------- A control in its ring

void TabableInputComponent::Describe(Fields& fields) {
    ENGINE_FIELDS(Type, PanelObj, Prev, Next);
    fields("SetFocus", &TabableInputComponent::SetFocus);
    fields("Trigger", &TabableInputComponent::Trigger);
    fields("OnSelect", &TabableInputComponent::OnSelect);
}

// The order of the kinds is their rank: once one is found, the later ones are not looked up.
template <class... Kinds> static Ref<engine::Control> FirstControl(const SceneObject& object) {
    Ref<engine::Control> found;
    ((found = found ? found : Ref<engine::Control>(object.Find<Kinds>())), ...);
    return found;
}

void TabableInputComponent::OnStart() {
    SelectableUI = FirstControl<engine::TextField, engine::Button, engine::DropDown, engine::Toggle>(Object());
    if (!SelectableUI)
        Log::Error(this,
                   "TabableInputField attached to an object without InputField! Please add InputField component!");
    if (auto* field = dynamic_cast<engine::TextField*>(SelectableUI.Get()))
        field->Selected.Register(this, [this](const std::string&) { OnSelect(); });
    if (auto* button = dynamic_cast<engine::Button*>(SelectableUI.Get()))
        button->Clicked.Register(this, &TabableInputComponent::OnSelect);
    auto parent = Object().Parent();
    // A Next that was set beforehand stays, and then no Prev is set from here either.
    if (Next || !parent) return;
    Ref<TabableInputComponent> first;
    bool isPassed = false;
    for (auto& sibling : parent->Children()) {
        auto other = sibling->Find<TabableInputComponent>();
        if (!other) continue;
        if (!first) first = other;
        if (isPassed) {
            Next = other;
            break;
        }
        // Of the siblings A, B and C, A passes itself and takes B.
        isPassed = other == this;
    }
    // The last one finds nobody behind it and closes the ring with the first. A control without
    // such siblings becomes its own neighbor.
    if (!Next) Next = first;
    Next->Prev = this;
}

void TabableInputComponent::SetFocus() {
    if (!SelectableUI) return;
    engine::Pointer->Select(&SelectableUI->Object());
    // A field tells by itself that it was selected.
    if (auto* field = dynamic_cast<engine::TextField*>(SelectableUI.Get()))
        field->Focus();
    else
        OnSelect();
}

void TabableInputComponent::Trigger() {
    if (auto* button = dynamic_cast<engine::Button*>(SelectableUI.Get())) button->Press();
}

// The controller learns of a header before the focus moves into its panel. The element focused
// there reports in turn, so tabbing goes on inside that panel.
void TabableInputComponent::OnSelect() {
    if (auto flow = UIFlowController::instance()) flow->ActivateElement(this);
    bool isHeader = Type == ComponentType::PANEL_HEADER || Type == ComponentType::SUB_PANEL_HEADER;
    if (isHeader && PanelObj) HighlightChildElement();
}

// Looks only at direct children and stops at the first element. Headers among them are passed
// over.
void TabableInputComponent::HighlightChildElement() {
    for (auto& child : PanelObj->Children())
        if (auto element = child->Find<TabableInputComponent>(); element && element->Type == ComponentType::PANEL_ELEM)
            return element->SetFocus();
}

// ---------------------------------------------------------------------- From one to the next

Ref<UIFlowController> UIFlowController::instance() { return *current; }
// The one enabled last is the one that controls report to.
void UIFlowController::OnEnabled() { *current = this; }

void UIFlowController::OnStart() {
    auto keys = UserInputManager::instance();
    if (!keys) return;
    auto bind = [&](CmdTypes type, void (UIFlowController::*go)()) {
        keys->RegisterShortcut(type, [self = Ref<UIFlowController>(this), go] {
            if (self) ((*self).*go)();
        });
    };
    bind(CmdTypes::UI_ELEM_TAB, &UIFlowController::TabToNextElem);
    bind(CmdTypes::UI_ELEM_BACK_TAB, &UIFlowController::TabToPrevElem);
    bind(CmdTypes::UI_PANEL_TAB, &UIFlowController::TabToNextPanel);
    bind(CmdTypes::UI_PANEL_BACK_TAB, &UIFlowController::TabToPrevPanel);
    bind(CmdTypes::UI_SUB_PANEL_TAB, &UIFlowController::TabToNextSubPanel);
    bind(CmdTypes::UI_SUB_PANEL_BACK_TAB, &UIFlowController::TabToPrevSubPanel);
}

// Keeps one place for each of three types, so tabbing through elements doesn't lose the panel.
// Other types are not remembered.
void UIFlowController::ActivateElement(Ref<TabableInputComponent> element) {
    if (!element) return;
    switch (element->Type) {
    case ComponentType::SUB_PANEL_HEADER: _selectedSubPanel = element; break;
    case ComponentType::PANEL_HEADER: _selectedPanel = element; break;
    case ComponentType::PANEL_ELEM: _selectedElement = element; break;
    default: break;
    }
}

// Works on the controller's own field through the reference. With A selected, B only showing and C
// usable, it goes from A to C.
void UIFlowController::GoOn(Ref<TabableInputComponent>& selected, Neighbor neighbor) {
    auto first = selected ? (*selected).*neighbor : nullptr, next = first;
    // Some fields only show.
    while (next && next->SelectableUI && !next->SelectableUI->Interactable()) {
        next = (*next).*neighbor;
        // Back at the first neighbor, all in the ring only show. The selection then stays as it
        // was.
        if (next == first) return;
    }
    if (!next) return;
    selected = next;
    next->SetFocus();
}
// Moves by pressing the neighbor's button instead of focusing it, and skips none. The selection
// moves on even if the neighbor has no button.
void UIFlowController::Open(Ref<TabableInputComponent>& selected, Neighbor neighbor) {
    auto next = selected ? (*selected).*neighbor : nullptr;
    if (!next) return;
    selected = next;
    next->Trigger();
}

// ---------------------------------------------------------------------- Tabs

void LevelEditorTabHighlight::Describe(Fields& fields) { ENGINE_FIELDS(MyImage); }
void LevelEditorTabHighlight::OnCreated() {
    if (!MyImage) MyImage = Object().Find<engine::Image>();
    // Toggle(false) goes back to this tint, so it has to be read before the first highlight.
    if (MyImage) _originalColor = MyImage->Tint();
}
void LevelEditorTabHighlight::Toggle(bool on) {
    if (MyImage) MyImage->SetTint(on ? _highlightColor : _originalColor);
}

void LevelEditorHighlightParent::Describe(Fields& fields) { ENGINE_FIELDS(DefaultSelection, HighlightColor); }

void LevelEditorHighlightParent::OnStart() {
    for (auto& child : Object().Children()) {
        auto tab = child->Find<LevelEditorTabHighlight>();
        if (!tab) continue;
        Highlights.push_back(tab);
        auto button = child->Find<engine::Button>();
        // A tab without a button still counts in the indices, but can't be clicked.
        if (!button) continue;
        tab->SetHighlightColor(HighlightColor);
        button->Clicked.Register(this, [this, tab] { Highlight(tab); });
    }
    if (Highlights.empty()) return;
    // Without a default the first tab is only tinted; no element is told that it was selected.
    if (!DefaultSelection) return Highlight(0);
    Highlight(DefaultSelection);
    if (auto element = DefaultSelection->Object().Find<TabableInputComponent>()) element->OnSelect();
}

void LevelEditorHighlightParent::Highlight(const Ref<LevelEditorTabHighlight>& tab) {
    auto found = std::ranges::find(Highlights, tab);
    if (found == Highlights.end()) return Log::Warning(this, "Couldn't find the tab in the list.");
    Highlight(int(found - Highlights.begin()));
}
void LevelEditorHighlightParent::Highlight(int index) {
    if (index < 0 || index >= int(Highlights.size())) return Log::Warning(this, "Tab index was out of range.");
    // Has to come before the new index is stored, since it finds the old tab by _selectedIndex. A
    // bad index has returned by now and leaves the highlight alone.
    HighlightNone();
    Highlights[std::size_t(index)]->Toggle(true);
    _selectedIndex = index;
}
// An index of -1 means that no tab is lit, so a second call does nothing.
void LevelEditorHighlightParent::HighlightNone() {
    if (_selectedIndex >= 0) Highlights[std::size_t(_selectedIndex)]->Toggle(false);
    _selectedIndex = -1;
}
