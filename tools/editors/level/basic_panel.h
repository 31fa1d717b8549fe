#pragma once
#include "engine/ui/toggle.h"
#include "tools/editors/editor_panel.h"
#include "tools/editors/level/board_resize.h"

// Name, number, size and moves of the working level.
class BasicPanel : public EditorPanel {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void InitWithData() override;

    // Writes what was edited.
    void OnSave() override;

    // A field was left.
    void OnEdited();
    void OnEdit();

    void AddRowTop() { Resize(ResizeDirection::TOP, true); }
    void SubtractRowTop() { Resize(ResizeDirection::TOP, false); }
    void AddRowBottom() { Resize(ResizeDirection::BOTTOM, true); }
    void SubtractRowBottom() { Resize(ResizeDirection::BOTTOM, false); }
    void AddColLeft() { Resize(ResizeDirection::LEFT, true); }
    void SubtractColLeft() { Resize(ResizeDirection::LEFT, false); }
    void AddColRight() { Resize(ResizeDirection::RIGHT, true); }
    void SubtractColRight() { Resize(ResizeDirection::RIGHT, false); }

    Ref<engine::TextField> NameInput, LevelInput, WorldInput, WidthInput, HeightInput, MovesInput;
    Ref<engine::Toggle> InfinitePathToggle;

private:
    static void Resize(ResizeDirection side, bool extend);
    bool Read();
};

// Asks what a new level will be like.
class NewLevelForm : public Component {
public:
    void Describe(Fields& fields) override;
    void Open();
    void Close() { Object().SetActive(false); }
    void OnNew();
    Ref<engine::TextField> NameInput, LevelInput, WorldInput, WidthInput, HeightInput, MovesInput;

    // How thick snow can get on the new board.
    int MaxObstacleLayer = 0;
};
