#pragma once
#include "board/view/sprite_object.h"
#include "engine/scene/spawn.h"

class GoldModel;
class RockView;
class TileView;

// An egg or a flower on a cell. Moss over a flower lets more of it be seen with each hit.
class GoldView : public SpriteObject {
public:
    void Describe(Fields& fields) override;
    void InitFromGoldModel(std::shared_ptr<GoldModel> gold, TileView& tile);

    // How many layers lie over it.
    void SetBreaks(int breaks, bool animate);

    // Shows the player where it is.
    void Highlight(float delay, bool playEffect);

    void OnDespawned() override;

private:
    void onCollect(float delay);

    std::shared_ptr<GoldModel> _gold;
    engine::SpawnRef<RockView> _rv;
    Ref<engine::Sprite> _full, _covered;
};
