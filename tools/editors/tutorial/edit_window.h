#pragma once
#include "core/util/vector2_int.h"
#include "tools/editors/editor_panel.h"
#include "tools/editors/tutorial/edit_context.h"

class BoardView;
class TileView;
namespace engine {
class Toggle;
}

// A tab of the tutorial editor. Clicks on the board reach the one that is open.
class IBoardEditWindow {
public:
    using Context = std::shared_ptr<FtueBoardEditWrapper>;
    virtual void OnWindowOpened(const Context& context) = 0;
    virtual void OnWindowClosed() = 0;
    virtual void OnSelect(const Ref<TileView>& tile, bool isRightClick) = 0;

protected:
    ~IBoardEditWindow() = default;
};

// A new tutorial begins as a copied file, so this one has nothing to do.
class CreateEditWindow : public Component, public IBoardEditWindow {
public:
    void OnWindowOpened(const Context&) override {}
    void OnWindowClosed() override {}
    void OnSelect(const Ref<TileView>&, bool) override {}
};

// Edits one part of the tutorial. It marks the cells that the part names, and each click adds a cell or takes it away.
class EditWindowBase : public Component, public IBoardEditWindow {
public:
    static constexpr auto SELECTION_BOX_NAME = "EditSelectionBox";
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnWindowOpened(const Context& context) override;
    void OnWindowClosed() override;
    void OnSelect(const Ref<TileView>& tile, bool isRightClick) override;

    // Whether the tutorial has this part at all.
    Ref<engine::Toggle> MyToggle;

    bool IsRightClickAllowed = false;
    std::shared_ptr<Template> SelectionBox;
    Color LeftClickColor{0, 1, 0, 0.7f}, RightClickColor{1, 0.6f, 0, 0.7f};

protected:
    virtual void PopulateWindow() = 0;
    virtual bool ShouldSelectCoordinate(Vector2Int, bool) { return true; }
    virtual void CoordinateRemoved(Vector2Int cell, bool isRightClick) = 0;

    // Answers the colour of its box.
    virtual Color CoordinateAdded(Vector2Int cell, bool isRightClick) = 0;
    virtual void WindowClosed() {}
    virtual void ComponentToggled(bool isOn) = 0;

    void ShowSelectionBox(Vector2Int cell, Color color);
    void HideSelectionBox(const Ref<TileView>& tile);
    void ShowBoxes(bool show);

    // None while the window is closed.
    Context _context;

    // In the order in which they were chosen.
    std::vector<Ref<TileView>> _selectedTiles;

private:
    void OnSubWindowToggled(bool isOn);
    std::vector<Ref<SceneObject>> _selectionBoxes;
    Ref<BoardView> _boardView;
};
