#pragma once
#include "tools/editors/panels/block_values.h"

class BoardFocalPointModel;

// How much each kind of piece counts towards the progress of the level. With weights, spawners follow that progress.
class BoardBlockWeightPanel : public BlockValueListPanel {
public:
    void Describe(Fields& fields) override;
    void Init() override;
    void OnSave() override;

    // The weight of all blankets together.
    Ref<engine::TextField> BlanketWeightInput;

protected:
    void Write() override;
};

// The same for one area.
class FocalPtBlockWeightPanel : public BlockValueListPanel {
public:
    void Init() override;
    void OnSave() override;
    const std::shared_ptr<BoardFocalPointModel>& SelectedFP() const { return _selected; }
    void SetSelectedFP(std::shared_ptr<BoardFocalPointModel> area);

protected:
    void Write() override;

private:
    std::shared_ptr<BoardFocalPointModel> _selected;
};
