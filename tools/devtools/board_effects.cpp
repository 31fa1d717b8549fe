/*
 * Sets up a small board with one effect in its middle and plays it, so that breakers, combos and
 * obstacles can be looked at one by one. The controls choose a mode, a preset, pieces and colours,
 * but those only change settings: reset clears the old board, builds a new one from them and
 * starts the effect. PlacePieces and TestEffect branch on the same mode and share _breaks, so the
 * number of layers and the number of hits go together. Timed steps use the board model without
 * asking whether it exists, so Clear must cancel them before it lets the model go.
 */
#include "tools/devtools/board_effects.h"
#include "app/game/game_manager.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/areas/loot.h"
#include "board/rules/specials/rockets.h"
#include "board/view/board_view.h"
#include "effects/particle_manager.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"

// Built before main runs, this makes the class known under its name.
static const Register<BoardEffectTestManager> registered("BoardEffectTestManager");

using Mode = BoardEffectTestMode;
using enum BlockTypes;

// When the first hit comes, and how long it is to the next.
static constexpr float soon = 0.25f, period = 0.5f;

namespace {
// What a preset sets. Where it names no piece, or no number of hits, that stays.
struct Preset {
    Mode mode;
    std::optional<BlockTypes> first, second;
    int breaks = 0;
};
// A preset is chosen by its place here, so a row added before the end shifts the numbers of all
// that follow. For example, 0 is the row breaker alone and 3 joins it with the column breaker.
const Preset presets[] = {
    {Mode::SingleBreaker, ROW_BREAKER},
    {Mode::SingleBreaker, COLUMN_BREAKER},
    {Mode::SingleBreaker, X_BREAKER},
    {Mode::ComboBreaker, ROW_BREAKER, COLUMN_BREAKER},
    {Mode::ComboBreaker, ROW_BREAKER, X_BREAKER},
    {Mode::SingleBreaker, BOMB_BREAKER},
    {Mode::ComboBreaker, BOMB_BREAKER, ROW_BREAKER},
    {Mode::ComboBreaker, BOMB_BREAKER, X_BREAKER},
    {Mode::ComboBreaker, BOMB_BREAKER, BOMB_BREAKER},
    {Mode::ComboBreaker, RAINBOW, MATCH},
    {Mode::ComboBreaker, RAINBOW, ROW_BREAKER},
    {Mode::ComboBreaker, RAINBOW, BOMB_BREAKER},
    {Mode::ComboBreaker, RAINBOW, RAINBOW},
    {Mode::SingleBreaker, ROCKET},
    {Mode::ComboBreaker, ROCKET, ROW_BREAKER},
    {Mode::ComboBreaker, ROCKET, X_BREAKER},
    {Mode::ComboBreaker, ROCKET, BOMB_BREAKER},
    {Mode::ComboBreaker, ROCKET, ROCKET},
    {Mode::ComboBreaker, ROCKET, RAINBOW},
    {Mode::MiniAmulet, {}, {}, 3},
    {Mode::LargeAmulet, {}, {}, 8},
    {Mode::WishingWell},
    {Mode::ColoredPie},
    {Mode::LayeredBlock},
};

// An obstacle with its hits, as "rocks_5".
struct Layered {
    int breaks = 1;
    std::string name = "rocks_1";
};
// Gives each type its name with all layers on and the number of hits that takes them off, so the
// two must agree: ICE is "ice_3" and 3 hits. A type not listed becomes "rocks_1" with one hit.
Layered LayeredOf(BlockTypes type) {
    switch (type) {
    case WAFFLE: return {3, "waffle_3"};
    case ICE: return {3, "ice_3"};
    case ROCK: return {5, "rocks_5"};
    case METAL_ROCK: return {5, "metal_rock_5"};
    case FLAN: return {2, "flan_2"};
    // It hides whatever a level puts into it, and is nothing by itself.
    case BLOCK_HIDER: return {1, ""};
    default: return {};
    }
}

// Not every piece has a name in each colour.
BlockPtr NewPiece(const std::string& name, BlockColors color) {
    // An empty name gives no piece, and callers have to check for that. The colour is put on
    // afterwards, and only where the type has one.
    auto piece = name.empty() ? nullptr : NewBlock(name);
    if (BlockModel::IsAnyColoredType(piece.get())) piece->ChangeColor(color);
    return piece;
}

template <class T> std::vector<std::string> NamesOfAll(const std::vector<T>& values) {
    std::vector<std::string> names;
    for (auto value : values) names.emplace_back(engine::NameOf(value));
    return names;
}
// A value that isn't in the list gives the list's size, one past the last place.
template <class T> int PlaceOf(const std::vector<T>& values, T value) {
    return int(std::ranges::find(values, value) - values.begin());
}
}

void BoardEffectTestManager::Describe(Fields& fields) {
    // The members with an underscore are listed under names without it. The methods are listed
    // too, so that they can be reached by name like the fields.
    fields("ParticleManagerRef", _particleManager);
    ENGINE_FIELDS(GameResourcesRef, TestableSwappableGamePiece, TestableSwappableGamePieceColor, TestableLayeredBlocks,
                  TimeScaleText, ModeText, FakeBoardRoot, BoardRoot, DropdownGamePieceType01, DropdownGamePieceColor01,
                  DropdownGamePieceType02, DropdownGamePieceColor02, DropdownLayeredBlockType, ColoredPieSlice);
    fields("ColoredPieTestColors", _coloredPieTestColors);
    fields("ColoredPieTestPos", _coloredPieTestPos);
    fields("SetTestMode", &BoardEffectTestManager::SetTestMode);
    fields("SetTestPreset", &BoardEffectTestManager::SetTestPreset);
    fields("OnUpdateBlockType01", &BoardEffectTestManager::OnUpdateBlockType01);
    fields("OnUpdateBlockType02", &BoardEffectTestManager::OnUpdateBlockType02);
    fields("OnUpdateBlockColor01", &BoardEffectTestManager::OnUpdateBlockColor01);
    fields("OnUpdateBlockColor02", &BoardEffectTestManager::OnUpdateBlockColor02);
    fields("OnUpdateLayeredBlock", &BoardEffectTestManager::OnUpdateLayeredBlock);
    fields("TestEffect", &BoardEffectTestManager::TestEffect);
    fields("TestSingleBreaker", &BoardEffectTestManager::TestSingleBreaker);
    fields("TestCombo", &BoardEffectTestManager::TestCombo);
    fields("reset", &BoardEffectTestManager::reset);
    fields("ToggleTimeScale", &BoardEffectTestManager::ToggleTimeScale);
}

// ---------------------------------------------------------------------- Start and end

void BoardEffectTestManager::OnCreated() {
    // Both managers are made only if none exists yet, and they become children of this object.
    GameManager->TestBoardEffect();
    if (!ParticleManager::instance() && _particleManager) engine::Instantiate(_particleManager, &Object());
    if (!GameResourceManager::instance() && GameResourcesRef) engine::Instantiate(GameResourcesRef, &Object());
}

void BoardEffectTestManager::OnStart() {
    if (FakeBoardRoot) FakeBoardRoot->SetActive(false);
    // Passing the present scale changes nothing but writes it into the text. The lists must be
    // filled before updateUI, which picks entries in them.
    ToggleTimeScale(engine::Time->TimeScale());
    FillDropDowns();
    updateUI();
    // The pieces can be made from the next frame on.
    Later(0, [this] { BuildBoard(); });
}

void BoardEffectTestManager::OnDestroyed() {
    Clear();
    // The time scale belongs to the whole engine, so a slowed test must not leave it behind for
    // the next scene.
    engine::Time->SetTimeScale(1);
    // Another scene may start the game itself.
    GameManager->Shutdown();
}

// Takes down the board and everything still planned for it. The steps from Later hang on this
// object and use _boardModel unchecked, so they are cancelled first. The view cleans up while its
// object is still there.
void BoardEffectTestManager::Clear() {
    engine::CancelTweens(&Object());
    if (_boardObj) {
        engine::CancelTweens(_boardObj);
        if (auto view = _boardObj->Find<BoardView>()) view->OnCleanUpBoard();
        engine::Destroy(_boardObj);
    }
    // All later steps of the board go with it.
    _boardModel = nullptr;
}

// ---------------------------------------------------------------------- The board

void BoardEffectTestManager::BuildBoard() {
    // Moves the board down and to the left of its root, so that the root lies inside it and not at
    // its corner. Without a root the board stays where it was made.
    constexpr Vector3 corner(-4, -5, 0);
    _boardObj = SceneObject::Make("Board");
    // Without an object no model is made either, and the tests then return at once.
    if (!_boardObj) return;
    if (BoardRoot) {
        _boardObj->SetParent(BoardRoot);
        _boardObj->SetLocalPosition(corner);
    }
    _boardModel = BoardModel::CreateSimpleBoard(_boardWidth);
    _boardModel->BalanceAfterSwap = false;
    auto view = _boardObj->Add<BoardView>();
    // The order matters: the view gets its tiles from the model, the pieces are put into the
    // model, and only then does PopulateBoard show them. Pieces placed later would not be among
    // those it finds.
    view->InitFromBoardModel(*_boardModel);
    view->SetupTiles();
    PlacePieces();
    _boardModel->InitBoardInGame();
    view->PopulateBoard();
}

// Puts what the mode needs into the middle of the board. Every known mode returns from the switch,
// so the warning is reached only by a number that SetTestMode turned into a mode without checking
// it.
void BoardEffectTestManager::PlacePieces() {
    auto place = [&](const BlockPtr& piece, Vector2Int cell) { _boardModel->GetTile(cell)->AddBlock(piece); };
    auto first = NewPiece(_blockName01, Color01), second = NewPiece(_blockName02, Color02);
    switch (TestMode) {
    case Mode::SingleBreaker:
        if (first) place(first, Middle);
        return;
    case Mode::ComboBreaker:
        // A combo needs both pieces. If either is missing, the board stays without them.
        if (!first || !second) return;
        place(first, Middle);
        // The second piece lies right of the middle, in the cell that TestCombo swaps with.
        return place(second, Middle + Vector2Int(1, 0));
    case Mode::LayeredBlock: {
        auto layered = LayeredOf(LayeredBlock);
        // Kept for TestEffect, so that as many hits follow as there are layers: rocks_5 gets 5.
        _breaks = layered.breaks;
        PlaceLayered(layered.name, 0);
        return;
    }
    // The amulets take the number of hits last set, by a preset or by a layered block built
    // before. The presets set 3 for the mini amulet and 8 for the large one.
    case Mode::MiniAmulet: PlaceLayered("red_mini_amulet", _breaks); return;
    case Mode::LargeAmulet: PlaceLayered("large_amulet", _breaks); return;
    case Mode::WishingWell:
        // The well gets as many charges as breaks, here 3, which is also the number of hits
        // TestEffect gives it.
        if (auto well = std::dynamic_pointer_cast<GeneratorModel>(PlaceLayered("generator_bomb_breaker", 3)))
            well->Charges = well->Breaks;
        return;
    case Mode::ColoredPie: return PlacePie();
    }
    Log::Warning(this, "Unhandled test mode " + std::to_string(int(TestMode)) + ".");
}

// Without a number of its own the piece has that of its name.
BlockPtr BoardEffectTestManager::PlaceLayered(const std::string& name, int breaks) const {
    // No name, or a block that isn't layered, gives null and leaves the board as it is. The block
    // hider ends here with its empty name.
    auto block = name.empty() ? nullptr : std::dynamic_pointer_cast<LayeredBlockModel>(NewBlock(name));
    if (!block) return nullptr;
    if (breaks > 0) block->Breaks = breaks;
    // A large obstacle covers more than a single tile can hold, so the board keeps it in a list of
    // its own. Its position and facing are set before it is added there.
    if (auto large = std::dynamic_pointer_cast<LargeObstacleModel>(block)) {
        large->BoardPos = Middle;
        large->SetFacing(Direction::DOWN);
        _boardModel->LargeObstacles.AddLargeObstacleAt(Middle.x, Middle.y, large, false);
    } else {
        _boardModel->GetTile(Middle)->AddBlock(block);
    }
    return block;
}

// Colours and positions are two lists that belong together by index, so the shorter one is the
// limit. With 6 colours, 4 positions and a setting of 5 there are 4 slices, and a negative setting
// gives none.
int BoardEffectTestManager::Slices() const {
    auto most = std::min(_coloredPieTestColors.size(), _coloredPieTestPos.size());
    return std::clamp(ColoredPieSlice, 0, int(most));
}
Vector2Int BoardEffectTestManager::PieNeighbour(int slice) const {
    // The slice isn't checked here and must be below Slices(). The offsets are stored as floats
    // and cut to whole cells.
    auto offset = _coloredPieTestPos[std::size_t(slice)];
    return Middle + Vector2Int(int(offset.x), int(offset.y));
}

void BoardEffectTestManager::PlacePie() const {
    // With no slices the 0 passed here leaves the pie the number from its name. Neighbours that
    // fall off the board are skipped.
    PlaceLayered("colored_pie", Slices());
    for (int i = 0; i < Slices(); i++)
        if (auto* tile = _boardModel->GetTile(PieNeighbour(i)))
            if (auto piece = NewBlock(_coloredPieTestColors[std::size_t(i)])) tile->AddBlock(piece);
}

// ---------------------------------------------------------------------- The effect

void BoardEffectTestManager::Later(float delay, std::function<void()> step) {
    // Tying each step to this object lets Clear cancel them all with one call.
    engine::After(&Object(), delay, std::move(step));
}

// Hits the middle cell again and again, as if matches were made beside it. Three hits at half a
// second come at 0.25, 0.75 and 1.25 s.
void BoardEffectTestManager::HitMiddle(int times, float each) {
    for (int i = 0; i < times; i++)
        Later(soon + float(i) * each, [this] {
            // Each hit has a source block of its own that never lies on the board. The options
            // hold only a bare pointer to it and the shared one ends with this step, so whatever
            // reads the source later depends on Remember being called first.
            auto source = std::make_shared<BlockModel>(BlockColors::NONE, MATCH);
            _boardModel->Remember(source);
            _boardModel->BreakBlock(Middle.x, Middle.y, 0, {.fromMatch = true, .source = source.get()});
        });
}

void BoardEffectTestManager::TestSingleBreaker() {
    if (!_boardModel) return;
    // The delay is passed to the model here instead of going through Later.
    _boardModel->BreakBlock(Middle.x, Middle.y, soon, {.fromMatch = true});
    // In a level they wait for the end of the pass.
    _boardModel->Rockets.FirePendingRockets();
}
void BoardEffectTestManager::TestCombo() {
    // The same two cells that PlacePieces fills for a combo.
    if (_boardModel) _boardModel->Swap(Middle.x, Middle.y, Middle.x + 1, Middle.y);
}

// Starts the effect for the present mode on the board as it was built. If the mode has changed
// since then, the board doesn't fit it until reset builds a new one.
void BoardEffectTestManager::TestEffect() {
    if (!_boardModel) return;
    switch (TestMode) {
    case Mode::SingleBreaker: return TestSingleBreaker();
    case Mode::ComboBreaker: return TestCombo();
    case Mode::LayeredBlock: return HitMiddle(_breaks, period);
    case Mode::MiniAmulet:
        HitMiddle(_breaks, period);
        // The closing action comes a quarter of a second after the last hit: with 3 hits the last
        // is at 1.25 s and this at 1.5 s.
        return Later(float(_breaks) * period, [this] { _boardModel->LargeObstacles.MiniAmuletAction(); });
    case Mode::LargeAmulet:
        HitMiddle(_breaks, period);
        return Later(float(_breaks) * period, [this] { _boardModel->LargeObstacles.LargeAmuletActions(); });
    case Mode::WishingWell:
        // The hits come at 0.25, 1 and 1.75 s, and the loot is spread at 2.5 s. The queue is
        // worked off only if the generators had something to give.
        HitMiddle(3, 0.75f);
        return Later(2.5f, [this] {
            if (_boardModel->Generators.SpreadLootFromGenerators()) _boardModel->Loot.ProcessLootQueue();
        });
    case Mode::ColoredPie: return FillPie();
    }
    Log::Warning(this, "Unhandled test mode " + std::to_string(int(TestMode)) + ".");
}

// Breaks the coloured neighbours one after another and tells the pie each time which colour went.
// With 4 slices that happens from 0.25 to 1.75 s, and the closing action follows at 2.25 s.
void BoardEffectTestManager::FillPie() {
    for (int i = 0; i < Slices(); i++)
        Later(soon + float(i) * period, [this, i] {
            auto cell = PieNeighbour(i);
            // The pie is looked up anew in each step, since an earlier hit may have removed it.
            auto* pie = _boardModel->GetTile(Middle)->GetColoredPie();
            if (!pie || !_boardModel->GetTile(cell)) return;
            // This piece is made only to learn the colour behind the name. It is not put on the
            // board.
            auto piece = NewBlock(_coloredPieTestColors[std::size_t(i)]);
            _boardModel->BreakBlock(cell.x, cell.y, 0, {.fromMatch = true});
            pie->BreakForColor(piece ? piece->Color : BlockColors::NONE, cell, 0);
        });
    Later(soon + float(Slices()) * period, [this] { _boardModel->LargeObstacles.LargeAmuletActions(); });
}

// The one way to see changed settings. The board must stand before TestEffect, which does nothing
// without a model.
void BoardEffectTestManager::reset() {
    Clear();
    BuildBoard();
    TestEffect();
}

// ---------------------------------------------------------------------- Controls

void BoardEffectTestManager::SetTestMode(int mode) {
    // Any number is accepted here. One that is no mode shows up later as a warning when the board
    // is built or tested.
    TestMode = Mode(mode);
    updateUI();
}

void BoardEffectTestManager::SetTestPreset(int preset) {
    if (preset >= 0 && preset < int(std::size(presets))) {
        auto& chosen = presets[preset];
        TestMode = chosen.mode;
        // A preset for an amulet names no pieces, so the two chosen before remain for the next
        // breaker test.
        Block01 = chosen.first.value_or(Block01);
        Block02 = chosen.second.value_or(Block02);
        if (chosen.breaks) _breaks = chosen.breaks;
        // PlacePieces works from the names and not from the types, so they have to be renewed
        // whenever a type changes.
        NamePieces();
    } else {
        Log::Warning(this, "Unhandled test preset " + std::to_string(preset) + ".");
    }
    updateUI();
}

void BoardEffectTestManager::NamePieces() {
    // The names are made without a colour, and NewPiece adds the chosen one when the board is
    // built.
    _blockName01 = BlockModel::TypeStrFromTypeColor(Block01, BlockColors::NONE);
    _blockName02 = BlockModel::TypeStrFromTypeColor(Block02, BlockColors::NONE);
}

template <class T> static void Take(const std::vector<T>& choices, int choice, T& value) {
    // A choice outside the list, such as -1, leaves the value as it was.
    if (choice >= 0 && choice < int(choices.size())) value = choices[std::size_t(choice)];
}
void BoardEffectTestManager::OnUpdateBlockType01(int choice) {
    // The choice is a place in the same list that FillDropDowns turned into options, so both must
    // keep one order.
    Take(TestableSwappableGamePiece, choice, Block01);
    NamePieces();
}
void BoardEffectTestManager::OnUpdateBlockType02(int choice) {
    Take(TestableSwappableGamePiece, choice, Block02);
    NamePieces();
}
void BoardEffectTestManager::OnUpdateBlockColor01(int choice) {
    Take(TestableSwappableGamePieceColor, choice, Color01);
    NamePieces();
}
void BoardEffectTestManager::OnUpdateBlockColor02(int choice) {
    Take(TestableSwappableGamePieceColor, choice, Color02);
    NamePieces();
}
void BoardEffectTestManager::OnUpdateLayeredBlock(int choice) { Take(TestableLayeredBlocks, choice, LayeredBlock); }

void BoardEffectTestManager::ToggleTimeScale(float scale) {
    engine::Time->SetTimeScale(scale);
    // The text shows the scale read back from the clock, not the number passed in.
    if (TimeScaleText) TimeScaleText->SetText("Time Scale: " + engine::ToText(engine::Time->TimeScale()));
}

void BoardEffectTestManager::FillDropDowns() const {
    auto fill = [](const Ref<engine::DropDown>& list, std::vector<std::string> names) {
        // A scene may leave out any of the lists, so each is checked before it is filled.
        if (list) list->SetOptions(std::move(names));
    };
    for (auto& list : {DropdownGamePieceType01, DropdownGamePieceType02})
        fill(list, NamesOfAll(TestableSwappableGamePiece));
    for (auto& list : {DropdownGamePieceColor01, DropdownGamePieceColor02})
        fill(list, NamesOfAll(TestableSwappableGamePieceColor));
    fill(DropdownLayeredBlockType, NamesOfAll(TestableLayeredBlocks));
}

// Brings the controls in line with the settings. It changes no setting itself, so it can be called
// after any change.
void BoardEffectTestManager::updateUI() const {
    if (ModeText) ModeText->SetText(std::string(engine::NameOf(TestMode)));
    auto enable = [](std::initializer_list<Ref<engine::DropDown>> lists, bool isUsable) {
        // A group is switched together or not at all: if one of its lists is missing, the others
        // keep their state.
        if (std::ranges::all_of(lists, [](auto& list) { return bool(list); }))
            for (auto& list : lists) list->SetInteractable(isUsable);
    };
    bool isCombo = TestMode == Mode::ComboBreaker;
    // The first piece matters to single breakers and combos, the second to combos alone.
    enable({DropdownGamePieceType01, DropdownGamePieceColor01}, isCombo || TestMode == Mode::SingleBreaker);
    enable({DropdownGamePieceType02, DropdownGamePieceColor02}, isCombo);
    enable({DropdownLayeredBlockType}, TestMode == Mode::LayeredBlock);
    auto show = [](const Ref<engine::DropDown>& list, int choice) {
        if (list) list->SetSilently(choice);
    };
    // The entries are found by value in the lists that filled the drop-downs, so a preset's pieces
    // show up here as well.
    show(DropdownGamePieceType01, PlaceOf(TestableSwappableGamePiece, Block01));
    show(DropdownGamePieceType02, PlaceOf(TestableSwappableGamePiece, Block02));
    show(DropdownGamePieceColor01, PlaceOf(TestableSwappableGamePieceColor, Color01));
    show(DropdownGamePieceColor02, PlaceOf(TestableSwappableGamePieceColor, Color02));
    show(DropdownLayeredBlockType, PlaceOf(TestableLayeredBlocks, LayeredBlock));
}
