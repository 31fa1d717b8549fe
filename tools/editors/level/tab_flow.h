#pragma once
#include "core/engine.h"

namespace engine {
class Control;
class Image;
}

// How the keyboard leads through the level editor: from field to field, and from panel to panel.

ENGINE_ENUM(ComponentType, PANEL_ELEM, PANEL_HEADER, SUB_PANEL_HEADER, MENU_ITEM, PLACE_HEADER)

// On a control that takes part. Those below one parent form a ring.
class TabableInputComponent : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    ComponentType Type = ComponentType::PANEL_ELEM;

    // The panel that a header opens.
    Ref<SceneObject> PanelObj;

    Ref<TabableInputComponent> Prev, Next;
    Ref<engine::Control> SelectableUI;

    void SetFocus();

    // Clicks the control if it is a button.
    void Trigger();

    // The control was selected.
    void OnSelect();

private:
    void HighlightChildElement();
};

class UIFlowController : public Component {
public:
    // That of the editor in front.
    static Ref<UIFlowController> instance();
    void OnEnabled() override;
    void OnStart() override;
    void ActivateElement(Ref<TabableInputComponent> element);
    void TabToNextElem() { GoOn(_selectedElement, &TabableInputComponent::Next); }
    void TabToPrevElem() { GoOn(_selectedElement, &TabableInputComponent::Prev); }
    void TabToNextSubPanel() { Open(_selectedSubPanel, &TabableInputComponent::Next); }
    void TabToPrevSubPanel() { Open(_selectedSubPanel, &TabableInputComponent::Prev); }
    void TabToNextPanel() { Open(_selectedPanel, &TabableInputComponent::Next); }
    void TabToPrevPanel() { Open(_selectedPanel, &TabableInputComponent::Prev); }

private:
    using Neighbor = Ref<TabableInputComponent> TabableInputComponent::*;
    static void GoOn(Ref<TabableInputComponent>& selected, Neighbor neighbor);
    static void Open(Ref<TabableInputComponent>& selected, Neighbor neighbor);
    Ref<TabableInputComponent> _selectedElement, _selectedPanel, _selectedSubPanel;
};

// One tab of a bar.
class LevelEditorTabHighlight : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void Toggle(bool on);
    void SetHighlightColor(Color color) { _highlightColor = color; }
    Ref<engine::Image> MyImage;

private:
    Color _originalColor, _highlightColor;
};

// A bar of tabs, of which one is highlighted.
class LevelEditorHighlightParent : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void Highlight(const Ref<LevelEditorTabHighlight>& tab);
    void Highlight(int index);
    void HighlightNone();
    int SelectedIndex() const { return _selectedIndex; }

    Ref<LevelEditorTabHighlight> DefaultSelection;
    std::vector<Ref<LevelEditorTabHighlight>> Highlights;
    Color HighlightColor{0.5f, 0.5f, 0.5f, 1};

private:
    int _selectedIndex = -1;
};
