#pragma once
#include "board/model/block_model.h"
#include "core/engine.h"

class BlockSelector;
class HippoSpawnerPickerPanel;
class LevelEditorCamera;
namespace engine {
class Label;
}

// What a left click adds to the board: a piece, a cell or a spawner.
class PlacePanel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;
    void OnSelect(const BlockPtr& block, const std::string& name);
    void UpdatePlacingText(const std::string& name);
    void OnTilesBtn();
    void OnSpawnerBtn();
    void OnBlockBtn();
    void OnPlace();

    Ref<SceneObject> BlocksPanel, BlockNameTxt, PopsicleEditPanel;

    // For the places where animals emerge.
    Ref<HippoSpawnerPickerPanel> MyHippoSpawnerPicker;

private:
    void ShowName(const std::string& name);
    Ref<BlockSelector> _selector;
};

// What a click takes off a cell.
class RemovePanel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnRemove();
    void UpdateRemoveText();
    Ref<SceneObject> RemovingPanelTxt;

private:
    // There is a button for each state that can be chosen.
    template <int state> void Choose();
};

// Moves the eye of the editor by buttons.
class ScalingPanel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnShiftUp() { Shift({0, 1}); }
    void OnShiftDown() { Shift({0, -1}); }
    void OnShiftLeft() { Shift({-1, 0}); }
    void OnShiftRight() { Shift({1, 0}); }
    void OnScaleUp() { Scale(-1); }
    void OnScaleDown() { Scale(1); }

    // Shows the whole board.
    void ResetCameraPos();

private:
    void Shift(Vector2 way);
    void Scale(float by);
    Ref<LevelEditorCamera> _eye;
};
