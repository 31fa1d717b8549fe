/*
 * Declares the cells of a strip and the menu that owns the selection. Cells report presses through
 * PlaygroundSelected, and the menu answers the cell chosen before with Unselect, so that at most
 * one stays marked.
 */
#pragma once
#include "core/engine.h"

class PlaygroundMenuController;
namespace engine {
class Button;
class Image;
class Label;
class ScrollView;
class UIRect;
}

// A playground in the strip of them.
class PlaygroundSelectController : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(Ref<PlaygroundMenuController> controller, bool locked);
    void OnPressed();
    void Unselect();
    Ref<engine::Image> PlaygroundIcon;
    Ref<SceneObject> SelectedPanel, LockedPanel;

private:
    // Set by Init. Without it a press still marks the cell, but nobody is told.
    Ref<PlaygroundMenuController> _controller;
    bool _selected = false, _locked = false;
};

// Shows which playgrounds there will be. None can be placed yet.
class PlaygroundMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void PlaygroundSelected(Ref<PlaygroundSelectController> playground, bool locked);
    void ClosePressed();
    Ref<engine::Image> PlaygroundIcon;
    Ref<engine::Label> PlaygroundTitle, PlaygroundDescription;
    Ref<engine::UIRect> PlaygroundScrollParent;
    Ref<engine::ScrollView> PlaygroundScrollView;
    // Each copy is searched for a PlaygroundSelectController; one without it stays in the strip
    // without Init.
    std::shared_ptr<Template> PlaygroundElementPrefab;
    Ref<SceneObject> LockedPanel, UnlockedPanel;

private:
    void LoadPlaygrounds();
    void UpdatePlaygroundInfo(bool locked);
    // Empty until the first press.
    Ref<PlaygroundSelectController> _selectedElement;
};
