/*
 * Edits two lists of the board: links between conveyor belts, and blankets. In both panels
 * InitWithData fills the rows from the board, and Write builds a changed list beside the board's
 * own, which it replaces only if the edited fields could be read. The rows match the board by
 * order, not by an identity. A conveyor row may still be empty and have no link, so places among
 * links are counted over the rows with IsLink. Blanket rows match by index, and a new list of
 * blankets goes through Replace, which also renews the covered cells.
 */
#include "tools/editors/panels/board_lists.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/blankets.h"
#include "board/rules/board_model.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/block_selector.h"
#include "tools/editors/panels/goal_edits.h"

static const Register<ConveyorLinkEntry> linkEntry("ConveyorLinkEntry");
static const Register<ConveyorPanel> conveyorPanel("ConveyorPanel");
static const Register<BlanketEditorObject> blanketEntry("BlanketEditorObject");
static const Register<BlanketPanel> blanketPanel("BlanketPanel");

// ---------------------------------------------------------------------- Links between belts

void ConveyorLinkEntry::Describe(Fields& fields) {
    ENGINE_FIELDS(fx, fy, tx, ty);
    fields("OnRemove", &ConveyorLinkEntry::OnRemove);
    fields("OnEdited", &ConveyorLinkEntry::OnEdited);
}

void ConveyorPanel::Describe(Fields& fields) {
    EditorPanel::Describe(fields);
    ENGINE_FIELDS(EntryTemplate, DataPanel);
    fields("OnPlusBtn", &ConveyorPanel::OnPlusBtn);
}

void ConveyorPanel::Resize(std::size_t count) {
    ResizeRows(Rows, count, EntryTemplate, DataPanel, [this](auto& row) {
        row->Removed.Register(this, &ConveyorPanel::OnRemove);
        row->Edited.Register(this, &ConveyorPanel::OnEdited);
    });
}

// A field that isn't there counts as empty, so one number in any field is enough to make the row
// not empty.
static bool IsEmpty(const Ref<ConveyorLinkEntry>& row) {
    return std::ranges::all_of(std::array{row->fx, row->fy, row->tx, row->ty},
                               [](auto& field) { return !field || field->Text().empty(); });
}

// Rows that are still empty keep their places among the links.
void ConveyorPanel::InitWithData() {
    auto& links = Editing->Board().Conveyors.ConveyorLinks;
    // If as many rows are filled as there are links, the rows stay and empty ones are passed over.
    // With the rows A, empty, B and two links, the links go to A and B, and the gap stays.
    // Otherwise, or when the panel was just opened, the rows are cut or extended to the links, and
    // each is a link.
    bool areSame = !IsJustOpened() && std::size_t(std::ranges::count_if(Rows, std::not_fn(IsEmpty))) == links.size();
    if (!areSame) Resize(links.size());
    auto link = links.begin();
    for (auto& row : Rows) {
        row->IsLink = !areSame || !IsEmpty(row);
        // Goes on before link is advanced, as an empty row uses up no link.
        if (!row->IsLink) continue;
        Show(row->fx, link->FromX);
        Show(row->fy, link->FromY);
        Show(row->tx, link->ToX);
        Show(row->ty, link->ToY);
        link++;
    }
}

// An empty row. It becomes a link with its first number.
void ConveyorPanel::OnPlusBtn() {
    Resize(Rows.size() + 1);
    // There may be no row even after Resize, and back() needs one.
    if (Rows.empty()) return;
    // Only the fields are blanked. The board isn't touched, since the row has no link until Write
    // finds an edited field in it.
    for (auto& field : {Rows.back()->fx, Rows.back()->fy, Rows.back()->tx, Rows.back()->ty}) Show(field, "");
}

void ConveyorPanel::OnRemove(const Ref<ConveyorLinkEntry>& row) {
    auto found = std::ranges::find(Rows, row);
    if (found == Rows.end()) return;
    // Counts the link rows before this one, which is the index of its link. With the rows link,
    // empty, link, the last has place 1 although it is row 2. This and IsLink have to be read
    // before the row is destroyed.
    auto place = std::count_if(Rows.begin(), found, [](auto& other) { return other->IsLink; });
    bool isLink = row->IsLink;
    engine::Destroy(&row->Object());
    Rows.erase(found);
    auto& links = Editing->Board().Conveyors.ConveyorLinks;
    // An empty row has nothing in the level, so it goes without a step.
    if (isLink) Step([&] { links.erase(links.begin() + place); });
}

void ConveyorPanel::Write() {
    // A copy, so that one bad number leaves all links of the board as they were.
    auto links = Editing->Board().Conveyors.ConveyorLinks;
    bool isRead = true;
    std::size_t place = 0;
    for (auto& row : Rows) {
        auto inputs = {row->fx, row->fy, row->tx, row->ty};
        bool isEdited = std::ranges::any_of(inputs, [this](auto& field) { return IsEdited(field); });
        if (!isEdited && !row->IsLink) continue;
        // A row that was empty gets its link between those of its neighbours. With the rows link,
        // new, link it is inserted at 1, and the old link 1 moves to 2, where the next row finds
        // it. IsLink isn't set here but in InitWithData, so after a failed read the row still
        // counts as new.
        if (!row->IsLink) links.insert(links.begin() + std::ptrdiff_t(place), ConveyorLink());
        // The place moves on for unedited links too. Otherwise the next row would write into the
        // wrong one.
        auto& link = links[place++];
        if (!isEdited) continue;
        if (std::ranges::any_of(inputs, [](auto& field) { return field && field->Text().empty(); }))
            Log::Warning(this, "A non digit type entered in a digit only field!");
        // The board has no cells below 0, and the file would lose the link.
        auto take = [this](const Field& field, int& number) {
            bool isCell = Take(field, number) && number >= 0;
            if (!isCell) EditorFields::SetWrong(field, true);
            return isCell;
        };
        // The &= doesn't cut short, so all four fields are tried and each bad one is marked.
        isRead &= take(row->fx, link.FromX);
        isRead &= take(row->fy, link.FromY);
        isRead &= take(row->tx, link.ToX);
        isRead &= take(row->ty, link.ToY);
    }
    if (isRead) Editing->Board().Conveyors.ConveyorLinks = links;
}

// ---------------------------------------------------------------------- Blankets

void BlanketEditorObject::Describe(Fields& fields) {
    ENGINE_FIELDS(XInput, YInput, WInput, HInput, GoalInput);
    fields("OnEdited", &BlanketEditorObject::OnEdited);
    fields("MoveLeft", &BlanketEditorObject::MoveLeft);
    fields("MoveRight", &BlanketEditorObject::MoveRight);
    fields("RemoveBlanket", &BlanketEditorObject::RemoveBlanket);
}

void BlanketPanel::Describe(Fields& fields) {
    EditorPanel::Describe(fields);
    ENGINE_FIELDS(EntryTemplate, DataPanel);
    fields("AddBlanketPressed", &BlanketPanel::AddBlanketPressed);
}

void BlanketPanel::Prepare(const Ref<BlanketEditorObject>& row) {
    row->Edited.Register(this, &BlanketPanel::OnEdited);
    row->Moved.Register(this, &BlanketPanel::OnMoved);
    row->Removed.Register(this, &BlanketPanel::OnRemoved);
    if (!row->GoalInput) return;
    row->GoalInput->Choosing.Register(this, &BlanketPanel::OnChooseGoal);
    // The event brings its row, which OnEdited doesn't take, so a lambda drops it.
    row->GoalInput->ValueEdited.Register(this, [this](const Ref<BlockValueEntry>&) { OnEdited(); });
}

void BlanketPanel::InitWithData() {
    auto& blankets = Editing->Board().Blankets.OnBoard;
    ResizeRows(Rows, blankets.size(), EntryTemplate, DataPanel, [this](auto& row) { Prepare(row); });
    for (std::size_t i = 0; i < std::min(blankets.size(), Rows.size()); i++) {
        auto& row = *Rows[i];
        auto& blanket = *blankets[i];
        Show(row.XInput, blanket.X);
        Show(row.YInput, blanket.Y);
        Show(row.WInput, blanket.Width);
        Show(row.HInput, blanket.Height);
        // A blanket without a goal leaves the goal input as it is.
        if (!row.GoalInput || !blanket.Goal) continue;
        auto name = GoalEdits::NameOf(*blanket.Goal);
        row.GoalInput->SetMyBlock(NewBlock(name));
        // The button bears the name of what it shows, so the picture is drawn again only for
        // another goal.
        if (row.GoalInput->PieceName() != name) row.GoalInput->ShowPiece(name);
        Show(row.GoalInput->MyValue, blanket.Goal->Value);
    }
}

// The marks of all tiles are cleared first, because a blanket that moved, shrank or went would
// otherwise leave its old cells covered. Init has to come after that, or the clearing would undo
// it.
void BlanketPanel::Replace(const Blankets& blankets) {
    auto& board = Editing->Board();
    board.ForAllTiles([](TileModel& tile) { tile.SetBlanket(false); });
    board.Blankets.OnBoard = blankets;
    for (auto& blanket : blankets) blanket->Init(board);
}

void BlanketPanel::Write() {
    auto& board = Editing->Board();
    Blankets blankets;
    bool isRead = true, isAnyEdited = false;
    for (std::size_t i = 0; i < Rows.size() && i < board.Blankets.OnBoard.size(); i++) {
        auto& row = *Rows[i];
        auto& old = *board.Blankets.OnBoard[i];
        // Place and size are read into a new model, so the blanket on the board keeps its own
        // until all rows have passed.
        auto made = std::make_shared<BlanketModel>();
        made->X = old.X;
        made->Y = old.Y;
        made->Width = old.Width;
        made->Height = old.Height;
        made->Goal = old.Goal;
        isRead &= Take(row.XInput, made->X);
        isRead &= Take(row.YInput, made->Y);
        isRead &= Take(row.WInput, made->Width);
        isRead &= Take(row.HInput, made->Height);
        if (row.GoalInput && made->Goal && IsEdited(row.GoalInput->MyValue)) {
            isAnyEdited = true;
            isRead &= Take(row.GoalInput->MyValue, made->Goal->Value);
            // A goal whose number was emptied asks for 1.
            if (row.GoalInput->InputText().empty()) made->Goal->Value = 1;
        }
        // Nothing lies beside the board. A sum could overflow.
        auto refuse = [&](const Field& place, int at, const Field& size, int length, int most) {
            // On a board 9 wide, a blanket at 7 has 9 - 7 = 2 cells left: width 2 fits, 3 is too
            // long. The length is only judged when the place is on the board, so just one of the
            // two flags can be set.
            bool isOutside = at < 0 || at >= most, isTooLong = !isOutside && (length < 1 || length > most - at);
            if (isOutside) EditorFields::SetWrong(place, true);
            // Marks the field that caused it. If X went from 5 to 7 and width 3 wasn't edited, X
            // is the wrong one.
            if (isTooLong) EditorFields::SetWrong(IsEdited(size) ? size : place, true);
            return isOutside || isTooLong;
        };
        bool isEdited = IsEdited(row.XInput) || IsEdited(row.YInput) || IsEdited(row.WInput) || IsEdited(row.HInput);
        isAnyEdited |= isEdited;
        // Only blankets whose place or size was edited are checked, so one that already lay
        // outside doesn't block changes to others.
        if (isRead && isEdited) {
            isRead &= !refuse(row.XInput, made->X, row.WInput, made->Width, board.TileWidth);
            isRead &= !refuse(row.YInput, made->Y, row.HInput, made->Height, board.TileHeight);
        }
        blankets.push_back(made);
    }
    // Without an edit the board keeps its blankets, and nobody is told of a change.
    if (!isRead || !isAnyEdited) return;
    Replace(blankets);
    Editing->BoardChanged.Invoke();
}

// An unknown row gives the number of rows and not -1, so callers have to compare with the upper
// end.
int BlanketPanel::PlaceOf(const Ref<BlanketEditorObject>& row) const {
    return int(std::ranges::find(Rows, row) - Rows.begin());
}

void BlanketPanel::AddBlanketPressed() {
    Step([this] {
        auto blankets = Editing->Board().Blankets.OnBoard;
        auto made = std::make_shared<BlanketModel>();
        // The smallest size that Write accepts.
        made->Width = made->Height = 1;
        made->Goal = GoalEdits::GetGoalFromTypeStr("red", 10);
        blankets.push_back(made);
        Replace(blankets);
    });
    Editing->BoardChanged.Invoke();
}

void BlanketPanel::OnMoved(const Ref<BlanketEditorObject>& row, int way) {
    auto blankets = Editing->Board().Blankets.OnBoard;
    int from = PlaceOf(row), to = from + way;
    // Also ends the move for the first row to the left and the last to the right.
    if (std::min(from, to) < 0 || std::max(from, to) >= int(blankets.size())) return;
    // A waiting goal request holds the place of its blanket as a number. After the swap the answer
    // could go to the wrong one.
    BlockSelector::DropAnyRequest();
    std::swap(blankets[std::size_t(from)], blankets[std::size_t(to)]);
    Step([&] { Replace(blankets); });
}

void BlanketPanel::OnRemoved(const Ref<BlanketEditorObject>& row) {
    auto blankets = Editing->Board().Blankets.OnBoard;
    int place = PlaceOf(row);
    if (place >= int(blankets.size())) return;
    // Removing a blanket moves all later ones down by one, so a waiting request for blanket 3
    // would hit the former blanket 4.
    BlockSelector::DropAnyRequest();
    blankets.erase(blankets.begin() + place);
    Step([&] { Replace(blankets); });
    Editing->BoardChanged.Invoke();
}

void BlanketPanel::OnChooseGoal(const Ref<BlockValueEntry>& entry) {
    auto selector = BlockSelector::Find();
    // The event brings the goal input, so its row is found by comparing that field.
    auto row = std::ranges::find(Rows, entry, [](auto& each) { return each->GoalInput; });
    if (!selector || row == Rows.end()) return;
    auto place = std::size_t(row - Rows.begin());
    Editing->MyState = LevelEditing::State::GOAL_SELECT;
    selector->Ask("blanket " + std::to_string(place + 1), Editing->EditorTemplate.GoalTypes, BlockSelectType::GOAL,
                  this, [this, place](const BlockPtr& block, const std::string& name) {
                      // The selector may answer with a block or with only a name, and either can
                      // name the goal.
                      auto type = block ? block->ToString() : name;
                      auto& blankets = Editing->Board().Blankets.OnBoard;
                      // The board is asked again when the answer comes, as it may have fewer
                      // blankets than when the question was put.
                      if (type.empty() || place >= blankets.size()) return;
                      Editing->MyState = LevelEditing::State::EDITING;
                      Step([&] {
                          auto& goal = blankets[place]->Goal;
                          // The number outlives the change of type: 10 red becomes 10 blue.
                          // Without a former goal it begins at 1.
                          goal = GoalEdits::GetGoalFromTypeStr(type, goal ? goal->Value : 1);
                      });
                      Editing->BoardChanged.Invoke();
                  });
}
