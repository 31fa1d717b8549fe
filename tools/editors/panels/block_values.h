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

// A column of such rows, which are read back as a list.
class BlockValueListPanel : public Component {
public:
    static constexpr float ENTRY_GAP = 45;
    void Describe(Fields& fields) override;
    void OnCreated() override;
    virtual void Init();
    virtual void OnSave();

    void InitWithData(const BlockTable& pairs);
    void OnAddBlockValueEntry() { addEntry(); }

    // Throws when a number can't be read. Its field is red.
    BlockTable GetBlockValueData();

    // A piece's name with what it carries: "red_plus2".
    static std::string appendProperty(const BlockModel& block);
    void OnBlockSelectedForEntry(const BlockPtr& block, const std::string& name);

    std::vector<Ref<BlockValueEntry>> BlockValueObjects;
    Ref<SceneObject> BlockSelectorPanel, ListDisplayPanel;
    std::shared_ptr<Template> EntryTemplate;

protected:
    Ref<BlockValueEntry> addEntry();
    void ClearObjectsFromPanel();

private:
    void OnRemoveEntry(const Ref<BlockValueEntry>& entry);
    void OnRetype(const Ref<BlockValueEntry>& entry);
    void Arrange();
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
