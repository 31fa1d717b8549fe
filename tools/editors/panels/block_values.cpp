/*
 * Gives editor panels two kinds of list: rows that pair a piece with a number, and items that only
 * have a name. A row of the first kind doesn't change the list itself. It raises events, which
 * Prepare ties to the panel, and the panel answers with TellOfChange, so that OnEdited runs before
 * the listeners of RowsChanged. GetBlockValueData turns the rows back into pairs. The second list
 * keeps Items in the order shown and reports a selected or removed item by its place, so listeners
 * need their data in the same order.
 */
#include "tools/editors/panels/block_values.h"
#include "board/model/game_resource_manager.h"
#include "core/log/assert.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "tools/editors/level/editor_util.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/block_selector.h"

static const Register<BlockValueEntry> entry("BlockValueEntry");
static const Register<BlockValueListPanel> list("BlockValueListPanel");
static const Register<ListItem> item("ListItem");
static const Register<ListMakerPanel> maker("ListMakerPanel");

// ---------------------------------------------------------------------- A row

void BlockValueEntry::Describe(Fields& fields) {
    ENGINE_FIELDS(RemoveButton, TypeButton, MyValue, TypeText);
    fields("OnRemove", &BlockValueEntry::OnRemove);
    fields("OnChooseType", &BlockValueEntry::OnChooseType);
    fields("OnValueEdited", &BlockValueEntry::OnValueEdited);
}

void BlockValueEntry::OnCreated() {
    Assert::That(bool(RemoveButton), "RemoveButton not set");
    Assert::That(bool(TypeButton), "TypeButton not set");
    Assert::That(bool(MyValue), "MyValue not set");
    Assert::That(TypeButton && TypeButton->Enabled(), "Typebutton not enabled");
    Assert::That(bool(TypeText), "TypeText not set");
    // The popup is looked up just this once. A block that was set earlier stays in _block but
    // doesn't reach the popup.
    if (TypeButton) MyPopup = TypeButton->Object().Find<HoverPopup>();
}

void BlockValueEntry::SetMyBlock(BlockPtr block) {
    _block = std::move(block);
    if (MyPopup) MyPopup->MyBlock = _block;
}

// The button is switched off but keeps its name, so PieceName still answers with the last piece.
// ShowPiece switches the button on again.
void BlockValueEntry::SetTypeText(const std::string& text) {
    if (TypeText) {
        TypeText->Object().SetActive(true);
        TypeText->SetText(text);
    }
    if (TypeButton) TypeButton->Object().SetActive(false);
}

void BlockValueEntry::ShowPiece(const std::string& name) {
    if (!TypeButton || name.empty()) return;
    auto& button = TypeButton->Object();
    // The object's name is the memory of what is shown: PieceName reads it, and ShowBlock compares
    // with it. An empty name was turned away above, so the former picture and name stay.
    button.SetName(name);
    button.SetActive(true);
    LevelEditorUtil::ShowPiece(&button, name);
    if (TypeText) TypeText->SetText(name);
}
std::string BlockValueEntry::PieceName() const { return TypeButton ? TypeButton->Object().Name() : ""; }

void BlockValueEntry::SetInputText(const std::string& text) { EditorFields::Show(MyValue, text); }
std::string BlockValueEntry::InputText() const { return MyValue ? MyValue->Text() : ""; }
void BlockValueEntry::SetContentType(engine::TextInput type) {
    if (MyValue) MyValue->Accepts = type;
}

// ---------------------------------------------------------------------- A list of rows

void BlockValueListPanel::Describe(Fields& fields) {
    EditorPanel::Describe(fields);
    ENGINE_FIELDS(BlockSelectorPanel, ListDisplayPanel, EntryTemplate, HasValues, IsForSpawners);
    fields("OnAddBlockValueEntry", &BlockValueListPanel::OnAddBlockValueEntry);
}
void BlockValueListPanel::OnCreated() {
    if (!BlockSelectorPanel) BlockSelectorPanel = engine::FindObject("BlockSelector");
}

// The first entry of Carried that the block has decides the sign, and later ones aren't looked at.
// A block with none of them gives its plain name.
std::string BlockValueListPanel::appendProperty(const BlockModel& block) {
    for (auto& [modifier, sign] : LevelEditorUtil::Carried)
        if (block.Has(modifier)) return block.ToString() + std::string(sign);
    return block.ToString();
}

// The block is set each time, as different blocks can share a name, but the picture is drawn only
// when the name differs. Without a block the name is empty, and ShowPiece leaves the old picture.
static void ShowBlock(BlockValueEntry& row, const BlockPtr& block) {
    row.SetMyBlock(block);
    auto name = block ? BlockValueListPanel::appendProperty(*block) : "";
    if (row.PieceName() != name) row.ShowPiece(name);
}

// A row needs this before use, or the panel doesn't hear its events. In a list without numbers the
// field is only hidden: ShowPairs still fills it and GetBlockValueData still reads it.
void BlockValueListPanel::Prepare(const Ref<BlockValueEntry>& row) {
    row->Removed.Register(this, &BlockValueListPanel::OnRemoveEntry);
    row->Choosing.Register(this, &BlockValueListPanel::OnRetype);
    row->ValueEdited.Register(this, &BlockValueListPanel::OnValueEdited);
    if (!HasValues && row->MyValue) row->MyValue->Object().SetActive(false);
}
void BlockValueListPanel::ShowPairs(const BlockTable& pairs) {
    ResizeRows(BlockValueObjects, pairs.size(), EntryTemplate, ListDisplayPanel, [this](auto& row) { Prepare(row); });
    // Stops at the shorter of the two, so that neither is read past its end if there are fewer
    // rows than pairs.
    for (std::size_t i = 0; i < std::min(pairs.size(), BlockValueObjects.size()); i++) {
        Assert::That(bool(pairs[i].Block), "Null entry detected in Objective Weight data");
        ShowBlock(*BlockValueObjects[i], pairs[i].Block);
        Show(BlockValueObjects[i]->MyValue, pairs[i].Value);
    }
}

void BlockValueListPanel::TellOfChange() {
    OnEdited();
    RowsChanged.Invoke();
}

void BlockValueListPanel::OnAddBlockValueEntry() {
    auto count = BlockValueObjects.size() + 1;
    ResizeRows(BlockValueObjects, count, EntryTemplate, ListDisplayPanel, [this](auto& row) {
        Prepare(row);
        ShowBlock(*row, NewBlock("red"));
        Show(row->MyValue, 0);
    });
    // The new row has its piece and its 0 by now, so whoever reads the rows during this call gets
    // a whole pair.
    TellOfChange();
}

void BlockValueListPanel::OnRemoveEntry(const Ref<BlockValueEntry>& row) {
    // The row leaves the list before its object is destroyed and before the change is told, so
    // that listeners who read the rows don't meet it.
    std::erase(BlockValueObjects, row);
    engine::Destroy(&row->Object());
    TellOfChange();
}

void BlockValueListPanel::OnRetype(const Ref<BlockValueEntry>& row) {
    auto selector = BlockSelectorPanel ? BlockSelectorPanel->Find<BlockSelector>() : nullptr;
    if (!selector) return;
    // The answer comes through a callback that gets a block and a name but no row, so the row is
    // remembered here. An answer goes to whichever row asked last.
    selectedBtn = row;
    auto& offered = Editing->EditorTemplate;
    selector->Ask("this row", IsForSpawners ? offered.SpawnableTypes : offered.BasicBlockTypes,
                  IsForSpawners ? BlockSelectType::SPAWNABLE : BlockSelectType::BASIC, this,
                  [this](auto& block, auto& name) { OnBlockSelectedForEntry(block, name); });
}

void BlockValueListPanel::OnBlockSelectedForEntry(const BlockPtr& block, const std::string&) {
    if (!block || !selectedBtn) return;
    Editing->MyState = LevelEditing::State::EDITING;
    // The row gets a copy, so that it doesn't share its block with the selector or with another
    // row given the same piece.
    ShowBlock(*selectedBtn, block->Copy());
    TellOfChange();
}

// An empty field counts as 0, so the texts "3" and "" give 3 and 0. With "x" among them the result
// is none, but the loop still goes on to the end, so that each unreadable number is logged. The 0
// that stands in for such a number never gets out.
std::optional<BlockTable> BlockValueListPanel::GetBlockValueData() {
    BlockTable pairs;
    bool isRead = true;
    for (auto& row : BlockValueObjects) {
        Assert::That(bool(row), "Corrupted Block Value prefab instance!");
        if (!row) continue;
        auto value = row->InputText().empty() ? std::optional(0.f) : EditorFields::Decimal(row->MyValue);
        if (!value) Log::Error(this, "'" + row->InputText() + "' is no number");
        isRead &= value.has_value();
        pairs.push_back({row->MyBlock(), value.value_or(0)});
    }
    return isRead ? std::optional(pairs) : std::nullopt;
}

// ---------------------------------------------------------------------- A list of names

void ListItem::Describe(Fields& fields) { ENGINE_FIELDS(RemoveBtn, SelectBtn, PromoteBtn); }
void ListItem::OnCreated() {
    Assert::That(bool(RemoveBtn), "RemoveBtn not set");
    Assert::That(bool(SelectBtn), "SelectBtn not set");
    Assert::That(bool(PromoteBtn), "PromoteBtn not set");
}
void ListItem::SetItemName(const std::string& name) {
    if (!SelectBtn) return;
    SelectBtn->Object().SetName(name);
    if (auto label = SelectBtn->Object().FindBelow<engine::Label>()) label->SetText(name);
}
void ListItem::SetButtonImage(std::shared_ptr<engine::Picture> picture) {
    if (auto image = SelectBtn ? SelectBtn->Object().Find<engine::Image>() : nullptr) image->SetPicture(picture);
}
void ListItem::SetButtonColor(Color color) {
    if (auto image = SelectBtn ? SelectBtn->Object().Find<engine::Image>() : nullptr) image->SetTint(color);
}

void ListMakerPanel::Describe(Fields& fields) { ENGINE_FIELDS(Title, AddItemBtn, ItemTemplate); }
void ListMakerPanel::OnCreated() {
    if (AddItemBtn) AddItemBtn->Clicked.Register(this, [this] { AddListItem(true); });
}

// With newEntry the item is announced and selected, as after a click on the add button. Without it
// the item is added silently, which suits filling the list from data that already exists.
void ListMakerPanel::AddListItem(bool newEntry) {
    auto made = engine::Instantiate(ItemTemplate, &Object());
    auto row = made ? made->Find<ListItem>() : nullptr;
    if (!row) return;
    // The counter only goes up, so a number isn't given twice: after item0 and item1, removing
    // item0 makes the next one item2. It is raised on the second use, so label and object get the
    // same name.
    row->SetItemName("item" + std::to_string(_counter));
    made->SetName("item" + std::to_string(_counter++));
    // The handlers keep the row and not its place, because places shift when items are removed or
    // promoted. PlaceOf finds the current one at the click.
    if (row->RemoveBtn) row->RemoveBtn->Clicked.Register(this, [this, row] { Remove(row); });
    if (row->SelectBtn) row->SelectBtn->Clicked.Register(this, [this, row] { Select(row); });
    if (row->PromoteBtn) row->PromoteBtn->Clicked.Register(this, [this, row] { Promote(row); });
    Items.push_back(row);
    Arrange();
    if (!newEntry) return;
    // Comes before Select, so that listeners can add their own data before they are told to select
    // its place.
    AddItemEvent.Invoke();
    Select(row);
}

// Gives -1 for a row that isn't in the list, which the callers check before they use it as an
// index.
int ListMakerPanel::PlaceOf(const Ref<ListItem>& row) const {
    auto found = std::ranges::find(Items, row);
    return found == Items.end() ? -1 : int(found - Items.begin());
}
void ListMakerPanel::Arrange() {
    // The place alone decides the position: the first three rows lie at -60, -97 and -134. It has
    // to run again after each change of order or count.
    for (std::size_t i = 0; i < Items.size(); i++)
        if (auto rect = Items[i]->Object().Find<engine::UIRect>()) rect->SetPosition({28, -60 - 37 * float(i)});
}
void ListMakerPanel::Select(const Ref<ListItem>& row) {
    int place = PlaceOf(row);
    if (place < 0) return;
    // All items turn white first, so that only one is grey, whichever was selected before.
    for (auto& each : Items) each->SetButtonColor({1, 1, 1, 1});
    row->SetButtonColor({0.5f, 0.5f, 0.5f, 1});
    SelectItemEvent.Invoke(place);
}
void ListMakerPanel::Remove(const Ref<ListItem>& row) {
    int place = PlaceOf(row);
    if (place < 0) return;
    Items.erase(Items.begin() + place);
    Arrange();
    engine::Destroy(&row->Object());
    // Listeners get the place the item had before it went. In Items that place now belongs to the
    // next item, if there is one.
    RemoveItemEvent.Invoke(place);
}
void ListMakerPanel::Promote(const Ref<ListItem>& row) {
    int place = PlaceOf(row);
    // Swaps with the item above. The first item (0) and an unknown one (-1) stay as they are.
    if (place >= 1) std::swap(Items[std::size_t(place)], Items[std::size_t(place - 1)]);
    Arrange();
}
void ListMakerPanel::RemoveAllItems() {
    // Raises no RemoveItemEvent, and the counter runs on.
    for (; !Items.empty(); Items.pop_back()) engine::Destroy(&Items.back()->Object());
}
