/*
 * Implements the four tabs that edit a tutorial panel: allowed input and text, pointer, hint and
 * scrim. PopulateWindow copies the panel's values into the controls and marks its cells, while
 * callbacks and clicks write straight into the parts behind _context, without a separate step to
 * apply them. Callbacks of controls test _context themselves; the hooks for clicks and for the
 * switch rely on the base class having done so. For the pointer the order of _selectedTiles
 * carries meaning: source first, then destination.
 */
#include "tools/editors/tutorial/edit_windows.h"
#include "board/view/tile_view.h"
#include "core/text/localize.h"
#include "core/text/script_localization.h"
#include "core/util/text.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "story/tutorials/ftue_coaching.h"
#include "story/tutorials/ftue_pointer.h"
#include "story/tutorials/ftue_scrim.h"
#include "story/tutorials/pointer.h"

static const Register<InputEditWindow> inputWindow("InputEditWindow");
static const Register<PointerEditWindow> pointerWindow("PointerEditWindow");
static const Register<HintEditWindow> hintWindow("HintEditWindow");
static const Register<ScrimEditWindow> scrimWindow("ScrimEditWindow");

namespace {
using Item = ForegroundManipulator::MoveableTutorialItem;

// What can be lit beside cells, in the order of the lists that offer it.
constexpr Item items[] = {Item::Invalid, Item::RocketBooster, Item::LineBooster, Item::RainbowBooster,
                          Item::RoarburstBooster};

// Others show as the last one, and stay until somebody chooses.
int PlaceOf(Item item) { return std::min(int(item), int(std::size(items)) - 1); }

// False: there is no such choice.
bool TakeItem(const Component* window, int index, Item& item) {
    // Places 0 to 4 pass; -1 or 5 is logged and leaves the item as it was.
    if (index < 0 || index >= int(std::size(items))) {
        Log::Error(window, "Invalid dropdown option: " + std::to_string(index));
        return false;
    }
    // PlaceOf goes the other way and takes the item's number as its place, so the two agree where
    // that number equals the place in the list.
    item = items[index];
    return true;
}

// False, and the field is red: that is no number of seconds.
bool TakeSeconds(const Ref<engine::TextField>& field, float& seconds) {
    // Parsed into a local first, so that unreadable text leaves the stored seconds as they were.
    float written = 0;
    bool isRead = CGUtil::FloatTryParse(field->Text(), written);
    EditorFields::SetWrong(field, !isRead);
    if (isRead) seconds = written;
    return isRead;
}

void RemoveFirst(std::vector<Vector2Int>& cells, Vector2Int cell) {
    if (auto found = std::ranges::find(cells, cell); found != cells.end()) cells.erase(found);
}
}

// ---------------------------------------------------------------------- What can be touched, and the text

void InputEditWindow::Describe(Fields& fields) {
    EditWindowBase::Describe(fields);
    ENGINE_FIELDS(InputDropdown, PopupToggle, LocKeyInput, LocKeyBackground, PossibleKeysText, LocPreviewText,
                  ValidKeyColor);
}

void InputEditWindow::OnCreated() {
    EditWindowBase::OnCreated();
    if (InputDropdown) InputDropdown->Changed.Register(this, &InputEditWindow::OnInput);
    if (PopupToggle) PopupToggle->Changed.Register(this, &InputEditWindow::OnPopup);
    if (LocKeyInput) LocKeyInput->Changed.Register(this, &InputEditWindow::OnTerm);
    // Kept before ShowTerm first paints the field, because this is the colour it goes back to for
    // an unknown key.
    if (LocKeyBackground) _locKeyBackgroundOriginalColor = LocKeyBackground->Tint();
    if (auto terms = engine::Resources->Load<engine::Text>("Terms/English"))
        _localizationTerms = engine::Json::Parse(terms->Content, "Terms/English").keys;
    // Sorted by the lower-case form so that suggestions come in order whatever their case. The
    // terms keep their own spelling, which the exact match in ShowTerm needs.
    std::ranges::sort(_localizationTerms, {}, [](auto& term) { return engine::ToLower(term); });
}

void InputEditWindow::ShowWhetherLimited() const {
    auto& input = *_context->FtueAllowInput;
    // An enabled part that allows any move limits nothing, so it counts as off just like a
    // disabled one.
    bool isUsed = input.Enabled() && input.GameBoardInputSetting != FTUEAllowInput::BoardInputSetting::AllowAnyMove;
    if (MyToggle) MyToggle->SetSilently(isUsed);
}

void InputEditWindow::PopulateWindow() {
    auto& input = *_context->FtueAllowInput;
    // The saved setting belongs to the panel that was open before and must not be restored into
    // this one.
    _settingBefore.reset();
    ShowWhetherLimited();
    // Option 0 means no booster, and a booster is its number plus one: number 2 shows as option 3,
    // and OnInput turns 3 back into 2. An active continue button outranks both and shows as 4.
    int option = input.IsAllowingBooster ? int(input.AllowedBooster) + 1 : 0;
    if (_context->FtueContinueButton->Active()) option = 4;
    if (InputDropdown) InputDropdown->SetSilently(option);
    if (PopupToggle) PopupToggle->SetSilently(_context->FtuePopup->Active());
    if (LocKeyInput) LocKeyInput->SetSilently(_context->Loc->Term);
    ShowTerm();
    for (auto cell : input.CustomAllowedMoveablePieces) ShowSelectionBox(cell, LeftClickColor);
}

void InputEditWindow::OnInput(int index) {
    if (!_context) return;
    if (index < 0 || index > 4) return Log::Error(this, "Invalid dropdown option");
    auto& input = *_context->FtueAllowInput;
    // A part that was off has limited nothing.
    if (!input.Enabled()) input.GameBoardInputSetting = FTUEAllowInput::BoardInputSetting::AllowAnyMove;
    input.SetEnabled(true);
    // Options 1 to 3 name a booster. With 0 or 4 AllowedBooster keeps its last value, but
    // PopulateWindow ignores it while this flag is off.
    input.IsAllowingBooster = index >= 1 && index <= 3;
    if (input.IsAllowingBooster) input.AllowedBooster = BoosterType(index - 1);
    // The other options leave the board setting alone. A part that was off and gets option 2 ends
    // up enabled with AllowAnyMove, so the switch still shows off.
    if (index == 0) input.GameBoardInputSetting = FTUEAllowInput::BoardInputSetting::AllowCustomMoveSet;
    _context->FtueContinueButton->SetActive(index == 4);
    ShowWhetherLimited();
    // The switch may just have been turned from code, so the boxes are brought in line with it
    // here.
    ShowBoxes(!MyToggle || MyToggle->On());
}
void InputEditWindow::OnPopup(bool isShown) {
    if (_context) _context->FtuePopup->SetActive(isShown);
}

void InputEditWindow::ComponentToggled(bool isOn) {
    using enum FTUEAllowInput::BoardInputSetting;
    // Off is stored as an enabled part that allows any move, not as a disabled one. The chosen
    // cells stay in their list, so switching on again brings back the same set.
    _context->FtueAllowInput->SetEnabled(true);
    _context->FtueAllowInput->GameBoardInputSetting = isOn ? AllowCustomMoveSet : AllowAnyMove;
}
Color InputEditWindow::CoordinateAdded(Vector2Int cell, bool) {
    auto& input = *_context->FtueAllowInput;
    // Saved for the first cell alone. By the second one the setting is already AllowCustomMoveSet,
    // and saving that would lose what has to come back when the last cell goes.
    if (input.CustomAllowedMoveablePieces.empty()) _settingBefore = input.GameBoardInputSetting;
    input.GameBoardInputSetting = FTUEAllowInput::BoardInputSetting::AllowCustomMoveSet;
    input.CustomAllowedMoveablePieces.push_back(cell);
    return LeftClickColor;
}
void InputEditWindow::CoordinateRemoved(Vector2Int cell, bool) {
    auto& input = *_context->FtueAllowInput;
    RemoveFirst(input.CustomAllowedMoveablePieces, cell);
    if (input.CustomAllowedMoveablePieces.empty() && _settingBefore) input.GameBoardInputSetting = *_settingBefore;
}

void InputEditWindow::OnTerm(const std::string& term) {
    if (!_context) return;
    _context->Loc->SetTerm(term);
    _context->Loc->SetEnabled(true);
    ShowTerm();
}
void InputEditWindow::ShowTerm() const {
    if (!LocKeyInput || !PossibleKeysText || !LocKeyBackground || !LocPreviewText) return;
    auto& written = LocKeyInput->Text();
    std::string possible, part = engine::ToLower(written);
    // Lists the terms that contain the typed part anywhere, in either case. An empty part would
    // match them all, so it lists none.
    for (auto& term : _localizationTerms)
        if (!part.empty() && engine::ToLower(term).find(part) != std::string::npos)
            possible += (possible.empty() ? "" : "\n") + term;
    PossibleKeysText->SetText(possible);
    // The key itself has to match exactly: with a term "Play_Now", typing "play" suggests it, but
    // the preview still says that the key isn't found.
    bool isTerm = std::ranges::find(_localizationTerms, written) != _localizationTerms.end();
    LocPreviewText->SetText(isTerm ? ScriptLocalization::Get(written) : "<key not found>");
    LocKeyBackground->SetTint(isTerm ? ValidKeyColor : _locKeyBackgroundOriginalColor);
}

// ---------------------------------------------------------------------- The hand

using Pointing = FTUEPointer::PointerSetting;

void PointerEditWindow::Describe(Fields& fields) {
    EditWindowBase::Describe(fields);
    ENGINE_FIELDS(MyFadeDuration, MyHoverDuration, MyDelayDuration, DemoPointer, MyDropdown);
    fields("refreshDemo", &PointerEditWindow::refreshDemo);
}

void PointerEditWindow::OnCreated() {
    EditWindowBase::OnCreated();
    // Pages are masked, so the hand stands beside all of them.
    auto canvas = Object().FindAbove<engine::Canvas>();
    auto made = DemoPointer && canvas ? engine::Instantiate(DemoPointer, &canvas->Object()) : nullptr;
    _demoPointer = made ? made->Find<Pointer>() : nullptr;
    if (made) made->SetActive(false);
    // One handler serves three fields. The member pointer says which duration a field stands for,
    // both in the panel's pointer and in the demo.
    auto hook = [this](const Ref<engine::TextField>& field, float Pointer::*duration) {
        if (field)
            field->Ended.Register(this, [this, field, duration](const std::string&) { OnDuration(field, duration); });
    };
    hook(MyFadeDuration, &Pointer::FadeDuration);
    hook(MyHoverDuration, &Pointer::HoverDuration);
    hook(MyDelayDuration, &Pointer::DelayDuration);
    if (MyDropdown) MyDropdown->Changed.Register(this, &PointerEditWindow::OnForeground);
}
void PointerEditWindow::OnDestroyed() {
    // The demo hangs under the canvas and not under this window, so it wouldn't go along with the
    // window.
    if (_demoPointer) engine::Destroy(&_demoPointer->Object());
}

void PointerEditWindow::PopulateWindow() {
    auto& pointer = *_context->FtuePointer;
    if (!MyToggle) return;
    MyToggle->SetSilently(pointer.Object().Active());
    for (auto& [field, duration] : {std::pair(MyFadeDuration, _context->Pointer->FadeDuration),
                                    {MyHoverDuration, _context->Pointer->HoverDuration},
                                    {MyDelayDuration, _context->Pointer->DelayDuration}})
        EditorFields::Show(field, engine::ToText(duration));
    // With MoveWithActiveHint the stored cells aren't marked. The destination counts for a move
    // between tiles alone, since TakeCells can leave an old one behind.
    bool isAtCells = pointer.MyPointerSetting != Pointing::MoveWithActiveHint;
    bool isBetween = pointer.MyPointerSetting == Pointing::MoveFromOneTileToAnother;
    // The source has to be marked first, because TakeCells takes the first chosen tile for it.
    if (isAtCells && pointer.SourceCoordinate) ShowSelectionBox(*pointer.SourceCoordinate, LeftClickColor);
    if (isBetween && pointer.DestinationCoordinate) ShowSelectionBox(*pointer.DestinationCoordinate, RightClickColor);
    if (MyDropdown) MyDropdown->SetSilently(PlaceOf(pointer.ForegroundItem));
    if (MyToggle->On() && !_selectedTiles.empty()) StartDemo();
}

// Without a cell the pointer stays as it was.
void PointerEditWindow::TakeCells() {
    StopDemo();
    auto& pointer = *_context->FtuePointer;
    auto cell = [this](std::size_t i) { return Vector2Int(_selectedTiles[i]->X(), _selectedTiles[i]->Y()); };
    if (_selectedTiles.empty()) return;
    pointer.SourceCoordinate = cell(0);
    bool isBetween = _selectedTiles.size() == 2;
    // Clicks on A and then B give a move from A to B. If A is taken away, B becomes the source and
    // the setting PointToTile; the old destination stays stored, but PopulateWindow and StartDemo
    // then pass over it.
    if (isBetween) pointer.DestinationCoordinate = cell(1);
    pointer.MyPointerSetting = isBetween ? Pointing::MoveFromOneTileToAnother : Pointing::PointToTile;
    StartDemo();
}
Color PointerEditWindow::CoordinateAdded(Vector2Int, bool) {
    TakeCells();
    // The base class has already added the tile, so a size of 1 means that this cell is the
    // source.
    return _selectedTiles.size() == 1 ? LeftClickColor : RightClickColor;
}
void PointerEditWindow::CoordinateRemoved(Vector2Int, bool) {
    TakeCells();
    // The one that is left is the first now.
    if (!_selectedTiles.empty()) ShowSelectionBox({_selectedTiles[0]->X(), _selectedTiles[0]->Y()}, LeftClickColor);
}

void PointerEditWindow::OnDuration(const Ref<engine::TextField>& field, float Pointer::*duration) {
    // TakeSeconds writes a readable number straight into the panel's pointer. The demo then gets a
    // copy and starts over with the new timing.
    if (!_context || !_demoPointer || !TakeSeconds(field, (*_context->Pointer).*duration)) return;
    (*_demoPointer).*duration = (*_context->Pointer).*duration;
    refreshDemo();
}
void PointerEditWindow::OnForeground(int index) {
    // Choosing an item other than Invalid ends the demo, because StartDemo returns early for
    // those.
    if (_context && TakeItem(this, index, _context->FtuePointer->ForegroundItem)) refreshDemo();
}
void PointerEditWindow::ComponentToggled(bool isOn) {
    _context->FtuePointer->Object().SetActive(isOn);
    StopDemo();
    if (isOn) StartDemo();
}

void PointerEditWindow::refreshDemo() {
    StopDemo();
    if (_context) StartDemo();
}
void PointerEditWindow::StopDemo() {
    if (!_demoPointer) return;
    _demoPointer->CancelAnimations();
    _demoPointer->Object().SetActive(false);
}
void PointerEditWindow::StartDemo() {
    // Needs a context: refreshDemo tests for one, and the other callers are reached through the
    // base class while a window is open.
    auto& pointer = *_context->FtuePointer;
    auto setting = pointer.MyPointerSetting;
    // What it could lift stands on the board of the game.
    if (!_demoPointer || pointer.ForegroundItem != Item::Invalid) return;
    // The number of marked tiles must fit the setting before the coordinates are read below. A
    // move between tiles of which just one could be marked, for example, shows no demo.
    bool isAt = setting == Pointing::PointToTile && _selectedTiles.size() == 1;
    bool isBetween = setting == Pointing::MoveFromOneTileToAnother && _selectedTiles.size() == 2;
    _demoPointer->Object().SetActive(isAt || isBetween);
    _demoPointer->Object().SetSiblingIndex(INT32_MAX);
    if (isAt) _demoPointer->AnimateTo(*pointer.SourceCoordinate);
    if (isBetween) _demoPointer->AnimateBetween(*pointer.SourceCoordinate, *pointer.DestinationCoordinate);
}

// ---------------------------------------------------------------------- What the board suggests

using Hinting = FTUEHintDisplay::HintDisplaySetting;

void HintEditWindow::Describe(Fields& fields) {
    EditWindowBase::Describe(fields);
    ENGINE_FIELDS(CustomHintExplanation, HintSettingDropdown, DelayDuration, HighlightHintSelectionColor);
}
void HintEditWindow::OnCreated() {
    EditWindowBase::OnCreated();
    if (HintSettingDropdown) HintSettingDropdown->Changed.Register(this, &HintEditWindow::OnSetting);
    if (DelayDuration) DelayDuration->Ended.Register(this, &HintEditWindow::OnDelay);
}

void HintEditWindow::PopulateWindow() {
    auto& hint = *_context->FtueHintDisplay;
    if (MyToggle) MyToggle->SetSilently(hint.Enabled());
    // The entries of the dropdown must stand in the order of HintDisplaySetting, because the
    // number goes in and out by plain casts.
    if (HintSettingDropdown) HintSettingDropdown->SetSilently(int(hint.MyHintDisplaySetting));
    if (CustomHintExplanation) CustomHintExplanation->SetActive(hint.MyHintDisplaySetting == Hinting::MyCustomHint);
    EditorFields::Show(DelayDuration, engine::ToText(hint.DelayDuration));
    // The match cells go first. If the source or the destination is among them, the later call
    // repaints its box in the colour of that role.
    for (auto cell : hint.CustomMatchCoordinates) ShowSelectionBox(cell, HighlightHintSelectionColor);
    if (hint.SourceCoordinate) ShowSelectionBox(*hint.SourceCoordinate, LeftClickColor);
    if (hint.DestinationCoordinate) ShowSelectionBox(*hint.DestinationCoordinate, RightClickColor);
}

void HintEditWindow::OnSetting(int index) {
    if (!_context) return;
    _context->FtueHintDisplay->MyHintDisplaySetting = Hinting(index);
    if (index > int(Hinting::NoHint)) return Log::Error(this, "Invalid hint display setting.");
    if (CustomHintExplanation) CustomHintExplanation->SetActive(Hinting(index) == Hinting::MyCustomHint);
}
void HintEditWindow::OnDelay(const std::string&) {
    if (_context) TakeSeconds(DelayDuration, _context->FtueHintDisplay->DelayDuration);
}
void HintEditWindow::ComponentToggled(bool isOn) { _context->FtueHintDisplay->SetEnabled(isOn); }

bool HintEditWindow::ShouldSelectCoordinate(Vector2Int, bool) {
    // Taking a cell away doesn't pass through here, so a marked cell can be removed under the
    // other settings too.
    return _context->FtueHintDisplay->MyHintDisplaySetting == Hinting::MyCustomHint;
}
Color HintEditWindow::CoordinateAdded(Vector2Int cell, bool) {
    auto& hint = *_context->FtueHintDisplay;
    // The role depends on what is still free, not on the mouse button: clicks on A, B and C give
    // source, destination and match cell. If A is taken away, the next new cell becomes the
    // source, while B and C keep their roles.
    if (!hint.SourceCoordinate) {
        hint.SourceCoordinate = cell;
        return LeftClickColor;
    }
    if (!hint.DestinationCoordinate) {
        hint.DestinationCoordinate = cell;
        return RightClickColor;
    }
    hint.CustomMatchCoordinates.push_back(cell);
    return HighlightHintSelectionColor;
}
void HintEditWindow::CoordinateRemoved(Vector2Int cell, bool) {
    auto& hint = *_context->FtueHintDisplay;
    // A cell can hold more than one role but has a single box, so it is cleared from each of them.
    if (hint.SourceCoordinate == cell) hint.SourceCoordinate.reset();
    if (hint.DestinationCoordinate == cell) hint.DestinationCoordinate.reset();
    RemoveFirst(hint.CustomMatchCoordinates, cell);
}

// ---------------------------------------------------------------------- The dark

using Darkening = FTUEScrim::ScrimSetting;

void ScrimEditWindow::Describe(Fields& fields) {
    EditWindowBase::Describe(fields);
    ENGINE_FIELDS(AlphaSlider, MyDropdown);
}
void ScrimEditWindow::OnCreated() {
    EditWindowBase::OnCreated();
    if (MyDropdown) MyDropdown->Changed.Register(this, &ScrimEditWindow::OnForeground);
    if (AlphaSlider) AlphaSlider->Changed.Register(this, &ScrimEditWindow::SetScrimAlpha);
}

float ScrimEditWindow::ScrimAlpha() const { return _context ? _context->MyScrim->ScrimColor.a : 0; }
void ScrimEditWindow::SetScrimAlpha(float alpha) {
    if (_context) _context->MyScrim->ScrimColor.a = alpha;
}

void ScrimEditWindow::PopulateWindow() {
    auto& scrim = *_context->FtueScrim;
    if (MyToggle) MyToggle->SetSilently(scrim.Object().Active());
    if (AlphaSlider) AlphaSlider->SetSilently(ScrimAlpha());
    if (scrim.MyScrimSetting == Darkening::ScrimCustomMask) {
        // A cell in both lists gets one box, which ends up in the colour of the second list.
        for (auto cell : scrim.CustomMaskCoordinates1) ShowSelectionBox(cell, LeftClickColor);
        for (auto cell : scrim.CustomMaskCoordinates2) ShowSelectionBox(cell, RightClickColor);
    }
    if (MyDropdown) MyDropdown->SetSilently(PlaceOf(scrim.ForegroundItem));
}

// Without any cell all would be dark, so it is the first one that replaces the light around the suggested move.
Color ScrimEditWindow::CoordinateAdded(Vector2Int cell, bool isRightClick) {
    auto& scrim = *_context->FtueScrim;
    scrim.MyScrimSetting = Darkening::ScrimCustomMask;
    (isRightClick ? scrim.CustomMaskCoordinates2 : scrim.CustomMaskCoordinates1).push_back(cell);
    return isRightClick ? RightClickColor : LeftClickColor;
}
void ScrimEditWindow::CoordinateRemoved(Vector2Int cell, bool) {
    // The click that removes a cell needn't use the button that added it, so both lists are
    // searched.
    RemoveFirst(_context->FtueScrim->CustomMaskCoordinates1, cell);
    RemoveFirst(_context->FtueScrim->CustomMaskCoordinates2, cell);
}
// Switches the scrim's object and not the component; PopulateWindow reads the same flag back.
void ScrimEditWindow::ComponentToggled(bool isOn) { _context->FtueScrim->Object().SetActive(isOn); }
void ScrimEditWindow::OnForeground(int index) {
    if (_context) TakeItem(this, index, _context->FtueScrim->ForegroundItem);
}
