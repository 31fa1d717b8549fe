#pragma once
#include "board/level/files/weights.h"
#include "tools/editors/editor_panel.h"

// Has number fields for the weights of colours, each named after its colour.
class ColorFieldsPanel : public EditorPanel {
public:
    void Describe(Fields& fields) override;
    std::vector<Ref<engine::TextField>> ColorInput;

    // Those with which the pieces of the board begin.
    static std::shared_ptr<ColorRatio> ColorsOfBoard();

protected:
    void ShowColors(const ColorRatio& weights);

    // Takes what was edited, and drops colours whose own field is switched off. False, and nothing is taken: a field
    // can't be read.
    bool TakeColors(ColorRatio& weights) const;
};

// Which colours a level begins with, and how often each comes.
class ColorPanel : public ColorFieldsPanel {
public:
    void Describe(Fields& fields) override;
    void InitWithData() override { ShowColors(*ColorsOfBoard()); }

    // Comes before its siblings.
    void OnShow();

protected:
    void Write() override;
};
