#pragma once
#include "app/config/roarburst_visual_config.h"
#include "board/rules/board_model.h"
#include "effects/effect_catalogue.h"

class AnimalHiRes;
class BlockView;
class BoardView;
namespace engine {
class UIRect;
}

// A power that only one animal has. It locks the board, breaks or changes what it wants to a moment later, and hands the
// board back when all of that has been seen. Then it destroys itself. AnimalPower begins it; the templates lie
// in content/RoarburstAbilities.
class BasicRoarburstAbility : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(StartDelay); }
    void OnDestroyed() override;
    virtual void Init(std::string_view animalName);

    // Another board has come while it runs, as on a path without end.
    virtual void Reregister();

    // Until its three steps begin.
    float StartDelay = 0.1f;

protected:
    // The steps, in their order. The first one breaks the board and calls switchState once, or says that a later step will.
    // The others only show. When there is nothing to break it just returns, and the board is free at once.
    virtual void executeAbility() {}
    virtual void animate() {}
    virtual void doEffects() {}

    // Hands the board back after a while, whatever becomes of the power until then. Pieces fall from that moment on.
    virtual void switchState(float delay);

    void ReleasesLater() { _releasesLater = true; }
    void LockBoard();

    // The board is free again.
    virtual void OnBoardReleased() { engine::Destroy(&Object()); }

    // ------------------------------------------------------------------ Cells, counted from the lower left of the area in play
    Vector2Int GetActiveXY(int xoffset, int yoffset) const;
    Vector2Int GetXY(Vector2Int vec) const { return GetActiveXY(vec.x, vec.y); }

    void BreakArea(const RoarburstBreak& rbb) { BreakAreaWithDelay(rbb, rbb.Delay); }
    void BreakAreaWithDelay(const RoarburstBreak& rbb, float delay);

    // Outwards from a cell: each unit of distance takes so many seconds more.
    void BreakAreaWithSource(const RoarburstBreak& rbb, Vector2Int source, float cascade);

    // The first pieces of the area bring a coin.
    void AddCoinsToArea(const RoarburstBreak& rbb, bool addVisual, int numCoins);

    // Puts a place of the interface below the column of a cell, where animals stop.
    virtual void MoveRectTransformToTile(Vector2Int coord, const Ref<engine::UIRect>& rt);

    // By the cells of the whole board.
    Ref<BlockView> getBlock(int x, int y) const;

    // That of a colour, or one for all.
    static const EffectData& EffectOf(EffectListId colors, EffectId other, BlockColors color);

    // The game's, or else its defaults.
    static const RoarburstVisualConfig& Visuals();

    std::string _animalName;
    Ref<AnimalHiRes> _animal;
    Ref<BoardModel> _bm;
    Ref<BoardView> _bv;

private:
    void FindBoard();
    static void Release(const Ref<BoardModel>& board);

    // Whether it is certain that the board is handed back, and whether the power will see to that.
    bool _isReleasePlanned = false, _releasesLater = false;
};
