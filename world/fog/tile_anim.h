#pragma once
#include "core/engine.h"
#include "world/tiles/world_data_util.h"

class EffectController;
class WorldManager;

// Changes the fog over some tiles, with the light and sparkles that belong to it, and destroys its object when that is
// done. A new animation takes the place of the one that runs.
class TileAnim : public Component {
public:
    ENGINE_INNER_ENUM(TileAnimType, NONE, SELECTION, CLEAR, CLOSE, STATECHANGE, FADE)

    // The second list holds the tiles that are marked, or that can be selected.
    void Init(WorldTiles tiles, WorldTiles selectionTiles, const Ref<WorldManager>& manager);

    // Refused once it closes. The seconds are all that it has.
    void SetAnim(TileAnimType animType, float timer);

    int GetTileCount() const { return int(_tiles.size()); }
    void Close();
    void ClearUnockEffects();
    void Dispose();
    void OnDestroyed() override;

private:
    void ClearAnim();
    void FadeAnim();
    void ShowUnlockEffect(const WorldTile& tile);
    void AnimateUpgradeState(const TilePtr& tile, int toState);
    void UpdateTileTransparency(WorldTile& tile, float value);
    void SetUpgradeState(WorldTile& tile, int state);
    void ClearSelectionEffects();
    static void Remove(std::vector<Ref<EffectController>>& effects);

    WorldTiles _tiles, _selectionTiles;
    Ref<WorldManager> _manager;
    float _curTimer = 0;

    // How far the fog has lifted. The next animation goes on from there.
    float _lastTweenValue = 0;

    bool _isClosing = false;
    std::vector<Ref<EffectController>> _selectionEffects, _unlockEffects;
};
