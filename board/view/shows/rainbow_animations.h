#pragma once
#include "board/view/shows/board_show.h"

class EffectController;

// What rainbows look like when they go off, and what takes the pieces of a colour as they do: amulets and colour pies.
class RainbowAnimations : public BoardShow {
public:
    using BoardShow::BoardShow;
    void End() override;

private:
    using Targets = std::vector<BoardEvents::RainbowBlockBreakData>;
    void Listen() override;
    void OnRainbowActivated(TileModel* tm, const Targets& blockBreakData, float delay);
    void OnMiniAmuletActivated(TileModel* tm, const Targets& blockBreakData, float delay);
    void OnColorPieActivated(TileModel* tm);
    void OnDoubleRainbowActivated(TileModel* tm1, TileModel* tm2);
    void OnBoosterDoubleRainbowActivated(TileModel* tm);
    void CreateRainbowTendrils(const Targets& blockBreakData, const Ref<TileView>& sourceTile, float delay,
                               bool miniAmulet);
    void PlayRainbowBreakEffects(const Targets& blockBreakData);

    // What they have sent out. It goes with the board.
    std::vector<Ref<EffectController>> _rainbowEffects;
};
