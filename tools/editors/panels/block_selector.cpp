/*
 * Shows the pieces of the editor as buttons and turns a click into a pick. OnGamePieceClicked
 * either picks at once or first opens a popup for a pool or a number, and Selected and
 * _selectedBlock hold the piece meanwhile. Pick and ConfirmNumber both go through Tell, which
 * answers the open request, and then put the piece in hand. Ask and EndRequest swap the groups
 * that are listed, and each swap rebuilds the buttons. HoverPopup stands apart and lists what is
 * known of one piece.
 */
#include "tools/editors/panels/block_selector.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/game_piece_categories.h"
#include "board/obstacles/gateways.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/rules/areas/loot.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "core/util/components/markers.h"
#include "core/util/text.h"
#include "engine/base/text.h"
#include "engine/input/input.h"
#include "engine/render/text/label.h"
#include "tools/editors/editor_panel.h"
#include "tools/editors/level/editor_util.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/piece_tip.h"

static const Register<BlockSelector> selector("BlockSelector");
static const Register<BlockMenuSelectionPopup> choice("BlockMenuSelectionPopup");
static const Register<HoverPopup> hover("HoverPopup");

using Modifier = BlockModel::BlockModifier;

static void ShowOnTop(const Ref<SceneObject>& popup) {
    if (!popup) return;
    popup->SetActive(true);
    popup->SetSiblingIndex(INT32_MAX);
}

// ---------------------------------------------------------------------- One choice of several

void BlockMenuSelectionPopup::Describe(Fields& fields) {
    ENGINE_FIELDS(Items, Accept);
    fields("ConfirmSelection", &BlockMenuSelectionPopup::ConfirmSelection);
    fields("OnCancelPopup", &BlockMenuSelectionPopup::OnCancelPopup);
}
void BlockMenuSelectionPopup::OnCreated() {
    if (Items) Items->SetOptions({});
}
void BlockMenuSelectionPopup::UpdateDropdownMenu(const std::vector<std::string>& texts) {
    // Without texts, the former options and the former choice stay as they are.
    if (!Items || texts.empty()) return;
    Items->SetOptions(texts);
    Items->SetSilently(0);
}
void BlockMenuSelectionPopup::ConfirmSelection() {
    Assert::That(bool(Items), "Dropdown object has been destroyed while the popup is still showing!");
    Object().SetActive(false);
    // The handler is taken out before it runs, so it hears one choice at most, and a new one
    // registered while it runs is kept.
    if (auto confirm = std::exchange(_confirm, nullptr); confirm && Items) confirm(Items->Index());
}
void BlockMenuSelectionPopup::OnCancelPopup() {
    // Only the handler goes. A request to the BlockSelector stays open, so another piece can still
    // be clicked for it.
    _confirm = nullptr;
    Object().SetActive(false);
}

// ---------------------------------------------------------------------- The list

void BlockSelector::Describe(Fields& fields) {
    ENGINE_FIELDS(Filter, RandomSetInput, Title, BlockBtnArea, PieceButton, NumberParamPopup, MultiSelectorPopup,
                  ConveyorSelector, PropertySelector, ColorSelector, TypeSelector, RandomShade, Others);
    fields("OnFilterChange", &BlockSelector::OnFilterChange);
    fields("Take", &BlockSelector::Take);
    fields("ShowOthers", &BlockSelector::ShowOthers);
    fields("OnConveyorTypeChange", &BlockSelector::OnConveyorTypeChange);
    fields("OnCreate", &BlockSelector::OnCreate);
    fields("SelectConveyorType", &BlockSelector::SelectConveyorType);
    fields("OnRandomToggle", &BlockSelector::OnRandomToggle);
    fields("ConfirmNumber", &BlockSelector::ConfirmNumber);
}

Ref<BlockSelector> BlockSelector::Find() {
    auto object = engine::FindObject("BlockSelector");
    return object ? object->Find<BlockSelector>() : nullptr;
}

void BlockSelector::OnCreated() {
    Editing->MyState = LevelEditing::State::EDITING;
    Object().SetActive(true);
}
void BlockSelector::OnStart() {
    EndRequest();
    Editing->PlacingChanged.Register(this, &BlockSelector::OnPlacingChanged);
    Editing->LevelReplaced.Register(this, &BlockSelector::DropRequest);
}
void BlockSelector::OnUpdate() {
    if (engine::Input->WasPressed(engine::Key::Escape)) DropRequest();
}
void BlockSelector::OnDestroyed() {
    Editing->PlacingChanged.UnRegister(this, &BlockSelector::OnPlacingChanged);
    Editing->LevelReplaced.UnRegister(this, &BlockSelector::DropRequest);
}
void BlockSelector::OnEnabled() {
    Editing->MyState = LevelEditing::State::EDITING;
    Object().SetSiblingIndex(INT32_MAX);
}

void BlockSelector::Ask(std::string_view whom, const Groups& groups, BlockSelectType type, engine::OwnerRef owner,
                        Picked picked) {
    Object().SetActive(true);
    // Replaces a request that is still open, whose callback is then never called. The owner is
    // kept to see later whether it is still alive.
    _request = Request{owner, std::move(picked)};
    SetBlockTypes(groups);
    CurrentSelectionType = type;
    if (Title) Title->SetText("For " + std::string(whom));
}
void BlockSelector::EndRequest() {
    _request.reset();
    SetBlockTypes(Editing->EditorTemplate.BasicBlockTypes);
    CurrentSelectionType = BlockSelectType::BASIC;
    if (Title) Title->SetText("Blocks");
}
void BlockSelector::DropRequest() {
    // EndRequest also clears the filter and rebuilds the list, so it must not run where nobody has
    // asked: each notice of a changed piece in hand comes through here.
    if (_request) EndRequest();
}
void BlockSelector::DropAnyRequest() {
    if (auto selector = Find()) selector->DropRequest();
}

void BlockSelector::ShowOthers() {
    auto& offered = Editing->EditorTemplate;
    bool areShown = BlocksTypes == offered.OtherBlockTypes;
    SetBlockTypes(areShown ? offered.BasicBlockTypes : offered.OtherBlockTypes);
}

void BlockSelector::SetBlockTypes(const Groups& groups) {
    if (&groups != &BlocksTypes) BlocksTypes = groups;
    if (Others) {
        // Whoever asks for a goal or for what can fall has a whole list.
        bool areShown = BlocksTypes == Editing->EditorTemplate.OtherBlockTypes;
        Others->SetActive(areShown || BlocksTypes == Editing->EditorTemplate.BasicBlockTypes);
        if (auto label = Others->FindBelow<engine::Label>()) label->SetText(areShown ? "Back" : "More pieces");
    }
    if (Filter) Filter->SetSilently("");
    PopuplateBlocks("");
}
void BlockSelector::OnFilterChange() { PopuplateBlocks(Filter ? Filter->Text() : ""); }

void BlockSelector::PopuplateBlocks(std::string_view filter) {
    filterCol = filterRow = lastX = lastY = 0;
    for (std::size_t i = _buttons.size(); i--;)
        if (_buttons[i]) engine::Destroy(_buttons[i]);
    _buttons.clear();
    if (!BlockBtnArea) return;
    // A search finds those that the list has no room for, too.
    auto groups = BlocksTypes;
    auto& offered = Editing->EditorTemplate;
    if (!filter.empty() && groups == offered.BasicBlockTypes)
        groups.insert(groups.end(), offered.OtherBlockTypes.begin(), offered.OtherBlockTypes.end());
    auto words = engine::ToLower(filter);
    for (std::size_t group = 0; group < groups.size(); group++)
        for (std::size_t index = 0; index < groups[group].size(); index++) {
            auto& name = groups[group][index];
            // Case doesn't matter, as both sides are in lower case. An empty filter is found in
            // every text, so it lets all pieces through.
            if (engine::ToLower(PieceTip::WordsFor(name)).find(words) == std::string::npos) continue;
            auto button = engine::Instantiate(PieceButton, &BlockBtnArea->Object(), name);
            if (!button) return;
            LevelEditorUtil::ShowPiece(button, name);
            PlaceButton(int(group), int(index), button);
            // The handler holds its own copy of the name, since the local groups are gone by the
            // time of a click.
            if (auto press = button->Find<engine::Button>())
                press->Clicked.Register(this, [this, name] { OnGamePieceClicked(name); });
            _buttons.push_back(button);
        }
    BlockBtnArea->SetSizeDelta({float(filterCol) * MENU_ITEM_WIDTH - MENU_DEFAULT_SIZE, BlockBtnArea->SizeDelta().y});
    // All of it shows at once.
    constexpr float width = 330, height = 268, usual = 0.55f;
    // The rows start at one item, so the division below never meets a zero when there are no
    // groups. Whole groups count for the height, whatever the filter left of them. With filterCol
    // 11 and a longest group of 10, the sizes are 720 and 600, and the scale is the least of 0.55,
    // 330 / 720 and 268 / 600, about 0.447.
    float columns = float(filterCol + 1) * MENU_ITEM_WIDTH, rows = MENU_ITEM_WIDTH;
    for (auto& group : groups) rows = std::max(rows, float(group.size()) * MENU_ITEM_WIDTH);
    if (auto area = BlockBtnArea->Object().Parent())
        area->SetLocalScale(std::min({usual, width / columns, height / rows}));
    MarkSelected();
}

// Takes places in the unfiltered groups and closes the gaps between columns: matches in groups 0
// and 3 alone get columns 0 and 1. It relies on calls in the order of group and index, and on
// PopuplateBlocks having set the counters to 0.
void BlockSelector::PlaceButton(int group, int index, const Ref<SceneObject>& button) {
    if (group > lastX) {
        filterCol++;
        filterRow = 0;
    }
    lastX = group;
    if (index > lastY) filterRow++;
    lastY = index;
    auto rect = button->Find<engine::UIRect>();
    if (!rect) return;
    // Rows go down, so their values are negative: column 1 and row 2 give (90, -150).
    rect->SetPosition({float(filterCol) * MENU_ITEM_WIDTH + 30, -float(filterRow) * MENU_ITEM_WIDTH - 30});
    button->SetLocalScale(1);
}

// Whoever takes something else in hand chooses nothing for whoever asked.
void BlockSelector::OnPlacingChanged(const std::string&) {
    DropRequest();
    MarkSelected();
}

// The piece in hand has a ring.
void BlockSelector::MarkSelected() {
    auto& hand = Editing->TypePlacing();
    for (auto& button : _buttons)
        if (auto ring = button ? button->Child("Ring") : nullptr) ring->SetActive(button->Name() == hand);
}

// ---------------------------------------------------------------------- The pick

void BlockSelector::Tell(const BlockPtr& block, const std::string& name) {
    // Taken out before anyone is told, so a listener that drops the open request can't keep this
    // one from its answer.
    auto request = std::exchange(_request, std::nullopt);
    BlockSelected.Invoke(block, name);
    if (!request) return;
    // An owner that is gone isn't called, as its callback may hold a pointer to it. The list goes
    // back to the basic pieces all the same.
    if (request->owner.Alive()) request->picked(block, name);
    EndRequest();
}

// A change of the piece in hand reaches OnPlacingChanged, which drops an open request. So the
// asker is told before Editing gets the piece.
void BlockSelector::Pick(const std::string& name, const BlockPtr& block) {
    Selected = name;
    _selectedBlock = block;
    Tell(block, name);
    // A name that belongs to no piece in hand clears it, so it comes first.
    Editing->SetTypePlacing(name);
    Editing->SetBlockPlacing(block);
}

// A timed piece or a pie needs a number first. An alternator or a gateway asks for its pool in any
// case, a hider or a WILDBOX only while the selection type is other than BASIC. All others are
// picked at once. The test for a timed piece goes by the name, so the block may still be null
// there.
void BlockSelector::OnGamePieceClicked(const std::string& name, BlockPtr block) {
    using T = BlockTypes;
    if (!block) block = LevelEditorUtil::PieceCalled(name);
    if (BlockModel::IsTimedBlock(name) || dynamic_cast<ColoredPieModel*>(block.get())) return AskForNumber(name, block);
    bool drawsFromPool = block && (block->IsAlternator() || block->Type() == T::GATEWAY);
    bool isHider = block && (block->Type() == T::BLOCK_HIDER || block->Type() == T::WILDBOX);
    if (drawsFromPool || (isHider && CurrentSelectionType != BlockSelectType::BASIC)) return AskForPool(block);
    Pick(name, block);
}

void BlockSelector::AskForPool(const BlockPtr& block) {
    auto& pools = Editing->Board().Loot.LootPools;
    // Where there is nothing to choose, nobody is asked.
    if (pools.empty()) return Pick(block->ToString(), block);
    Assert::That(bool(MultiSelectorPopup),
                 "Block Edit Popup NOT setup correctly. Make sure it is referenced by BlockSelector!");
    if (!MultiSelectorPopup) return;
    Selected = block->ToString();
    _selectedBlock = block;
    ShowOnTop(&MultiSelectorPopup->Object());
    std::vector<std::string> names;
    // The names count from 1, while the index that comes back counts from 0: choosing "Pool_1"
    // stores 0.
    for (std::size_t i = 0; i < pools.size(); i++) names.push_back("Pool_" + std::to_string(i + 1));
    MultiSelectorPopup->UpdateDropdownMenu(names);
    MultiSelectorPopup->RegisterForStateSelectEvent([this, block](int index) {
        if (auto* gateway = dynamic_cast<GatewayModel*>(block.get())) {
            gateway->PowerupPoolId = index;
        } else if (auto* hider = dynamic_cast<BlockHiderModel*>(block.get())) {
            // The pool takes the place of a fixed HiddenBlock, so that one is cleared.
            hider->BlockPoolId = index;
            hider->HiddenBlock = nullptr;
        }
        Pick(block->ToString(), block);
    });
}

// Hidden objects are searched too, as AskForNumber fills the field before it shows the popup.
Ref<engine::TextField> BlockSelector::NumberField() const {
    if (!NumberParamPopup) return {};
    for (auto& field : NumberParamPopup->FindAllBelow<engine::TextField>(Self::Include, Hidden::Include))
        if (field->Object().Name() == "InputField") return field;
    return {};
}

void BlockSelector::AskForNumber(const std::string& name, const BlockPtr& block) {
    constexpr int usual = 3;
    EditorFields::Show(NumberField(), usual);
    auto question = NumberParamPopup ? NumberParamPopup->Child("Plate/Message") : nullptr;
    bool isTimed = BlockModel::IsTimedBlock(name);
    if (auto label = question ? question->Find<engine::Label>() : nullptr)
        label->SetText(isTimed ? "How many moves until its time is up?" : "How many slices does it have?");
    ShowOnTop(NumberParamPopup);
    // ConfirmNumber takes no arguments and finds the piece through these two. An open request goes
    // on waiting until then.
    Selected = name;
    _selectedBlock = block;
}

void BlockSelector::ConfirmNumber() {
    auto field = NumberField();
    std::string text = field ? field->Text() : "1";
    if (NumberParamPopup) NumberParamPopup->SetActive(false);
    Selected += "-" + text;
    // A pointer of its own keeps hold of this piece even if a listener picks another one during
    // Tell.
    auto block = _selectedBlock;
    // The kind decides the limits. A timed piece takes the number as it is, a pie is held between
    // MIN_SLICES and MAX_SLICES, and a hippo has only an upper limit: 8 becomes 5, while 2 stays
    // 2.
    int number = CGUtil::StringToInt(text);
    // Whoever asked may copy the piece, so it has its number by then.
    if (auto* timed = dynamic_cast<TimedBlockModel*>(block.get()))
        timed->StepsToTrigger = number;
    else if (auto* pie = dynamic_cast<ColoredPieModel*>(block.get()))
        pie->Breaks = std::clamp(number, ColoredPieModel::MIN_SLICES, ColoredPieModel::MAX_SLICES);
    else if (auto* hippo = dynamic_cast<HippoModel*>(block.get()))
        hippo->Breaks = std::min(number, 5);
    // The name is left empty here, so whoever listens has to go by the block.
    Tell(block, "");
    if (!block) return;
    Editing->SetTypePlacing(block->ToString());
    Editing->SetBlockPlacing(block);
}

// ---------------------------------------------------------------------- Belts, groups and marks

void BlockSelector::OnConveyorTypeChange(int index) {
    using enum Conveyor;
    // The index is a place in this table: 0 is UP, 4 is UP_RIGHT, 11 is LEFT_DOWN. Whatever sends
    // the index must list the shapes in the same order. Any other index is logged, and the last
    // shape stays chosen.
    constexpr Conveyor shapes[] = {UP,       LEFT,       DOWN,       RIGHT,     UP_RIGHT, UP_LEFT,
                                   RIGHT_UP, RIGHT_DOWN, DOWN_RIGHT, DOWN_LEFT, LEFT_UP,  LEFT_DOWN};
    if (index < 0 || index >= int(std::size(shapes))) return Log::Error(this, "Unhandled conveyor type change case!");
    _selectedConveyor = shapes[index];
}

void BlockSelector::OnCreate() {
    auto belt = std::make_shared<ConveyorModel>();
    belt->SetMyConveyorType(int(_selectedConveyor));
    // The belt goes along with its name, so OnGamePieceClicked doesn't make another from the name,
    // and the shape set here is kept.
    OnGamePieceClicked(belt->ToString() + "_" + std::string(engine::NameOf(_selectedConveyor)), belt);
}
void BlockSelector::SelectConveyorType(const std::string& shape) {
    auto belt = std::make_shared<ConveyorModel>();
    // A text that names no shape gives a belt of shape UP.
    belt->SetMyConveyorType(int(engine::EnumOf<Conveyor>(shape).value_or(Conveyor::UP)));
    OnGamePieceClicked(belt->ToString() + "_" + shape, belt);
}

void BlockSelector::OnRandomToggle(bool on) {
    if (!RandomSetInput || !ColorSelector || !ConveyorSelector) return;
    RandomSetInput->Object().SetActive(on);
    ColorSelector->Object().SetActive(!on);
    ConveyorSelector->Object().SetActive(!on);
}

void BlockSelector::setBlockProperty(const BlockPtr& block) const {
    if (!block || !PropertySelector) return;
    // Cleared first, so that choices don't add up over several calls. COIN, GEM, METER and BAHBAH
    // go as well, and nothing here sets them again.
    for (auto modifier : {Modifier::PLUS2, Modifier::STUN, Modifier::SHADE, Modifier::COIN, Modifier::GEM,
                          Modifier::METER, Modifier::BAHBAH})
        block->Set(modifier, false);
    switch (PropertySelector->Index()) {
    case 0: break;
    case 1: block->Set(Modifier::PLUS2); break;
    case 2: block->Set(Modifier::STUN); break;
    default: Log::Error(this, "Unhandled property selection");
    }
    // This doesn't depend on the property above: a piece can have STUN and SHADE at once. Without
    // the toggle, SHADE stays cleared.
    if (RandomShade) block->Set(Modifier::SHADE, RandomShade->On());
}

// ---------------------------------------------------------------------- What is known of a piece

void HoverPopup::Describe(Fields& fields) { ENGINE_FIELDS(Line, PopupRect); }
// The place is read once, before anything moves the popup, since showHoverPopup shifts it and
// later goes back to the stored value.
void HoverPopup::OnCreated() {
    Assert::That(bool(PopupRect), "Corrupted BlockPieceButton prefab!");
    auto line = Line ? Line->Root().Find<engine::UIRect>() : nullptr;
    if (line) _lineHeight = line->SizeDelta().y;
    if (PopupRect) _place = PopupRect->Position();
}

static std::vector<std::string> LinesOf(const BlockModel& block) {
    std::vector<std::string> texts;
    // typeid gives the real type of the piece rather than BlockModel, so the lines of a derived
    // type are found. A piece that belongs to none of the composite types has no lines.
    auto* type = engine::Type::Of(typeid(block));
    bool isComposite = type && std::ranges::any_of(GamePieceCategories::CompositeBlockTypes,
                                                   [type](auto* info) { return type->Is(*info); });
    if (!isComposite) return texts;
    // The cast to const void* yields the start of the most derived object, which matches the type
    // looked up above. A line that gives no text is left out.
    for (auto& line : LevelEditorVisible::Of(*type))
        if (auto text = line.Text(dynamic_cast<const void*>(&block))) texts.push_back(*text);
    return texts;
}

void HoverPopup::showHoverPopup(bool show) {
    if (!PopupRect) return;
    for (auto& line : _lines)
        if (line) engine::Destroy(line);
    _lines.clear();
    auto& popup = PopupRect->Object();
    auto texts = MyBlock ? LinesOf(*MyBlock) : std::vector<std::string>();
    popup.SetActive(show);
    // A popup without lines stays hidden. This also undoes the move to another parent at the end,
    // as _place counts from this object.
    if (!show || texts.empty()) {
        popup.SetActive(show && !texts.empty());
        popup.SetParent(&Object(), Keep::LocalValues);
        PopupRect->SetPosition(_place);
        return;
    }
    // Three lines of height 20 give 3 * 20 + 35 = 95. The popup is then shifted by -10, half a
    // line, and its lines sit at -15, -35 and -55.
    PopupRect->SetSize({PopupRect->Size().x, _lineHeight * float(texts.size()) + HEADER_HEIGHT});
    PopupRect->SetPosition(_place - Vector2(0, _lineHeight / 2));
    for (std::size_t i = 0; i < texts.size(); i++) {
        auto line = engine::Instantiate(Line, &popup);
        if (!line) return;
        if (auto rect = line->Find<engine::UIRect>()) rect->SetPosition({0, -_lineHeight * float(i) - MARGIN_VERTICLE});
        if (auto label = line->FindBelow<engine::Label>()) label->SetText(texts[i]);
        _lines.push_back(line);
    }
    // Above the whole list.
    if (auto list = Object().Parent() ? Object().Parent()->Parent() : nullptr) popup.SetParent(list);
}
