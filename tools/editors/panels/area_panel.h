#pragma once
#include "tools/editors/panels/color_panel.h"

class BlockValueEntry;
class BoardFocalPointModel;
class FocalHippoModePanel;
class FocalPtBlockWeightPanel;

// The areas of a long level, which are played one after the other. The chosen one has goals, colours, weights and
// animals of its own. Its place and its size stand in the level's file.
class FocalPtsPanel : public ColorFieldsPanel {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void InitWithData() override;

    // None while no area is chosen.
    std::shared_ptr<BoardFocalPointModel> CurrentFocalPoint() const;
    int CurrentIndex = -1;

    // A single cell at (0, 0), which is chosen.
    void OnAddFocalPoint();
    void SelectEntry(const Ref<BlockValueEntry>& row);
    void OnSaveColorRatio();
    void OnSaveFocalHippo();

    std::vector<Ref<BlockValueEntry>> FocalPointObjects;
    std::shared_ptr<Template> EntryTemplate;
    Ref<SceneObject> ListPanel;
    Ref<class FocalGoalsPanel> FocalGoalsPanel;
    Ref<FocalHippoModePanel> HippoPanel;
    Ref<FocalPtBlockWeightPanel> WeightPanel;

private:
    void OnRemoveFocalPointEntry(const Ref<BlockValueEntry>& row);
    void ShowArea();
    int PlaceOf(const Ref<BlockValueEntry>& row) const;
};

// A button that shows the fields for colours, and hides them again.
class FocalPtColorButton : public Component {
public:
    void Describe(Fields& fields) override;
    void OnClick();
    Ref<SceneObject> ColorRatioPanel;
};
