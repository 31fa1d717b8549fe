#pragma once
#include "board/model/block_model.h"
#include "core/engine.h"

class BlockSelector;

// One of six places that each remember a piece.
class QuickSelectEntry : public Component {
public:
    void Describe(Fields& fields) override;
    void OnSelectingBlock();
    void BlockSelected(const BlockPtr& block, const std::string& name);
    void SelectMyBlock();

    // With its picture.
    Ref<SceneObject> BlockSelectBtn;

    Ref<BlockSelector> BlockMenu;
    BlockPtr MyBlock;
    std::string MyBlockName;
    int MyId = 0;
};

// Takes them in hand by a click or a key.
class QuickSelectPalette : public Component {
public:
    static constexpr int QUICK_SELECT_COUNT = 6;
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void SelectEntry(int slot);
    std::vector<Ref<QuickSelectEntry>> Entries;
    Ref<BlockSelector> Selector;
};
