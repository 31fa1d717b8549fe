#pragma once
#include "board/level/files/weights.h"
#include "core/events/event.h"
#include "tools/editors/editor_panel.h"

class BlockSelector;
class HoverPopup;
namespace engine {
class Button;
class Label;
}

// Chances that miss less than this to 1 are complete: they only lost it in their sum.
inline constexpr float WeightRest = 0.00001f;

// A row of one piece and one number.
class BlockValueEntry : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    const BlockPtr& MyBlock() const { return _block; }
    void SetMyBlock(BlockPtr block);

    // In place of the picture.
    void SetTypeText(const std::string& text);

    // Shows a piece by its name, which the button bears from then on.
    void ShowPiece(const std::string& name);
    std::string PieceName() const;

    void SetInputText(const std::string& text);
    std::string InputText() const;
    void SetContentType(engine::TextInput type);

    // What its buttons and its field call.
    void OnRemove() { Removed.Invoke(this); }
    void OnChooseType() { Choosing.Invoke(this); }
    void OnValueEdited() { ValueEdited.Invoke(this); }
    OzmEvent<Ref<BlockValueEntry>> Removed, Choosing, ValueEdited;

    Ref<engine::Button> RemoveButton, TypeButton;
    Ref<engine::TextField> MyValue;
    Ref<engine::Label> TypeText;

private:
    BlockPtr _block;
    Ref<HoverPopup> MyPopup;
};

// A column of such rows, which are read back as a list. Whoever derives from it writes them into the level (Write).
class BlockValueListPanel : public EditorPanel {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void InitWithData() override { Init(); }
    virtual void Init() { ShowPairs({}); }

    void ShowPairs(const BlockTable& pairs);

    // A new row begins with a red piece.
    void OnAddBlockValueEntry();

    // None when a number can't be read. Its field is red.
    std::optional<BlockTable> GetBlockValueData();

    // A piece's name with what it carries: "red_plus2".
    static std::string appendProperty(const BlockModel& block);
    void OnBlockSelectedForEntry(const BlockPtr& block, const std::string& name);

    // A row came or went, or has another piece or number.
    OzmEvent<> RowsChanged;

    std::vector<Ref<BlockValueEntry>> BlockValueObjects;
    Ref<SceneObject> BlockSelectorPanel, ListDisplayPanel;
    std::shared_ptr<Template> EntryTemplate;

    // Whether the rows have numbers, and are chosen among what comes out of spawners.
    bool HasValues = true, IsForSpawners = false;

private:
    void Prepare(const Ref<BlockValueEntry>& row);
    void OnRemoveEntry(const Ref<BlockValueEntry>& entry);
    void OnRetype(const Ref<BlockValueEntry>& entry);
    void OnValueEdited(const Ref<BlockValueEntry>&) { TellOfChange(); }
    void TellOfChange();
    Ref<BlockValueEntry> selectedBtn;
};

// A row of a list whose items have names.
class ListItem : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void SetItemName(const std::string& name);
    void SetButtonImage(std::shared_ptr<engine::Picture> picture);
    void SetButtonColor(Color color);
    Ref<engine::Button> RemoveBtn, SelectBtn, PromoteBtn;
};

// Such a list, in an order that can be changed.
class ListMakerPanel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void AddListItem(bool newEntry);
    void RemoveAllItems();
    OzmEvent<> AddItemEvent;
    OzmEvent<int> RemoveItemEvent, SelectItemEvent;

    Ref<engine::Label> Title;
    Ref<engine::Button> AddItemBtn;
    std::shared_ptr<Template> ItemTemplate;
    std::vector<Ref<ListItem>> Items;

private:
    int PlaceOf(const Ref<ListItem>& item) const;
    void Select(const Ref<ListItem>& item);
    void Remove(const Ref<ListItem>& item);
    void Promote(const Ref<ListItem>& item);
    void Arrange();
    int _counter = 0;
};
