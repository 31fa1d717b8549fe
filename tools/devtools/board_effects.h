#pragma once
#include "board/rules/board_model.h"
#include "core/engine.h"
#include "engine/ui/controls.h"

class BoardView;

ENGINE_ENUM(BoardEffectTestMode, SingleBreaker, ComboBreaker, LayeredBlock, MiniAmulet, LargeAmulet, WishingWell,
            ColoredPie)

ENGINE_ENUM(BoardEffectTestPreset, RowBreaker, ColumnBreaker, XBreaker, CrossBreaker, LineXBreaker, BombBreaker,
            BombLineBreaker, BombXBreaker, BombBombBreaker, RainbowBreaker, RainbowLineBreaker, RainbowBombBreaker,
            DoubleRainbow, Rocket, LineRocket, XRocket, BombRocket, RocketRocket, RainbowRocket, MiniAmulet,
            LargeAmulet, WishingWell, ColoredPie, LayeredBlock)

// Plays a single effect of the board, as often as somebody wants to see it: what stands in the middle of a plain board
// breaks, or is swapped with its neighbour.
class BoardEffectTestManager : public Component {
public:
    static constexpr int _boardWidth = 9;
    static constexpr Vector2Int Middle{4, 4};

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;

    // ------------------------------------------------------------------ Controls of the scene
    void SetTestMode(int mode);
    void SetTestPreset(int preset);
    void OnUpdateBlockType01(int choice);
    void OnUpdateBlockType02(int choice);
    void OnUpdateBlockColor01(int choice);
    void OnUpdateBlockColor02(int choice);
    void OnUpdateLayeredBlock(int choice);
    void TestEffect();
    void TestSingleBreaker();
    void TestCombo();

    // A new board, on which the effect plays from its beginning.
    void reset();
    void ToggleTimeScale(float scale);

    BoardModel* Board() const { return _boardModel.get(); }
    BoardEffectTestMode TestMode = BoardEffectTestMode::SingleBreaker;
    BlockTypes Block01 = BlockTypes::MATCH, Block02 = BlockTypes::MATCH, LayeredBlock = BlockTypes::ROCK;

    // As the board has them there. In one colour the two would match with their neighbours and leave a bomb.
    BlockColors Color01 = BlockColors::RED, Color02 = BlockColors::BLUE;

    // How many slices of a pie are filled, at most six.
    int ColoredPieSlice = 6;

private:
    void FillDropDowns() const;
    void BuildBoard();
    void Clear();
    void PlacePieces();
    BlockPtr PlaceLayered(const std::string& name, int breaks) const;
    void PlacePie() const;
    int Slices() const;
    Vector2Int PieNeighbour(int slice) const;
    void updateUI() const;
    void NamePieces();

    // So many hits on the middle, one after the other.
    void HitMiddle(int times, float period);
    void FillPie();
    void Later(float delay, std::function<void()> step);

    std::shared_ptr<Template> _particleManager, GameResourcesRef;
    std::vector<BlockTypes> TestableSwappableGamePiece, TestableLayeredBlocks;
    std::vector<BlockColors> TestableSwappableGamePieceColor;
    Ref<engine::Label> TimeScaleText, ModeText;
    Ref<SceneObject> FakeBoardRoot, BoardRoot;
    Ref<engine::DropDown> DropdownGamePieceType01, DropdownGamePieceColor01, DropdownGamePieceType02,
        DropdownGamePieceColor02, DropdownLayeredBlockType;

    // What matches beside the pie, and where it lies.
    std::vector<std::string> _coloredPieTestColors{"orange", "green", "yellow", "purple", "red", "blue"};
    std::vector<Vector2> _coloredPieTestPos{{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, -1}, {-1, 1}};

    std::shared_ptr<BoardModel> _boardModel;
    Ref<SceneObject> _boardObj;
    std::string _blockName01, _blockName02;
    int _breaks = 0;
};
